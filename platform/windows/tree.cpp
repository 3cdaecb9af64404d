// The window tree: parents, children and their order.
#include "platform/windows/tree.h"

#include "platform/windows/backdrop.h"
#include "platform/windows/focus.h"
#include "platform/windows/layout.h"
#include "platform/windows/message.h"
#include "platform/windows/session/members.h"
#include "platform/windows/window_internals.h"

#include <cstring>

namespace platform {

// Closes the gap between the siblings. At an end of the list, the parent's `top` or `bottom` takes
// the place of the missing sibling's link. The window keeps its own children, and can be passed to
// Link afterwards.
void Unlink(Window* window) {
    RequireLock();
    Window* parent = window->parent;
    if (!parent) return;
    (window->above ? window->above->below : parent->top) = window->below;
    (window->below ? window->below->above : parent->bottom) = window->above;
    window->parent = window->above = window->below = nullptr;
}

// If this process owns the screen, returns the lowest visible window of another process. Main windows fill
// the work area, and must stay below the returned window, so that the user can reach the other program.
static Window* LowestOverMainWindow() {
    // `screenOwner` is 0 if this process owns the screen. The search goes from the bottom upwards,
    // so the first match is the lowest; `process` is 0 for windows of this process.
    Window* window = TheDesk().screenOwner ? nullptr : TheDesk().screen->bottom;
    while (window && !(window->process && window->Visible())) window = window->above;
    return window;
}

// A lockup window takes precedence: while it exists, a system-modal window is not considered at
// all. Windows inside the lockup window are not held back.
Window* ModalFor(const Window* window) {
    if (Window* lockup = TheDesk().Find(TheDesk().lockup)) return IsWithin(window, lockup) ? nullptr : lockup;
    Window* modal = TheDesk().Find(TheDesk().modal);
    return modal && modal->process != window->process && OnScreen(modal) ? modal : nullptr;
}

// Returns the sibling that a window put on top must go directly behind, or null if it may be
// topmost. The modal window can be nested, so its top level window is used.
static Window* LowestThatStaysOver(const Window* window) {
    if (Window* modal = ModalFor(window)) return TopLevel(modal);
    return window->main ? LowestOverMainWindow() : nullptr;
}

// The window must not have a parent, because its old links are overwritten without repairing the
// old siblings. The chosen `above` decides everything: null means that the window becomes the
// topmost child.
void Link(Window* window, Window* parent, HWND behind) {
    Window* above = TheDesk().Find(behind);
    window->restacked = true;
    if (behind == HWND_BOTTOM) {
        // A window without WS_BACKDROP that goes to the bottom still stays over the siblings that
        // have this style. The loop climbs past them, and does nothing if the window has the style
        // itself.
        above = parent->bottom;
        while (above && above->style & ~window->style & WS_BACKDROP) above = above->above;
    } else if (!above || above->parent != parent) { // HWND_TOP, or a sibling that is gone
        above = parent == TheDesk().screen ? LowestThatStaysOver(window) : nullptr;
    }
    window->parent = parent;
    window->above = above;
    // With siblings A over B and `above` = A, the window gets B below it, and then both A and B
    // point to the window. If a neighbour is missing, the parent's `top` or `bottom` is set
    // instead.
    window->below = above ? above->below : parent->top;
    (window->below ? window->below->above : parent->bottom) = window;
    (above ? above->below : parent->top) = window;
}

// Also false if either argument is null.
bool IsWithin(const Window* window, const Window* parent) {
    while (window && window != parent) window = window->parent;
    return window != nullptr;
}

Window* TopLevel(Window* window) {
    RequireLock();
    Window* screen = TheDesk().screen;
    while (window != screen && window && window->parent != screen) window = window->parent;
    return window;
}

// If the parent has a parent, it is an ordinary window and the processes decide. Otherwise the
// parent is the screen or HWND_OBJECT, and only children of the screen are surfaces.
bool IsSurface(const Window* window) {
    const Window* parent = window->parent;
    return parent && (parent->parent ? parent->process != window->process : parent == TheDesk().screen);
}

Window* SurfaceWindow(Window* window) {
    while (window && window != TheDesk().screen && !IsSurface(window)) window = window->parent;
    return window;
}

bool OnScreen(const Window* window) {
    RequireLock();
    const Window* screen = TheDesk().screen;
    // A window inside HWND_OBJECT ends the loop with null and so is not on the screen, although
    // HWND_OBJECT has WS_VISIBLE.
    for (; window && window != screen; window = window->parent)
        if (!window->Visible()) return false;
    return window != nullptr;
}

POINTL ToScreen(const Window* window, POINTL at) {
    RequireLock();
    // Adds the offsets of the window and its parents, up to the root. Point 1, 2 of a child at 10,
    // 20 in a top level window at 100, 200 becomes 111, 222.
    for (; window->parent; window = window->parent) {
        at.x += window->x;
        at.y += window->y;
    }
    return at;
}

Window* WindowAt(Window* parent, int32_t x, int32_t y, bool deep, bool enabledOnly) {
    RequireLock();
    if (x < 0 || y < 0 || x >= parent->cx || y >= parent->cy) return nullptr;
    // Goes from the topmost child down, so that the first hit is the one the user sees.
    for (Window* child = parent->top; child; child = child->below) {
        if (!child->Visible()) continue;
        if (x < child->x || y < child->y || x >= child->x + child->cx || y >= child->y + child->cy) continue;
        if (enabledOnly && child->style & WS_DISABLED) break; // it covers the windows below it
        // The point is inside the child, so this recursive call never returns null.
        return deep ? WindowAt(child, x - child->x, y - child->y, true, enabledOnly) : child;
    }
    return parent;
}

} // namespace platform

using namespace platform;

HWND WinQueryWindow(HWND handle, WindowRelation relation) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window) return 0;
    Window* found = nullptr;
    switch (relation) {
    case QW_PARENT: found = window->parent; break;
    // The owner is returned as stored, without checking that it still exists.
    case QW_OWNER: return window->owner;
    case QW_TOP: found = window->top; break;
    case QW_BOTTOM: found = window->bottom; break;
    case QW_NEXT: found = window->below; break;
    case QW_PREV: found = window->above; break;
    case QW_FRAME: found = FrameOf(window); break;
    }
    return found ? found->handle : 0;
}

bool WinIsChild(HWND handle, HWND parentHandle) {
    Lock lock(TheDesk().mutex);
    Window* window = TheDesk().Find(handle);
    Window* parent = TheDesk().Find(parentHandle);
    return window && parent && window != parent && IsWithin(window, parent);
}

HWND WinWindowFromID(HWND handle, uint32_t id) {
    Lock lock(TheDesk().mutex);
    Window* parent = FindOrFail(handle);
    // Looks only at direct children. If several have the same ID, the topmost one is returned.
    for (Window* child = parent ? parent->top : nullptr; child; child = child->below)
        if (child->id == id) return child->handle;
    return 0;
}

HWND WinWindowFromPoint(HWND handle, const POINTL* at, bool deep) {
    Lock lock(TheDesk().mutex);
    Window* parent = FindOrFail(handle);
    Window* found = parent ? WindowAt(parent, at->x, at->y, deep, false) : nullptr;
    return found ? found->handle : 0;
}

bool WinSetOwner(HWND handle, HWND owner) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window || (owner && !FindOrFail(owner))) return false;
    // Windows without a queue in this process are rejected. So is an owner that is the window
    // itself or that it owns, even indirectly, because the chain of owners would become a circle
    // and Owns would not end.
    if (!window->queue || Owns(window, TheDesk().Find(owner))) return Fail(PMERR_INVALID_PARAMETER);
    SetOwner(window, owner);
    ShareWindow(window);
    return true;
}

bool WinSetParent(HWND handle, HWND parentHandle, bool redraw) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    Window* window = FindOrFail(handle);
    Window* parent = window ? FindOrFail(parentHandle) : nullptr;
    if (!parent) return false;
    // A window cannot move into itself or into its own descendants, because the tree would become
    // a circle. FitsInto counts the descendants, which move along.
    if (!window->queue || IsWithin(parent, window) || !FitsInto(window, parent))
        return Fail(PMERR_INVALID_PARAMETER);
    if (window->parent == parent) return true;

    uint32_t visible = window->style & WS_VISIBLE;
    {
        // The window is hidden at its old place while it is still linked there, and shown again
        // only after Link, so that each LayoutChange sees the window under one parent.
        LayoutChange change(window, window->InParent());
        window->style &= ~WS_VISIBLE;
        change.Finish();
    }
    Unlink(window);
    Link(window, parent, HWND_TOP);
    if (visible && redraw) {
        LayoutChange change(window, window->InParent());
        window->style |= visible;
        change.Finish();
    } else {
        // No LayoutChange runs here, so the layout counter and the other processes are brought up
        // to date directly.
        window->style |= visible;
        desk.layout++;
        ShareWindow(window);
    }
    // The new parent may be hidden or inside HWND_OBJECT.
    if (!OnScreen(window)) Leave(lock, handle);
    return true;
}

bool WinMapWindowPoints(HWND fromHandle, HWND toHandle, POINTL* points, int count) {
    Lock lock(TheDesk().mutex);
    Window* from = FindOrFail(fromHandle);
    Window* to = from ? FindOrFail(toHandle) : nullptr;
    if (!to) return false;
    // The difference between the two origins applies to every point. With origins at 100, 50 and
    // 30, 20, each point moves by 70, 30.
    POINTL a = ToScreen(from, {}), b = ToScreen(to, {});
    for (int i = 0; i < count; i++) {
        points[i].x += a.x - b.x;
        points[i].y += a.y - b.y;
    }
    return true;
}
