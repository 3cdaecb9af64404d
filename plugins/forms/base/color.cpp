/*
 * Converts colors between arrays in a document, operators of content streams and 24-bit RGB
 * values. A table of color spaces ties each kind to its number of components and its operators,
 * and the functions that read, compare, check or write components take the number from there. A
 * color without a kind has no components, so loops over its components do nothing.
 */
#include "plugins/forms/base/color.h"

#include "platform/windows/screen.h"
#include "plugins/forms/base/entries.h"
#include "plugins/forms/base/text.h"

#include <span>

namespace forms {
namespace {

struct Space {
    FormsColorKind kind;
    int components;
    const char* fill;
    const char* stroke;
};
// The order must be that of FormsColorKind, because SpaceOf uses the kind as an index. The
// component counts must differ, because FormsColorRead identifies a space by them.
constexpr Space kSpaces[] = {
    {kColorGray, 1, "g", "G"}, {kColorRGB, 3, "rg", "RG"}, {kColorCMYK, 4, "k", "K"}};

// Returns null for kColorNone and for numbers outside the enumeration.
const Space* SpaceOf(const FormsColor& color) {
    return color.kind >= kColorGray && color.kind <= kColorCMYK ? &kSpaces[color.kind] : nullptr;
}

// The result points into `color` and must not outlive it.
std::span<const Fixed> Used(const FormsColor& color) { return {color.value, size_t(color.Components())}; }

} // namespace

int FormsColor::Components() const { return SpaceOf(*this) ? SpaceOf(*this)->components : 0; }

bool FormsColorEqual(const FormsColor& a, const FormsColor& b) {
    return a.kind == b.kind && std::ranges::equal(Used(a), Used(b));
}

// No color is valid too, but a kind without a space is not.
bool FormsColorIsValid(const FormsColor& color) {
    if (!color.Present()) return true;
    return SpaceOf(color) &&
           std::ranges::all_of(Used(color), [](Fixed x) { return x >= 0 && x <= kFixedOne; });
}

// Tests the numbers, not the look: zero is black in gray and RGB but white in CMYK. No color is
// not zero.
bool FormsColorIsZero(const FormsColor& color) {
    return SpaceOf(color) && std::ranges::all_of(Used(color), [](Fixed x) { return x == 0; });
}

FormsColor FormsColorRead(LumObj array) {
    const Space* space = std::ranges::find(kSpaces, LengthOf(array), &Space::components);
    if (space == std::end(kSpaces)) return {};
    FormsColor color = {space->kind};
    // An element that is not a number counts as 0 and does not change the kind, which depends on
    // the length alone.
    for (int i = 0; i < space->components; i++) color.value[i] = NumberOf(LumArrayGet(array, i)).value_or(0);
    return color;
}

LumObj NewColorArray(LumObj inDocumentOf, const FormsColor& color) {
    const LumObj array = LumNewArray(LumObjGetDoc(inDocumentOf), false, color.Components());
    for (Fixed component : Used(color)) Append(array, LumDirectFixed(component));
    return array;
}

// An invalid color leaves the old entry as it is. No color is valid and writes an empty array,
// which FormsColorRead turns back into kColorNone.
void FormsColorWrite(LumObj dict, RTAtom key, const FormsColor& color) {
    if (IsDict(dict) && FormsColorIsValid(color)) LumDictPut(dict, key, NewColorArray(dict, color));
}

std::string FormsColorToOperator(const FormsColor& color, bool fill) {
    const Space* space = SpaceOf(color);
    if (!space) return {};
    std::string text;
    for (Fixed component : Used(color)) text += NumberText(component) + ' ';
    return text + (fill ? space->fill : space->stroke) + ' ';
}

FormsColor ColorFromRgb(uint32_t rgb) {
    const auto component = [&](int shift) { return FixedDivInt32(rgb >> shift & 0xFF, 255); };
    return Rgb(component(16), component(8), component(0));
}

FormsColor SystemHighlightColor(bool text) {
    return ColorFromRgb(WinQuerySysColor(text ? SYSCLR_HILITEFOREGROUND : SYSCLR_HILITEBACKGROUND));
}

uint32_t ColorToRgb(const FormsColor& color) {
    uint32_t rgb = 0;
    for (int i = 0; i < 3; i++) {
        int64_t level = kFixedOne;
        if (color.kind == kColorGray) level = color.value[0];
        if (color.kind == kColorRGB) level = color.value[i];
        // Each of the first three inks, together with black, is taken away from full light: 0 1 1
        // 0 gives 1 0 0, that is 0xFF0000. The sum can leave the range of 0 to 1, hence 64 bits
        // and the clamp before the multiplication.
        if (color.kind == kColorCMYK) level -= int64_t(color.value[i]) + color.value[3];
        rgb = rgb << 8 | uint32_t(FixedRound(Fixed(std::clamp<int64_t>(level, 0, kFixedOne)) * 255));
    }
    return rgb;
}

} // namespace forms
