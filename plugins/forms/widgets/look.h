// The entries that say what a widget looks like: its border, and its appearance characteristics MK with
// colors, rotation, captions and icons. A setter that changes something marks the field for a new
// appearance.
//
// MK lies in the widget's dictionary or, once an appearance was made from it, in that of the appearance.
#pragma once

#include "plugins/forms/base/color.h"

namespace forms {

enum BorderStyle : uint8_t { kBorderSolid, kBorderDashed, kBorderBeveled, kBorderInset, kBorderUnderlined };

struct FormsBorder {
    BorderStyle style = kBorderSolid; // dashes and gaps are 3 units long
    int32_t width = 1;

    // How far the border reaches into the widget: a bevel doubles it.
    Fixed Inset() const {
        return IntToFixed(style == kBorderBeveled || style == kBorderInset ? 2 * width : width);
    }
    friend bool operator==(const FormsBorder&, const FormsBorder&) = default;
};

FormsBorder FormsGetBorder(LumObj annot);
void FormsSetBorder(LumObj annot, const FormsBorder& border);

LumObj FormsGetMK(LumObj annot); // a dictionary, or null
void FormsRemoveMK(LumObj annot);
// Stores the normal appearance of a state (or of kNoAtom), or removes it, and keeps MK.
void FormsSetAppearance(LumObj annot, RTAtom state, LumObj stream);
// The same for a single stream that was made with the widget's MK. A new stream lies in the temporary file,
// and would have to be read back to be given that.
void SetAppearanceWithMK(LumObj annot, LumObj stream);

LumObj FormsGetMKEntry(LumObj annot, RTAtom key);
void FormsSetMKEntry(LumObj annot, RTAtom key, LumObj valueOrNull);
int32_t FormsGetMKInteger(LumObj annot, RTAtom key, int32_t byDefault);
void FormsSetMKInteger(LumObj annot, RTAtom key, int32_t value, int32_t byDefault);
std::string FormsGetMKText(LumObj annot, RTAtom key);
void FormsSetMKText(LumObj annot, RTAtom key, const std::string& text);

struct WidgetColors {
    FormsColor border, background;
};
WidgetColors FormsGetWidgetColors(LumObj annot);
void FormsSetWidgetColors(LumObj annot, const WidgetColors& colors);

int16_t FormsGetRotation(LumObj annot); // 0, 90, 180 or 270

// A widget that was resized since it was laid out remembers its earlier height in OH.
FixedRect FormsGetDesignRect(LumObj annot);       // its rectangle, scaled back to that height
Fixed FormsGetFontSize(LumObj annot, Fixed size); // scaled up to the present height

// The state in which a check box or a radio button is on; Off if it has none.
RTAtom FormsWidgetGetOnState(LumObj annot);
void FormsWidgetSetOnState(LumObj annot, RTAtom state); // until its appearances are made
void FormsWidgetClearOnState(LumObj annot);

} // namespace forms
