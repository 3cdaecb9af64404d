// The view class "UIButton": a push button with an icon, a text or both. A button that has neither a click
// procedure nor a repeat procedure is drawn flat, as a label.
#pragma once

#include "viewer/view/view.h"

#include <functional>

using UIButtonProc = void (*)(UIView* button, RTWord clientData);
using UIButtonDrawProc = void (*)(UIView* button, RTWord clientData, UICanvas* canvas,
                                  const UIRect32* content);

// The values of a button, which are set with UIViewSetValue. Only kButtonClickData can be read.
enum UIButtonTag : int32_t {
    kButtonClickProc, // a UIButtonProc, called when the mouse is released over the button
    kButtonClickData,
    kButtonEnabled,
    kButtonDrawProc, // a UIButtonDrawProc, called after the content was drawn
    kButtonDrawData,
    kButtonRepeatProc, // a UIButtonProc, called repeatedly while the mouse is held down over the button
    kButtonRepeatData,
    kButtonText,     // a string, which is copied
    kButtonFontName, // a string, which is copied
    kButtonFontSize,
    kButtonFontStyle,
    kButtonHInset,
    kButtonVInset,
    kButtonIcon,
    kButtonAutoSize, // the desired size is calculated from the icon and the text
    kButtonPressed,
    // Whether the font size follows the button's height. It is then 6 less than the height, but at least 10.
    // True initially.
    kButtonFontFollowsHeight,
};

// The font size of the buttons beside a scroll bar, whatever their height is.
inline constexpr int32_t kStatusRowFontSize = 11;

// Draws a push button that is only a rectangle of `view`, such as a button of the toolbar. `icon` and `text`
// may be null.
VELX_API void UIButtonDrawInView(UIView* view, const UIRect32* rect, RTBool pressed, UIIcon icon,
                                 const char* text, const char* fontName, int32_t fontSize, int32_t fontStyle,
                                 RTBool enabled);
// Follows the mouse until its button is released, and draws the push button in `rect` as pressed or released.
// If the mouse is released over `rect`, inverts `*state` and returns true.
VELX_API RTBool UIButtonTrackPress(UIView* view, const UIRect32* rect, RTBool* state, UIIcon icon,
                                   const char* text, const char* fontName, int32_t fontSize,
                                   int32_t fontStyle);

namespace viewer {

extern const UIViewHandler buttonClass;

// Follows the mouse from a press inside `area` until the mouse button is released. Calls `crossed` each time
// the mouse leaves `area` or comes back. Returns whether the mouse was released inside `area`. Returns false
// if the view has been destroyed meanwhile, for example because its document was closed.
//
// Call this only while the view handles a click. Otherwise, the memory of a destroyed view could be freed
// during the call.
bool FollowPress(UIView* view, const UIRect32& area, const std::function<void(bool isInside)>& crossed);

} // namespace viewer
