/*
 * Collects, for each font, what a run has shown: single codes for Type 3 fonts, and kinds of
 * characters for Japanese ones. The records are searched one by one by font index, and are created
 * on first use.
 */
#include "content/resources/font_usage.h"

#include "fonts/cmap/cmap.h"
#include "support/error.h"

#include <algorithm>

namespace {

constexpr int kLastKind = 63;

// The result refers into the vector, so it must not be kept: adding another font can move the
// entries.
template <class Entries> auto& UseOf(Entries& entries, int font) {
    for (auto& entry : entries)
        if (entry.font == font) return entry.use;
    return entries.emplace_back(typename Entries::value_type{font, {}}).use;
}

void AddShiftJIS(PDJapaneseUse* use, const uint8_t* text, int length) {
    for (int i = 0; i < length;) {
        // 0x41 and the half-width katakana 0xB1 are single bytes, while 0x83 starts a pair. If a
        // pair is cut off at the end, `i` passes `length` and the loop ends.
        const bool isSingle = text[i] < 0x81 || text[i] > 0xFC || (text[i] >= 0xA0 && text[i] <= 0xDF);
        use->kinds |= isSingle ? PDJapaneseUse::kSingleByte : PDJapaneseUse::kDoubleByte;
        i += isSingle ? 1 : 2;
    }
}

void AddCharacters(PDJapaneseUse* use, const uint8_t* text, int length, const PDCMap& characters) {
    while (length > 0 && !use->wholeFont) {
        const PDCode code = characters.Decode(text, length);
        // Kinds are bits that are combined, so a larger value cannot be recorded. The loop then
        // stops, as the whole font is needed anyway.
        use->wholeFont = code.font > kLastKind;
        if (!use->wholeFont) use->kinds |= code.font;
        text += code.length;
        length -= code.length;
    }
}

} // namespace

void PDFontUsage::Mark(int font, const uint8_t* codes, int count) {
    Codes& used = UseOf(codes_, font);
    for (int i = 0; i < count; i++) used[codes[i]] = true;
}

const PDFontUsage::Codes* PDFontUsage::Find(int font) const {
    for (const auto& entry : codes_)
        if (entry.font == font) return &entry.use;
    return nullptr;
}

void PDFontUsage::MarkJapanese(int font, const uint8_t* text, int length, const PDFont* which) {
    if (PDFontGetCIDSystemInfo(which) != atom::Japan1) return;
    switch (PDFontGetEncodingAtom(which)) {
    case atom::ms90_RKSJ_H: return AddShiftJIS(&UseOf(japanese_, font), text, length);
    case atom::ms90_RKSJ_V:
    case atom::Identity_H:
    case atom::Identity_V: break;
    default: return;
    }
    // If the CMap cannot be loaded, nothing is recorded, and the next call tries again.
    if (!characters_) RTTryRead([&] { characters_ = PDAcquireCMapByName(atom::Japan1); });
    if (characters_) AddCharacters(&UseOf(japanese_, font), text, length, *characters_);
}

PDJapaneseUse PDFontUsage::FindJapanese(int font) const {
    for (const auto& entry : japanese_)
        if (entry.font == font) return entry.use;
    return {};
}
