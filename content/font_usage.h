// What a run finds out about fonts: which codes of them are shown, so that printing can send
// only those glyphs, and what the names of a content's resources stand for.
#pragma once

#include "objects/object.h"

#include <array>
#include <vector>

class PDFontUsage {
public:
    using Codes = std::array<bool, 256>;

    void Mark(int font, const uint8_t* codes, int count);
    const Codes* Find(int font) const; // null: nothing of it was shown
    void Clear() { entries_.clear(); }

private:
    struct Entry {
        int font;
        Codes codes;
    };
    std::vector<Entry> entries_;
};

struct PDResourceNames {
    struct Font {
        RTAtom name;
        uint16_t index; // in the document's table
    };
    std::vector<Font> fonts;
    LumObj defaultGray, defaultRGB; // in place of DeviceGray and DeviceRGB; null: none
};
