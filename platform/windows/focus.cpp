// The keyboard focus, the active frame, and the capture of the pointer.
//
// When the focus changes, the window that loses it is notified first, then the old and the new active frame,
// and then the window that gets it. If a window procedure changes the focus meanwhile, the messages that no
// longer apply are not sent.
#include "platform/windows/focus.h"

#include "platform/windows/backdrop.h"
#include "platform/windows/layout.h"
#include "platform/windows/message.h"
#include "platform/windows/place.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

namespace platform {

namespace {

// Sends a message to a window of any process. Does not wait for another process, which may hang.
void TellAnyone(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (IsMember(ProcessOf(window)))
        Notify(window, message, mp1, mp2);
    else
        Tell(lock, window, message, mp1, mp2);
}

void TellFocus(Lock& lock, HWND window, HWND other, bool got) {
    for (uint32_t message : {WM_FOCUSCHANGE, WM_SETFOCUS}) TellAnyone(lock, window, message, other, got);
}

void Raise(Window* window) {
    if (!window || !window->parent) return;
    if (window->above && !(window->style & WS_BACKDROP)) {
        LayoutChange change(window, window->InParent());
        Window* parent = window->parent;
        Unlink(window);
        Link(window, parent, HWND_TOP);
        change.Finish();
    }
    RaiseOwned(window);
}

// If the window `inner` is inside a frame of another process, tells that frame that `inner` has become active
// or inactive. The frame then looks active or inactive, too, and remembers which window had the focus.
void TellFrameAround(HWND inner, bool got, HWND focus) {
    Window* window = TheDesk().Find(inner);
    if (const Window* outer = window ? TopLevel(window) : nullptr; outer && outer->process != window->process)
        Notify(outer->handle, WM_ACTIVATE, got, focus);
}

void Shift(Lock& lock, HWND focus, HWND active) {
    Desk& desk = TheDesk();
    HWND oldFocus = desk.focus, oldActive = desk.active;
    desk.focus = focus;
    ShareTurn();
    if (oldFocus && oldFocus != focus) TellFocus(lock, oldFocus, focus, false);
    if (active != oldActive && desk.active == oldActive) {
        desk.active = active;
        ShareTurn();
        TitleChanged();
        NoticeActivation();
        if (oldActive) TellAnyone(lock, oldActive, WM_ACTIVATE, false, oldFocus);
        TellFrameAround(oldActive, false, oldFocus);
        if (desk.active == active && active) {
            if (Window* window = desk.Find(active)) Raise(TopLevel(window));
            TellFrameAround(active, true, focus);
            TellAnyone(lock, active, WM_ACTIVATE, true, focus);
        }
    }
    if (desk.focus == focus && focus && focus != oldFocus) TellFocus(lock, focus, oldFocus, true);
}

} // namespace

void RaiseOwned(Window* window) {
    if (!window->owned) return;
    std::vector<Window*> owned; // the lowest first, so that they keep their order
    for (Window* sibling = window->parent->bottom; sibling; sibling = sibling->above)
        if (sibling->owner == window->handle && sibling != window) owned.push_back(sibling);
    for (Window* sibling : owned) Raise(sibling);
}

Window* UppermostFrame() {
    Window* minimized = nullptr;
    for (Window* frame = TheDesk().screen->top; frame; frame = frame->below) {
        if (!frame->Visible() || frame->ending || !(frame->type->style & CS_FRAME)) continue;
        if (!(frame->placement & SWP_MINIMIZE)) return frame;
        if (!minimized) minimized = frame;
    }
    return minimized;
}

Window* FrameOf(Window* window) {
    Window* last = window;
    for (; window && window->parent; window = window->parent) {
        // A frame without a title inside another window is a page of a notebook.
        const bool isPage = window->parent->parent && window->text.empty();
        if (window->type->style & CS_FRAME && !isPage) return window;
        last = window;
    }
    return last;
}

// Returns the dialog that `frame` waits for, or null. A frame that waits for a dialog is disabled. The dialog
// may belong to another process.
static Window* DialogOver(Window* frame) {
    const Window* outer = TopLevel(frame);
    Window* window = outer && outer->style & WS_DISABLED ? TheDesk().screen->top : nullptr;
    const auto isDialog = [&] {
        const Window* owner = TheDesk().Find(window->owner);
        return window->Visible() && window->type->style & CS_FRAME &&
               ((owner && IsWithin(owner, outer)) || window->handle == TheDesk().modal);
    };
    while (window && !isDialog()) window = window->below;
    return window;
}

// Activates the dialog of another process that `frame` waits for. If `frame` belongs to another process, too,
// leaves this to the process of `frame`. If the dialog's process hangs, enables and activates `frame`
// instead.
static void ActivateForeignDialog(Lock& lock, HWND frame, HWND dialog) {
    constexpr uint32_t kPatience = 3000;
    if (TheDesk().Find(frame)->process) return NotifyToActivate(frame);
    if (SendForeign(lock, dialog, WM_NULL, 0, 0, kPatience)) return NotifyToActivate(dialog);
    if (Window* window = TheDesk().Find(frame)) Enable(lock, window, true, dialog);
    if (const Window* window = TheDesk().Find(frame); window && !(window->style & WS_DISABLED))
        Activate(lock, frame);
}

// The largest number of dialogs that a loop visits to find the one that takes input. A frame can wait for a
// dialog, this dialog for another one, and so on. Their owners can form a ring, in which the loop would
// otherwise never end.
constexpr int kMostDialogs = 100;

void Focus(Lock& lock, HWND handle) {
    Desk& desk = TheDesk();
    Window* window = desk.Find(handle);
    if (handle == desk.focus || (handle && (!window || !window->parent || ModalFor(window)))) return;
    Shift(lock, handle, window ? FrameOf(window)->handle : desk.active);
}

void Activate(Lock& lock, HWND handle) {
    Desk& desk = TheDesk();
    Window* window = desk.Find(handle);
    if (!window || !window->parent) return;
    Window* frame = FrameOf(window);
    for (int count = 0; count < kMostDialogs; count++) {
        Window* dialog = DialogOver(frame);
        if (!dialog || dialog == frame) break;
        Raise(TopLevel(frame));
        if (dialog->process) return ActivateForeignDialog(lock, frame->handle, dialog->handle);
        frame = dialog;
    }
    if (desk.active == frame->handle || ModalFor(frame)) return Raise(TopLevel(frame));
    Window* focus = desk.Find(desk.focus);
    Shift(lock, focus && IsWithin(focus, frame) ? desk.focus : frame->handle, frame->handle);
}

void Leave(Lock& lock, HWND handle) {
    constexpr uint32_t kPatience = 300; // milliseconds
    Desk& desk = TheDesk();
    Window* window = desk.Find(handle);
    if (!window) return;
    if (Window* capture = desk.Find(desk.capture); capture && IsWithin(capture, window)) desk.capture = 0;
    Window* focus = desk.Find(desk.focus);
    Window* active = desk.Find(desk.active);
    bool loses = focus && IsWithin(focus, window);
    if (active && IsWithin(active, window)) {
        Window* next = desk.Find(window->owner);
        next = next && next->parent ? FrameOf(next) : nullptr; // the screen cannot be active
        if (!next || !OnScreen(next) || next->ending || next == window || next->placement & SWP_MINIMIZE)
            next = UppermostFrame();
        // If the frame `next` is disabled because it waits for a dialog, that dialog becomes active instead.
        for (int count = 0; next && count < kMostDialogs; count++) {
            Window* dialog = DialogOver(next);
            if (!dialog || dialog == next) break;
            next = dialog;
        }
        const HWND own = next && !next->process ? next->handle : 0, foreign = next && !own ? next->handle : 0;
        Shift(lock, own, own);
        // Waits until the program of `foreign` has activated it, but only for a moment if that program is
        // busy. If this function did not wait, `foreign` could come to the front later, and cover a window
        // that this program opens next.
        if (foreign) SendForeign(lock, foreign, kReplaceActiveMessage, 0, 0, kPatience);
    } else if (loses) {
        Window* next = window->parent;
        Focus(lock, next && next->parent ? next->handle : 0);
    }
}

} // namespace platform

using namespace platform;

bool WinSetFocus(HWND window) {
    Lock lock(TheDesk().mutex);
    if (window && !FindOrFail(window)) return false;
    Focus(lock, window);
    return true;
}

HWND WinQueryFocus() {
    Lock lock(TheDesk().mutex);
    return TheDesk().focus;
}

bool WinSetActiveWindow(HWND window) {
    Lock lock(TheDesk().mutex);
    if (!FindOrFail(window)) return false;
    Activate(lock, window);
    return true;
}

HWND WinQueryActiveWindow() {
    Lock lock(TheDesk().mutex);
    return TheDesk().active;
}

bool WinSetCapture(HWND window) {
    Lock lock(TheDesk().mutex);
    if (window && !FindOrFail(window)) return false;
    TheDesk().capture = window;
    ShareTurn();
    return true;
}

HWND WinQueryCapture() {
    Lock lock(TheDesk().mutex);
    return TheDesk().capture;
}
