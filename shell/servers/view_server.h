// Functions that are common to all windows of the viewer's views.
#pragma once

#include "platform/windows/window.h"
#include "viewer/view/view.h"

#include <optional>

namespace shell {

// Creates a visible window for a view, at `rect` in its parent's window. If `id` is 0, the window gets a new
// identifier.
HWND NewViewWindow(UIView* view, const UIRect32& rect, const char* windowClass, uint32_t id = 0);
uint32_t NewWindowId();

// Returns a table of functions (server) for views that need only simple windows. `create` creates such a
// window.
UIViewServer PlainViewServer(const char* name, decltype(UIViewServer::Create) create);

// Moves the window of a view to the view's position. Must be called for all children of a view whose height
// changes, because window coordinates begin at the bottom.
void PlaceViewWindow(UIView* view);

// Converts an SB_ command to the viewer's scroll event. Returns nothing for the end of a scroll.
std::optional<UIScrollEvent> ScrollEventOf(uint16_t command);

// Scrolls with the mouse wheel, in the direction of `message` (WM_VSCROLL or WM_HSCROLL). Uses the scroll bar
// for this direction inside `view`, or inside the nearest view around it that has one.
void ScrollByWheel(UIView* view, uint32_t message, MPARAM command);

} // namespace shell
