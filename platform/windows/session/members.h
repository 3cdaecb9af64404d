// Connects the processes on one screen.
//
// Each process has its own window tree. The tree contains a proxy for every window of the other processes,
// which they keep up to date. So a process can list and query windows, and find the window under the pointer,
// without waiting for another process. Everything that needs a window procedure is sent as a message to the
// window's own process.
//
// A window has pixels of its own if its parent is the screen or belongs to another process. Its process
// shares these pixels with the owner of the screen, which composes the screen from them.
//
// A process that is alone on its screen does none of this. Call these functions with the desk's lock, except
// those marked otherwise.
// Internal to platform/windows.
#pragma once

#include "platform/ipc/links.h"
#include "platform/windows/desk.h"

namespace platform {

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

// Registers a handler for a kind of packet. The thread that receives packets calls the handler if the packet
// comes from a process on this screen. kJoinPacket and kGreetPacket can come from any process. Objects of
// this type are created while the library is loaded, without the lock.
struct SessionHandler {
    SessionHandler(SessionPacket kind, void (*handler)(Lock& lock, Packet& packet));
};

// Ends this process without asking the user, after its frames have saved their settings. Returns false if
// there is no message queue. This function and the next five are called without the lock.
bool QuitProcess();
bool JoinScreen();      // returns false if there is no screen to join
void ServeScreen();     // lets other processes join the screen of this process
uint32_t ScreenOwner(); // the number of its process, or 0 if this process owns the screen
bool IdleEverywhere();
// Whether every process has handled all input and posted messages. There may still be something to paint.
bool HandledEverywhere();

bool IsMember(uint32_t process);
// Whether `process` has joined the screen of this process. Returns true only once for each process.
bool IsNewcomer(uint32_t process);
void Broadcast(const Packet& packet);
inline uint32_t ProcessOf(uint32_t handle) { return handle >> kHandleBits; }

// --- Proxies (proxies.cpp) --------------------------------------------------------------

void ShareAllWindows(uint32_t process);
void RemoveProxies(uint32_t process);

// --- Messages (messages.cpp) ------------------------------------------------------------

// These messages ask a window's own process to change the window.
inline constexpr uint32_t kPlaceMessage = kDestroyMessage - 1;  // mp1: const SWP*
inline constexpr uint32_t kEnableMessage = kDestroyMessage - 2; // mp1: enable or disable; mp2: dialog or 0
// Activates the receiving window, because the active window has gone. A busy program may handle this message
// late. So it has no effect if another window has become active meanwhile. `mp1` is the window that has gone,
// because the receiver may still take it for the active window. `mp1` can be 0 if the receiver knows that no
// window is active.
inline constexpr uint32_t kReplaceActiveMessage = kDestroyMessage - 3;

// Transfers the parameters and the answer of a message between two processes.
struct Carrier {
    // Writes the parameters to `request`. Called with the lock.
    void (*pack)(Packet& request, MPARAM mp1, MPARAM mp2);
    // Reads the parameters from `request`, sends the message to the window, and returns the answer. Called on
    // the window's thread, without the lock.
    MRESULT (*deliver)(HWND window, uint32_t message, Packet& request, Packet& reply);
    // Reads what `deliver` has written to `reply`, and returns the answer for the sender. Called on the
    // sender's thread, without the lock. May be null.
    MRESULT (*unpack)(HWND window, MRESULT answer, Packet& reply, MPARAM mp1, MPARAM mp2) = nullptr;
    // The default answer, which the sender gets if the other process does not respond within 3 s. If a
    // message has no default answer, the sender waits until that process responds or ends. A sender without a
    // message queue always waits.
    std::optional<MRESULT> unanswered = {};
};
struct CarriedMessages {
    CarriedMessages(std::initializer_list<uint32_t> messages, Carrier carrier);
    // Registers messages whose parameters are plain numbers.
    explicit CarriedMessages(std::initializer_list<uint32_t> messages,
                             std::optional<MRESULT> unanswered = {});
};

// Sends a message to a window of another process, and returns the answer. If the message cannot be sent to
// another process, or if the process or the time ends before the answer, returns the message's default
// answer. Returns nothing if there is no default answer.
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

void ShareTurnWith(uint32_t process);
void ShareInput(const Input& input, HWND addressee); // also sends the state of keys and pointer
void ForwardInput(const Input& input, HWND addressee);
void ShareInputState(uint32_t process);
void ShareDamage(bool now);

void PackImage(Packet& packet, const Pixmap* image); // `image` may be null
std::shared_ptr<Pixmap> UnpackImage(Packet& packet);

// --- Size and work area (work_area.cpp) -------------------------------------------------

Packet ScreenPacket();
// Releases the space that a process had reserved at the edges of the screen. Call this when the process has
// left.
void GiveBackWorkArea(uint32_t process);

} // namespace platform
