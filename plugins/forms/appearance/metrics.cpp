// A table of widths is a resource of 16-bit little-endian numbers, in thousandths of the font size: a header,
// then for each code a glyph key, a width and, in some fonts, the length of the glyph's name and that name.
// cmake/font_widths.cmake writes them.
#include "plugins/forms/appearance/metrics.h"

#include "platform/control/bytes.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/web/support/memory.h"
#include "plugins/web/support/resources.h"

#include <map>

namespace forms {
namespace {

// The largest font size, and the largest width of a text. Sums of larger values could overflow.
constexpr Fixed kLargestSize = IntToFixed(4000), kLongestText = IntToFixed(16000);

// Reads the metrics for a font size of one point from a table of widths.
FormsFontMetrics DecodeWidths(std::string_view data) {
    // Byte offsets into the table. Within an entry that begins at kEntries, the key is at +0, the
    // width at +2 and, in fonts with names, the length of the name at +4.
    enum : size_t {
        kFlags = 64,
        kTop = 70,
        kBottom = 74,
        kDefaultWidth = 76,
        kAscender = 86,
        kDescender = 88,
        kFirstCode = 98,
        kCount = 100,
        kNamed = 102,
        kEntries = 104
    };
    constexpr int kFixedPitch = 1;
    // A read beyond the end of the data gives 0, so a table that is cut short leads to widths of
    // zero. The cast restores the sign, which depths below the baseline need.
    const auto number = [&](size_t at) { return int16_t(platform::NumberAt(data, at, 2).value_or(0)); };
    const auto scaled = [](int32_t value) { return FixedDivInt32(value, 1000); };

    FormsFontMetrics metrics;
    metrics.lineHeight = scaled(number(kTop) - number(kBottom));
    metrics.ascender = scaled(number(kAscender));
    metrics.descender = scaled(number(kDescender));
    // In a font with fixed pitch the first entry's width stands for all 256 codes, and the
    // remaining entries are not read.
    if (number(kFlags) & kFixedPitch) {
        metrics.widths.fill(scaled(number(kEntries + 2)));
        return metrics;
    }
    // Both limits stay within 0 to 256 and `end` is never below `first`, so the loop and the two
    // fills below cannot leave the array, whatever the header says.
    const int first = std::clamp<int>(number(kFirstCode), 0, 256);
    const int end = std::clamp<int>(first + number(kCount), first, 256);
    size_t at = kEntries;
    for (int code = first; code < end; code++) {
        metrics.widths[code] = scaled(number(at + 2));
        // Entries with names vary in length: a name of 5 bytes makes the step 6 + 5 + 1 = 12. The
        // length is taken as unsigned, so that `at` only moves forward.
        at += number(kNamed) ? 6 + uint16_t(number(at + 4)) + 1 : 4;
    }
    // Must follow the loop, which reads the width of the space. If the space is not among the
    // codes of the table either, the default is 0.
    const Fixed byDefault = number(kDefaultWidth) ? scaled(number(kDefaultWidth)) : metrics.widths[' '];
    std::fill(metrics.widths.begin(), metrics.widths.begin() + first, byDefault);
    std::fill(metrics.widths.begin() + end, metrics.widths.end(), byDefault);
    return metrics;
}

// Decodes each resource once and keeps it by its number. Nothing is erased from the map, so the
// returned references stay valid.
const FormsFontMetrics& UnitMetrics(RTAtom font) {
    static std::map<int, FormsFontMetrics> decoded;
    const int resource = StandardFontResource(FormsIsStandardFont(font) ? font : names::Helvetica);
    const auto known = decoded.find(resource);
    if (known != decoded.end()) return known->second;
    int32_t size = 0;
    char* data = static_cast<char*>(PlugSupLoadData(resource, &size));
    if (!data) Raise(kErrorOutOfMemory);
    const AtExit release([&] { PlugSupFree(data); });
    return decoded[resource] = DecodeWidths({data, size_t(size)});
}

// Codes outside the range of Widths keep the width they had. Without a Widths array the length is
// 0 and nothing changes.
void TakeWidths(LumObj fontDict, FormsFontMetrics& metrics) {
    const LumObj widths = Entry(fontDict, names::Widths);
    const int32_t first = std::clamp(IntegerOf(Entry(fontDict, names::FirstChar)), 0, 256);
    const int32_t end = std::min(first + LengthOf(widths), 256);
    for (int32_t code = first; code < end; code++) {
        const Fixed width = NumberOf(LumArrayGet(widths, code - first)).value_or(0);
        // An element of 500 becomes 0.5, the width at one point. Negative widths, and elements
        // that are not numbers, become 0.
        metrics.widths[code] = std::max(FixedDiv(width, IntToFixed(1000)), 0);
    }
}

} // namespace

FormsFontMetrics FormsGetFontMetrics(RTAtom font, Fixed size, LumObj fontDict) {
    FormsFontMetrics metrics = UnitMetrics(font);
    // The widths of the dictionary are for one point too, so they must be in place before the
    // scaling. `metrics` is a copy, which keeps them out of the shared table.
    if (!FormsIsStandardFont(font)) TakeWidths(fontDict, metrics);
    metrics.font = font;
    return FormsScaledMetrics(metrics, size);
}

FormsFontMetrics FormsScaledMetrics(FormsFontMetrics metrics, Fixed size) {
    // The limit applies to the stored size as well, so that it agrees with the scaled values.
    // Metrics that are already scaled must not be passed again, since they would be multiplied
    // twice.
    metrics.size = std::min(size, kLargestSize);
    for (Fixed* value : {&metrics.lineHeight, &metrics.ascender, &metrics.descender})
        *value = FixedMul(*value, metrics.size);
    for (Fixed& width : metrics.widths) width = FixedMul(width, metrics.size);
    return metrics;
}

Fixed FormsTextWidth(const FormsFontMetrics& metrics, std::string_view text) {
    int64_t width = 0;
    // Codes are read as unsigned bytes, because those above 127 would otherwise become negative
    // indexes. The sum has 64 bits and is limited only at the end.
    for (uint8_t code : text) width += metrics.widths[code];
    return Fixed(std::min<int64_t>(width, kLongestText));
}

Fixed FormsAutoFontSize(const FixedRect& rect, RTAtom font, Fixed border) {
    constexpr Fixed kTen = IntToFixed(10);
    // Both sides of the division are multiplied by ten, which cancels out. With a height of 22, a
    // border of 2 and a unit line height of 1, it is 200 / 10 = 20, and 90 % of that gives 18
    // points.
    const Fixed lineHeight = FixedMul(UnitMetrics(font).lineHeight, kTen);
    const Fixed filling = FixedDiv(FixedMul(FixedAdd(Height(rect), -border), kTen), lineHeight);
    return std::clamp(FixedMul(filling, FixedDivInt32(9, 10)), IntToFixed(4), IntToFixed(144));
}

} // namespace forms
