// The border of a widget, and its appearance characteristics MK: colors, rotation, captions and icons. The
// functions that set these mark the field for a new appearance.
//
// MK is in the widget's dictionary or, after a call of FormsSetAppearance or SetAppearanceWithMK, in the
// dictionary of the normal appearance.
#pragma once

#include "plugins/forms/base/color.h"

namespace forms {

enum BorderStyle : uint8_t { kBorderSolid, kBorderDashed, kBorderBeveled, kBorderInset, kBorderUnderlined };

struct FormsBorder {
    BorderStyle style = kBorderSolid; // dashes and gaps are 3 units long
    int32_t width = 1;

    // The distance from the widget's edge to the inner edge of the border.
    Fixed Inset() const {
        return IntToFixed(style == kBorderBeveled || style == kBorderInset ? 2 * width : width);
    }
    friend bool operator==(const FormsBorder&, const FormsBorder&) = default;
};

FormsBorder FormsGetBorder(LumObj annot);
void FormsSetBorder(LumObj annot, const FormsBorder& border);

LumObj FormsGetMK(LumObj annot); // a dictionary, or null
void FormsRemoveMK(LumObj annot);
// Stores `stream` as the normal appearance of a widget for a state, or for all states if `state` is kNoAtom.
// If `stream` is null, removes this appearance.
//
// Also stores the widget's MK dictionary, which has its colors and captions, in `stream`. If `stream` is
// null, stores MK in `annot` instead.
void FormsSetAppearance(LumObj annot, RTAtom state, LumObj stream);
// Stores `stream`, which must already contain the widget's MK, as the normal appearance for all states. This
// is faster than FormsSetAppearance, which would have to read a new stream back from the temporary file to
// add the MK.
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

// If a widget was resized after it was laid out, its entry OH has the earlier height. FormsGetDesignRect
// returns the widget's rectangle, scaled back to the earlier height. FormsGetFontSize converts a font size
// from the earlier height to the present one.
FixedRect FormsGetDesignRect(LumObj annot);
Fixed FormsGetFontSize(LumObj annot, Fixed size);

// Returns the first state of a check box or radio button that has an appearance and is not Off. Returns Off
// if there is none.
RTAtom FirstOnState(LumObj annot);
// Returns the name that FormsWidgetSetOnState has stored. If there is none, returns the same as FirstOnState.
RTAtom FormsWidgetGetOnState(LumObj annot);
void FormsWidgetSetOnState(LumObj annot, RTAtom state); // remembers the name until there are appearances
void FormsWidgetClearOnState(LumObj annot);

} // namespace forms
