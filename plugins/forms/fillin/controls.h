// Controls of the platform that lie over a page, and a filter for their input.
#pragma once

#include "platform/windows/window.h"
#include "plugins/forms/widgets/properties.h"
#include "viewer/base/types.h"

#include <functional>

namespace forms {

// Creates a hidden control in the page view's window. Raises kErrorNotAvailable on failure.
HWND NewControl(UIPageView* pageView, const char* className, uint32_t style, HWND owner = 0);
// Destroys a control. Its keyboard focus goes back to the document's window.
void DestroyControl(HWND control, UIDoc* doc);

// Converts a rectangle from the device space of the current page to the coordinates of the page view's
// window.
UIRect InWindow(UIPageView* pageView, UIRect rect);
void PlaceControl(HWND control, const UIRect& frame); // relative to the top left corner of the parent

// Converts a font size from pixels to points. The environment variable VELX_FONTADJUST sets the factor.
int32_t FormsAdjustFontSize(int32_t size);
// Returns the font size, in page units, for the controls in which the user fills in a field. This size does
// not depend on the text. Only after the user has left the field, the text is drawn smaller if it does not
// fit.
Fixed ShownFontSize(const FormsWidgetProps& properties, bool oneLine);
void SetControlFont(HWND control, RTAtom font, int32_t pixels);
void SetControlColors(HWND control, const FormsWidgetProps& properties);

// Callbacks that get the input of a control before the control does. Each may be empty, and may destroy the
// control. Their errors are ignored.
struct EditFilter {
    // Gets each key as a VK_ code or a character, with the flags of WM_CHAR. If this function returns false,
    // the control does not get the key.
    std::function<bool(uint16_t key, uint16_t flags)> key = {};
    std::function<void(bool gained)> focus = {};
    // Called with the text that is about to be pasted. If this function returns false, the control does not
    // insert the text.
    std::function<bool(const std::string& text)> paste = {};
};
// Adds a filter to a control. Returns false if it already has one.
bool FormsEditFilterNew(HWND control, EditFilter filter);

// Returns the modifiers that are active for a key. `key` and `flags` are the arguments of EditFilter::key.
// The key VK_BACKTAB is Tab with Shift, so the result then contains kModifierShift.
int16_t ModifiersOfKey(uint16_t key, uint16_t flags);

} // namespace forms
