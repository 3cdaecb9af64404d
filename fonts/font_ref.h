// A document's font and the font programs that draw it. FSFontRef finds the glyph of each code, and adapts
// substitutes to the widths in the document.
// Internal to fonts.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"
#include "fonts/programs/font_program.h"

#include <array>
#include <string>
#include <vector>

class FSFontRef {
public:
    struct Glyph {
        static constexpr uint16_t kNone = 0xFFFF;

        uint16_t number = kNone;
        uint8_t program = 0;   // which of the font programs has the glyph; see Program
        uint8_t fit = 0;       // the index of the glyph's horizontal scale
        bool isMissed = false; // no font has a glyph for the code, but it should show one
    };

    // Chooses the font program for a font. Returns null if the font has no usable program and the system has
    // no fonts.
    static std::shared_ptr<const FSFontRef> Bind(PDFont& font);

    // Returns the glyph of `code`. The code must come from the font's decoder.
    Glyph Find(const PDCode& code) const {
        if (code.code > 0xFFFF) return Look(code);
        auto& page = pages_[code.code >> 8];
        if (!page) page = std::make_unique<Page>();
        Entry& entry = (*page)[code.code & 0xFF];
        if (!entry.known) entry = {Look(code), true};
        return entry.glyph;
    }

    // Whether the embedded program has no glyph for this code of a simple font.
    bool IsLeftOut(int code) const { return !isStandIn_ && OfSimpleFont(code) == FSFontProgram::kNoGlyph; }

    const FSFontProgram& Program(const Glyph& glyph) const { return *programs_[glyph.program]; }

    // Returns the matrix for drawing a glyph of text with the given `matrix`. Glyphs of a substitute are
    // scaled horizontally to fit the widths in the document. They are also slanted if the document's font is
    // italic, but the substitute is upright.
    FixedMatrix MatrixFor(const Glyph& glyph, const FixedMatrix& matrix) const;

    // Returns the advance width that the font program has for a code of a simple font, in ems.
    Fixed NaturalWidth(uint32_t code) const;

    bool IsStandIn() const { return isStandIn_; }
    bool IsAdjusted() const { return isImitation_ || fits_.size() > 1; }
    const std::string& Name() const { return name_; }

private:
    struct Entry {
        Glyph glyph;
        bool known = false;
    };
    using Page = std::array<Entry, 256>;

    explicit FSFontRef(PDFont& font) : font_(font) {}

    Glyph Look(const PDCode& code) const;
    int OfEmbedded(const PDCode& code) const;
    bool ShowsGlyphZero(const PDCode& code) const;
    bool IsMissed(const PDCode& code) const;
    int OfReplacement(const PDCode& code, uint8_t* program) const;
    int OfStandIn(const PDCode& code, uint8_t* program) const;
    int OfSimpleFont(int code) const;
    int OfCID(const PDCode& code) const;
    int OfUnicode(uint32_t unicode, uint8_t* program) const;
    uint8_t FitFor(const PDCode& code, const Glyph& glyph) const;

    PDFont& font_;
    bool isStandIn_ = false, isImitation_ = false;
    bool hasOwnCodes_ = true;  // whether the document's codes are those of the font program
    Fixed widest_ = kFixedOne; // the largest horizontal scale
    Fixed slant_ = 0;
    std::string name_;
    // The CIDToGIDMap of the document: a big-endian glyph number of two bytes for each CID. Empty if there is
    // none.
    std::vector<uint8_t> cidToGlyph_;

    // These members change when Find is called with a new code.
    mutable std::vector<FSProgramPtr> programs_;
    mutable std::vector<Fixed> fits_ = {kFixedOne}; // the different horizontal scales of the glyphs
    mutable int searches_ = 0;
    mutable std::array<std::unique_ptr<Page>, 256> pages_;
};
