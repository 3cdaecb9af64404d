// The state that all windows of a process share: the tree of windows, the queues of the threads, the focus,
// and the lock that protects all of this.
//
// Call the functions on windows, queues and the screen with the lock held, except those marked "without the
// lock", which take it themselves. A function with a parameter for the lock may release it. Afterwards any
// window may have been destroyed, so look it up again.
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

// The handle of a window or a queue has the number of its process in the upper bits, and a counter in this
// many lower bits.
inline constexpr int kHandleBits = 20;

inline constexpr int32_t kLargest = 0x7FFF;   // the largest size; messages carry sizes in 16 bits
inline constexpr int32_t kFarthest = 1 << 20; // the largest coordinate; sums of coordinates never overflow

// Frees pixels, which are either on the heap or in a mapped file.
struct PixelRelease {
    size_t mappedBytes; // 0 if they are on the heap
    void operator()(uint32_t* pixels) const;
};

// A rectangle of pixels. Each has 32 bits, usually 0xRRGGBB. The top row comes first.
struct Pixmap {
    using Data = std::unique_ptr<uint32_t[], PixelRelease>;
    // `cx` and `cy` are the size in units, not in pixels.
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
    std::shared_ptr<Pixmap> finer; // of an icon: the next larger picture, or null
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
    // What has disabled the window: the handles of modal dialogs, of any process, or 0 for the window's own
    // program. Another process that has named no dialog is listed by its number, in the form of a handle.
    std::vector<HWND> disabledBy;

    int32_t x = 0, y = 0, cx = 0, cy = 0; // lower left corner in the parent, and size
    uint32_t style = 0;
    uint32_t placement = 0; // SWP_MINIMIZE or SWP_MAXIMIZE
    SWP normal = {};        // position and size before it was minimized or maximized
    bool main = false;      // a main window, which fills the work area without title bar and border
    SWP beforeMain = {};    // position and size before it became a main window
    POINTL least = {};      // the smallest size that the screen should have while it shows
    HPOINTER icon = 0;
    uint32_t id = 0;
    std::string text;
    uint32_t listing = 0; // SWL_ flags of its entry in the window list; 0: no entry
    std::string listedTitle;
    std::vector<intptr_t> words;
    intptr_t user = 0;
    std::map<uint32_t, std::string> parameters;

    // The part that has to be painted. Coordinates grow downwards from the window's top left corner.
    Area update;
    bool listed = false;     // whether it is in the list `stale` of its queue
    bool updatesOff = false; // set by WinEnableWindowUpdate
    bool missed = false;     // a program tried to draw while updates were off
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

// A message that was sent to a thread and is not answered yet. It is on the stack of the thread that waits
// for the answer. A message from another process or from Notify is on the heap, and has a request instead of
// a sender.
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
    // The windows that have become invalid, the first one first. Some may have been painted since then.
    std::vector<Window*> stale;
    std::vector<Timer> timers;

    QMSG last = {};       // for WinQueryMsgPos and WinQueryMsgTime
    bool waiting = false; // the thread waits in WinGetMsg
    bool polling = false; // the thread waits in a loop that only polls
    // Whether the message that the thread took last may cause painting. Cleared when the thread waits.
    bool painting = false;
    bool outlastsShutdown = false;
    int idlePeeks = 0; // successive polls that found no message
};

struct Thread {
    HAB handle = 0;
    std::unique_ptr<Queue> queue;
    std::vector<std::unique_ptr<Queue>> past;
    DeskCondition wake;
    uint64_t signals = 0;
    // `sender` is the process that sent the message which this thread is handling. `nextSender` becomes
    // `sender` with the next call of a window procedure. Both are 0 if the message was posted, if this
    // process has sent it, or if its parameters are not plain numbers.
    uint32_t sender = 0, nextSender = 0;
};
Thread& ThisThread();

// The parts of the screen that have changed, as a small number of boxes.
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
    std::optional<uint64_t> first = {}; // when it was first shown
    uint64_t grown = 0;                 // when more of it last became visible
    uint64_t activated = 0;             // when it became the active window
    uint64_t lost = 0;                  // when a click or key last came too early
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
    // The window that gets the keys in place of the focus, such as an open menu.
    HWND keys = 0;
    HWND modal = 0, clipboardViewer = 0;
    HWND lockup = 0; // covers the screen while it is locked
    RECTL workArea = {};
    InputState input;
    std::vector<Question> questions; // the questions of this process
    uint64_t cameUp = 0;             // when more of the host's window last became visible
    uint64_t gotKeys = 0;            // when the host's window last became active

    // A counter that grows whenever the part of any window that can be drawn on may have changed.
    std::atomic<uint64_t> layout{1};
    // The parts of the screen that have changed but are not shown yet. Coordinates grow downwards.
    Damage damage;
    uint64_t changes = 0; // counts the changes of pixels
    bool touched = false; // a pixel changed, or a message other than WM_TIMER was handled, since touchedAt
    uint64_t touchedAt = 0;

    // The numbers of the other processes on the screen. See session/members.h.
    std::vector<uint32_t> others;
    DeskCondition othersChanged; // signaled when a process leaves or its windows change
    uint32_t screenOwner = 0;    // the process that owns the screen, or 0 for this one
    uint64_t packets = 0;        // grows with the traffic between processes, for IdleEverywhere
    // Whether a process without a queue counts as idle. Before its first queue, it is still starting.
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

// NewSharedHandle creates handles for windows and queues, NewHandle for any other object.
uint32_t NewSharedHandle();
uint32_t NewHandle();

// Records an error code for WinGetLastError, and returns false.
bool Fail(uint32_t error);
// Returns null and records PMERR_INVALID_HWND if there is no such window.
Window* FindOrFail(HWND handle);

// --- Messages (queue.cpp) -------------------------------------------------------------

// Sends a message to a window and returns the answer. The window's procedure runs on its own thread. Returns
// 0 if the window does not exist.
MRESULT Tell(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
// Waits until `answered` is true, or for `timeout` milliseconds. Meanwhile, handles messages that are sent to
// this thread. Whoever sets `answered` must also call Signal for this thread.
void WaitForAnswer(Lock& lock, const bool& answered, uint32_t timeout = ~0u);
void Signal(Thread* thread);
void Post(Queue* queue, const QMSG& message);
// Posts a message to a window of any process.
bool PostTo(const Window* window, uint32_t message, MPARAM mp1 = 0, MPARAM mp2 = 0);
void Wake(Queue* queue);
void EndQueue(Lock& lock, Thread& thread, bool tellWindows);
bool Painting(); // whether a thread is painting, or may have to paint soon
bool Idle();     // whether no thread has anything left to draw or to handle, and all questions accept input

// The message that asks the thread of a window to destroy this window.
inline constexpr uint32_t kDestroyMessage = ~0u;

struct Filter {
    HWND window;
    uint32_t first, last;
};
bool Wanted(const Filter& filter, HWND handle, uint32_t message);
bool TakeInput(Lock& lock, Queue* queue, const Filter& filter, bool remove, QMSG* message); // in input.cpp
void AddInput(Queue* queue, const Input& input);

// --- The life of windows (window.cpp) ---------------------------------------------------

bool Destroy(Lock& lock, HWND window);
void Remove(Window* window); // without WM_DESTROY
void SetOwner(Window* window, HWND owner);
// Whether `owner` is `window`, or owns it directly or through other windows.
bool Owns(const Window* owner, const Window* window);
// Whether `window` can go into `parent` without exceeding the maximum nesting depth. `window` is null for a
// new window.
bool FitsInto(const Window* window, const Window* parent);
// Returns a presentation parameter of the window or of the nearest parent that has it, or null if there is
// none.
const std::string* Parameter(const Window* window, uint32_t parameter);
// Copies a text with a zero byte to `buffer`, as much as fits into `size` bytes. Returns the length of the
// whole text.
int CopyText(const std::string& text, char* buffer, int size);

// --- Modal dialogs (place.cpp) ----------------------------------------------------------

// Enables or disables a window for a modal dialog, or for its own program if `dialog` is 0. The window stays
// disabled until all that have disabled it have enabled it again.
void Enable(Lock& lock, Window* window, bool enable, HWND dialog);
// Does what Enable does, for a window of any process. Call this without the lock.
bool EnableFor(HWND dialog, HWND window, bool enable);

// --- Painting (paint.cpp) ---------------------------------------------------------------

bool UpdatesOff(const Window* window); // whether updates are off, for it or one of its parents
void PaintAtOnce(Lock& lock);          // paints the windows of this thread that have WS_SYNCPAINT

// --- The screen (screen.cpp) ------------------------------------------------------------

void OpenScreen(); // does nothing if it is open; without the lock
// Returns the desk as soon as its screen has a size and a scale. Functions that can be the first to need
// these call this instead of TheDesk.
Desk& MeasuredDesk();
void SetScreenSize(int32_t cx, int32_t cy);
void SetScreenScale(Scale scale);
void TitleChanged();
void SystemValueChanged(int first, int last); // notifies the top level windows of this process
void FillWorkArea(HWND window);               // makes it as large as the work area; without the lock
// Makes the host's window flash if the user is at another program. Call this without the lock.
void AskForAttention();
void SomethingToShow(); // call this after pixels have changed
// Puts a picture on the host's clipboard. Call this without the lock.
void SetHostPicture(std::shared_ptr<const Pixmap> picture);
void ClipboardViewerChanged();
bool ScreenIsCurrent(); // whether everything that was drawn has been shown
// Starts to show everything that was drawn so far. Call this before a thread waits. Returns whether the host
// still has to show something.
bool NothingToDo();

// These functions change the host's window. They do not need the lock.
void PlaceScreen(uint32_t placement); // minimizes, maximizes or restores it
void RaiseScreen();                   // brings it in front of the host's other windows
void RememberScreenSize();            // stores its size for the next start

// --- Questions (question.cpp) -----------------------------------------------------------

// Records which parts of the question windows (WS_QUESTION) the user can see now. Call this when everything
// that was painted has been shown.
void QuestionsShown();
// Tells the question windows about a click or key. Questions that the user has not had time to see wait
// longer. `target` is the window of any process that gets the input, or null.
void NotePress(const Window* target, const Input& input);
// Whether the question window that contains `target` does not accept `input` yet. A question that is hidden
// or lies below another question accepts no keys. It comes forward instead.
bool ComesTooEarly(const Window* target, const Input& input);
// Returns the milliseconds until all visible question windows of this process accept clicks and keys.
uint32_t TimeOfQuestions();
// Records that a question window has become active. Does nothing if `window` is not in a question window.
// Call this without the lock.
void QuestionActivated(HWND window);

// --- Positions (stored_place.cpp) -------------------------------------------------------

// Returns the position and size that a window has when it is neither minimized nor maximized.
SWP NormalPlace(const Window* window);
// Moves a rectangle onto the screen, and shrinks it if it is too large. Call this without the lock.
void FitOntoScreen(SWP* place);

// --- The tree (tree.cpp) ----------------------------------------------------------------

void Link(Window* window, Window* parent, HWND behind);
void Unlink(Window* window);
// Returns the top level window that contains `window`, or null if `window` is not inside HWND_DESKTOP.
Window* TopLevel(Window* window);
// Whether a window is a surface, which has pixels of its own: a child of the screen, or a window whose parent
// belongs to a different process.
bool IsSurface(const Window* window);
Window* SurfaceWindow(Window* window); // the surface that a window draws on
bool OnScreen(const Window* window);   // whether it and all its parents are visible
bool IsWithin(const Window* window, const Window* parent);
// Returns the window that keeps input away from `window` and stays above it, or null. This is the cover of a
// locked screen, or a system-modal window of another process.
Window* ModalFor(const Window* window);
Window* WindowAt(Window* parent, int32_t x, int32_t y, bool deep, bool enabledOnly);
POINTL ToScreen(const Window* window, POINTL at);

// --- Who owns which pixel (layout.cpp) --------------------------------------------------

// Returns the part of a window that it may draw on, in the window's coordinates. If `withChildren` is true,
// this includes the windows inside it.
Area OwnedBy(const Window* window, bool withChildren);
// Returns the part of a window and of the windows inside it that the user can see, in the window's
// coordinates.
Area ShownOf(const Window* window);
Box ScreenBox(const Window* window);
// Marks `area`, a part of what OwnedBy returns, as invalid, so that it will be painted.
void MakeStale(Window* window, const Area& area);
void Invalidate(Window* window, const Area& area, bool children);
// Returns the position of the window's top left corner in its surface, in units.
POINTL OffsetInTop(const Window* window);
// Records that a part of the surface `top` has changed and must be shown.
void PixelsChanged(const Window* top, const Box& box);

// Keeps the contents of windows while the position, size, order or visibility of `window` changes. `area` is
// a box in the parent that contains the window before and after the change. Call Finish after the change.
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
    // The window whose pixels are divided anew: the parent of `window_`, or `window_` itself if it is a
    // surface.
    Window* root_;
    Box area_;
    bool isTop_;
    std::vector<Share> before_;
    std::shared_ptr<Pixmap> pixels_;
};

// --- Focus and activation (focus.cpp) ---------------------------------------------------

void Focus(Lock& lock, HWND window);
void Activate(Lock& lock, HWND window);
// Returns the innermost frame that is or contains `window`, or the top level window if there is none. Pages
// of a notebook do not count as frames.
Window* FrameOf(Window* window);
// Returns the uppermost visible frame, or a minimized one only if there is no other.
Window* UppermostFrame();
// Brings the windows that `window` owns in front of it.
void RaiseOwned(Window* window);
// Takes focus, activation and capture from a window that is being destroyed, hidden or minimized.
void Leave(Lock& lock, HWND window);

// --- Telling the other processes (session/) ---------------------------------------------

// Describes a window to the other processes. Call this after each change of something that they can query.
void ShareWindow(Window* window);
// Tells the other processes that a window is being removed. Moves windows of other processes out of it,
// because only their own process can destroy them.
void ShareRemoval(Window* window);
// Tells the other processes about changes of the focus, the active window, the capture of the pointer, and so
// on.
void ShareTurn();
// Removes a window that is being destroyed from the state that ShareTurn sends.
void ForgetTurns(HWND window);

} // namespace platform
