// The link between the processes of a browser and of the viewer, which must use the same screen.
//
// Each end has a hidden window. The viewer's window accepts connections. The browser finds it by its class,
// and starts the viewer if there is none. Each connection has two more windows, which send each other events
// in shared memory, even while one side waits for an answer.
//
// The window of a connection accepts messages only from the process at the other end. If the window there is
// gone, the connection ends within half a second.
#pragma once

#include "plugins/web/link/protocol.h"

#include <memory>

enum : uint32_t {
    // Asks for a connection. mp1 is the window that the sender has created for this connection. Returns the
    // window that the receiver has created for it, or 0.
    EWHM_CONNECT = 0x10C9,
    // Sends an event. mp1 is the sender's window for the connection, and mp2 the address of a shared block.
    // Returns whether it was accepted.
    EWHM_DATA = 0x104A,
    // Ends the connection to which the receiving window belongs.
    EWHM_DISCONNECT = 0x10CA,
};

inline constexpr char kEWHSenderClass[] = "EWHVellixaSenderWindow",
                      kEWHTransportClass[] = "EWHVellixaTransportWindow",
                      kEWHSessionClass[] = "EWHVellixaSessionWindow";

// Calls to the viewer return this error while an event from the viewer is being handled, and once the
// connection is being closed.
inline constexpr int32_t kEWHErrorBusy = 0x400F0002;
inline constexpr int32_t kEWHErrorNoViewer = 0x400F0003;
inline constexpr int32_t kEWHErrorNoHandler = 0x400F0004; // the viewer runs, but accepts no connections
inline constexpr int32_t kEWHErrorModal = 0x400F0005;

inline constexpr int32_t kEWHDisconnected = 0, kEWHPeerGone = 1; // why a connection has ended

struct EWHLink;
struct EWHSession;
// A connection. After its end, the pointer is still valid, but sending fails.
using EWHConnection = std::shared_ptr<EWHSession>;

// The callbacks of a connection. They may close the connection. If `event` is empty, every event is accepted.
struct EWHConnectionProcs {
    std::function<int32_t(const EWHEvent& event, std::span<char> reply)> event; // returns 0 if accepted
    std::function<void(int32_t reason)> ended; // called if the other side ends it
};
using EWHAcceptProc = std::function<EWHConnectionProcs(EWHConnection connection)>;

// Opens one end of the link: the viewer's if there is an `accept`, otherwise the browser's. All callbacks run
// on the calling thread, which must have a message queue.
int32_t EWHLinkOpen(EWHAcceptProc accept, EWHLink** link);
void EWHLinkClose(EWHLink* link); // also closes its connections
struct EWHLinkCloser {
    void operator()(EWHLink* link) const { EWHLinkClose(link); }
};
using EWHLinkHandle = std::unique_ptr<EWHLink, EWHLinkCloser>;

int32_t EWHConnectionOpen(EWHLink* link, EWHConnectionProcs procs, EWHConnection* connection);
void EWHConnectionClose(const EWHConnection& connection); // does not call `ended`
bool EWHIsConnected(const EWHConnection& connection);

// EWHSendData and EWHSendDataWithReply wait until the other side has handled the event, and return 0 if it
// was accepted. `reply` must have the size of the largest possible reply, and gets the reply's bytes.
int32_t EWHSendData(const EWHConnection& connection, EWHEvent event);
int32_t EWHSendDataWithReply(const EWHConnection& connection, EWHEvent event, std::string* reply);
EWHSender EWHSenderFor(EWHConnection connection);

// Returns whether the calling thread has opened the link. Only this thread can handle its messages.
bool EWHIsOnThread(const EWHLink* link);

// These functions handle what the other side has sent. EWHAwaitMessages first waits up to `milliseconds` for
// a message. Keys, timers and paint requests for other windows than that of the link stay in the message
// queue.
//
// Call these functions on the thread that has opened the link. On any other thread, EWHPumpMessages does
// nothing, and EWHAwaitMessages only waits for a moment.
void EWHPumpMessages(EWHLink* link);
void EWHAwaitMessages(EWHLink* link, uint32_t milliseconds);
