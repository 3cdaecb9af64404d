// What all windows of the process share: the tree of windows, the queues of the threads, which window has the
// focus, and the one lock around all of this.
//
// Call the functions on windows, queues and the screen with the lock held, except those marked "without the
// lock", which take it themselves. In builds with a sanitizer, many of the functions check this. A function
// with a parameter for the lock releases it while it calls a window procedure. Afterwards any window may have
// been destroyed, so look it up again.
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

using Lock = std::unique_lock<DeskMutex>;

class Descriptor;
class Packet;

// A handle of a window or a queue is its process's number over a counter of so many bits.
inline constexpr int kHandleBits = 20;

inline constexpr int32_t kLargest = 0x7FFF;   // sizes and places travel in half words
inline constexpr int32_t kFarthest = 1 << 20; // sums of places never overflow

struct PixelRelease {
    size_t mappedBytes; // 0: they are from the heap
    void operator()(uint32_t* pixels) const;
};

// 32-bit pixels 0xRRGGBB, the top row first.
struct Pixmap {
    using Data = std::unique_ptr<uint32_t[], PixelRelease>;
    // For so many units.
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
    std::shared_ptr<Pixmap> finer;          // of an icon: the same picture with more pixels, if there is one
    std::shared_ptr<Descriptor> unsentFile; // of shared pixels, until the screen's owner has it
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
    // A proxy stands for a window of another process, and has neither procedure nor queue.
    uint32_t process = 0; // that one's number; 0: this is no proxy
    HMQ foreignQueue = 0;
    bool restacked = false; // since the others were last notified

    Window* parent = nullptr;
    Window *top = nullptr, *bottom = nullptr;  // the children's ends
    Window *above = nullptr, *below = nullptr; // the siblings
    HWND owner = 0;
    int owned = 0;                // how many windows name this one as their owner
    std::vector<HWND> disabledBy; // modal dialogs of any process; 0: its program

    int32_t x = 0, y = 0, cx = 0, cy = 0; // lower left corner in the parent, and size
    uint32_t style = 0;
    uint32_t placement = 0; // SWP_MINIMIZE or SWP_MAXIMIZE
    SWP normal = {};        // where it comes back to from those
    bool main = false;      // it fills the screen, and has no title bar and border
    SWP beforeMain = {};    // where it comes back to from that
    POINTL least = {};      // the screen should be this large while it shows
    HPOINTER icon = 0;
    uint32_t id = 0;
    std::string text;
    uint32_t listing = 0; // in the window list: SWL_
    std::string listedTitle;
    std::vector<intptr_t> words;
    intptr_t user = 0;
    std::map<uint32_t, std::string> parameters;

    // In the window's own coordinates, downwards from its top left corner.
    Area update;
    bool listed = false;     // among its queue's stale windows
    bool updatesOff = false; // WinEnableWindowUpdate
    bool missed = false;     // something was to be drawn meanwhile
    bool ending = false;     // WM_DESTROY is under way

    // Of a surface: everything that it and the children of its own process show.
    std::shared_ptr<Pixmap> pixels;

    bool Visible() const { return (style & WS_VISIBLE) != 0; }
    bool DrawsWithParent() const { return Visible() && process == parent->process; }
    Box Extent() const { return {0, 0, cx, cy}; }
    // Its rectangle in its parent, downwards.
    Box InParent() const {
        int32_t upper = parent->cy - y - cy;
        return {x, upper, x + cx, upper + cy};
    }
};

// A message sent between threads. It is on the sender's stack until it is answered; a message
// from another process is on the heap, and has a request instead of a sender.
struct Sent {
    HWND window = 0;
    uint32_t message = 0;
    MPARAM mp1 = 0, mp2 = 0;
    struct Thread* sender = nullptr;
    MRESULT answer = 0;
    bool answered = false;
    std::shared_ptr<Packet> request = {}, reply = {};
    uint64_t serial = 0; // 0: no answer is wanted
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
    bool outlastsShutdown = false;
    int idlePeeks = 0; // polls in a row that found nothing
};

struct Thread {
    HAB handle = 0;
    std::unique_ptr<Queue> queue;
    std::vector<std::unique_ptr<Queue>> past;
    DeskCondition wake;
    uint64_t signals = 0;
    // The numbers of the processes that have sent the message which is being handled, and the one that is
    // about to be. 0 if it was posted, or sent by this process.
    uint32_t sender = 0, nextSender = 0;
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

// A window with WS_QUESTION, and what the user has seen of it. Times are those of Milliseconds().
struct Question {
    HWND window;
    Area seen = {};                     // in the window's coordinates
    std::optional<uint64_t> first = {}; // when it was shown
    uint64_t grown = 0;                 // when more of it could be seen
    uint64_t activated = 0;             // when it became the active window
    uint64_t lost = 0;                  // the last press that came too early
};

struct Desk {
    DeskMutex mutex;
    std::unordered_map<HWND, std::unique_ptr<Window>> windows;
    std::unordered_map<std::string, std::unique_ptr<WindowClass>> classes;
    std::vector<Queue*> queues; // the oldest first
    Window* screen = nullptr;   // HWND_DESKTOP
    Scale scale;                // of the screen, and of what is drawn for it
    Window* hidden = nullptr;   // HWND_OBJECT
    Window limbo;               // has the windows whose foreign parent is gone, or not known yet

    HWND focus = 0, active = 0, capture = 0;
    HWND keys = 0; // gets them in place of the focus: an open menu, a frame moved by key
    HWND modal = 0, clipboardViewer = 0;
    HWND lockup = 0; // covers the screen
    RECTL workArea = {};
    InputState input;
    std::vector<Question> questions; // of this process
    uint64_t cameUp = 0;             // when more of the host's window could be seen
    uint64_t gotKeys = 0;            // when the host's window became the active one

    // Goes up when any window's visible part may have changed.
    std::atomic<uint64_t> layout{1};
    Damage damage;        // of the screen, downwards
    uint64_t changes = 0; // how often pixels changed
    bool touched = false; // a message was handled or a pixel changed since touchedAt
    uint64_t touchedAt = 0;

    // The other processes on the screen; see session/members.h.
    std::vector<uint32_t> others;
    DeskCondition othersChanged; // they, or their windows
    uint32_t screenOwner = 0;    // 0: this process
    uint64_t packets = 0;        // handled so far
    bool started = false;        // from now on a process without a queue counts as idle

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

// The next handle of a window or a queue, and of any other kind.
uint32_t NewSharedHandle();
uint32_t NewHandle();

// Records why a call failed and returns false.
bool Fail(uint32_t error);
Window* FindOrFail(HWND handle); // of a window

// --- Messages (queue.cpp) -------------------------------------------------------------

// Sends a message to a window, whose procedure runs on its own thread. Returns 0 if the window is gone.
MRESULT Tell(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
// Handles messages sent to this thread until `answered` is set and the thread signaled, or the timeout.
void WaitForAnswer(Lock& lock, const bool& answered, uint32_t timeout = ~0u);
void Signal(Thread* thread);
void Post(Queue* queue, const QMSG& message);
bool PostTo(const Window* window, uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0); // of any process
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
void AddInput(Queue* queue, const Input& input);

// --- The life of windows (window.cpp) ---------------------------------------------------

bool Destroy(Lock& lock, HWND window);
void Remove(Window* window); // without notifying anyone
void SetOwner(Window* window, HWND owner);
bool Owns(const Window* owner, const Window* window);                   // is it, or owns it at any remove
bool FitsInto(const Window* window, const Window* parent);              // not too deep; null: a new one
const std::string* Parameter(const Window* window, uint32_t parameter); // its own or inherited
int CopyText(const std::string& text, char* buffer, int size); // cut to fit; returns the whole length

// --- Modal dialogs (place.cpp) ----------------------------------------------------------

// A window is enabled again when each dialog that has disabled it has ended, and its program wants it to be.
void Enable(Lock& lock, Window* window, bool enable, HWND dialog);
bool EnableFor(HWND dialog, HWND window, bool enable); // of any process; without the lock

// --- Painting (paint.cpp) ---------------------------------------------------------------

bool UpdatesOff(const Window* window); // its own or a parent's
void PaintAtOnce(Lock& lock);          // the windows of this thread that ask for it

// --- The screen (screen.cpp) ------------------------------------------------------------

void OpenScreen(); // on first use, without the lock
// The desk once its screen has a size and a scale. Functions that can be the first to need
// them get it here. A window on the screen has waited for them already.
Desk& MeasuredDesk();
void SetScreenSize(int32_t cx, int32_t cy);
void SetScreenScale(Scale scale);
void TitleChanged();
void SystemValueChanged(int first, int last); // tells the windows on the screen
void FillWorkArea(HWND window);               // without the lock
void AskForAttention(); // if the user is at another program, or has minimized us; without the lock
void SomethingToShow(); // pixels changed
void SetHostPicture(std::shared_ptr<const Pixmap> picture); // on the host's clipboard; without the lock
void ClipboardViewerChanged();
bool ScreenIsCurrent(); // nothing that was drawn waits for being shown
bool NothingToDo();     // a thread is about to wait; returns whether the host has something to show

// The host's window. These do not need the lock.
void PlaceScreen(uint32_t placement); // minimizes, maximizes or restores it
void RaiseScreen();                   // brings it in front of other programs'
void RememberScreenSize();            // for the next start

// --- Questions (question.cpp) -----------------------------------------------------------

void QuestionsShown();                                        // the screen shows all that was painted
void NotePress(const Window* target, const Input& input);     // of any process; null for none
bool ComesTooEarly(const Window* target, const Input& input); // to answer a question
uint32_t TimeOfQuestions();                                   // milliseconds until all take input
void QuestionActivated(HWND window);                          // or any other window; without the lock

// --- Places (stored_place.cpp) ----------------------------------------------------------

SWP NormalPlace(const Window* window); // when it is not minimized, maximized or the main window
void FitOntoScreen(SWP* place);        // without the lock: moves it there, and shrinks it if need be

// --- The tree (tree.cpp) ----------------------------------------------------------------

void Link(Window* window, Window* parent, HWND behind);
void Unlink(Window* window);
// The child of the screen that contains a window; null for a window that is not on the screen.
Window* TopLevel(Window* window);
// A surface has pixels of its own: it is a child of the screen, or of another process's window.
bool IsSurface(const Window* window);
Window* SurfaceWindow(Window* window); // the one that a window draws on
bool OnScreen(const Window* window);   // it and its parents are visible
bool IsWithin(const Window* window, const Window* parent);
// What keeps a window from input, and stays above it: the lockup, or another process's system-modal window.
// Null if there is none.
Window* ModalFor(const Window* window);
Window* WindowAt(Window* parent, int32_t x, int32_t y, bool deep, bool enabledOnly);
POINTL ToScreen(const Window* window, POINTL at);

// --- Who owns which pixel (layout.cpp) --------------------------------------------------

// What a window may draw on, in its own coordinates.
Area OwnedBy(const Window* window, bool withChildren);
Area ShownOf(const Window* window); // what can be seen of it and those inside it, the same way
Box ScreenBox(const Window* window);
// Marks it as to be painted. `area` is in the window's coordinates and lies in what it owns.
void MakeStale(Window* window, const Area& area);
void Invalidate(Window* window, const Area& area, bool children);
// The window's top left corner in the pixels of its surface.
POINTL OffsetInTop(const Window* window);
// Part of a surface's pixels changed.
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
    void Rearrange();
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
Window* UppermostFrame();        // that shows; a minimized one only if there is no other
void RaiseOwned(Window* window); // what a window owns stays over it
// Takes focus, activation and capture from a window that is being destroyed, hidden or minimized.
void Leave(Lock& lock, HWND window);

// --- Telling the other processes (session/) ---------------------------------------------

void ShareWindow(Window* window);  // after any change that they can ask about
void ShareRemoval(Window* window); // also takes their windows out of it
void ShareTurn();                  // focus, capture and the like, if they have changed
void ForgetTurns(HWND window);

} // namespace platform
