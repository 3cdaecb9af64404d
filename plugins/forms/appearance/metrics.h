// Widths and heights of fonts. The plug-in has resources for the fourteen standard fonts.
#pragma once

#include "support/fixed.h"
#include "support/types.h"

#include <array>
#include <string_view>

namespace forms {

struct FormsFontMetrics {
    RTAtom font = kNoAtom;
    Fixed size = 0;
    Fixed lineHeight = 0;
    Fixed ascender = 0;
    Fixed descender = 0; // negative
    std::array<Fixed, 256> widths = {};
};

// Returns the metrics of a font in the given size. Other fonts than the 14 standard ones have the metrics of
// Helvetica, except for the widths in `fontDict`.
FormsFontMetrics FormsGetFontMetrics(RTAtom font, Fixed size, LumObj fontDict = {});
// Converts the metrics of a font for a size of one point to another size.
FormsFontMetrics FormsScaledMetrics(FormsFontMetrics metrics, Fixed size);
Fixed FormsTextWidth(const FormsFontMetrics& metrics, std::string_view text);
// Returns the font size at which one line takes 90 % of the height of `rect` without `border`, but at least 4
// and at most 144 points.
Fixed FormsAutoFontSize(const FixedRect& rect, RTAtom font, Fixed border);

} // namespace forms
