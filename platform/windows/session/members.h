// Connects the processes on one screen.
//
// The window tree of each process also contains proxies for the windows of the other processes, which keep
// them up to date. So a process can query windows, and find the one under the pointer, without waiting.
// Everything that needs a window procedure is sent as a message to the window's own process.
//
// A window has pixels of its own if its parent is the screen or belongs to another process. Its process
// shares them with the owner of the screen, which composes the screen from them.
//
// Call these functions with the desk's lock, except those marked otherwise.
// Internal to platform/windows.
#pragma once

#include "platform/ipc/links.h"
#include "platform/windows/desk.h"

namespace platform {

// The kinds of packets. After an update, programs of the new version join a desktop of the old version that
// is still running. So add new kinds only at the end of this list, and new values only at the end of a
// packet. Handlers must accept packets in which these values are missing. If a packet ends with a list, such
// as that of kOrderPacket, send new values in a packet of a new kind. controls/earlier_version_test.cpp
// checks this with recorded packets.
enum SessionPacket : uint8_t {
    kJoinPacket = kFirstFreeKind,
    kGreetPacket,
    kShutdownPacket,
    kIdlePacket,
    kPlayPacket,
    kWindowPacket,
    kWindowGonePacket,
    kRestackPacket,
    kOrderPacket,
    kSendPacket,
    kReplyPacket,
    kPostPacket,
    kTurnPacket,
    kInputPacket,
    kScreenPacket,
    kDamagePacket,
    kPointerShapePacket,
    kPointerPlacePacket,
    kAlarmPacket,
    kAtomPacket,
    kClipboardPacket,
    kLockupPacket,
    kCameUpPacket,
    kAttentionPacket,
    kRaisePacket,
};

// --- Members of the screen (members.cpp) ------------------------------------------------

// Registers the handler for a kind of packet. Each object of this type must be a global constant, so that the
// handler is registered while the library is loaded. Handlers are called with the desk's lock. They get
// packets only from processes on this screen, but kJoinPacket and kGreetPacket from any process.
struct SessionHandler {
    SessionHandler(SessionPacket kind, void (*handler)(Lock& lock, Packet& packet));
};

// The following functions, up to HandledEverywhere, take the desk's lock themselves. Call them without it.

// Ends this process without asking the user, after its frames have saved their settings. Returns false if
// there is no message queue.
bool QuitProcess();
bool JoinScreen();      // returns false if there is no screen to join
void ServeScreen();     // lets other processes join the screen of this process
uint32_t ScreenOwner(); // the number of its process, or 0 if this process owns the screen
// Whether no process on the screen has anything left to draw or to handle.
bool IdleEverywhere();
// Whether every process has handled all input and posted messages. There may still be something to paint.
bool HandledEverywhere();

bool IsMember(uint32_t process);
// Returns true once for each process that has joined the screen of this process.
bool IsNewcomer(uint32_t process);
void Broadcast(const Packet& packet);
inline uint32_t ProcessOf(uint32_t handle) { return handle >> kHandleBits; }

// --- Proxies (proxies.cpp) --------------------------------------------------------------

// Describes a window to the other processes. Call this after each change of something that they can query.
void ShareWindow(Window* window);
// Tells the other processes that a window is being removed. Moves windows of other processes out of it,
// because only their own process can destroy them.
void ShareRemoval(Window* window);
// Describes all windows of this process to another process.
void ShareAllWindows(uint32_t process);
void RemoveProxies(uint32_t process);

// --- Messages (messages.cpp) ------------------------------------------------------------

// The message that asks the thread of a window to destroy this window.
inline constexpr uint32_t kDestroyMessage = ~0u;
// These messages ask a window's own process to change the window. kPlaceMessage moves, shows or activates it,
// for example, and kEnableMessage enables or disables it.
inline constexpr uint32_t kPlaceMessage = kDestroyMessage - 1;  // mp1: const SWP*
inline constexpr uint32_t kEnableMessage = kDestroyMessage - 2; // mp1: enable or disable; mp2: dialog or 0
// Activates the receiving window, because the active window has been closed, hidden or minimized. Has no
// effect if another window has become active in the meantime.
//
// `mp1` is the window that was active before. The receiver may not know yet that this window is gone, and may
// still regard it as active. The message takes effect in this case, too. `mp1` is 0 if the receiver was
// already told that no window is active.
inline constexpr uint32_t kReplaceActiveMessage = kDestroyMessage - 3;

// Transfers the parameters and the answer of a message between two processes. These can be of different
// versions, so the rules for the values of packets (see SessionPacket) apply here, too.
struct Carrier {
    // Writes the parameters to `request`. This function is called with the desk's lock.
    void (*pack)(Packet& request, MPARAM mp1, MPARAM mp2);
    // Reads the parameters from `request`, sends the message to the window, and returns the answer. This
    // function is called on the window's thread, without the desk's lock.
    MRESULT (*deliver)(HWND window, uint32_t message, Packet& request, Packet& reply);
    // Reads what `deliver` has written to `reply`, and returns the answer for the sender. This function is
    // called on the sender's thread, without the desk's lock. It may be null.
    MRESULT (*unpack)(HWND window, MRESULT answer, Packet& reply, MPARAM mp1, MPARAM mp2) = nullptr;
    // The answer that the sender gets if the other process does not respond within 3 s. Without such a
    // default answer, the sender waits until that process responds or ends. A sender without a message queue
    // always waits like this.
    std::optional<MRESULT> unanswered = {};
};
struct CarriedMessages {
    CarriedMessages(std::initializer_list<uint32_t> messages, Carrier carrier);
    // Allows messages whose parameters are plain numbers to be sent to other processes. For `unanswered`, see
    // Carrier.
    explicit CarriedMessages(std::initializer_list<uint32_t> messages,
                             std::optional<MRESULT> unanswered = {});
};

// Sends a message to a window of another process, and returns the answer. There is no answer if the message
// cannot be sent, the other process ends, or it does not answer within `timeout` milliseconds. The result is
// then the message's default answer, or nothing if it has none. A message with a default answer may wait for
// a shorter time (see Carrier::unanswered).
std::optional<MRESULT> SendForeign(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2,
                                   uint32_t timeout = SEM_INDEFINITE_WAIT);
// Posts a message to a window or a queue of another process. Either `window` or `queue` is 0.
bool PostForeign(HWND window, HMQ queue, uint32_t message, MPARAM mp1, MPARAM mp2);
// Sends a message to a window of any process, without waiting for the answer.
void Notify(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
void NotifyToActivate(HWND window, uint32_t alsoFlags = 0);

MRESULT DeliverForeign(Lock& lock, Sent& sent);
void FinishForeign(Sent* sent); // sends the answer, and deletes `sent`
void GiveUpSendsTo(uint32_t process);

// --- State that all processes share (shared_state.cpp) ----------------------------------

// Tells the other processes about changes of the focus, the active window, the capture of the pointer, and so
// on.
void ShareTurn();
// Clears Desk::focus, Desk::active, and the other members of Desk that ShareTurn shares, if they refer to
// `window`. Call this when the window is removed.
void ForgetTurns(HWND window);
void ShareTurnWith(uint32_t process);
void ShareInput(const Input& input, HWND addressee); // also sends the state of keys and pointer
void ForwardInput(const Input& input, HWND addressee);
void ShareInputState(uint32_t process);
void ShareDamage(bool now);

void PackImage(Packet& packet, const Pixmap* image); // `image` may be null
std::shared_ptr<Pixmap> UnpackImage(Packet& packet);

// --- Size and work area (work_area.cpp) -------------------------------------------------

Packet ScreenPacket();
// Releases the space that a process had reserved at the edges of the screen. Call this after the process has
// left the screen.
void GiveBackWorkArea(uint32_t process);

} // namespace platform
