// What the user sees while filling in: appearances, pressed buttons, the focus, pointers. Widgets must lie on
// the current page.
#pragma once

#include "viewer/base/types.h"

#include <functional>

namespace forms {

// N, R or D, for the widget's present state. False if it has none.
bool DrawAppearance(UIPageView* pageView, RTAtom which, LumObj annot);
// The same over existing pixels, which must not show through.
void ReplaceAppearance(UIPageView* pageView, RTAtom which, LumObj annot);
bool HasAppearance(LumObj annot, RTAtom which);

void ShowPressed(UIPageView* pageView, LumObj annot, bool pressed); // as its highlight mode says
void ForgetPressed();                                               // the next drawing shows it released
void ShowHovered(UIPageView* pageView, LumObj annot, bool hovered);
RTAtom CurrentAppearance(LumObj annot); // which one these two have called for

void DrawFocusFrame(UIPageView* pageView, LumObj annot);

UIRect DropButtonRect(UIPageView* pageView, LumObj annot);
void DrawDropButton(UIPageView* pageView, LumObj annot, bool pressed);

// Follows the pointer until the button comes up, and calls show(inside) at each change. Returns whether it
// ended inside. It begins inside, and the caller has shown that.
bool TrackPointer(UIPageView* pageView, const UIRect& rect, const std::function<void(bool inside)>& show);

// Procedures of the kinds (widgets/kind.h).
bool DrawWhileActive(LumObj annot, UIPageView* pageView, bool active);
bool DrawCombo(LumObj annot, UIPageView* pageView, bool active);
bool ShowFieldCursor(LumObj annot, UIPageView* pageView, int16_t x, int16_t y);
bool ShowArrowCursor(LumObj annot, UIPageView* pageView, int16_t x, int16_t y);
bool ShowComboCursor(LumObj annot, UIPageView* pageView, int16_t x, int16_t y);

} // namespace forms
