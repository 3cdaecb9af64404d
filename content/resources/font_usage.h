// What a run records about fonts: the shown codes, whose glyphs printing has to send, and the fonts to which
// the resource names of a content stream refer.
#pragma once

#include "fonts/pdfont.h"

#include <array>
#include <memory>
#include <vector>

class PDCMap;

// The kinds of characters that were shown in a Japanese composite font.
struct PDJapaneseUse {
    static constexpr uint16_t kDoubleByte = 0x04, kSingleByte = 0x08;

    // The kinds of the characters that were shown, combined with OR. The encoding of the font decides what a
    // kind is. For 90ms-RKSJ-H, it is kDoubleByte or kSingleByte. For 90ms-RKSJ-V, Identity-H and Identity-V,
    // it is the font number that the CMap Japan1 gives to the character (usefont). For all other encodings,
    // `kinds` is 0. If `wholeFont` is true, some kinds can be missing.
    uint16_t kinds = 0;
    bool wholeFont = false;
};

class PDFontUsage {
public:
    using Codes = std::array<bool, 256>;

    void Mark(int font, const uint8_t* codes, int count); // for a Type 3 font
    // Returns the codes of a font that were shown, or null.
    const Codes* Find(int font) const;
    void Clear() { codes_.clear(); }

    // Records which kinds of characters are in `text`. Does nothing unless `which` is a Japanese font with
    // the encoding 90ms-RKSJ or Identity.
    void MarkJapanese(int font, const uint8_t* text, int length, const PDFont* which);
    PDJapaneseUse FindJapanese(int font) const;
    void ClearJapanese() { japanese_.clear(); }

private:
    template <class Use> struct Entry {
        int font;
        Use use;
    };
    std::vector<Entry<Codes>> codes_;
    std::vector<Entry<PDJapaneseUse>> japanese_;
    std::shared_ptr<const PDCMap> characters_; // the Japanese collection, loaded when it is first needed
};

struct PDResourceNames {
    struct Font {
        RTAtom name;
        uint16_t index; // into the document's font table
    };
    std::vector<Font> fonts;
    LumObj defaultGray, defaultRGB; // replace DeviceGray and DeviceRGB; null if they are not replaced
};
