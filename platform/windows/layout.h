// Determines which window owns each pixel, and copies or invalidates pixels when that changes (layout.cpp).
//
// Call these functions with the desk's lock.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk.h"

namespace platform {

// Returns the part of a window that it may draw on, in the window's coordinates. If `withChildren` is true,
// the result includes the parts of the windows inside it.
Area OwnedBy(const Window* window, bool withChildren);
// Returns the part of a window and of the windows inside it that the user can see, in the window's
// coordinates.
Area ShownOf(const Window* window);
// Returns the rectangle of a window on the screen. Coordinates grow downwards.
Box ScreenBox(const Window* window);
// Marks a part of a window as invalid, so that it will be painted. `area` is in the window's coordinates. It
// must be inside the part on which the window may draw (see OwnedBy).
void MakeStale(Window* window, const Area& area);
// Invalidates the part of `area` on which the window may draw. If `children` is true, does the same for the
// windows inside it.
void Invalidate(Window* window, const Area& area, bool children);
// Returns the position of the window's top left corner in its surface, in units (logical pixels). The surface
// is the window whose pixels `window` draws on: `window` itself, or a window around it.
POINTL OffsetInTop(const Window* window);
// Records that a part of the surface `top` has changed and must be shown.
void PixelsChanged(const Window* top, const Box& box);

// A change of the position, size, order or visibility of `window`. Create this object before the change, and
// call Finish after it. Finish copies the pixels that are still valid to their new positions, so that only
// the other parts of the windows must be painted again.
//
// `area` is a box in the parent that contains the window before and after the change.
class LayoutChange {
public:
    LayoutChange(Window* window, const Box& area);
    void Finish();

private:
    struct Share {
        Window* window;
        POINTL offset;
        Area owned; // in the surface's coordinates
    };
    void Rearrange();
    static void Divide(Window* window, POINTL offset, Area area, std::vector<Share>& shares);

    Window* window_;
    // The outermost window that may have to be painted again because of the change. This is the parent of
    // `window_`, or `window_` itself if it has pixels of its own (IsSurface).
    Window* root_;
    Box area_;
    bool isTop_;
    std::vector<Share> before_;
    std::shared_ptr<Pixmap> pixels_;
};

} // namespace platform
