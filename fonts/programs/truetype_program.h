// Internal to fonts.
#pragma once

#include "fontengine/truetype/font.h"
#include "fonts/programs/char_maps.h"
#include "fonts/programs/font_program.h"

#include <optional>

class FSTrueTypeProgram final : public FSFontProgram {
public:
    explicit FSTrueTypeProgram(std::unique_ptr<FETTRec> rec); // raises an FEError if the font cannot be used

    RTAtom Kind() const override;
    int GlyphCount() const override { return static_cast<const FETTRec&>(*rec_).glyphCount; }
    std::string GlyphName(int glyph) const override;
    int ByName(const char* name) const override { return Existing(maps_.ByName(name)); }
    int ByUnicode(uint32_t unicode) const override { return Existing(maps_.ByUnicode(unicode)); }
    int ByCode(int code) const override;
    int ByCID(uint32_t cid) const override { return cid < uint32_t(GlyphCount()) ? int(cid) : kNoGlyph; }

    int VerticalForm(int glyph) const override;

    const FSCharMaps& Maps() const { return maps_; }

private:
    bool NeedsHints(int glyph) const override;

    // Returns `glyph`, or kNoGlyph if it is 0 (the glyph for missing characters) or if the font does not have
    // it.
    int Existing(int glyph) const { return glyph > 0 && glyph < GlyphCount() ? glyph : kNoGlyph; }

    const TTSFont font_;
    FSCharMaps maps_;
    mutable std::optional<std::unordered_map<int, int>> verticals_;
};
