// The position, size, order and visibility of windows.
#include "platform/windows/place.h"

#include "platform/windows/focus.h"
#include "platform/windows/layout.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/paint_internals.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

#include <algorithm>

namespace platform {

namespace {

// Changes where windows are, how they are stacked, and whether they are visible or enabled.
// Requests for a new place go through SetPlace, which lets the window adjust the request, has
// Apply change the data, and then reports the result by messages. Apply itself sends none.
// Requests for a window of another process are passed on as messages to that window. Since the
// lock may be released during a message, windows are looked up again by handle before they are
// used further.
SWP PlaceOf(const Window* window) {
    return {uint32_t(window->Visible() ? SWP_SHOW : SWP_HIDE) | window->placement,
            window->cx,
            window->cy,
            window->x,
            window->y,
            window->above ? window->above->handle : HWND(HWND_TOP),
            window->handle};
}

// Changes a window as the flags of `to` say, without sending messages. Returns false if position, size, order
// and visibility stay the same.
bool Apply(Window* window, const SWP& to) {
    // Values outside the limits are moved to the nearest limit rather than refused, and a negative
    // size becomes 0.
    int32_t x = to.fl & SWP_MOVE ? std::clamp(to.x, -kFarthest, kFarthest) : window->x;
    int32_t y = to.fl & SWP_MOVE ? std::clamp(to.y, -kFarthest, kFarthest) : window->y;
    int32_t cx = window->cx, cy = window->cy;
    if (to.fl & SWP_SIZE) {
        cx = std::clamp(to.cx, 0, kLargest);
        cy = std::clamp(to.cy, 0, kLargest);
    }
    // If both flags are set, SWP_SHOW wins.
    bool visible = to.fl & SWP_SHOW ? true : to.fl & SWP_HIDE ? false : window->Visible();
    // A window cannot be placed behind itself, and moving the top window to the top or the bottom
    // one to the bottom changes nothing. Any other target counts as a change, even if the window
    // is already there.
    bool order = to.fl & SWP_ZORDER && to.hwndInsertBehind != window->handle;
    if (order && to.hwndInsertBehind == HWND_TOP && !window->above) order = false;
    if (order && to.hwndInsertBehind == HWND_BOTTOM && !window->below) order = false;
    if (to.fl & (SWP_MINIMIZE | SWP_MAXIMIZE | SWP_RESTORE)) {
        // The normal place is saved only while the window is neither minimized nor maximized. If
        // it is maximized and then minimized, `normal` still holds the place from before both.
        // SWP_RESTORE sets `placement` to 0, but position and size still come from the other
        // fields of `to`.
        if (!window->placement) window->normal = PlaceOf(window);
        window->placement = to.fl & (SWP_MINIMIZE | SWP_MAXIMIZE);
        ShareWindow(window);
    }
    if (x == window->x && y == window->y && cx == window->cx && cy == window->cy &&
        visible == window->Visible() && !order)
        return false;

    Box area = window->InParent();
    // Positions count upwards from the parent's bottom edge, boxes downwards from its top. In a
    // parent 600 high, a window with y = 100 and cy = 200 has its top at 300 and its bottom at
    // 500.
    int32_t upper = window->parent->cy - y - cy;
    Box next = {x, upper, x + cx, upper + cy};
    // A window that was hidden affects only its new place, and one that is being hidden only its
    // old place. If it stays visible, the box around both is used.
    if (!window->Visible())
        area = next;
    else if (visible) {
        area = {std::min(area.left, next.left), std::min(area.top, next.top),
                std::max(area.right, next.right), std::max(area.bottom, next.bottom)};
    }
    // Must be worked out before the new size is stored, or the sizes compared would be equal.
    bool anew = (cx != window->cx || cy != window->cy) && window->type->style & CS_SIZEREDRAW;
    // Is created while the window still has its old place and finished once everything has
    // changed, so the changes to position, style and order belong between the two.
    LayoutChange change(window, area);
    window->x = x, window->y = y, window->cx = cx, window->cy = cy;
    window->style = (window->style & ~WS_VISIBLE) | (visible ? uint32_t(WS_VISIBLE) : 0);
    if (order) {
        Window* parent = window->parent;
        Unlink(window);
        Link(window, parent, to.hwndInsertBehind);
    }
    change.Finish();
    if (anew) Invalidate(window, window->Extent(), false);
    if (order && to.hwndInsertBehind == HWND_TOP) RaiseOwned(window);
    return true;
}

// Takes `to` by value, because the window may change it while handling WM_ADJUSTWINDOWPOS, and the
// caller's data must stay as it is.
bool SetPlace(Lock& lock, SWP to) {
    Desk& desk = TheDesk();
    Window* window = FindOrFail(to.hwnd);
    if (!window) return false;
    if (!window->parent) return Fail(PMERR_INVALID_PARAMETER); // the screen and HWND_OBJECT stay as they are
    HWND handle = to.hwnd;
    if (window->process) return Tell(lock, handle, kPlaceMessage, WordOf(&to), 0);
    // Fields that the flags leave out get the current values, so that the window sees a complete
    // place when it adjusts the request.
    if (!(to.fl & SWP_MOVE)) to.x = window->x, to.y = window->y;
    if (!(to.fl & SWP_SIZE)) to.cx = window->cx, to.cy = window->cy;
    MRESULT adjusted = 0;
    if (!(to.fl & SWP_NOADJUST)) {
        adjusted = Tell(lock, handle, WM_ADJUSTWINDOWPOS, WordOf(&to), 0);
        window = desk.Find(handle);
        if (!window || !window->parent) return false;
        // The message handler could have overwritten the handle in the structure.
        to.hwnd = handle;
    }

    // WM_SHOW is sent only if the visibility will really change, and before it does.
    bool willShow = to.fl & SWP_SHOW && !window->Visible(), willHide = to.fl & SWP_HIDE && window->Visible();
    if (willShow || willHide) {
        Tell(lock, handle, WM_SHOW, willShow, 0);
        window = desk.Find(handle);
        if (!window || !window->parent) return false;
    }
    // The old place is taken only now, as the handlers of the messages above may have moved the
    // window.
    SWP places[2] = {to, PlaceOf(window)};
    if (Apply(window, to)) {
        const SWP& old = places[1];
        // The new place and the class style are copied, because the window may be destroyed during
        // the messages that follow.
        SWP now = PlaceOf(window);
        uint32_t type = window->type->style;
        // Apply may have limited the values, so the window is told the real ones instead of those
        // requested.
        places[0].x = now.x, places[0].y = now.y, places[0].cx = now.cx, places[0].cy = now.cy;
        Tell(lock, handle, WM_WINDOWPOSCHANGED, WordOf(&places[0]), 0);
        if (now.cx != old.cx || now.cy != old.cy)
            Tell(lock, handle, WM_SIZE, Words(old.cx, old.cy), Words(now.cx, now.cy));
        if (type & CS_MOVENOTIFY && (now.x != old.x || now.y != old.y)) Tell(lock, handle, WM_MOVE, 0, 0);
        if (willHide || to.fl & SWP_MINIMIZE) Leave(lock, handle);
    }
    // Activation does not depend on a change of place. The window can prevent it by returning
    // AWP_ACTIVATE from WM_ADJUSTWINDOWPOS.
    if (to.fl & SWP_ACTIVATE && !(adjusted & AWP_ACTIVATE)) Activate(lock, handle);
    PaintAtOnce(lock);
    return true;
}

} // namespace

void Enable(Lock& lock, Window* window, bool enable, HWND dialog) {
    const HWND handle = window->handle; // the window may be destroyed meanwhile
    std::vector<HWND>& by = window->disabledBy;
    const bool wasEnabled = !(window->style & WS_DISABLED);
    if (!wasEnabled && by.empty()) by.push_back(0); // it was disabled through its style
    // Erasing first keeps each dialog in the list at most once. If dialogs 5 and 7 have disabled
    // the window, enabling it for 5 leaves 7 in the list and the window disabled. Enabling it for
    // 7 empties the list and enables the window.
    std::erase(by, dialog);
    if (!enable) by.push_back(dialog);
    // The window was enabled and the list is still empty, or it was disabled and the list is not.
    // Neither changes the style, so no message is sent.
    if (wasEnabled == by.empty()) return;
    window->style ^= WS_DISABLED;
    ShareWindow(window);
    // The focus may not stay inside a disabled window. Only `handle` is used after this.
    if (!enable && TheDesk().focus && IsWithin(TheDesk().Find(TheDesk().focus), window)) Focus(lock, 0);
    Tell(lock, handle, WM_ENABLE, enable, 0);
}

bool EnableFor(HWND dialog, HWND handle, bool enable) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window) return false;
    // Enabling a window without a parent succeeds without doing anything, and disabling it fails.
    if (!window->parent) return enable || Fail(PMERR_INVALID_PARAMETER);
    // If a dialog disables or enables a window of another process, this function does not wait for that
    // process, which may hang.
    if (window->process && dialog) return Notify(handle, kEnableMessage, enable, dialog), true;
    if (window->process) return Tell(lock, handle, kEnableMessage, enable, 0);
    Enable(lock, window, enable, dialog);
    return true;
}

} // namespace platform

using namespace platform;

bool WinSetWindowPos(HWND window, HWND behind, int32_t x, int32_t y, int32_t cx, int32_t cy, uint32_t flags) {
    Lock lock(TheDesk().mutex);
    return SetPlace(lock, {flags, cx, cy, x, y, behind, window});
}

bool WinSetMultWindowPos(const SWP* places, int count) {
    Lock lock(TheDesk().mutex);
    bool all = true;
    // Goes on after a failure, so one bad entry does not stop the others. The result is true only
    // if every call succeeded.
    for (int i = 0; i < count; i++) all &= SetPlace(lock, places[i]);
    return all;
}

bool WinShowWindow(HWND window, bool show) {
    Lock lock(TheDesk().mutex);
    // The zeros for position and size have no effect without SWP_MOVE and SWP_SIZE.
    return SetPlace(lock, {uint32_t(show ? SWP_SHOW : SWP_HIDE) | SWP_NOADJUST, 0, 0, 0, 0, 0, window});
}

bool WinQueryWindowPos(HWND handle, SWP* place) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (window) *place = PlaceOf(window);
    return window;
}

bool WinQueryWindowRect(HWND handle, RECTL* rect) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    *rect = window ? RECTL{0, 0, window->cx, window->cy} : RECTL{};
    return window;
}

bool WinIsWindowVisible(HWND handle) {
    Lock lock(TheDesk().mutex);
    Window* window = TheDesk().Find(handle);
    return window && OnScreen(window);
}

bool WinIsWindowShowing(HWND handle) {
    Lock lock(TheDesk().mutex);
    const Window* window = TheDesk().Find(handle);
    return window && !ShownOf(window).Empty();
}

bool WinEnableWindow(HWND window, bool enable) { return EnableFor(0, window, enable); }

bool WinIsWindowEnabled(HWND handle) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    // A window counts as enabled only if every window around it is enabled too. An unknown handle
    // skips the loop and gives false.
    for (; window; window = window->parent) {
        if (window->style & WS_DISABLED) return false;
        if (!window->parent) return true;
    }
    return false;
}
