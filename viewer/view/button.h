// The view class "UIButton": a push button with an icon, a text or both. One that has neither a click
// nor a repeat procedure is a flat label.
#pragma once

#include "viewer/view/view.h"

#include <functional>

using UIButtonProc = void (*)(UIView* button, RTWord clientData);
using UIButtonDrawProc = void (*)(UIView* button, RTWord clientData, UICanvas* canvas,
                                  const UIRect32* content);

// Only kButtonClickData can be read.
enum UIButtonTag : int32_t {
    kButtonClickProc, // a UIButtonProc, called when the mouse is released over the button
    kButtonClickData,
    kButtonEnabled,
    kButtonDrawProc, // a UIButtonDrawProc, called after the content was drawn
    kButtonDrawData,
    kButtonRepeatProc, // a UIButtonProc, called again and again while the button is held
    kButtonRepeatData,
    kButtonText,     // copied
    kButtonFontName, // copied
    kButtonFontSize,
    kButtonFontStyle,
    kButtonHInset,
    kButtonVInset,
    kButtonIcon,
    kButtonAutoSize, // the desired size follows the content
    kButtonPressed,
    kButtonFontFollowsHeight, // unless it is switched off, the font is 6 units smaller than the button is
                              // high
};

// For the buttons beside a scroll bar, whose font does not follow the height of their row.
inline constexpr int32_t kStatusRowFontSize = 11;

// A button that is only a rectangle of another view, as those of the toolbar are. Icon and text may be null.
VELX_API void UIButtonDrawInView(UIView* view, const UIRect32* rect, RTBool pressed, UIIcon icon,
                                 const char* text, const char* fontName, int32_t fontSize, int32_t fontStyle,
                                 RTBool enabled);
// Follows the mouse until it is released. Over the rectangle that flips the state and returns true.
VELX_API RTBool UIButtonTrackPress(UIView* view, const UIRect32* rect, RTBool* state, UIIcon icon,
                                   const char* text, const char* fontName, int32_t fontSize,
                                   int32_t fontStyle);

namespace viewer {

extern const UIViewHandler buttonClass;

// Follows the mouse from a press in the area until it is released. Calls `crossed` each time it leaves the
// area or comes back. Returns whether it was released there.
bool FollowPress(UIView* view, const UIRect32& area, const std::function<void(bool isInside)>& crossed);

} // namespace viewer
