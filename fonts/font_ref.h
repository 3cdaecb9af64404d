// A font of a document, bound to the program that draws it: which glyph each code shows, and how
// wide.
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
        uint8_t program = 0;   // into Program()
        uint8_t fit = 0;       // into Fit()
        bool isMissed = false; // there is none, although the code shows something
    };

    static std::shared_ptr<const FSFontRef> Bind(PDFont& font);

    // What a code shows, as the font's decoder gives it.
    Glyph Find(const PDCode& code) const {
        if (code.code > 0xFFFF) return Look(code);
        auto& page = pages_[code.code >> 8];
        if (!page) page = std::make_unique<Page>();
        Entry& entry = (*page)[code.code & 0xFF];
        if (!entry.known) entry = {Look(code), true};
        return entry.glyph;
    }

    // Whether a call of Find would return at once. Otherwise it may run the glyph's program.
    bool Knows(const PDCode& code) const {
        if (code.code > 0xFFFF) return false;
        const auto& page = pages_[code.code >> 8];
        return page && (*page)[code.code & 0xFF].known;
    }

    // Whether it is one of the codes that an embedded subset has no glyph for.
    bool IsLeftOut(int code) const { return !isStandIn_ && OfSimpleFont(code) == FSFontProgram::kNoGlyph; }

    const FSFontProgram& Program(const Glyph& glyph) const { return *programs_[glyph.program]; }

    // Glyphs of a substitute are made wider or narrower, so that they keep to the document's
    // widths, and upright ones are slanted when the document's are. Returns the matrix with that.
    FixedMatrix MatrixFor(const Glyph& glyph, const FixedMatrix& matrix) const;

    Fixed NaturalWidth(uint32_t code) const; // in ems, of a simple font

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
    bool hasOwnCodes_ = true;  // the codes are those of the program
    Fixed widest_ = kFixedOne; // of the scales
    Fixed slant_ = 0;
    std::string name_;
    std::vector<uint8_t> cidToGlyph_; // big-endian pairs; empty: they are the same

    // Filled as codes are met.
    mutable std::vector<FSProgramPtr> programs_;
    mutable std::vector<Fixed> fits_ = {kFixedOne}; // the scales, only a few
    mutable int searches_ = 0;
    mutable std::array<std::unique_ptr<Page>, 256> pages_;
};
