// The colors of texts, borders and backgrounds.
#pragma once

#include "support/fixed.h"
#include "support/types.h"

#include <string>

namespace forms {

enum FormsColorKind : int8_t { kColorNone = -1, kColorGray, kColorRGB, kColorCMYK };

struct FormsColor {
    FormsColorKind kind = kColorNone;
    Fixed value[4] = {};

    bool Present() const { return kind != kColorNone; }
    int Components() const; // 0, 1, 3 or 4
};

constexpr FormsColor Gray(Fixed level) { return {kColorGray, {level}}; }
constexpr FormsColor Rgb(Fixed red, Fixed green, Fixed blue) { return {kColorRGB, {red, green, blue}}; }

// Whether both colors have the same kind and components. Unused components are ignored.
bool FormsColorEqual(const FormsColor& a, const FormsColor& b);
inline bool operator==(const FormsColor& a, const FormsColor& b) { return FormsColorEqual(a, b); }
bool FormsColorIsValid(const FormsColor& color);
bool FormsColorIsZero(const FormsColor& color);

FormsColor FormsColorRead(LumObj array); // kColorNone unless it has 1, 3 or 4 elements
void FormsColorWrite(LumObj dict, RTAtom key, const FormsColor& color);
LumObj NewColorArray(LumObj inDocumentOf, const FormsColor& color);

// Returns an operator such as "1 0 0 rg ", or an empty text if there is no color.
std::string FormsColorToOperator(const FormsColor& color, bool fill);

FormsColor ColorFromRgb(uint32_t rgb);        // 0xRRGGBB
uint32_t ColorToRgb(const FormsColor& color); // 0xRRGGBB; white if there is no color
// Returns the system color of selected lines in lists: of the text if `text` is true, otherwise of the
// background.
FormsColor SystemHighlightColor(bool text);

} // namespace forms
