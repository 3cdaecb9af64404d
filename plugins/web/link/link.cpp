#include "plugins/web/link/link.h"

#include "platform/control/clock.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/timer.h"
#include "platform/windows/window.h"
#include "plugins/web/link/viewer_start.h"

#include <algorithm>
#include <cstdio>
#include <utility>

// A block of shared memory in which an event is sent. Creating or opening a block takes far longer than
// filling it. So each side keeps two blocks: the one with the last event that it has sent, and the one with
// the last event that it has received.
using Block = std::shared_ptr<char>;

struct EWHSession {
    EWHLink* link; // null once the session has ended
    HWND window, peer;
    EWHConnectionProcs procs;
    Block sent, received;
};

struct EWHLink {
    EWHAcceptProc accept;
    HWND window = 0;
    TID thread = platform::CurrentThread();
    std::vector<ATOM> atoms;
    std::vector<EWHConnection> sessions;
    // The windows of ended sessions. They are destroyed later, because one of them may still be handling a
    // message.
    std::vector<HWND> endedWindows;
    bool isAwaited = false;
};

namespace {

constexpr uint32_t kNewsMessage = WM_USER; // ends the wait in EWHAwaitMessages
constexpr uint32_t kWatchTimer = 1, kWaitTimer = 2;
constexpr uint32_t kWatchPeriod = 500; // milliseconds

Block Held(void* address) { return Block(static_cast<char*>(address), DosFreeMem); }

// Returns a block with at least `size` bytes for an event: the one that the session has kept, if it is large
// enough. Takes the kept block out of the session. So another event that is sent before this event has been
// handled gets another block.
Block BlockFor(EWHSession* session, size_t size) {
    constexpr size_t kUsualSize = 104 << 10;
    Block kept = std::move(session->sent);
    if (kept && platform::SharedBytesAt(kept.get()) >= size) return kept;
    void* address = nullptr;
    return DosAllocSharedMem(&address, nullptr, std::max(size, kUsualSize)) == NO_ERROR ? Held(address)
                                                                                        : nullptr;
}

EWHLink* LinkOf(HWND window) { return static_cast<EWHLink*>(WinQueryWindowPtr(window, 0)); }

HWND MakeWindow(EWHLink* link, const char* className, PFNWP procedure, const char* text) {
    static uint32_t nextId = 10;
    WinRegisterClass(className, procedure, 0, 1); // fails without harm if the class exists
    const HWND window =
        WinCreateWindow(HWND_OBJECT, className, text, 0, 0, 0, 0, 0, HWND_DESKTOP, HWND_BOTTOM, nextId++);
    if (!window) return 0;
    WinSetWindowPtr(window, 0, link);
    if (!std::ranges::count(link->atoms, WinFindAtom(className)))
        link->atoms.push_back(WinAddAtom(className));
    return window;
}

void EndWait(EWHLink* link) {
    if (link && std::exchange(link->isAwaited, false)) WinPostMsg(link->window, kNewsMessage, 0, 0);
}

// --- Sessions ----------------------------------------------------------------------------

// Removes a session from its link. The callbacks in `session->procs` are not deleted yet, because one of them
// may be running.
void Remove(const EWHConnection& session) {
    EWHLink* link = std::exchange(session->link, nullptr);
    link->endedWindows.push_back(session->window);
    session->sent = session->received = nullptr;
    std::erase(link->sessions, session);
    EndWait(link);
}

void End(EWHConnection session, int32_t reason) {
    if (!session->link) return;
    Remove(session);
    if (session->procs.ended) session->procs.ended(reason);
}

// Returns the session that a message to `window` is for. Returns null if the message was sent by another
// process than the one at the other end of the session.
EWHConnection Addressee(HWND window) {
    if (const EWHLink* link = LinkOf(window))
        for (const EWHConnection& session : link->sessions)
            if (session->window == window && platform::MessageIsFrom(session->peer)) return session;
    return nullptr;
}

bool Receive(EWHSession& session, char* address) {
    if (address != session.received.get())
        session.received = DosGetSharedMem(address) == NO_ERROR ? Held(address) : nullptr;
    const Block guard = session.received;
    if (!guard) return false;
    const std::optional<EWHDataBlock> block = EWHDecodeBlock({address, platform::SharedBytesAt(address)});
    const std::optional<EWHEvent> event = block ? EWHEventOf(*block) : std::nullopt;
    return event && (!session.procs.event || session.procs.event(*event, block->reply) == 0);
}

MRESULT SessionProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message != EWHM_DATA && message != EWHM_DISCONNECT)
        return WinDefWindowProc(window, message, mp1, mp2);
    const EWHConnection session = Addressee(window);
    if (!session) return false;
    if (message == EWHM_DISCONNECT) return End(session, kEWHDisconnected), true;
    EndWait(session->link);
    return mp1 == session->peer && Receive(*session, AddressOf<char>(mp2));
}

EWHConnection NewSession(EWHLink* link, HWND peer) {
    const HWND window = MakeWindow(link, kEWHSessionClass, SessionProc, "session Window");
    if (!window) return nullptr;
    WinStartTimer(link->window, kWatchTimer, kWatchPeriod);
    return link->sessions.emplace_back(new EWHSession{link, window, peer});
}

// --- The link's own window ---------------------------------------------------------------

HWND Accept(EWHLink* link, HWND peer) {
    if (!link->accept || !platform::MessageIsFrom(peer)) return 0;
    const EWHConnection session = NewSession(link, peer);
    if (!session) return 0;
    session->procs = link->accept(session);
    return session->window;
}

void DestroyEndedWindows(EWHLink* link) {
    for (HWND window : std::exchange(link->endedWindows, {})) WinDestroyWindow(window);
}

void Watch(EWHLink* link) {
    for (const EWHConnection& session : std::vector(link->sessions))
        if (session->peer && !WinIsWindow(session->peer)) End(session, kEWHPeerGone);
    DestroyEndedWindows(link);
    if (link->sessions.empty()) WinStopTimer(link->window, kWatchTimer);
}

MRESULT LinkProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    EWHLink* link = LinkOf(window);
    if (link && message == EWHM_CONNECT) return Accept(link, HWND(mp1));
    if (link && message == WM_TIMER && mp1 == kWatchTimer) Watch(link);
    return WinDefWindowProc(window, message, mp1, mp2);
}

} // namespace

// --- Opening and closing -----------------------------------------------------------------

int32_t EWHLinkOpen(EWHAcceptProc accept, EWHLink** place) {
    EWHLinkHandle link(new EWHLink{std::move(accept)});
    link->window = MakeWindow(link.get(), link->accept ? kEWHTransportClass : kEWHSenderClass, LinkProc,
                              "transport Window");
    if (!link->window) return kEWHFailed;
    if (!link->accept) {
        EWHConnection probe;
        if (const int32_t error = EWHConnectionOpen(link.get(), {}, &probe)) return error;
        EWHConnectionClose(probe);
    }
    *place = link.release();
    return 0;
}

void EWHLinkClose(EWHLink* link) {
    link->accept = nullptr;
    while (!link->sessions.empty()) EWHConnectionClose(EWHConnection(link->sessions.back()));
    WinDestroyWindow(link->window);
    for (ATOM atom : link->atoms) WinDeleteAtom(atom);
    DestroyEndedWindows(link);
    delete link;
}

int32_t EWHConnectionOpen(EWHLink* link, EWHConnectionProcs procs, EWHConnection* connection) {
    HWND viewer = 0;
    if (const int32_t error = ewh::FindOrStartViewer(link, &viewer)) return error;
    const EWHConnection session = NewSession(link, 0);
    if (!session) return kEWHFailed;
    session->procs = std::move(procs);
    session->peer = HWND(WinSendMsg(viewer, EWHM_CONNECT, session->window, 0));
    if (!session->peer) return Remove(session), kEWHFailed;
    *connection = session;
    return 0;
}

void EWHConnectionClose(const EWHConnection& connection) {
    if (!EWHIsConnected(connection)) return;
    Remove(connection);
    WinSendMsg(connection->peer, EWHM_DISCONNECT, 0, 0);
}

bool EWHIsConnected(const EWHConnection& connection) { return connection && connection->link; }

// --- Sending -----------------------------------------------------------------------------

int32_t EWHSendData(const EWHConnection& connection, EWHEvent event) {
    return EWHSendDataWithReply(connection, std::move(event), nullptr);
}

int32_t EWHSendDataWithReply(const EWHConnection& connection, EWHEvent event, std::string* reply) {
    if (!EWHIsConnected(connection)) return kEWHBadArgument;
    event.link = connection->link->window, event.connection = connection->window;
    const size_t length = EWHEventSize(event), capacity = reply ? reply->size() : 0;
    const size_t size = EWHBlockSize(length, capacity);
    const Block block = BlockFor(connection.get(), size);
    if (!block) return kEWHFailed;
    const std::span<char> data = EWHEncodeBlock({block.get(), size}, length, capacity);
    EWHEncodeEvent(event, data);
    const bool isAccepted = WinSendMsg(connection->peer, EWHM_DATA, connection->window, WordOf(block.get()));
    if (EWHIsConnected(connection)) connection->sent = block;
    if (!isAccepted) return kEWHFailed;
    if (reply) reply->assign(data.data() + length, capacity);
    return 0;
}

// Returns a function that sends events over the connection. This function has only a weak reference to the
// connection, because the callbacks of the connection usually own the function. Otherwise neither would ever
// be deleted.
EWHSender EWHSenderFor(EWHConnection connection) {
    return [weak = std::weak_ptr(connection)](EWHEvent event, std::string* reply) {
        return EWHSendDataWithReply(weak.lock(), std::move(event), reply);
    };
}

// --- Waiting -----------------------------------------------------------------------------

bool EWHIsOnThread(const EWHLink* link) { return link->thread == platform::CurrentThread(); }

// Handles waiting messages, including those that other threads and processes have sent. Returns after a few
// messages, because new ones may keep arriving.
void EWHPumpMessages(EWHLink* link) {
    constexpr int kMost = 6;
    if (!EWHIsOnThread(link)) return;
    QMSG message;
    for (int count = 0; count < kMost && WinPeekMsg(&message, link->window, 0, 0, PM_REMOVE); count++) {
        if (message.msg != WM_TIMER && message.msg != kNewsMessage)
            std::printf(" BrwsPlug: Found messages Dispatching messages %d \n", 2 * count + 1);
        WinDispatchMsg(&message);
    }
    DestroyEndedWindows(link);
}

void EWHAwaitMessages(EWHLink* link, uint32_t milliseconds) {
    // A thread that has not opened the link cannot handle its messages. It just waits for this number of
    // milliseconds.
    constexpr uint32_t kOtherThreads = 1;
    if (!EWHIsOnThread(link)) return platform::Wait(kOtherThreads);
    WinStartTimer(link->window, kWaitTimer, milliseconds);
    link->isAwaited = true;
    if (QMSG message; WinGetMsg(&message, link->window)) WinDispatchMsg(&message);
    link->isAwaited = false;
    WinStopTimer(link->window, kWaitTimer);
    EWHPumpMessages(link);
}
