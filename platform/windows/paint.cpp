// Invalidating, painting and scrolling windows.
#include "platform/windows/paint.h"

#include "platform/windows/drawing/space.h"
#include "platform/windows/layout.h"
#include "platform/windows/message.h"
#include "platform/windows/paint_internals.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

// Keeps track of the pixels of each window that still have to be painted, in the area `update`,
// which counts downwards from the window's top edge, while callers pass rectangles and regions
// that count upwards from the bottom. Invalidating adds to this area, and validating or
// WinBeginPaint takes pixels out of it. Update sends WM_PAINT where it is not empty, and scrolling
// moves it along with the pixels. Sending a message may release the desk's lock, so code that goes
// on afterwards must find its windows again by handle.
Box BoxOf(const Window* window, const RECTL* rect) {
    if (!rect) return window->Extent();
    // Top and bottom change sides: with a height of 100, yBottom = 10 and yTop = 30 become top 70
    // and bottom 90.
    return Common(window->Extent(),
                  {rect->xLeft, window->cy - rect->yTop, rect->xRight, window->cy - rect->yBottom});
}

// Handle 0 means the whole window, but an unknown handle gives an empty area.
Area AreaOf(const Window* window, HRGN handle) {
    if (!handle) return window->Extent();
    Region* region = FindObject(Objects().regions, handle);
    return region ? Flipped(region->area, window->cy) & Area(window->Extent()) : Area();
}

// Goes down through the children whether they are visible or not. Each child gets the area in its
// own coordinates: for a child at left 10, top 20, the point (15, 25) becomes (5, 5).
void Validate(Window* window, const Area& area, bool children) {
    // After a window has become smaller, some invalid pixels can be outside of it. They are removed, too.
    window->update = (window->update - area) & Area(window->Extent());
    if (!children) return;
    for (Window* child = window->top; child; child = child->below) {
        Box place = child->InParent();
        Validate(child, area.Moved(-place.left, -place.top), true);
    }
}

// Lists a window before its children, so parents are painted first. A hidden child is skipped
// together with everything inside it. The visibility of the first window is left to the caller.
void ListStale(Window* window, std::vector<HWND>& list) {
    if (!window->update.Empty()) list.push_back(window->handle);
    for (Window* child = window->top; child; child = child->below)
        if (child->Visible()) ListStale(child, list);
}

// Collects handles before it sends anything, since a program that handles WM_PAINT can destroy
// windows or change their order.
void Update(Lock& lock, Window* window) {
    if (!OnScreen(window) || UpdatesOff(window)) return;
    std::vector<HWND> list;
    ListStale(window, list);
    for (HWND handle : list) {
        Window* stale = TheDesk().Find(handle);
        // A window that has been painted meanwhile has an empty area by now and gets no second
        // message.
        if (stale && !stale->update.Empty()) Tell(lock, handle, WM_PAINT, 0, 0);
    }
}

// Moves pixels to the area `target`, by the distances `right` and `down`. The area and the distances are in
// units (logical pixels). At the scale of `pixels`, each distance must also be a whole number of device
// pixels. The target may overlap the source.
void MovePixels(Pixmap& pixels, const Area& target, int32_t right, int32_t down) {
    std::vector<Box> boxes(target.Boxes().begin(), target.Boxes().end());
    for (Box& box : boxes) box = pixels.scale.Pixels(box);
    const int32_t dx = pixels.scale.Pixel(right), dy = pixels.scale.Pixel(down);
    // The boxes that are ahead in the direction of the movement come first. So no pixel is overwritten before
    // it has been copied.
    std::sort(boxes.begin(), boxes.end(), [&](const Box& a, const Box& b) {
        // When pixels move down, the lowest boxes must go first, and when they move up, the
        // highest. Among boxes with the same top, the horizontal direction decides in the same
        // way.
        if (a.top != b.top) return dy > 0 ? a.top > b.top : a.top < b.top;
        return dx > 0 ? a.left > b.left : a.left < b.left;
    });
    for (const Box& box : boxes) {
        size_t bytes = size_t(box.right - box.left) * 4;
        for (int32_t i = 0; i < box.bottom - box.top; i++) {
            // The rows of a box follow the same rule. With dy = 5 and target rows 10 to 19, row 19
            // is copied from 14 first. Starting at the top would overwrite row 10 before row 15 is
            // copied from it.
            int32_t y = dy > 0 ? box.bottom - 1 - i : box.top + i;
            // If dy is 0, source and target share a row and may overlap, which memmove allows and
            // memcpy does not.
            std::memmove(pixels.Row(y) + box.left, pixels.Row(y - dy) + box.left - dx, bytes);
        }
    }
}

} // namespace

bool UpdatesOff(const Window* window) {
    for (; window; window = window->parent)
        if (window->updatesOff) return true;
    return false;
}

// Does nothing in a thread without a queue. The handles are copied first because painting may
// release the lock, and then neither the pointers nor the queue's list can be relied on.
void PaintAtOnce(Lock& lock) {
    Queue* queue = ThisThread().queue.get();
    if (!queue) return;
    std::vector<HWND> list;
    for (Window* window : queue->stale)
        if (window->style & WS_SYNCPAINT) list.push_back(window->handle);
    for (HWND handle : list)
        if (Window* window = TheDesk().Find(handle)) Update(lock, window);
}

} // namespace platform

using namespace platform;

bool WinInvalidateRect(HWND handle, const RECTL* rect, bool children) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window) return false;
    Invalidate(window, BoxOf(window, rect), children);
    PaintAtOnce(lock);
    return true;
}

bool WinInvalidateRegion(HWND handle, HRGN region, bool children) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window) return false;
    Invalidate(window, AreaOf(window, region), children);
    PaintAtOnce(lock);
    return true;
}

bool WinValidateRect(HWND handle, const RECTL* rect, bool children) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (window) Validate(window, BoxOf(window, rect), children);
    return window;
}

bool WinValidateRegion(HWND handle, HRGN region, bool children) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (window) Validate(window, AreaOf(window, region), children);
    return window;
}

// The rectangle is cleared before the checks, so it is empty whenever the result is false. A
// window that is not on the screen reports nothing to paint, even if its area is not empty.
bool WinQueryUpdateRect(HWND handle, RECTL* rect) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    *rect = {};
    if (!window || window->update.Empty() || !OnScreen(window)) return false;
    *rect = ToRect(window->update.Bounds(), window->cy);
    return true;
}

RegionKind WinQueryUpdateRegion(HWND handle, HRGN region) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    Region* result = window ? FindObject(Objects().regions, region) : nullptr;
    if (!result) return RGN_ERROR;
    if (result->clipOf) return Fail(PMERR_REGION_IS_CLIP_REGION), RGN_ERROR;
    // Replaces what the region contained, unlike WinScrollWindow, which adds to its region.
    result->area = OnScreen(window) ? Flipped(window->update, window->cy) : Area();
    return KindOf(result->area);
}

bool WinUpdateWindow(HWND handle) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (window) Update(lock, window);
    return window;
}

bool WinEnableWindowUpdate(HWND handle, bool enable) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window) return false;
    // Fails for HWND_DESKTOP. If its updates were off, no window on the screen could be painted.
    if (!window->parent) return Fail(PMERR_INVALID_PARAMETER);
    window->updatesOff = !enable;
    TheDesk().layout++;
    // `missed` is cleared as it is read, so the whole window becomes invalid just once. A call
    // that switches updates off leaves the flag alone.
    if (enable && std::exchange(window->missed, false)) Invalidate(window, window->Extent(), true);
    if (enable && window->queue) Wake(window->queue);
    return true;
}

HPS WinBeginPaint(HWND handle, RECTL* rect) {
    Lock lock(TheDesk().mutex);
    if (rect) *rect = {};
    Window* window = FindOrFail(handle);
    if (!window) return 0;
    HPS ps = NewWindowSpace(window);
    // The area is taken away before the program draws. Pixels that become invalid during painting
    // therefore collect in a new area and are not lost.
    Area area = std::exchange(window->update, {});
    if (rect && !area.Empty()) *rect = ToRect(area.Bounds(), window->cy);
    Space& space = *Objects().spaces[ps];
    space.limit = std::move(area);
    space.overChildren = false;
    return ps;
}

bool WinEndPaint(HPS ps) { return WinReleasePS(ps); }

RegionKind WinScrollWindow(HWND handle, int32_t dx, int32_t dy, const RECTL* rect, HRGN region,
                           uint32_t flags) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    Window* window = FindOrFail(handle);
    // Windows of other processes cannot be scrolled from here.
    if (!window || window->process) return RGN_ERROR;
    Region* result = region ? FindObject(Objects().regions, region) : nullptr;
    if (region && !result) return RGN_ERROR;
    bool children = flags & SW_SCROLLCHILDREN;
    Area area = OwnedBy(window, children) & Area(BoxOf(window, rect));
    int32_t down = -dy; // areas count downwards
    // The pixels whose source also lies in the area can be copied. With rows 0 to 100 and dy = 10,
    // the content moves up, rows 0 to 90 are kept and 90 to 100 are uncovered. If a distance is
    // not a whole number of device pixels, nothing is copied and the whole area counts as
    // uncovered.
    Area kept = desk.scale.Keeps(dx) && desk.scale.Keeps(dy) ? area.Moved(dx, down) & area : Area();
    Area uncovered = area - kept;

    if (Window* top = SurfaceWindow(window); top && top->pixels && !area.Empty()) {
        POINTL offset = OffsetInTop(window);
        MovePixels(*top->pixels, kept.Moved(offset.x, offset.y), dx, down);
        PixelsChanged(top, Moved(area.Bounds(), offset.x, offset.y));
    }
    // Invalid pixels travel with the content: with dy = 10, invalid rows 50 to 60 become 40 to 50.
    // They are removed at the old place before they are added at the new one, because the two may
    // overlap.
    Area moving = window->update & area;
    window->update -= moving;
    window->update |= moving.Move(dx, down) & kept;
    if (children) {
        for (Window* child = window->top; child; child = child->below) {
            // With a rectangle, a child that it touches even partly moves as a whole, and the
            // others stay.
            if (child->process || (rect && !Meet(child->InParent(), BoxOf(window, rect)))) continue;
            child->x += dx;
            child->y += dy;
            ShareWindow(child);
        }
        desk.layout++;
    }
    if (flags & SW_INVALIDATERGN) Invalidate(window, uncovered, true);
    if (result) result->area |= Flipped(uncovered, window->cy);
    RegionKind kind = KindOf(uncovered);
    // This comes last because it may release the lock, after which `window` may no longer exist.
    PaintAtOnce(lock);
    return kind;
}
