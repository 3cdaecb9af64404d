// The platform's controls on a page: where they lie, their fonts and colors, and the filter on their input.
#pragma once

#include "platform/windows/window.h"
#include "plugins/forms/widgets/properties.h"
#include "viewer/base/types.h"

#include <functional>

namespace forms {

// A hidden child of the page view's window. Raises kErrorNotAvailable.
HWND NewControl(UIPageView* pageView, const char* className, uint32_t style, HWND owner = 0);
// Destroys it. If it has the keyboard focus, that goes back to the document's window.
void DestroyControl(HWND control, UIDoc* doc);

UIRect InWindow(UIPageView* pageView, UIRect rect);   // from the device space of the current page
void PlaceControl(HWND control, const UIRect& frame); // from the top left corner of its parent

// The points of the platform's fonts for a height in pixels. VELX_FONTADJUST sets the factor.
int32_t FormsAdjustFontSize(int32_t size);
// The size in which the widget shows its text, in page units.
Fixed ShownFontSize(const FormsWidgetProps& properties, bool oneLine);
void SetControlFont(HWND control, RTAtom font, int32_t pixels);
void SetControlColors(HWND control, const FormsWidgetProps& properties);

// Any of them may be empty, and may destroy the control. Their errors are dropped.
struct EditFilter {
    // A VK_ code or a character, with the flags of WM_CHAR. False swallows the key.
    std::function<bool(uint16_t key, uint16_t flags)> key = {};
    std::function<void(bool gained)> focus = {};
    std::function<bool(const std::string& text)> paste = {}; // false swallows it
};
// Lasts as long as the window. False if that has a filter already.
bool FormsEditFilterNew(HWND control, EditFilter filter);

int16_t ModifiersOfKey(uint16_t key, uint16_t flags); // for the filter: back tab counts as Shift

} // namespace forms
