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

    // The kinds of the characters that were shown: kSingleByte, kDoubleByte, or both. For the encoding
    // 90ms-RKSJ-H, they depend on the length of the codes. For Identity-H and Identity-V, they come from the
    // CMap Adobe-Japan1. There, the characters 1 to 632, which are proportional or half-width, are
    // kSingleByte. For 90ms-RKSJ-V, the codes are looked up in the same CMap, although they are not character
    // numbers. For other encodings, `kinds` is 0.
    uint16_t kinds = 0;
    bool wholeFont = false; // the CMap has returned an unknown kind, so `kinds` may be incomplete
};

class PDFontUsage {
public:
    using Codes = std::array<bool, 256>;

    void Mark(int font, const uint8_t* codes, int count); // for a Type 3 font
    // Returns the character codes that Mark has recorded for a font, or null if there is no record of the
    // font.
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
