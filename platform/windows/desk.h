// The state that all windows of a process share: the tree of windows, the queues of the threads, the focus,
// and the lock that protects all of this, the desk's lock.
//
// A function with a parameter for the lock may release the lock for some time. Afterwards, any window may
// have been destroyed, so look it up again.
// Internal to platform/windows.
#pragma once

#include "platform/control/pixel_memory.h"
#include "platform/windows/desk_mutex.h"
#include "platform/windows/drawing/area.h"
#include "platform/windows/drawing/scale.h"
#include "platform/windows/host/input.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <atomic>
#include <deque>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

namespace platform {

class Descriptor;
class Packet;

// The handle of a window or a queue contains a counter in its lower bits, and the number of the process in
// its upper bits. This is the number of lower bits.
inline constexpr int kHandleBits = 20;

inline constexpr int32_t kLargest = 0x7FFF;   // the largest width or height; messages carry them in 16 bits
inline constexpr int32_t kFarthest = 1 << 20; // the largest coordinate; sums of coordinates never overflow

// Frees pixels, which are either on the heap or in a mapped file.
struct PixelRelease {
    size_t mappedBytes; // 0 if they are on the heap
    void operator()(uint32_t* pixels) const;
};

// A rectangle of pixels. Each pixel has 32 bits, usually 0xRRGGBB. The top row comes first.
struct Pixmap {
    using Data = std::unique_ptr<uint32_t[], PixelRelease>;
    // `cx` and `cy` are the size in units (logical pixels), not in device pixels.
    Pixmap(int32_t cx, int32_t cy, Scale s, Data pixels)
        : width(s.Pixel(cx)), height(s.Pixel(cy)), scale(s), data(std::move(pixels)) {}
    explicit Pixmap(int32_t cx, int32_t cy, Scale s = {})
        : Pixmap(cx, cy, s,
                 Data(static_cast<uint32_t*>(
                     AllocatePixels(size_t(s.Pixel(cx)) * size_t(s.Pixel(cy)) * sizeof(uint32_t))))) {}
    bool Fits(int32_t cx, int32_t cy, Scale s) const {
        return scale == s && width == s.Pixel(cx) && height == s.Pixel(cy);
    }
    void Fill(uint32_t color) { std::fill(data.get(), End(), color); }
    uint32_t* End() { return data.get() + size_t(width) * size_t(height); }
    uint32_t* Row(int32_t y) { return data.get() + size_t(y) * size_t(width); }
    int32_t width, height;
    Scale scale;
    Data data;
    std::shared_ptr<Pixmap> finer; // for an icon: its next larger picture, or null
    // The file in memory that contains shared pixels, until it has been sent to the owner of the screen.
    std::shared_ptr<Descriptor> unsentFile;
};

struct WindowClass {
    std::string name;
    PFNWP procedure;
    uint32_t style;
    int words;
};

struct Window {
    HWND handle = 0;
    const WindowClass* type = nullptr;
    PFNWP procedure = nullptr;
    struct Queue* queue = nullptr;
    // A proxy represents a window of another process. It has neither a procedure nor a queue.
    uint32_t process = 0; // the number of that process, or 0 if this is no proxy
    HMQ foreignQueue = 0;
    // Whether the other processes still have to be told the window's new position among its siblings.
    bool restacked = false;

    Window* parent = nullptr;
    Window *top = nullptr, *bottom = nullptr;  // the topmost and the lowest child
    Window *above = nullptr, *below = nullptr; // the next siblings over and under it
    HWND owner = 0;
    int owned = 0; // the number of windows that it owns
    // Who has disabled the window. A modal dialog of any process is listed by its handle, and the window's
    // own program as 0. Another process that has disabled the window without a dialog is listed by a handle
    // that contains only the number of the process.
    std::vector<HWND> disabledBy;

    int32_t x = 0, y = 0, cx = 0, cy = 0; // lower left corner in the parent, and size
    uint32_t style = 0;
    uint32_t placement = 0; // SWP_MINIMIZE or SWP_MAXIMIZE
    SWP normal = {};        // position and size before it was minimized or maximized
    bool main = false;      // a main window, which fills the work area without title bar and border
    SWP beforeMain = {};    // position and size before it became a main window
    POINTL least = {};      // the smallest size that the screen should have while the window is visible
    HPOINTER icon = 0;
    uint32_t id = 0;
    std::string text;
    uint32_t listing = 0; // SWL_ flags of its entry in the window list, or 0 if it has none
    std::string listedTitle;
    std::vector<intptr_t> words;
    intptr_t user = 0;
    std::map<uint32_t, std::string> parameters;

    // The part that has to be painted. Coordinates grow downwards from the window's top left corner.
    Area update;
    bool listed = false;     // whether it is in the list `stale` of its queue
    bool updatesOff = false; // set by WinEnableWindowUpdate
    bool missed = false;     // whether a program tried to draw while updates were off
    bool ending = false;     // the window is being destroyed

    // The pixels of a surface: the contents of the window and of its children in the same process.
    std::shared_ptr<Pixmap> pixels;

    bool Visible() const { return (style & WS_VISIBLE) != 0; }
    bool DrawsWithParent() const { return Visible() && process == parent->process; }
    Box Extent() const { return {0, 0, cx, cy}; }
    // Returns the window's rectangle in its parent. Coordinates grow downwards.
    Box InParent() const {
        int32_t upper = parent->cy - y - cy;
        return {x, upper, x + cx, upper + cy};
    }
};

// A message that was sent to a thread and is not answered yet. Normally, it is on the stack of the thread
// `sender`, which waits for the answer. But a message from another process or from Notify is on the heap. Its
// `sender` is null, and the packet `request` contains its parameters.
struct Sent {
    HWND window = 0;
    uint32_t message = 0;
    MPARAM mp1 = 0, mp2 = 0;
    struct Thread* sender = nullptr;
    MRESULT answer = 0;
    bool answered = false;
    std::shared_ptr<Packet> request = {}, reply = {};
    uint64_t serial = 0; // of the request; 0 if its sender wants no answer
};

struct Timer {
    HWND window;
    uint32_t id;
    uint32_t period;
    uint64_t due;
};

struct Queue {
    HMQ handle = 0;
    Thread* thread = nullptr;
    std::deque<Sent*> sent;
    std::deque<QMSG> posted;
    std::deque<Input> input;
    // The windows that have become invalid, in the order in which this happened. Some may have been painted
    // since then.
    std::vector<Window*> stale;
    std::vector<Timer> timers;

    QMSG last = {};       // for WinQueryMsgPos and WinQueryMsgTime
    bool waiting = false; // the thread waits in WinGetMsg
    bool polling = false; // the thread waits in a loop that only calls WinPeekMsg
    // Whether the screen should delay showing changes, because the thread may still be painting the effects
    // of its last message. Becomes false when the thread waits for another message or for an answer.
    bool painting = false;
    bool outlastsShutdown = false;
    int idlePeeks = 0; // successive calls of WinPeekMsg that found no message
};

struct Thread {
    HAB handle = 0;
    std::unique_ptr<Queue> queue;
    std::vector<std::unique_ptr<Queue>> past;
    DeskCondition wake;
    uint64_t signals = 0;
    // `sender` is the number of the process that sent the message which this thread is handling. It is 0 if
    // this process sent the message, or if the message was posted. It is also 0 if the parameters are not
    // plain numbers, because the sender of such messages is not recorded.
    //
    // `nextSender` is the value that `sender` gets with the next call of a window procedure.
    uint32_t sender = 0, nextSender = 0;
};
Thread& ThisThread();

// The parts of the screen that have changed, as a small number of boxes.
class ChangedArea {
public:
    void Add(const Box& box);
    Area Take();
    bool Empty() const { return boxes_.empty(); }

private:
    std::vector<Box> boxes_;
};

// A question window (WS_QUESTION), which part of it the user has seen, and since when. This is used to decide
// whether it accepts clicks and keys yet. Times are those of Milliseconds().
struct Question {
    HWND window;
    Area seen = {};                     // in the window's coordinates
    std::optional<uint64_t> first = {}; // when it was first shown
    uint64_t grown = 0;                 // when more of it last became visible
    uint64_t activated = 0;             // when it became the active window
    uint64_t lost = 0;                  // when the user last clicked or typed before it accepted input
};

struct Desk {
    DeskMutex mutex;
    std::unordered_map<HWND, std::unique_ptr<Window>> windows;
    std::unordered_map<std::string, std::unique_ptr<WindowClass>> classes;
    std::vector<Queue*> queues; // the oldest first
    Window* screen = nullptr;   // HWND_DESKTOP
    Scale scale;                // the scale of the screen and its windows
    Window* hidden = nullptr;   // HWND_OBJECT
    // The parent of windows whose real parent is gone or not known yet.
    Window limbo;

    HWND focus = 0, active = 0, capture = 0;
    // The window that gets the keys instead of the window with the focus, such as an open menu.
    HWND keys = 0;
    HWND modal = 0, clipboardViewer = 0;
    HWND lockup = 0; // covers the screen while it is locked
    RECTL workArea = {};
    InputState input;
    std::vector<Question> questions; // the questions of this process
    uint64_t cameUp = 0;             // when more of the host's window last became visible
    uint64_t gotKeys = 0;            // when the host's window last became active

    // A counter that grows whenever a window may have gained or lost pixels on which it can draw.
    std::atomic<uint64_t> layout{1};
    // The parts of the screen that have changed but are not shown yet. Coordinates grow downwards.
    ChangedArea damage;
    uint64_t changes = 0; // counts the changes of pixels
    // Whether a pixel has changed, input has arrived, or a message other than WM_TIMER was handled. Idle sets
    // this to false again.
    bool touched = false;
    uint64_t touchedAt = 0; // when Idle has last found such a change

    // The numbers of the other processes on the screen. See session/members.h.
    std::vector<uint32_t> others;
    DeskCondition othersChanged; // signaled when a process leaves the screen or its windows change
    uint32_t screenOwner = 0;    // the process that owns the screen, or 0 for this one
    uint64_t packets = 0;        // grows with the traffic between processes, for IdleEverywhere
    // Whether this process has created a message queue or offered its screen to other programs. Before that,
    // it is still starting, and does not count as idle.
    bool started = false;

    Window* Find(HWND handle) {
        RequireHeld(mutex);
        auto found = windows.find(handle);
        return found == windows.end() ? nullptr : found->second.get();
    }
};
Desk& TheDesk();

// Checks that the calling thread holds the desk's lock, in builds with a sanitizer.
inline void RequireLock() {
    if constexpr (kMutexHasHolder) RequireHeld(TheDesk().mutex);
}

// Creates a handle for a window or a queue. This handle is the same in all processes. Call this with the
// desk's lock.
uint32_t NewSharedHandle();
// Creates a handle for an object that only this process knows, such as a bitmap.
uint32_t NewHandle();

// Records an error code for WinGetLastError, and returns false.
bool Fail(uint32_t error);
// Returns the window whose handle is `handle`. If there is none, records PMERR_INVALID_HWND and returns null.
// The caller must hold the desk's lock.
Window* FindOrFail(HWND handle);

} // namespace platform
