// Programs whose glyphs have names.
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

    // Fills the record's list of the widths that each glyph of a multiple-master font has in its masters. A
    // font that imitates others needs them. Not for embedded fonts: all of their glyph programs are run.
    void FindMasterWidths() const;

protected:
    FSNamedProgram(const FSNamedProgram& base) = default;

    const FET1Rec& Font() const { return static_cast<const FET1Rec&>(*rec_); }
};
