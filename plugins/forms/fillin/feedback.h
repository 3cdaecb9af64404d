// Draws widgets while the user fills in a form. The widgets must be on the current page.
#pragma once

#include "viewer/base/types.h"

#include <functional>

namespace forms {

// Draws a widget's appearance for its present state. `which` is N (normal), R (rollover) or D (down). Returns
// false if there is no such appearance.
bool DrawAppearance(UIPageView* pageView, RTAtom which, LumObj annot);
// Draws a widget's appearance over the one on the screen. If the widget has no background, the page below it
// is drawn again, too, because the old appearance would show through.
void ReplaceAppearance(UIPageView* pageView, RTAtom which, LumObj annot);
bool HasAppearance(LumObj annot, RTAtom which);

void ShowPressed(UIPageView* pageView, LumObj annot, bool pressed); // in the widget's highlight mode
void ForgetPressed(); // The next drawing shows the widget released.
void ShowHovered(UIPageView* pageView, LumObj annot, bool hovered);
RTAtom CurrentAppearance(LumObj annot); // N, R or D: normal, under the pointer or pressed

void DrawFocusFrame(UIPageView* pageView, LumObj annot);

UIRect DropButtonRect(UIPageView* pageView, LumObj annot);
void DrawDropButton(UIPageView* pageView, LumObj annot, bool pressed);

// Follows the mouse pointer, which must be inside `rect` at first, until the button is released. Calls `show`
// when the pointer leaves or enters `rect`. Returns whether the button was released inside.
bool TrackPointer(UIPageView* pageView, const UIRect& rect, const std::function<void(bool inside)>& show);

// These functions are the procedures `draw` and `adjustCursor` of several kinds of widgets (widgets/kind.h).
bool DrawWhileActive(LumObj annot, UIPageView* pageView, bool active);
bool DrawCombo(LumObj annot, UIPageView* pageView, bool active);
bool ShowFieldCursor(LumObj annot, UIPageView* pageView, int16_t x, int16_t y);
bool ShowArrowCursor(LumObj annot, UIPageView* pageView, int16_t x, int16_t y);
bool ShowComboCursor(LumObj annot, UIPageView* pageView, int16_t x, int16_t y);

} // namespace forms
