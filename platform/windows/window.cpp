// Window classes, and the creation and destruction of windows.
#include "platform/windows/window_internals.h"

#include "platform/control/processes/machine.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/dde.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/focus.h"
#include "platform/windows/host/host.h"
#include "platform/windows/layout.h"
#include "platform/windows/main_windows.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/pointer.h"
#include "platform/windows/question.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

#include <algorithm>
#include <cstring>

namespace platform {

namespace {

// The maximum nesting depth of windows, and so of the recursive functions on the window tree.
constexpr int kDeepest = 100;

// A window without children has height 1, and one with children but no grandchildren has height 2.
int Height(const Window* window) {
    int height = 0;
    for (const Window* child = window->top; child; child = child->below)
        height = std::max(height, Height(child));
    return height + 1;
}

} // namespace

// A null `window` stands for one that is about to be created, and counts as 1. The parents count
// up to and including the root: a window with one level of children that moves into a top level
// window gives 2 + 1 + 1 = 4.
bool FitsInto(const Window* window, const Window* parent) {
    int depth = window ? Height(window) : 1;
    for (; parent; parent = parent->parent) depth++;
    return depth <= kDeepest;
}

// A parameter that a window lacks is inherited from the nearest parent that has it. The result
// points into that window's map, so use it only while the desk's lock is held and before the
// parameter is changed or erased.
const std::string* Parameter(const Window* window, uint32_t parameter) {
    for (; window; window = window->parent) {
        auto found = window->parameters.find(parameter);
        if (found != window->parameters.end()) return &found->second;
    }
    return nullptr;
}

// Returns the length of the whole text, even if less was copied, so that a caller can measure with
// a null buffer. "Window" in a buffer of 4 bytes becomes "Win" and a zero byte, and the result is
// 6.
int CopyText(const std::string& text, char* buffer, int size) {
    if (buffer && size > 0) {
        size_t count = std::min(text.size(), size_t(size) - 1);
        std::memcpy(buffer, text.data(), count);
        buffer[count] = 0;
    }
    return int(text.size());
}

// The first call builds the desk, and C++ makes other threads wait until it is complete. The desk
// must not be locked in here, since callers get its mutex from this function.
Desk& TheDesk() {
    static Desk* desk = [] {
        Desk* made = new Desk; // never deleted, because threads may use it until the end
        static const WindowClass plain = {"#0", WinDefWindowProc, 0, 0};
        // These two windows are the roots of the tree. They have no parent, which Destroy uses to
        // reject them, and no queue, which WinSetParent and WinSetOwner use to reject them.
        for (HWND handle : {HWND_DESKTOP, HWND_OBJECT}) {
            auto window = std::make_unique<Window>();
            window->handle = handle;
            window->type = &plain;
            window->procedure = plain.procedure;
            window->style = WS_VISIBLE;
            (handle == HWND_DESKTOP ? made->screen : made->hidden) = window.get();
            made->windows[handle] = std::move(window);
        }
        made->limbo.type = &plain;
        return made;
    }();
    return *desk;
}

// Each handle contains a counter. After it has wrapped around, handles are used again, except for those of
// existing windows and queues.
uint32_t NewSharedHandle() {
    // Numbers below 16 are left out, because HWND_DESKTOP, HWND_OBJECT, HWND_TOP and HWND_BOTTOM
    // have the values 1 to 4. The process number in the upper bits keeps handles of different
    // processes apart.
    constexpr uint32_t kFirst = 16, kCount = (1 << kHandleBits) - kFirst;
    // The counter is not atomic, so call this function with the desk's lock.
    static uint32_t counter = 0;
    Desk& desk = TheDesk();
    for (;;) {
        const uint32_t handle = ProcessNumber() << kHandleBits | (kFirst + counter++ % kCount);
        if (!desk.Find(handle) && !std::ranges::count(desk.queues, handle, &Queue::handle)) return handle;
    }
}

// Unlike NewSharedHandle, this needs no lock, and the number does not contain the process, so two
// processes can get the same one.
uint32_t NewHandle() {
    static std::atomic<uint32_t> next{16};
    return next++;
}

Window* FindOrFail(HWND handle) {
    // TheDesk creates the screen's window without a size, so a lookup of the screen goes through
    // MeasuredDesk.
    Window* window = (handle == HWND_DESKTOP ? MeasuredDesk() : TheDesk()).Find(handle);
    if (!window) Fail(PMERR_INVALID_HWND);
    return window;
}

// `owned` counts the windows that have this window as their owner. Destroy looks for owned windows
// only if it is above 0, so change `owner` only through this function. An owner that does not
// exist is stored but not counted.
void SetOwner(Window* window, HWND owner) {
    Desk& desk = TheDesk();
    if (Window* old = desk.Find(window->owner)) old->owned--;
    window->owner = owner;
    if (Window* now = desk.Find(owner)) now->owned++;
}

// Follows the chain of owners upwards. Also true if both are the same window; false if `window` is
// null.
bool Owns(const Window* owner, const Window* window) {
    while (window && window != owner) window = TheDesk().Find(window->owner);
    return window != nullptr;
}

// Takes a window and everything inside it out of this process's records, without sending
// WM_DESTROY. The window must still be linked while it is hidden, and its memory is freed at the
// end, so no pointer to it may be used afterwards.
void Remove(Window* window) {
    Desk& desk = TheDesk();
    if (OnScreen(window)) {
        LayoutChange change(window, window->InParent());
        window->style &= ~WS_VISIBLE;
        change.Finish();
    }
    ShareRemoval(window);
    while (window->top) Remove(window->top);
    // Each recursive call unlinks the topmost child, which ends the loop above. The handle is
    // copied because it is needed to find the window's entries in other lists.
    HWND handle = window->handle;
    ForgetTurns(handle);
    SetOwner(window, 0);
    // The queue must not keep timers or messages for a window that is gone, and `stale` holds
    // plain pointers that would dangle.
    if (Queue* queue = window->queue) {
        std::erase_if(queue->timers, [&](const Timer& timer) { return timer.window == handle; });
        std::erase_if(queue->posted, [&](const QMSG& message) { return message.hwnd == handle; });
        if (window->listed) std::erase(queue->stale, window);
    }
    Unlink(window);
    if (window->process) RemovePointer(window->icon); // this process has its own copy of the icon
    desk.layout++;
    // This deletes the window, so it must come last.
    desk.windows.erase(handle);
}

// Runs the whole destruction in the thread that created the window: it sends WM_DESTROY, destroys
// the children, then the owned windows, and finally calls Remove. From another thread or process,
// the request is sent on as a message.
bool Destroy(Lock& lock, HWND handle) {
    Desk& desk = TheDesk();
    Window* window = FindOrFail(handle);
    if (!window) return false;
    if (!window->parent) return Fail(PMERR_INVALID_PARAMETER);
    if (window->process || window->queue != ThisThread().queue.get())
        return Tell(lock, handle, kDestroyMessage, 0, 0);
    // A window procedure may destroy the window again while it handles WM_DESTROY. That call
    // returns here, and the first one completes the work.
    if (window->ending) return true;
    window->ending = true;

    // Hides the window first. Otherwise it would become visible where its children disappear.
    {
        LayoutChange change(window, window->InParent());
        window->style &= ~WS_VISIBLE;
        change.Finish();
    }
    Leave(lock, handle);
    Tell(lock, handle, WM_DESTROY, 0, 0);

    // Window procedures run during Tell and the nested Destroy, and can remove this window or its
    // children. Each round therefore looks up the handle again and starts from the topmost child.
    // Children that are already ending or belong to another process are skipped, or the loop would
    // not end; Remove takes out those that are left.
    for (;;) {
        window = desk.Find(handle);
        if (!window) return true;
        Window* child = window->top;
        while (child && (child->ending || child->process)) child = child->below;
        if (!child) break;
        Destroy(lock, child->handle);
    }
    if (window->owned > 0) {
        // The handles are collected first, because Destroy erases from `desk.windows` and would
        // break a loop over it. Destroying one owned window can also destroy another, so each is
        // looked up again.
        std::vector<HWND> owned;
        for (auto& [other, candidate] : desk.windows)
            if (candidate->owner == handle && !candidate->process) owned.push_back(other);
        for (HWND other : owned)
            if (desk.Find(other)) Destroy(lock, other);
        window = desk.Find(handle);
    }
    if (window) Remove(window);
    return true;
}

} // namespace platform

using namespace platform;

// A class cannot be registered twice under the same name. `words` is the number of values, 0 to
// 64, that each window of the class stores for WinSetWindowULong.
bool WinRegisterClass(const char* name, PFNWP procedure, uint32_t style, int words) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    if (!procedure || words < 0 || words > 64 || desk.classes.contains(name))
        return Fail(PMERR_INVALID_PARAMETER);
    desk.classes[name] = std::make_unique<WindowClass>(name, procedure, style, words);
    return true;
}

HWND WinCreateWindow(HWND parentHandle, const char* className, const char* text, uint32_t style, int32_t x,
                     int32_t y, int32_t cx, int32_t cy, HWND owner, HWND behind, uint32_t id, void* data) {
    Desk& desk = TheDesk();
    // A window belongs to the thread that creates it and uses its queue, so a thread without a
    // queue cannot create one.
    Queue* queue = ThisThread().queue.get();
    if (!queue) return Fail(PMERR_NO_MSG_QUEUE);
    Lock lock(desk.mutex);
    Window* parent = FindOrFail(parentHandle);
    auto type = desk.classes.find(className);
    if (!parent || (owner && owner != HWND_DESKTOP && !FindOrFail(owner))) return 0;
    if (type == desk.classes.end() || !FitsInto(nullptr, parent)) return Fail(PMERR_INVALID_PARAMETER);

    HWND handle = NewSharedHandle();
    Window* window = (desk.windows[handle] = std::make_unique<Window>()).get();
    window->handle = handle;
    window->type = type->second.get();
    window->procedure = window->type->procedure;
    window->queue = queue;
    // The window stays hidden during WM_CREATE, and SWP_SHOW makes it visible at the end.
    window->style = style & ~WS_VISIBLE;
    window->id = id;
    window->text = text ? text : "";
    window->words.resize(size_t(window->type->words));
    if (style & WS_QUESTION) desk.questions.push_back({handle});
    SetOwner(window, owner);
    Link(window, parent, behind);
    ShareWindow(window);
    // Position and size are set after WM_CREATE, so that the window gets WM_WINDOWPOSCHANGED and WM_SIZE.
    bool refused = Tell(lock, handle, WM_CREATE, WordOf(data), 0) != 0;
    // The window procedure may have destroyed the window during WM_CREATE, so `window` must not be
    // used from here on.
    if (!desk.Find(handle)) return 0;
    if (refused) {
        // A result other than 0 from WM_CREATE refuses the window. It is removed without
        // WM_DESTROY.
        Remove(desk.Find(handle));
        return 0;
    }
    lock.unlock();
    uint32_t place = SWP_MOVE | SWP_SIZE | SWP_NOADJUST;
    if (style & WS_VISIBLE) place |= SWP_SHOW;
    WinSetWindowPos(handle, 0, x, y, cx, cy, place);
    // Placing and showing the window runs its procedure too, which may destroy it.
    return WinIsWindow(handle) ? handle : 0;
}

bool WinDestroyWindow(HWND window) {
    Lock lock(TheDesk().mutex);
    return Destroy(lock, window);
}

bool WinIsWindow(HWND window) {
    Lock lock(TheDesk().mutex);
    return TheDesk().Find(window);
}

// Returns the previous procedure, so that the new one can pass on messages that it does not
// handle. Windows of other processes are rejected, because the address of a procedure has a
// meaning only in its own process.
PFNWP WinSubclassWindow(HWND handle, PFNWP procedure) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    return window && procedure && !window->process ? std::exchange(window->procedure, procedure) : nullptr;
}

int WinQueryClassName(HWND handle, char* buffer, int size) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    return window ? CopyText(window->type->name, buffer, size) : 0;
}

intptr_t WinQueryWindowULong(HWND handle, int index) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window) return 0;
    switch (index) {
    case QWL_USER: return window->user;
    case QWL_STYLE: return intptr_t(window->style);
    // A window of another process has no Queue object here, only the handle of its queue.
    case QWL_HMQ: return window->queue ? window->queue->handle : window->foreignQueue;
    case QWP_PFNWP: return reinterpret_cast<intptr_t>(window->procedure);
    case QWL_ID: return window->id;
    }
    // Other indexes count the window's own values, whose number the class sets.
    if (index >= 0 && size_t(index) < window->words.size()) return window->words[size_t(index)];
    return Fail(PMERR_INVALID_PARAMETER);
}

bool WinSetWindowULong(HWND handle, int index, intptr_t value) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window) return false;
    if (window->process) return Fail(PMERR_INVALID_PARAMETER);
    if (index == QWL_USER)
        window->user = value;
    else if (index == QWL_ID)
        window->id = uint32_t(value);
    else if (index == QWL_STYLE) {
        // WS_VISIBLE is not changed here, because a window needs further changes when it is shown or hidden.
        window->style = (window->style & WS_VISIBLE) | (uint32_t(value) & ~WS_VISIBLE);
        // A changed style can affect which windows are visible or covered, so the layout counts as
        // changed.
        TheDesk().layout++;
    } else if (index >= 0 && size_t(index) < window->words.size())
        window->words[size_t(index)] = value;
    else
        return Fail(PMERR_INVALID_PARAMETER);
    // The ID and the style are shared with other processes; the user value and the window's own
    // values are not.
    if (index == QWL_ID || index == QWL_STYLE) ShareWindow(window);
    return true;
}

void* WinQueryWindowPtr(HWND window, int index) {
    return reinterpret_cast<void*>(WinQueryWindowULong(window, index));
}

bool WinSetWindowPtr(HWND window, int index, void* value) {
    return WinSetWindowULong(window, index, reinterpret_cast<intptr_t>(value));
}

// The text travels in a message, so that a window procedure can treat it in its own way.
// WinDefWindowProc stores it. Null becomes an empty text.
bool WinSetWindowText(HWND window, const char* text) {
    return WinSendMsg(window, WM_SETWINDOWPARAMS, WordOf(text ? text : ""), 0) != 0;
}

int WinQueryWindowText(HWND window, char* buffer, int size) {
    // The buffer holds an empty text even if no window answers.
    if (size > 0) *buffer = 0;
    return int(WinSendMsg(window, WM_QUERYWINDOWPARAMS, WordOf(buffer), size));
}

// With a null buffer, CopyText only returns the length.
int WinQueryWindowTextLength(HWND window) { return int(WinSendMsg(window, WM_QUERYWINDOWPARAMS, 0, 0)); }

bool WinSetPresParam(HWND handle, uint32_t parameter, const void* value, int size) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window || window->process || size < 0) return false;
    window->parameters[parameter].assign(static_cast<const char*>(value), size_t(size));
    // Size 0 removes the window's own value, so that Parameter finds the one of a parent again.
    if (size == 0) window->parameters.erase(parameter);
    TheDesk().layout++;
    Tell(lock, handle, WM_PRESPARAMCHANGED, parameter, 0);
    // The window procedure may have destroyed the window while it handled the message.
    if (Window* still = TheDesk().Find(handle)) Invalidate(still, still->Extent(), true);
    return true;
}

int WinQueryPresParam(HWND handle, uint32_t parameter, void* value, int size) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    const std::string* found = window ? Parameter(window, parameter) : nullptr;
    if (!found || size < 0) return 0;
    // Unlike CopyText, this returns the number of bytes copied, not the full size, and adds no
    // zero byte.
    size_t count = std::min(found->size(), size_t(size));
    std::memcpy(value, found->data(), count);
    return int(count);
}

MRESULT WinDefWindowProc(HWND handle, uint32_t message, MPARAM mp1, MPARAM mp2) {
    Desk& desk = TheDesk();
    // In these messages, `mp2` is the address of a block of memory that the receiver must free. No
    // window procedure took the message, so it is freed here.
    if (message >= WM_DDE_REQUEST && message <= WM_DDE_TERMINATE && mp2) DosFreeMem(AddressOf<void>(mp2));
    switch (message) {
    case WM_PAINT: {
        RECTL rect;
        HPS ps = WinBeginPaint(handle, &rect);
        WinFillRect(ps, &rect, SYSCLR_WINDOW);
        return WinEndPaint(ps);
    }
    case WM_MOUSEMOVE: WinSetPointer(WinQuerySysPointer(SPTR_ARROW)); return 0;
    // Closing does not destroy the window: WM_QUIT goes to the queue of the window's thread.
    case WM_CLOSE: return WinPostQueueMsg(HMQ(WinQueryWindowULong(handle, QWL_HMQ)), WM_QUIT, 0, 0);

    case WM_SYSVALUECHANGED: {
        // A main window fills the work area, so it must follow when the screen or the work area
        // changes.
        if (IsMainWindow(handle)) FillWorkArea(handle);
        return 0;
    }
    case WM_SETWINDOWPARAMS: {
        Lock lock(desk.mutex);
        Window* window = desk.Find(handle);
        if (!window) return 0;
        window->text = AddressOf<const char>(mp1);
        ShareWindow(window);
        if (window->main || desk.active == handle) TitleChanged();
        return 1;
    }
    case WM_QUERYWINDOWPARAMS: {
        Lock lock(desk.mutex);
        Window* window = desk.Find(handle);
        return window ? CopyText(window->text, AddressOf<char>(mp1), int(mp2)) : 0;
    }

    // Unhandled keys and turns of the wheel go to the parent. In a scroll message from the wheel, `mp1` is 0.
    case WM_VSCROLL:
    case WM_HSCROLL:
        // Only scroll messages from the wheel go on to the parent.
        if (mp1) return 0;
        [[fallthrough]];
    case WM_TRANSLATEACCEL:
    case WM_CHAR: {
        Lock lock(desk.mutex);
        Window* window = desk.Find(handle);
        // The message stops at a top level window, whose parent is a root and has no parent
        // itself.
        if (!window || !window->parent || !window->parent->parent) return 0;
        // A key that a client window did not handle stops here, but accelerators and turns of the
        // wheel still go on to its parent.
        if (message == WM_CHAR && window->id == FID_CLIENT) return 0;
        return Tell(lock, window->parent->handle, message, mp1, mp2);
    }
    }
    return 0;
}
