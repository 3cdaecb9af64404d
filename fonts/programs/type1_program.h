// Font programs whose glyphs have names: Type 1 fonts, and most compact ones.
// Internal to fonts.
#pragma once

#include "fonts/programs/font_program.h"

class FSNamedProgram : public FSFontProgram {
public:
    explicit FSNamedProgram(std::unique_ptr<FET1Rec> rec);

    RTAtom Kind() const override;
    int GlyphCount() const override { return Font().GlyphCount(); }
    std::string GlyphName(int glyph) const override { return Font().GlyphName(glyph); }
    int ByName(const char* name) const override;
    int ByUnicode(uint32_t unicode) const override;
    int ByCode(int code) const override;
    int ByCID(uint32_t cid) const override;

    // Stores the width of each glyph in each master in the font's record. A multiple-master font that
    // imitates others needs these widths. Do not call this for an embedded font: it runs the programs of all
    // glyphs, which could take minutes.
    void FindMasterWidths() const;

protected:
    FSNamedProgram(const FSNamedProgram& base) = default;

    const FET1Rec& Font() const { return static_cast<const FET1Rec&>(*rec_); }
};
