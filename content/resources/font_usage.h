// What a run finds out about fonts: which codes of them are shown, so that printing can send
// only those glyphs, and what the resource names of a content stream refer to.
#pragma once

#include "fonts/pdfont.h"

#include <array>
#include <memory>
#include <vector>

class PDCMap;

// Which kinds of characters of a Japanese composite font were shown.
struct PDJapaneseUse {
    static constexpr uint16_t kDoubleByte = 0x04, kSingleByte = 0x08;

    uint16_t kinds = 0; // these, and the numbers of the fonts that the characters come from
    bool wholeFont = false;
};

class PDFontUsage {
public:
    using Codes = std::array<bool, 256>;

    void Mark(int font, const uint8_t* codes, int count); // of a Type 3 font
    const Codes* Find(int font) const;                    // null: nothing of it was shown
    void Clear() { codes_.clear(); }

    void MarkJapanese(int font, const uint8_t* text, int length, const PDFont* which); // others are ignored
    PDJapaneseUse FindJapanese(int font) const;
    void ClearJapanese() { japanese_.clear(); }

private:
    template <class Use> struct Entry {
        int font;
        Use use;
    };
    std::vector<Entry<Codes>> codes_;
    std::vector<Entry<PDJapaneseUse>> japanese_;
    std::shared_ptr<const PDCMap> characters_; // of the Japanese collection, when it was needed
};

struct PDResourceNames {
    struct Font {
        RTAtom name;
        uint16_t index; // in the document's table
    };
    std::vector<Font> fonts;
    LumObj defaultGray, defaultRGB; // in place of DeviceGray and DeviceRGB; null if none
};
