// The state that all processes on a screen share: focus and activation, keyboard and pointer, and the areas
// to be redrawn.
//
// Any process may change the focus. Each change carries its time, and the latest one wins, in whatever order
// the changes arrive.
#include "platform/control/clock.h"
#include "platform/control/processes/machine.h"
#include "platform/windows/host/host.h"
#include "platform/windows/host/input.h"
#include "platform/windows/layout.h"
#include "platform/windows/message.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen.h"
#include "platform/windows/screen_internals.h"
#include "platform/windows/session/members.h"

#include <algorithm>
#include <chrono>

namespace platform {

namespace {

// A member of Desk that has the same value in all processes, such as the focus, and the time of its last
// change.
struct Turn {
    HWND Desk::*field;
    HWND shared = 0; // the value that the other processes know
    int64_t since = 0;
};
// Add new fields only at the end. After an update, processes of different versions can share a screen, and
// they know these fields only by their order.
Turn turns[] = {{&Desk::focus}, {&Desk::active}, {&Desk::capture},        {&Desk::keys},
                {&Desk::modal}, {&Desk::lockup}, {&Desk::clipboardViewer}};

Packet TurnPacket() {
    Packet packet(kTurnPacket);
    for (const Turn& turn : turns) packet.Write(turn.shared, turn.since);
    return packet;
}

bool NoteChangedTurns() {
    bool changed = false;
    for (Turn& turn : turns) {
        if (TheDesk().*turn.field == turn.shared) continue;
        turn.shared = TheDesk().*turn.field;
        turn.since = std::chrono::steady_clock::now().time_since_epoch().count();
        changed = true;
    }
    return changed;
}

const SessionHandler onTurn(kTurnPacket, [](Lock&, Packet& packet) {
    Desk& desk = TheDesk();
    ShareTurn();
    const HWND active = desk.active, viewer = desk.clipboardViewer;
    for (Turn& turn : turns) {
        HWND window = 0;
        int64_t since = 0;
        if (packet.Read(window, since) && since > turn.since)
            desk.*turn.field = turn.shared = window, turn.since = since;
    }
    if (desk.clipboardViewer != viewer) ClipboardViewerChanged();
    if (desk.active == active) return;
    TitleChanged();
    NoticeActivation();
    // When a program has just started, the host's window may be minimized or behind others. So it is brought
    // forward.
    if (!desk.screenOwner && IsNewcomer(packet.sender)) RaiseScreen();
});

// --- Keys and pointer ---------------------------------------------------------------------

constexpr uint16_t kKeyDown = 0x8000;

// Creates the packet for an event. WithState can append the state of the keys and the pointer. Add new values
// at the end of that state, and not in this function. After an update, the receiver may have another version
// of the system, and expects the state directly behind the present values.
Packet InputPacket(const Input& input, HWND addressee) {
    return Packet(kInputPacket, addressee, input.kind, input.x, input.y, input.button, input.toCome,
                  input.first, input.flags, input.character, input.key, input.time, input.pressed,
                  input.hops);
}

Packet WithState(Packet packet) {
    const InputState& state = TheDesk().input;
    std::string keys;
    for (uint16_t key : state.keys) keys += char((key & 1) | (key & kKeyDown ? 2 : 0));
    packet.Write(state.pointer.x, state.pointer.y, state.pressPlace.x, state.pressPlace.y, state.pressButton,
                 keys, state.pressMeant);
    return packet;
}

void TakeState(Packet& packet, bool pressed) {
    InputState state = TheDesk().input;
    std::string keys;
    if (!packet.Read(state.pointer.x, state.pointer.y, state.pressPlace.x, state.pressPlace.y,
                     state.pressButton, keys) ||
        keys.size() != std::size(state.keys))
        return;
    packet.Read(state.pressMeant); // 0 from an earlier version of the system
    for (size_t i = 0; i < keys.size(); i++)
        state.keys[i] = uint16_t((keys[i] & 1) | (keys[i] & 2 ? kKeyDown : 0));
    if (pressed) state.dragTold = false, state.dragSource = 0;
    TheDesk().input = state;
}

const SessionHandler onInput(kInputPacket, [](Lock&, Packet& packet) {
    HWND addressee = 0;
    uint32_t kind = 0;
    Input input = {};
    if (!packet.Read(addressee, kind, input.x, input.y, input.button, input.toCome, input.first, input.flags,
                     input.character, input.key, input.time, input.pressed, input.hops) ||
        kind > Input::Key)
        return;
    input.kind = Input::Kind(kind);
    input.x = std::clamp(input.x, -kFarthest, kFarthest),
    input.y = std::clamp(input.y, -kFarthest, kFarthest);
    input.button =
        input.kind == Input::Wheel ? std::clamp(input.button, -100, 100) : std::clamp(input.button, 1, 3);
    input.toCome = std::clamp(input.toCome, 0, 100);
    if (!packet.AtEnd()) TakeState(packet, input.kind == Input::Press), NoticePointerLeft();
    if (input.kind == Input::Press || input.kind == Input::Release) input.meant = TheDesk().input.pressMeant;
    if (input.kind == Input::Key && !(input.flags & KC_KEYUP)) NoticeKey();
    // The window to which the event was sent may be gone by now, for example a menu that a key has closed.
    // Then the event goes into any queue of this process, because TakeInput determines the window again.
    Desk& desk = TheDesk();
    const Window* window = desk.Find(input.target = addressee);
    NotePress(window, input);
    if (window && window->queue)
        AddInput(window->queue, input);
    else if (!window && addressee && ProcessOf(addressee) == ProcessNumber() && !desk.queues.empty())
        AddInput(desk.queues.front(), input);
});

const SessionHandler onPointerPlace(kPointerPlacePacket, [](Lock& lock, Packet& packet) {
    int16_t x = 0, y = 0;
    if (!packet.Read(x, y) || TheDesk().screenOwner) return;
    lock.unlock();
    WinSetPointerPos(x, y);
    Answer(packet, Packet());
});

// --- The screen ---------------------------------------------------------------------------

void CameUp(bool hasKeys) { (hasKeys ? TheDesk().gotKeys : TheDesk().cameUp) = Milliseconds(); }

const SessionHandler onCameUp(kCameUpPacket, [](Lock&, Packet& packet) {
    bool hasKeys = false;
    if (packet.Read(hasKeys) && packet.sender == TheDesk().screenOwner) CameUp(hasKeys);
});

const SessionHandler onAlarm(kAlarmPacket, [](Lock& lock, Packet& packet) {
    uint32_t kind = 0;
    if (!packet.Read(kind) || kind > WA_ERROR || TheDesk().screenOwner) return;
    lock.unlock();
    WinAlarm(Alarm(kind));
});

const SessionHandler onAttention(kAttentionPacket, [](Lock& lock, Packet&) {
    if (TheDesk().screenOwner) return;
    lock.unlock();
    AskForAttention();
});

const SessionHandler onRaise(kRaisePacket, [](Lock&, Packet&) {
    if (!TheDesk().screenOwner) RaiseScreen();
});

bool damageIsDue = false;

void SendDamage() {
    Desk& desk = TheDesk();
    const Area area = desk.damage.Take();
    Packet packet(kDamagePacket);
    for (const Box& box : area.Boxes()) packet.Write(box.left, box.top, box.right, box.bottom);
    if (!area.Empty() && IsMember(desk.screenOwner)) SendPacket(desk.screenOwner, packet);
}

const SessionHandler onDamage(kDamagePacket, [](Lock&, Packet& packet) {
    if (TheDesk().screenOwner) return;
    for (Box box = {}; packet.Read(box.left, box.top, box.right, box.bottom);)
        PixelsChanged(TheDesk().screen, box);
    if (!Painting()) StartShowing();
});

} // namespace

void ShareTurn() {
    RequireLock();
    if (!TheDesk().others.empty() && NoteChangedTurns()) Broadcast(TurnPacket());
}

void ShareTurnWith(uint32_t process) {
    ShareTurn();
    SendPacket(process, TurnPacket());
}

// Clears the focus and the other shared members of Desk (see Turn) if they refer to `window`. The other
// processes are not told, because each of them also calls this function when the window is removed.
void ForgetTurns(HWND window) {
    for (Turn& turn : turns) {
        if (TheDesk().*turn.field == window) TheDesk().*turn.field = 0;
        if (turn.shared == window) turn.shared = 0;
    }
}

// Sends an event to all processes. A typed character may belong to a password, so only the process of
// `addressee` gets it. The others get a space instead. That is enough for NotePress, which only has to know
// that the key has typed text.
void ShareInput(const Input& input, HWND addressee) {
    Input disguised = input;
    if (input.character >= ' ') disguised.character = ' ', disguised.key = 0;
    const Packet plain = WithState(InputPacket(input, addressee)),
                 forOthers = WithState(InputPacket(disguised, addressee));
    for (uint32_t process : TheDesk().others)
        SendPacket(process, process == ProcessOf(addressee) ? plain : forOthers);
}

void ShareInputState(uint32_t process) { SendPacket(process, WithState(InputPacket({}, 0))); }

// Passes an event on to the process of `addressee`. The number of hops is limited, because two processes can
// disagree for a moment about the target.
void ForwardInput(const Input& input, HWND addressee) {
    constexpr int kMostHops = 4;
    Input onward = input;
    ShareTurn();
    if (onward.hops++ < kMostHops) SendPacket(ProcessOf(addressee), InputPacket(onward, addressee));
}

void HostCameUp(bool hasKeys) {
    Lock lock(TheDesk().mutex);
    CameUp(hasKeys);
    Broadcast(Packet(kCameUpPacket, hasKeys));
}

// Tells the owner of the screen which parts of the screen this process has changed. If `now` is false, this
// happens after a short time. The time is longer during painting, so that the user rarely sees a half-painted
// window.
void ShareDamage(bool now) {
    constexpr uint32_t kFrame = 16, kWhilePainting = 100;
    if (now) return SendDamage();
    if (std::exchange(damageIsDue, true)) return;
    CallLater(
        [] {
            Lock lock(TheDesk().mutex);
            damageIsDue = false;
            SendDamage();
        },
        Painting() ? kWhilePainting : kFrame);
}

// Writes all pictures of an icon to a packet, from the smallest to the largest, and then an empty one.
void PackImage(Packet& packet, const Pixmap* image) {
    for (; image; image = image->finer.get()) {
        std::string bytes(size_t(image->width) * size_t(image->height) * 4, '\0');
        for (size_t i = 0; i < bytes.size(); i++) bytes[i] = char(image->data[i / 4] >> i % 4 * 8);
        packet.Write(image->width, image->height, bytes);
    }
    packet.Write(0, 0, "");
}

std::shared_ptr<Pixmap> UnpackImage(Packet& packet) {
    uint16_t width = 0, height = 0;
    std::string bytes;
    if (!packet.Read(width, height, bytes) || bytes.empty() || bytes.size() != size_t(width) * height * 4)
        return nullptr;
    auto image = std::make_shared<Pixmap>(width, height);
    for (size_t i = 0; i < bytes.size(); i++) image->data[i / 4] |= uint32_t(uint8_t(bytes[i])) << i % 4 * 8;
    image->finer = UnpackImage(packet);
    return image;
}

} // namespace platform
