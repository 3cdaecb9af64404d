// Functions that are common to all windows of the viewer's views.
#pragma once

#include "platform/windows/window.h"
#include "viewer/view/view.h"

#include <optional>

namespace shell {

// Creates a visible window for a view, at the position `rect` in the window of its parent view. If `id` is 0,
// the window gets a new identifier.
HWND NewViewWindow(UIView* view, const UIRect32& rect, const char* windowClass, uint32_t id = 0);
uint32_t NewWindowId();

// Returns a table of functions (server) for views that need only simple windows. `create` creates the window
// of a view. The other functions move, show, enable, update and destroy it.
UIViewServer PlainViewServer(const char* name, decltype(UIViewServer::Create) create);

// Moves the window of a view to the view's position. Window coordinates begin at the bottom, and view
// coordinates at the top. So when the height of a parent changes, this must be called for all its children.
void PlaceViewWindow(UIView* view);

// Converts an SB_ command of the platform to the viewer's scroll event. Returns nothing for the end of a
// scroll.
std::optional<UIScrollEvent> ScrollEventOf(uint16_t command);

// Scrolls with the mouse wheel: vertically if `message` is WM_VSCROLL, horizontally if it is WM_HSCROLL. Uses
// the scroll bar inside `view`, or inside the nearest view around it that has a scroll bar for this
// direction.
void ScrollByWheel(UIView* view, uint32_t message, MPARAM command);

} // namespace shell
