// Message queues, and messages from one thread to another.
//
// A message that is sent to another thread stays on the sender's stack, and the queue of the receiver points
// to it until it has been answered.
#include "platform/windows/queue.h"

#include "platform/control/clock.h"
#include "platform/control/last_error.h"
#include "platform/windows/desk.h"
#include "platform/windows/host/input.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/paint_internals.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"
#include "platform/windows/timer.h"
#include "platform/windows/tree.h"
#include "platform/windows/waiting_input.h"
#include "platform/windows/window_internals.h"

#include <algorithm>
#include <chrono>
#include <thread>

namespace platform {

namespace {

std::atomic<int (*)()> beforeWait{nullptr};
std::atomic<void (*)(int)> afterWait{nullptr};
std::atomic<void (*)()> waitingObserver{nullptr};

void Finish(Sent* sent, MRESULT answer) {
    sent->answer = answer;
    if (!sent->sender) return FinishForeign(sent);
    sent->answered = true;
    Signal(sent->sender);
}

// Waits for the next call of Signal for the thread, for at most `milliseconds`.
void WaitForSignal(Lock& lock, Thread& thread, uint64_t milliseconds) {
    uint64_t seen = thread.signals;
    ShareTurn();
    if (thread.queue) thread.queue->painting = false;
    if (auto observer = waitingObserver.load()) {
        lock.unlock();
        observer();
        lock.lock();
    }
    auto before = beforeWait.load();
    int held = 0;
    if (before) {
        lock.unlock();
        held = before();
        lock.lock();
    }
    thread.wake.wait_for(lock, std::chrono::milliseconds(milliseconds),
                         [&] { return thread.signals != seen; });
    if (before) {
        lock.unlock();
        afterWait.load()(held);
        lock.lock();
    }
}

constexpr uint64_t kForever = 3'600'000;

// Calls the window procedure of `window`. Releases the desk's lock during this call.
MRESULT Call(Lock& lock, const Window* window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    PFNWP procedure = window->procedure;
    HWND handle = window->handle;
    const struct Sender {
        Thread& thread = ThisThread();
        uint32_t outer = std::exchange(thread.sender, std::exchange(thread.nextSender, 0));
        ~Sender() { thread.sender = outer; }
    } sender;
    lock.unlock();
    MRESULT answer = procedure(handle, message, mp1, mp2);
    lock.lock();
    return answer;
}

// Handles one message that another thread has sent. The sender gets an answer even after an exception.
void AnswerOne(Lock& lock, Queue* queue) {
    Sent* sent = queue->sent.front();
    queue->sent.pop_front();
    struct Answer {
        Lock& lock;
        Sent* sent;
        MRESULT result = 0;
        ~Answer() {
            if (!lock.owns_lock()) lock.lock();
            Finish(sent, result);
        }
    } answer{lock, sent};
    Window* window = TheDesk().Find(sent->window);
    if (!window || window->queue != queue) return;
    if (sent->request)
        answer.result = DeliverForeign(lock, *sent);
    else if (sent->message == kDestroyMessage)
        answer.result = Destroy(lock, sent->window);
    else
        answer.result = Call(lock, window, sent->message, sent->mp1, sent->mp2);
}

bool TakePosted(Queue* queue, const Filter& filter, bool remove, QMSG* message) {
    auto found = std::find_if(queue->posted.begin(), queue->posted.end(),
                              [&](const QMSG& m) { return Wanted(filter, m.hwnd, m.msg); });
    if (found == queue->posted.end()) return false;
    *message = *found;
    if (remove) queue->posted.erase(found);
    return true;
}

bool HasToPaint(const Queue* queue) {
    return std::ranges::any_of(queue->stale, [](const Window* window) {
        return !window->update.Empty() && !UpdatesOff(window) && OnScreen(window);
    });
}

bool TakePaint(Queue* queue, const Filter& filter, QMSG* message) {
    std::erase_if(queue->stale, [](Window* window) {
        bool current = window->update.Empty();
        if (current) window->listed = false;
        return current;
    });
    for (Window* window : queue->stale) {
        if (UpdatesOff(window) || !OnScreen(window) || !Wanted(filter, window->handle, WM_PAINT)) continue;
        *message = {window->handle, WM_PAINT, 0, 0, uint32_t(Milliseconds()), TheDesk().input.pointer};
        return true;
    }
    return false;
}

bool TakeTimer(Queue* queue, const Filter& filter, bool remove, QMSG* message) {
    uint64_t now = Milliseconds();
    Timer* next = nullptr;
    for (Timer& timer : queue->timers)
        if (timer.due <= now && (!next || timer.due < next->due) && Wanted(filter, timer.window, WM_TIMER))
            next = &timer;
    if (!next) return false;
    *message = {next->window, WM_TIMER, MPARAM(next->id), 0, uint32_t(now), TheDesk().input.pointer};
    if (remove) next->due = now + next->period;
    return true;
}

// Finds the next message, the most urgent kind first. May release the desk's lock, but not after it has found
// the queue empty. So a caller that then waits cannot miss a message.
bool Take(Lock& lock, Queue* queue, const Filter& filter, bool remove, QMSG* message) {
    while (!queue->sent.empty()) AnswerOne(lock, queue);
    ShareTurn();
    return TakePosted(queue, filter, remove, message) || TakeInput(lock, queue, filter, remove, message) ||
           TakePosted(queue, filter, remove, message) || // TakeInput may have posted WM_PRESSLOST
           TakePaint(queue, filter, message) || TakeTimer(queue, filter, remove, message);
}

uint64_t UntilTimer(Queue* queue, const Filter& filter) {
    uint64_t now = Milliseconds(), wait = kForever;
    for (const Timer& timer : queue->timers)
        if (Wanted(filter, timer.window, WM_TIMER))
            wait = std::min(wait, timer.due > now ? timer.due - now : 0);
    return std::max<uint64_t>(wait, 1);
}

// Whether changes are shown on the screen later than usual while a thread handles `message`. This gives the
// windows time to paint, so that the user rarely sees a half-painted one. Returns false for timers, pointer
// moves and mouse buttons, because their effects must be visible at once.
bool DelaysScreen(uint32_t message) {
    return message != WM_TIMER && (message < WM_MOUSEMOVE || message > WM_BUTTON3DBLCLK);
}

void Taken(Queue* queue, const QMSG& message) {
    queue->last = message;
    queue->painting = DelaysScreen(message.msg);
    if (message.msg != WM_TIMER) TheDesk().touched = true;
}

bool HasPress(const Queue* queue) {
    return std::ranges::any_of(queue->input, [](const Input& input) {
        if (input.kind == Input::Key) return !(input.flags & KC_KEYUP);
        return input.kind == Input::Press || input.kind == Input::Wheel;
    });
}

// Lets the host show what was painted, if more keys or clicks are waiting. Normally, the host does so when
// the thread waits for input. But if keys repeat faster than a window can paint, the thread never waits. The
// host would then show only half-painted windows.
void ShowWhatWasPainted(Lock& lock, const Queue* queue) {
    constexpr int kMostLooks = 40;
    constexpr std::chrono::microseconds kBetweenLooks(500);
    if (queue->last.msg != WM_PAINT || !HasPress(queue) || !StartShowing()) return;
    for (int look = 0; look < kMostLooks && !TheDesk().damage.Empty(); look++) {
        lock.unlock();
        std::this_thread::sleep_for(kBetweenLooks);
        lock.lock();
    }
}

// Waits a little if the thread is in a loop that only looks for pointer moves or the release of a button, so
// that the loop does not keep the processor busy.
void HoldBack(Lock& lock, Thread& thread, const Filter& filter) {
    Queue* queue = thread.queue.get();
    bool waitsForUser =
        filter.first == filter.last && (filter.first == WM_MOUSEMOVE || filter.first == WM_BUTTON1UP ||
                                        filter.first == WM_BUTTON2UP || filter.first == WM_BUTTON3UP);
    if (!waitsForUser || ++queue->idlePeeks < 8) return;
    queue->polling = true;
    StartShowing();
    WaitForSignal(lock, thread, 10);
    queue->polling = false;
    if (queue->idlePeeks) queue->idlePeeks = 6; // otherwise a message has arrived
}

} // namespace

void SetWaitingObserver(void (*observer)()) { waitingObserver = observer; }

bool Wanted(const Filter& filter, HWND handle, uint32_t message) {
    if ((filter.first || filter.last) && (message < filter.first || message > filter.last)) return false;
    if (!filter.window || filter.window == handle) return true;
    Window* window = TheDesk().Find(handle);
    Window* parent = TheDesk().Find(filter.window);
    return window && parent && IsWithin(window, parent);
}

Thread& ThisThread() {
    thread_local struct Own : Thread {
        ~Own() {
            if (!queue) return;
            Lock lock(TheDesk().mutex);
            EndQueue(lock, *this, false);
        }
    } thread;
    return thread;
}

bool Fail(uint32_t error) {
    platform::SetLastError(error);
    return false;
}

void Signal(Thread* thread) {
    RequireLock();
    thread->signals++;
    thread->wake.notify_one();
}

void Wake(Queue* queue) {
    queue->idlePeeks = 0;
    Signal(queue->thread);
}

void Post(Queue* queue, const QMSG& message) {
    RequireLock();
    queue->posted.push_back(message);
    Wake(queue);
}

bool PostTo(const Window* window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (window->process) return PostForeign(window->handle, 0, message, mp1, mp2);
    if (window->queue)
        Post(window->queue,
             {window->handle, message, mp1, mp2, uint32_t(Milliseconds()), TheDesk().input.pointer});
    return window->queue;
}

void WaitForAnswer(Lock& lock, const bool& answered, uint32_t timeout) {
    using namespace std::chrono;
    Thread& thread = ThisThread();
    const auto end = steady_clock::now() + milliseconds(timeout);
    while (!answered) {
        const auto left = ceil<milliseconds>(end - steady_clock::now()).count();
        if (thread.queue && !thread.queue->sent.empty())
            AnswerOne(lock, thread.queue.get());
        else if (left > 0 || timeout == ~0u)
            WaitForSignal(lock, thread, left > 0 ? uint64_t(left) : kForever);
        else
            return;
    }
}

MRESULT Tell(Lock& lock, HWND handle, uint32_t message, MPARAM mp1, MPARAM mp2) {
    Window* window = TheDesk().Find(handle);
    if (window && window->process && message == WM_QUERYWINDOWPARAMS && window->type->style & CS_FRAME)
        return CopyText(window->text, AddressOf<char>(mp1), int(mp2));
    // If `window` is null, the window may still exist in another process: a third process can send its handle
    // to this process before the window's own process has announced it here. The handle contains the number
    // of the window's process, so the message is sent there.
    if (window ? window->process : IsMember(ProcessOf(handle)))
        return SendForeign(lock, handle, message, mp1, mp2).value_or(0);
    if (!window) {
        Fail(PMERR_INVALID_HWND);
        return 0;
    }
    Thread& thread = ThisThread();
    if (!window->queue || window->queue == thread.queue.get()) return Call(lock, window, message, mp1, mp2);

    Sent sent{handle, message, mp1, mp2, &thread};
    window->queue->sent.push_back(&sent);
    Wake(window->queue);
    WaitForAnswer(lock, sent.answered);
    return sent.answer;
}

void EndQueue(Lock& lock, Thread& thread, bool tellWindows) {
    Desk& desk = TheDesk();
    Queue* queue = thread.queue.get();
    std::vector<HWND> own;
    for (auto& [handle, window] : desk.windows)
        if (window->queue == queue) own.push_back(handle);
    if (tellWindows)
        for (HWND handle : own) Destroy(lock, handle);
    for (auto it = desk.windows.begin(); it != desk.windows.end();) {
        Window* window = it->second.get();
        if (window->queue != queue) {
            ++it;
            continue;
        }
        Remove(window);
        it = desk.windows.begin(); // Remove has also removed its children
    }
    for (Sent* sent : queue->sent) Finish(sent, 0);
    queue->sent.clear();
    std::erase(desk.queues, queue);
    // A message loop further up on the stack may still use the queue, so it is not deleted yet.
    thread.past.push_back(std::move(thread.queue));
}

bool Painting() {
    RequireLock();
    return std::ranges::any_of(TheDesk().queues, [](const Queue* queue) {
        return queue->painting || (!queue->waiting && !queue->polling && HasToPaint(queue));
    });
}

bool HasMessageQueue() { return ThisThread().queue != nullptr; }

bool PressIsWaiting() {
    const Queue* queue = ThisThread().queue.get();
    Lock lock(TheDesk().mutex);
    return queue && HasPress(queue);
}

bool EndIsWaiting() {
    const Queue* queue = ThisThread().queue.get();
    Lock lock(TheDesk().mutex);
    return queue && (std::ranges::any_of(queue->input,
                                         [](const Input& input) {
                                             return input.kind == Input::Key && !(input.flags & KC_KEYUP) &&
                                                    ((input.flags & KC_CTRL && input.character == 'q') ||
                                                     (input.flags & KC_ALT && input.key == VK_F4));
                                         }) ||
                     std::ranges::any_of(queue->posted, [](const QMSG& message) {
                         return message.msg == WM_QUIT || message.msg == WM_CLOSE;
                     }));
}

bool CancelIsWaiting() {
    const auto isEscape = [](const Input& input) {
        return input.kind == Input::Key && !(input.flags & KC_KEYUP) && input.key == VK_ESC;
    };
    const Queue* queue = ThisThread().queue.get();
    {
        const Lock lock(TheDesk().mutex);
        if (queue && std::ranges::any_of(queue->input, isEscape)) return true;
    }
    return EndIsWaiting();
}

bool Idle() {
    Desk& desk = TheDesk();
    if (TimeOfQuestions()) return false;
    uint64_t now = Milliseconds();
    if (std::exchange(desk.touched, false)) desk.touchedAt = now;
    // The longest period of all timers with a period of up to 100 ms. Such a timer may drive an animation, so
    // the process is idle only after two periods without a change.
    uint64_t quick = 0;
    for (Queue* queue : desk.queues) {
        // A thread that only looks for pointer input with WinPeekMsg counts as idle while it finds none, even
        // if other messages wait in its queue.
        if (queue->polling && queue->idlePeeks) continue;
        if (!queue->waiting || !queue->sent.empty() || !queue->posted.empty() || !queue->input.empty())
            return false;
        if (HasToPaint(queue)) return false;
        for (const Timer& timer : queue->timers) {
            if (timer.due <= now) return false;
            if (timer.period <= 100) quick = std::max<uint64_t>(quick, timer.period);
        }
    }
    return !desk.queues.empty() && (!quick || now >= desk.touchedAt + 2 * quick);
}

} // namespace platform

using namespace platform;

HAB WinInitialize() {
    Thread& thread = ThisThread();
    if (!thread.handle) thread.handle = NewHandle();
    return thread.handle;
}

void WinTerminate(HAB handle) {
    Thread& thread = ThisThread();
    if (thread.handle == handle && !thread.queue) thread.handle = 0;
}

HMQ WinCreateMsgQueue() {
    Thread& thread = ThisThread();
    if (!thread.handle) return Fail(PMERR_INVALID_HANDLE);
    if (thread.queue) return thread.queue->handle;
    OpenScreen();
    Lock lock(TheDesk().mutex);
    thread.queue = std::make_unique<Queue>();
    thread.queue->handle = NewSharedHandle();
    TheDesk().started = true;
    thread.queue->thread = &thread;
    TheDesk().queues.push_back(thread.queue.get());
    // When the screen's owner ends, the existing queues of the other programs get WM_QUIT. If the owner ended
    // before this queue existed, WM_QUIT is posted here.
    if (const uint32_t owner = TheDesk().screenOwner; owner && !IsMember(owner))
        Post(thread.queue.get(), {0, WM_QUIT, 0, 0, 0, {}});
    return thread.queue->handle;
}

void WinDestroyMsgQueue(HMQ handle) {
    Thread& thread = ThisThread();
    Lock lock(TheDesk().mutex);
    if (thread.queue && thread.queue->handle == handle) EndQueue(lock, thread, true);
}

HAB WinQueryAnchorBlock(HWND handle) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    return window && window->queue ? window->queue->thread->handle : 0;
}

bool WinGetMsg(QMSG* message, HWND window, uint32_t first, uint32_t last) {
    Thread& thread = ThisThread();
    Queue* queue = thread.queue.get();
    if (!queue) return Fail(PMERR_NO_MSG_QUEUE);
    Filter filter = {window, first, last};
    Lock lock(TheDesk().mutex);
    ShowWhatWasPainted(lock, queue);
    while (!Take(lock, queue, filter, true, message)) {
        queue->waiting = true;
        StartShowing();
        WaitForSignal(lock, thread, UntilTimer(queue, filter));
        queue->waiting = false;
        if (thread.queue.get() != queue) return Fail(PMERR_NO_MSG_QUEUE);
    }
    queue->idlePeeks = 0;
    Taken(queue, *message);
    return message->msg != WM_QUIT;
}

bool WinPeekMsg(QMSG* message, HWND window, uint32_t first, uint32_t last, PeekMode mode) {
    Thread& thread = ThisThread();
    Queue* queue = thread.queue.get();
    if (!queue) return Fail(PMERR_NO_MSG_QUEUE);
    Filter filter = {window, first, last};
    Lock lock(TheDesk().mutex);
    if (Take(lock, queue, filter, mode == PM_REMOVE, message)) {
        if (mode == PM_REMOVE) Taken(queue, *message);
        queue->idlePeeks = 0;
        return true;
    }
    if (ScreenIsCurrent()) QuestionsShown();
    HoldBack(lock, thread, filter);
    return false;
}

MRESULT WinDispatchMsg(const QMSG* message) {
    return message->hwnd ? WinSendMsg(message->hwnd, message->msg, message->mp1, message->mp2) : 0;
}

bool WinPostMsg(HWND handle, uint32_t message, MPARAM mp1, MPARAM mp2) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    return window && PostTo(window, message, mp1, mp2);
}

bool WinPostQueueMsg(HMQ handle, uint32_t message, MPARAM mp1, MPARAM mp2) {
    Lock lock(TheDesk().mutex);
    if (IsMember(ProcessOf(handle))) return PostForeign(0, handle, message, mp1, mp2);
    for (Queue* queue : TheDesk().queues)
        if (queue->handle == handle) {
            Post(queue, {0, message, mp1, mp2, uint32_t(Milliseconds()), TheDesk().input.pointer});
            return true;
        }
    return Fail(PMERR_NO_MSG_QUEUE);
}

MRESULT WinSendMsg(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    Lock lock(TheDesk().mutex);
    return Tell(lock, window, message, mp1, mp2);
}

bool WinQueryMsgPos(POINTL* at) {
    Queue* queue = ThisThread().queue.get();
    if (queue) *at = queue->last.ptl;
    return queue;
}

uint32_t WinQueryMsgTime() {
    Queue* queue = ThisThread().queue.get();
    return queue ? queue->last.time : 0;
}

uint32_t WinGetCurrentTime() { return uint32_t(Milliseconds()); }

void WinSetWaitProcedures(int (*before)(), void (*after)(int)) {
    afterWait = after;
    beforeWait = before;
}

uint32_t WinGetLastError() { return platform::TakeLastError(); }

bool WinStartTimer(HWND handle, uint32_t id, uint32_t milliseconds) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window || !window->queue) return false;
    milliseconds = std::max(milliseconds, 1u); // leaves time for other messages
    std::vector<Timer>& timers = window->queue->timers;
    auto found = std::find_if(timers.begin(), timers.end(),
                              [&](const Timer& t) { return t.window == handle && t.id == id; });
    Timer timer = {handle, id, milliseconds, Milliseconds() + milliseconds};
    if (found == timers.end())
        timers.push_back(timer);
    else
        *found = timer;
    Wake(window->queue);
    return true;
}

bool WinStopTimer(HWND handle, uint32_t id) {
    Lock lock(TheDesk().mutex);
    Window* window = FindOrFail(handle);
    if (!window || !window->queue) return false;
    return std::erase_if(window->queue->timers,
                         [&](const Timer& t) { return t.window == handle && t.id == id; }) > 0;
}
