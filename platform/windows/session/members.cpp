// Joining and leaving a screen. A new process gets the list of all processes on the screen from the owner,
// connects to each of them, and receives their windows.
#include "platform/windows/session/members.h"

#include "platform/control/processes/machine.h"
#include "platform/windows/focus.h"
#include "platform/windows/host/host.h"
#include "platform/windows/host/user.h"
#include "platform/windows/message.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session.h"

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <thread>

namespace platform {

namespace {

using std::chrono::milliseconds;

// The longest time to wait for the answer of another process, in milliseconds. Only a stopped process needs
// more time.
constexpr uint32_t kTimeToAnswer = 20'000;

void (*sessionHandlers[256])(Lock&, Packet&);
std::atomic<bool> serving{false};
std::vector<uint32_t> newcomers;
bool shutdownIsDeclined = false; // whether any process has declined the latest shutdown

void Dispatch(Packet& packet) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    const bool newcomer = packet.kind == kJoinPacket || packet.kind == kGreetPacket;
    if (!newcomer && !IsMember(packet.sender)) return Answer(packet, Packet());
    if (packet.kind != kIdlePacket) desk.packets++;
    sessionHandlers[packet.kind](lock, packet);
}

void AddMember(uint32_t process) {
    if (!IsMember(process) && process != ProcessNumber()) TheDesk().others.push_back(process);
}

void SaveAndQuit(bool shutdown) {
    Desk& desk = TheDesk();
    for (Window* window = desk.screen->bottom; window; window = window->above)
        if (window->queue && window->type->style & CS_FRAME)
            Post(window->queue, {window->handle, WM_SAVEAPPLICATION, 0, 0, 0, {}});
    for (Queue* queue : desk.queues)
        if (!queue->outlastsShutdown) Post(queue, {0, WM_QUIT, shutdown, 0, 0, {}});
}

void Departed(uint32_t process) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    GiveUpSendsTo(process);
    if (!std::erase(desk.others, process)) return;
    desk.packets++;
    std::erase(newcomers, process);
    const HWND active = desk.active;
    RemoveProxies(process);
    GiveBackWorkArea(process);
    for (const auto& [handle, window] : desk.windows)
        for (const HWND dialog : window->disabledBy)
            if (ProcessOf(dialog) == process) Notify(handle, kEnableMessage, true, dialog);
    if (process == desk.screenOwner) SaveAndQuit(false);
    if (const Window* next = desk.screenOwner || desk.Find(desk.active) ? nullptr : UppermostFrame())
        Notify(next->handle, kReplaceActiveMessage, active, 0);
    // The active frame of this process may have contained a window of the process that has left the screen.
    // If that window had the focus, no window has it now. WM_ACTIVATE makes the frame choose a new focus.
    if (const Window* frame = desk.Find(desk.active); frame && !frame->process && !desk.focus)
        Notify(desk.active, WM_ACTIVATE, true, 0);
    desk.othersChanged.notify_all();
}

bool IdleHere() {
    const Desk& desk = TheDesk();
    return Idle() || (desk.started && desk.queues.empty() && !desk.others.empty());
}

// Whether this process has handled all input and posted messages. A thread can be in a loop that only looks
// for pointer moves or the release of a button. Anything else in its queue does not count then.
bool HandledHere() {
    return std::ranges::all_of(TheDesk().queues, [](const Queue* queue) {
        return queue->polling ? queue->idlePeeks
                              : queue->waiting && queue->input.empty() && queue->posted.empty();
    });
}

// Returns the sum of Desk::packets in all processes, or nothing if one of them is busy.
std::optional<uint64_t> PacketsIfIdle() {
    Lock lock(TheDesk().mutex);
    if (!IdleHere()) return std::nullopt;
    uint64_t count = TheDesk().packets;
    const std::vector<uint32_t> others = TheDesk().others;
    lock.unlock();
    for (uint32_t process : others) {
        std::optional<Packet> answer = Ask(process, Packet(kIdlePacket), kTimeToAnswer);
        bool idle = false;
        uint64_t packets = 0;
        if (!answer || !answer->Read(idle, packets) || !idle) return std::nullopt;
        count += packets;
    }
    return count;
}

bool OthersShowWindows() {
    for (const Window* window = TheDesk().screen->top; window; window = window->below)
        if (window->process && window->Visible()) return true;
    return false;
}

// Keeps this process alive until the other processes have left its screen. If none of them shows a window,
// the user cannot end them. So this function asks them to end, after they have had time to start.
void StayForTheOthers() {
    constexpr int kLooks = 100;
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    if (!serving || desk.others.empty()) return;
    if (ThisThread().queue) EndQueue(lock, ThisThread(), false);
    auto allGone = [&] { return desk.others.empty(); };
    for (int looks = 0; looks < kLooks && !allGone(); looks++) {
        for (; OthersShowWindows(); looks = 0) desk.othersChanged.wait(lock);
        lock.unlock();
        const bool idle = IdleEverywhere();
        lock.lock();
        if (idle && !OthersShowWindows()) break;
        desk.othersChanged.wait_for(lock, milliseconds(50), allGone);
    }
    serving = false;
    Broadcast(Packet(kShutdownPacket));
    desk.othersChanged.wait_for(lock, milliseconds(5000), allGone);
}

// Leaves a screen whose owner has refused this process or has ended. Always returns false, as the result for
// the caller to return.
bool Withdraw() {
    for (uint32_t process : std::exchange(TheDesk().others, {})) RemoveProxies(process);
    TheDesk().screenOwner = 0;
    return false;
}

std::string DisplayOfUser() {
    for (const char* name : {"WAYLAND_DISPLAY", "DISPLAY"}) {
        const std::string display = getenv(name) ? getenv(name) : "";
        const size_t number = display.rfind(':');
        if (!display.empty())
            return number == display.npos ? display : display.substr(0, display.find('.', number));
    }
    return "";
}

bool Join(uint32_t owner, Packet request) {
    constexpr uint32_t kTimeToGreet = 1000; // milliseconds
    Desk& desk = TheDesk();
    if (!owner || owner == ProcessNumber()) return false;
    Lock lock(desk.mutex);
    desk.screenOwner = owner, desk.others = {owner};
    lock.unlock();
    std::optional<Packet> answer = Ask(owner, std::move(request), kTimeToAnswer);
    std::vector<uint32_t> members;
    for (uint32_t member = 0; answer && !answer->AtEnd() && answer->Read(member);) members.push_back(member);
    lock.lock();
    if (members.empty()) return Withdraw();
    for (uint32_t member : members) {
        AddMember(member);
        lock.unlock();
        std::optional<Packet> greeting =
            Ask(member, Packet(kGreetPacket, owner), member == owner ? kTimeToAnswer : kTimeToGreet);
        // A program that was stopped, for example by Ctrl+Z in its terminal, does not answer, but is still on
        // the screen. So it remains a member. When it continues, it handles the greeting and describes its
        // windows to this process.
        const bool isStopped = !greeting && member != owner && TakesLinks(member);
        if (bool welcome; !isStopped && (!greeting || !greeting->Read(welcome))) Departed(member);
        lock.lock();
    }
    if (!IsMember(owner)) return Withdraw();
    SetSessionNumber(owner);
    return true;
}

// Sends a new process the list of all processes on the screen, or an empty list if the new process is on
// another display. The new process then asks each process in the list for its windows. This process, the
// owner of the screen, comes last, because it also sends the order of all windows.
const SessionHandler onJoin(kJoinPacket, [](Lock&, Packet& packet) {
    Packet members;
    std::string display;
    if (serving && (!packet.Read(display) || display == DisplayOfUser())) {
        for (uint32_t member : TheDesk().others)
            if (member != packet.sender) members.Write(member);
        members.Write(ProcessNumber());
        AddMember(packet.sender);
        newcomers.push_back(packet.sender);
        SendPacket(packet.sender, ScreenPacket());
    }
    Answer(packet, members);
});

const SessionHandler onGreet(kGreetPacket, [](Lock&, Packet& packet) {
    uint32_t owner = 0;
    if (!packet.Read(owner) || owner != (serving ? ProcessNumber() : TheDesk().screenOwner) || !owner)
        return Answer(packet, Packet());
    AddMember(packet.sender);
    ShareAllWindows(packet.sender);
    ShareTurnWith(packet.sender);
    if (serving) ShareInputState(packet.sender);
    Answer(packet, Packet(kAnswerPacket, true));
});

// Handles a packet about a shutdown. It can contain two truth values, which are false if they are missing:
// - Whether a process has declined the shutdown. If so, this process does not end.
// - Whether the screen is gone. If so, this process ends without asking the user whether to save changes.
const SessionHandler onShutdown(kShutdownPacket, [](Lock&, Packet& packet) {
    shutdownIsDeclined = false;
    bool isScreenGone = false;
    if (packet.Read(shutdownIsDeclined)) packet.Read(isScreenGone);
    if (!shutdownIsDeclined) SaveAndQuit(!isScreenGone);
});

const SessionHandler onIdle(kIdlePacket, [](Lock&, Packet& packet) {
    Answer(packet, Packet(kAnswerPacket, IdleHere(), TheDesk().packets, HandledHere(), TimeOfQuestions()));
});

} // namespace

bool QuitProcess() {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    SaveAndQuit(false);
    for (Queue* queue : desk.queues)
        if (queue->outlastsShutdown) Post(queue, {0, WM_QUIT, 0, 0, 0, {}});
    return !desk.queues.empty();
}

SessionHandler::SessionHandler(SessionPacket kind, void (*handler)(Lock&, Packet&)) {
    sessionHandlers[kind] = handler;
    SetPacketHandler(kind, Dispatch);
}

bool JoinScreen() {
    SetDepartureHandler(Departed);
    const char* session = getenv("PM_SESSION");
    if (session && Join(uint32_t(std::strtoul(session, nullptr, 10)), Packet(kJoinPacket))) return true;
    // This process sends the name of its display. A desktop on another display then refuses this process,
    // because the user would not see the windows of this process there.
    return !getenv("PM_SCREEN") && Join(DesktopNumber(), Packet(kJoinPacket, DisplayOfUser()));
}

void ServeScreen() {
    if (!OpenLinks()) return;
    serving = true;
    SetSessionNumber(ProcessNumber());
    if (CurrentThread() != CurrentProcess())
        return void(std::atexit([] { std::thread(StayForTheOthers).join(); }));
    // Before this process ends, it waits for the other processes on its screen, and needs its static objects
    // until then. These are destroyed after the thread_local objects of the main thread, so the destructor of
    // a thread_local object does the waiting.
    ThisThread();
    thread_local struct Staying {
        ~Staying() { StayForTheOthers(); }
    } staying;
}

uint32_t ScreenOwner() {
    Lock lock(TheDesk().mutex);
    return TheDesk().screenOwner;
}

// Asks all processes twice whether they are idle, and how many packets they have exchanged. If a message was
// on its way between two processes the first time, this number is larger the second time.
bool IdleEverywhere() {
    const std::optional<uint64_t> count = PacketsIfIdle();
    return count && count == PacketsIfIdle();
}

bool HandledEverywhere() {
    Lock lock(TheDesk().mutex);
    if (!HandledHere()) return false;
    const std::vector<uint32_t> others = TheDesk().others;
    lock.unlock();
    return std::ranges::all_of(others, [](uint32_t process) {
        std::optional<Packet> answer = Ask(process, Packet(kIdlePacket), kTimeToAnswer);
        bool idle = false, handled = false;
        uint64_t packets = 0;
        return answer && answer->Read(idle, packets, handled) && handled;
    });
}

uint32_t UntilQuestionsTakeInput() {
    Lock lock(TheDesk().mutex);
    uint32_t longest = TimeOfQuestions();
    const std::vector<uint32_t> others = TheDesk().others;
    lock.unlock();
    for (uint32_t process : others) {
        std::optional<Packet> answer = Ask(process, Packet(kIdlePacket), kTimeToAnswer);
        bool isIdle = false, hasHandled = false;
        uint64_t packets = 0;
        uint32_t time = 0;
        if (answer && answer->Read(isIdle, packets, hasHandled, time)) longest = std::max(longest, time);
    }
    return longest;
}

bool IsNewcomer(uint32_t process) { return std::erase(newcomers, process) != 0; }
bool IsMember(uint32_t process) {
    RequireLock();
    return std::ranges::count(TheDesk().others, process) != 0;
}

void Broadcast(const Packet& packet) {
    RequireLock();
    for (uint32_t process : TheDesk().others) SendPacket(process, packet);
}

std::vector<HWND> ChildWindows(HWND handle) {
    Lock lock(TheDesk().mutex);
    std::vector<HWND> children;
    const Window* parent = FindOrFail(handle);
    for (const Window* child = parent ? parent->top : nullptr; child; child = child->below)
        children.push_back(child->handle);
    return children;
}

bool IsOwnWindow(HWND handle) {
    Lock lock(TheDesk().mutex);
    const Window* window = TheDesk().Find(handle);
    return window && window->queue;
}

// Called when the host's display is lost. Immediately asks the other processes to end, too, because this
// process may have to wait for them before it can end.
void HostGone() {
    Lock lock(TheDesk().mutex);
    serving = false;
    Broadcast(Packet(kShutdownPacket, false, true));
    SaveAndQuit(false);
}

bool OwnsScreen() { return OpenScreen(), !ScreenOwner(); }

bool OfferScreen() {
    if (!OwnsScreen() || !serving || !ClaimDesktop()) return false;
    Lock lock(TheDesk().mutex);
    return TheDesk().started = true;
}

bool DesktopIsRunning() { return DesktopNumber() != 0; }
bool DesktopIsHere() {
    // With PM_SCREEN, the screen exists only in memory. If this function returned false, the program would
    // show a message there, which nobody could see.
    if (getenv("PM_SCREEN")) return true;
    const auto answer = Ask(DesktopNumber(), Packet(kJoinPacket, DisplayOfUser()), kTimeToAnswer);
    return answer && !answer->AtEnd();
}
void RaiseDesktop() { SendPacket(DesktopNumber(), Packet(kRaisePacket)); }

} // namespace platform

using namespace platform;

bool WinQueryWindowProcess(HWND handle, PID* process, TID* thread) {
    Lock lock(TheDesk().mutex);
    const Window* window = FindOrFail(handle);
    if (!window) return false;
    if (process) *process = window->process ? ProcessWithNumber(window->process) : CurrentProcess();
    if (thread) *thread = window->queue ? window->queue->thread->handle : 0;
    return true;
}

bool WinShutdownSystem() {
    Lock lock(TheDesk().mutex);
    Broadcast(Packet(kShutdownPacket));
    shutdownIsDeclined = false;
    SaveAndQuit(true);
    return true;
}

bool WinCancelShutdown(HMQ handle, bool always) {
    Lock lock(TheDesk().mutex);
    const auto& queues = TheDesk().queues;
    const auto queue = std::ranges::find(queues, handle, &Queue::handle);
    if (queue == queues.end()) return Fail(PMERR_NO_MSG_QUEUE);
    (*queue)->outlastsShutdown = always;
    // A shutdown may have begun since the queue was created. Its WM_QUIT must not end the queue.
    if (always)
        std::erase_if((*queue)->posted, [](const QMSG& each) { return each.msg == WM_QUIT && each.mp1; });
    // If `always` is false, the program declines the current shutdown, normally because the user has chosen
    // this in a dialog. But a new shutdown may have closed the dialog before the user has chosen anything.
    // The WM_QUIT of the new shutdown is then still in the queue, because WinProcessDlg has posted it again.
    // In this case, nothing is declined.
    const bool isOvertaken = std::ranges::count((*queue)->posted, WM_QUIT, &QMSG::msg) != 0;
    if (!always && !isOvertaken) Broadcast(Packet(kShutdownPacket, shutdownIsDeclined = true));
    return true;
}

ShutdownState platform::StateOfShutdown() {
    Lock lock(TheDesk().mutex);
    return shutdownIsDeclined    ? ShutdownState::Declined
           : OthersShowWindows() ? ShutdownState::Waits
                                 : ShutdownState::Done;
}
