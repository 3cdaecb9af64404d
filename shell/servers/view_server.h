// What the shell's kinds of view windows have in common.
#pragma once

#include "platform/windows/window.h"
#include "viewer/view/view.h"

#include <optional>

namespace shell {

// A visible window of a class for a view, at a rectangle of its parent's client area. With the
// identifier 0 it gets one that no other has.
HWND NewViewWindow(UIView* view, const UIRect32& rect, const char* windowClass, uint32_t id = 0);
uint32_t NewWindowId();

// A server for such windows that can move, show, enable, update and destroy them, and no more.
UIViewServer PlainViewServer(const char* name, decltype(UIViewServer::Create) create);

// Puts the window of a view where the view is. Window coordinates start at the bottom and view
// coordinates at the top, so a parent whose height changes must call this for all its children.
void PlaceViewWindow(UIView* view);

// What an SB_ command means to a view; nothing for the end of a scroll.
std::optional<UIScrollEvent> ScrollEventOf(uint16_t command);

// Scrolls the nearest view that has a scroll bar in that direction, as the bar's arrow would.
void ScrollByWheel(UIView* view, uint32_t message, MPARAM command);

} // namespace shell
