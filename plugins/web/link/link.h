// The link between a browser's process and the viewer's, on one screen.
//
// Each end has an object window. The viewer's accepts connections; the browser's finds that by its class, and
// starts the viewer if there is none. A connection is a pair of further windows, which send each other events
// in shared blocks. While one side waits for the answer to an event, the other can send it events in turn.
//
// Only messages from the process of the connection's other window are accepted. When that window is gone, the
// connection ends within half a second.
#pragma once

#include "plugins/web/link/protocol.h"

#include <memory>

enum : uint32_t {
    EWHM_CONNECT = 0x10C9,    // mp1: the sender's session window. Returns the other one, or 0
    EWHM_DATA = 0x104A,       // mp1: the same; mp2: a block. Returns whether it was accepted
    EWHM_DISCONNECT = 0x10CA, // to the session window
};

inline constexpr char kEWHSenderClass[] = "EWHVellixaSenderWindow",
                      kEWHTransportClass[] = "EWHVellixaTransportWindow",
                      kEWHSessionClass[] = "EWHVellixaSessionWindow";

inline constexpr int32_t kEWHErrorBusy = 0x400F0002; // closing, or in the middle of the viewer's event
inline constexpr int32_t kEWHErrorNoViewer = 0x400F0003;
inline constexpr int32_t kEWHErrorNoHandler = 0x400F0004; // the viewer runs, but accepts no connections
inline constexpr int32_t kEWHErrorModal = 0x400F0005;

inline constexpr int32_t kEWHDisconnected = 0, kEWHPeerGone = 1; // why a connection has ended

struct EWHLink;
struct EWHSession;
using EWHConnection = std::shared_ptr<EWHSession>; // stays valid after its end; sending then fails

// A procedure may close its connection. Without `event` every event is accepted.
struct EWHConnectionProcs {
    std::function<int32_t(const EWHEvent& event, std::span<char> reply)> event; // 0: accepted
    std::function<void(int32_t reason)> ended;                                  // by the other side
};
using EWHAcceptProc = std::function<EWHConnectionProcs(EWHConnection connection)>;

// With a procedure this is the viewer's end. The thread needs a message queue, and runs all procedures.
int32_t EWHLinkOpen(EWHAcceptProc accept, EWHLink** link);
void EWHLinkClose(EWHLink* link); // and its connections
struct EWHLinkCloser {
    void operator()(EWHLink* link) const { EWHLinkClose(link); }
};
using EWHLinkHandle = std::unique_ptr<EWHLink, EWHLinkCloser>;

int32_t EWHConnectionOpen(EWHLink* link, EWHConnectionProcs procs, EWHConnection* connection);
void EWHConnectionClose(const EWHConnection& connection); // `ended` is not called
bool EWHIsConnected(const EWHConnection& connection);

// These return when the other side has handled the event. `reply` is as for EWHSender.
int32_t EWHSendData(const EWHConnection& connection, EWHEvent event);
int32_t EWHSendDataWithReply(const EWHConnection& connection, EWHEvent event, std::string* reply);
EWHSender EWHSenderFor(EWHConnection connection);

// These handle what the other side has sent, but no keys, paintings or timers of other windows. The second
// first sleeps until there is something, or the time is over. Another thread just sleeps a moment.
void EWHPumpMessages(EWHLink* link);
void EWHAwaitMessages(EWHLink* link, uint32_t milliseconds);
