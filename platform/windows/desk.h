// What all windows of the process share: the tree, the queues of the threads, who has the
// focus, and the one lock around it.
//
// Functions that take a Lock are called with it held. They give it up while they call a
// window procedure; afterwards any window may be gone and is looked up again.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/area.h"
#include "platform/windows/host/input.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

namespace platform {

using Lock = std::unique_lock<std::mutex>;

// 32-bit pixels 0xRRGGBB, the top row first.
struct Pixmap {
    Pixmap(int32_t w, int32_t h) : width(w), height(h), data(new uint32_t[size_t(w) * size_t(h)]()) {}
    uint32_t* Row(int32_t y) { return data.get() + size_t(y) * size_t(width); }
    int32_t width, height;
    std::unique_ptr<uint32_t[]> data;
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

    Window* parent = nullptr;
    Window *top = nullptr, *bottom = nullptr;  // the children's ends
    Window *above = nullptr, *below = nullptr; // the siblings
    HWND owner = 0;
    int owned = 0; // how many windows name this one as their owner

    int32_t x = 0, y = 0, cx = 0, cy = 0; // lower left corner in the parent, and size
    uint32_t style = 0;
    uint32_t placement = 0; // SWP_MINIMIZE or SWP_MAXIMIZE
    SWP normal = {};        // where it comes back to from those
    POINTL least = {};      // the screen should be this large while it shows
    HPOINTER icon = 0;
    uint32_t id = 0;
    std::string text;
    std::vector<intptr_t> words;
    intptr_t user = 0;
    std::map<uint32_t, std::string> parameters;

    // In the window's own coordinates, downwards from its top left corner.
    Area update;
    bool listed = false;     // among its queue's stale windows
    bool updatesOff = false; // WinEnableWindowUpdate
    bool missed = false;     // something was to be drawn meanwhile
    bool ending = false;     // WM_DESTROY is under way

    // Of the children of the screen: everything that they and their children show.
    std::shared_ptr<Pixmap> pixels;

    bool Visible() const { return (style & WS_VISIBLE) != 0; }
    Box Extent() const { return {0, 0, cx, cy}; }
    // Its rectangle in its parent, downwards.
    Box InParent() const {
        int32_t upper = parent->cy - y - cy;
        return {x, upper, x + cx, upper + cy};
    }
};

// A message on its way between threads. It lies on the sender's stack until it is answered.
struct Sent {
    HWND window;
    uint32_t message;
    MPARAM mp1, mp2;
    struct Thread* sender;
    MRESULT answer = 0;
    bool answered = false;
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
    std::vector<Window*> stale; // what is to be painted, in the order in which it became so
    std::vector<Timer> timers;

    QMSG last = {};        // for WinQueryMsgPos and WinQueryMsgTime
    bool waiting = false;  // for any message
    bool polling = false;  // in a loop of the program's own
    bool painting = false; // the message last taken may paint, and nothing has waited since
    int idlePeeks = 0;     // polls in a row that found nothing
};

struct Thread {
    HAB handle = 0;
    std::unique_ptr<Queue> queue;
    std::vector<std::unique_ptr<Queue>> past;
    std::condition_variable wake;
    uint64_t signals = 0;
};
Thread& ThisThread();

// The places that changed, as a few boxes.
class Damage {
public:
    void Add(const Box& box);
    Area Take();
    bool Empty() const { return boxes_.empty(); }

private:
    std::vector<Box> boxes_;
};

struct Desk {
    std::mutex mutex;
    std::unordered_map<HWND, std::unique_ptr<Window>> windows;
    std::unordered_map<std::string, std::unique_ptr<WindowClass>> classes;
    std::vector<Queue*> queues; // the oldest first
    Window* screen = nullptr;   // HWND_DESKTOP
    Window* hidden = nullptr;   // HWND_OBJECT

    HWND focus = 0, active = 0, capture = 0, mainWindow = 0;
    HWND keys = 0;      // gets them in place of the focus: an open menu, a frame moved by key
    SWP mainPlace = {}; // where the main window was before
    RECTL workArea = {};
    InputState input;

    // Goes up when any window's visible part may have changed.
    std::atomic<uint64_t> layout{1};
    Damage damage;        // of the screen, downwards
    uint64_t changes = 0; // how often pixels changed
    bool touched = false; // a message was handled or a pixel changed since touchedAt
    uint64_t touchedAt = 0;

    Window* Find(HWND handle) {
        auto found = windows.find(handle);
        return found == windows.end() ? nullptr : found->second.get();
    }
};
Desk& TheDesk();

// The next handle of any kind.
uint32_t NewHandle();

// Notes why a call failed and answers false.
bool Fail(uint32_t error);
Window* FindOrFail(HWND handle); // of a window

// --- Messages (queue.cpp) -------------------------------------------------------------

// Has a window answer a message, on its own thread. 0 when it is gone.
MRESULT Tell(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
void Post(Queue* queue, const QMSG& message);
void Wake(Queue* queue);
void EndQueue(Lock& lock, Thread& thread, bool tellWindows);
bool Painting(); // some window waits to be painted, or is being painted
bool Idle();     // nothing left to draw or to handle, in any thread

// Sent to another thread to have it destroy one of its windows.
inline constexpr uint32_t kDestroyMessage = ~0u;

struct Filter {
    HWND window;
    uint32_t first, last;
};
bool Wanted(const Filter& filter, HWND handle, uint32_t message);
bool TakeInput(Lock& lock, Queue* queue, const Filter& filter, bool remove, QMSG* message); // input.cpp

// --- The life of windows (window.cpp) ---------------------------------------------------

bool Destroy(Lock& lock, HWND window);
void Remove(Window* window); // without a word to anybody
void SetOwner(Window* window, HWND owner);
bool FitsInto(const Window* window, const Window* parent);              // not too deep; null: a new one
const std::string* Parameter(const Window* window, uint32_t parameter); // its own or inherited
int CopyText(const std::string& text, char* buffer, int size); // cut to fit; answers the whole length

// --- Painting (paint.cpp) ---------------------------------------------------------------

bool UpdatesOff(const Window* window); // its own or a parent's
void PaintAtOnce(Lock& lock);          // the windows of this thread that ask for it

// --- The screen (screen.cpp) ------------------------------------------------------------

void OpenScreen(); // on first use, without the lock
void TitleChanged();
void SystemValueChanged(int first, int last); // tells the windows on the screen
void FillWorkArea(HWND window);
void PlaceScreen(uint32_t placement); // minimizes, maximizes or restores the host's window
void RememberScreenSize();            // for the next start
void SomethingToShow();               // pixels changed
bool NothingToDo(); // a thread is about to wait; returns whether the host has something to show

// --- Places (stored_place.cpp) ----------------------------------------------------------

SWP NormalPlace(const Window* window); // when it is not minimized, maximized or the main window
void FitOntoScreen(SWP* place);        // without the lock: moves it there, and shrinks it if need be

// --- The tree (tree.cpp) ----------------------------------------------------------------

void Link(Window* window, Window* parent, HWND behind);
void Unlink(Window* window);
// The child of the screen that a window lies in; null for what is not on the screen.
Window* TopLevel(Window* window);
bool OnScreen(const Window* window); // it and its parents are visible
bool IsWithin(const Window* window, const Window* parent);
Window* WindowAt(Window* parent, int32_t x, int32_t y, bool deep, bool enabledOnly);
POINTL ToScreen(const Window* window, POINTL at);

// --- Who owns which pixel (layout.cpp) --------------------------------------------------

// What a window may draw on, in its own coordinates.
Area OwnedBy(const Window* window, bool withChildren);
// Marks it as to be painted. `area` is in the window's coordinates and lies in what it owns.
void MakeStale(Window* window, const Area& area);
void Invalidate(Window* window, const Area& area, bool children);
// The window's top left corner in the pixels of its top level window.
POINTL OffsetInTop(const Window* window);
// Part of a top level window's pixels changed.
void PixelsChanged(const Window* top, const Box& box);

// Keeps what windows show while their place, size, order or visibility changes:
//   LayoutChange change(window, {old and new rectangle in the parent});
//   ...change it...
//   change.Finish();
class LayoutChange {
public:
    LayoutChange(Window* window, const Box& area);
    void Finish();

private:
    struct Share {
        Window* window;
        POINTL offset;
        Area owned; // in the top level window's coordinates
    };
    static void Divide(Window* window, POINTL offset, Area area, std::vector<Share>& shares);

    Window* window_;
    Window* root_; // whose pixels are divided: the parent, or a top level window itself
    Box area_;
    bool isTop_;
    std::vector<Share> before_;
    std::shared_ptr<Pixmap> pixels_;
};

// --- Focus and activation (focus.cpp) ---------------------------------------------------

void Focus(Lock& lock, HWND window);
void Activate(Lock& lock, HWND window);
Window* FrameOf(Window* window); // the nearest one that can be active, else its top level window
void RaiseOwned(Window* window); // what a window owns stays over it
// Takes focus, activation and capture from a window that goes away.
void Leave(Lock& lock, HWND window);

} // namespace platform
