// Widths and heights of fonts. Those of the fourteen standard fonts are resources of the plug-in.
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

// Any other font has the metrics of Helvetica, but for the widths that its dictionary states.
FormsFontMetrics FormsGetFontMetrics(RTAtom font, Fixed size, LumObj fontDict = {});
Fixed FormsTextWidth(const FormsFontMetrics& metrics, std::string_view text);
// The size at which one line fills the rectangle's height: 4 to 144 points.
Fixed FormsAutoFontSize(const FixedRect& rect, RTAtom font, Fixed border);

} // namespace forms
