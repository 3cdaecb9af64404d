// Synchronizes the processes on one screen.
//
// Each process has its own window tree, and in it a proxy for every window of the others, which they
// keep up to date. So listing and querying windows, and finding the one under the pointer, never wait
// for another process. Everything that needs a window procedure is sent as a message to the window's
// own process. A window whose parent is the screen or foreign has pixels of its own; a member shares
// them with the screen's owner, who composes them. A process that is alone does none of this.
//
// Unless they say otherwise these functions are called with the desk's lock.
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

// Has the serving thread pass a kind of packet to a handler, if it comes from a process on our screen.
// For the start of the library, without the lock.
struct SessionHandler {
    SessionHandler(SessionPacket kind, void (*handler)(Lock& lock, Packet& packet));
};

// These six without the lock.
bool QuitProcess();     // saves first and asks nothing; false if there is no message loop
bool JoinScreen();      // false if there is none to join
void ServeScreen();     // others may join ours from now on
uint32_t ScreenOwner(); // its number; 0: this process
bool IdleEverywhere();
bool HandledEverywhere(); // no input waits in any process; there may be more to paint

bool IsMember(uint32_t process);
bool IsNewcomer(uint32_t process); // true once for each process that joined our screen
void Broadcast(const Packet& packet);
inline uint32_t ProcessOf(uint32_t handle) { return handle >> kHandleBits; }

// --- Proxies (proxies.cpp) --------------------------------------------------------------

void ShareAllWindows(uint32_t process);
void RemoveProxies(uint32_t process);

// --- Messages (messages.cpp) ------------------------------------------------------------

// Requests that the window's own process carries out.
inline constexpr uint32_t kPlaceMessage = kDestroyMessage - 1;  // mp1: const SWP*
inline constexpr uint32_t kEnableMessage = kDestroyMessage - 2; // mp1: whether
// Activates the receiving window, because the active one has gone. Does nothing if another window has been
// activated before a busy program handles this. mp1: the window that has gone, or 0 if the receiver knows
// that.
inline constexpr uint32_t kReplaceActiveMessage = kDestroyMessage - 3;

// Takes a message that is more than its two words to another process.
struct Carrier {
    // With the lock.
    void (*pack)(Packet& request, MPARAM mp1, MPARAM mp2);
    // On the receiving window's thread, without the lock.
    MRESULT (*deliver)(HWND window, uint32_t message, Packet& request, Packet& reply);
    // Back at the sender, without the lock. May be null.
    MRESULT (*unpack)(HWND window, MRESULT answer, Packet& reply, MPARAM mp1, MPARAM mp2) = nullptr;
    // The answer to a question if the other process does not respond within 3 s. The sender of any other
    // message waits until that process responds or ends.
    std::optional<MRESULT> unanswered = {};
};
struct CarriedMessages {
    CarriedMessages(std::initializer_list<uint32_t> messages, Carrier carrier);
    // Registers messages whose parameters are plain numbers.
    explicit CarriedMessages(std::initializer_list<uint32_t> messages,
                             std::optional<MRESULT> unanswered = {});
};

// Returns nothing, or the default answer to a question, if the message can't cross, or if the process or the
// time ends before the answer.
std::optional<MRESULT> SendForeign(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2,
                                   uint32_t timeout = SEM_INDEFINITE_WAIT);
bool PostForeign(HWND window, HMQ queue, uint32_t message, MPARAM mp1, MPARAM mp2); // one of the two is 0
// Sends without waiting, to a window of any process.
void Notify(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2);
void NotifyToActivate(HWND window, uint32_t alsoFlags = 0);

MRESULT DeliverForeign(Lock& lock, Sent& sent);
void FinishForeign(Sent* sent); // answers it, and frees it
void GiveUpSendsTo(uint32_t process);

// --- What there is only once on a screen (shared_state.cpp) -----------------------------

void ShareTurnWith(uint32_t process);
void ShareInput(const Input& input, HWND addressee); // with the state of keys and pointer
void ForwardInput(const Input& input, HWND addressee);
void ShareInputState(uint32_t process);
void ShareDamage(bool now);

void PackImage(Packet& packet, const Pixmap* image); // null for none
std::shared_ptr<Pixmap> UnpackImage(Packet& packet);

// --- Size and work area (work_area.cpp) -------------------------------------------------

Packet ScreenPacket();
void GiveBackWorkArea(uint32_t process); // what one that has left had taken from it

} // namespace platform
