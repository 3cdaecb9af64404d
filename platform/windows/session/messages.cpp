// Messages to the windows of another process.
//
// While a sender waits for the answer, it handles messages that are sent to it, so processes can send
// messages to each other in circles.
//
// An address means nothing in another process. So a system message can only go there if it has a Carrier, or
// if its parameters are known to be plain numbers.
#include "platform/control/clock.h"
#include "platform/ipc/gifts.h"
#include "platform/ipc/shared_memory.h"
#include "platform/windows/dde.h"
#include "platform/windows/message.h"
#include "platform/windows/place.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/session.h"
#include "platform/windows/session/members.h"
#include "platform/windows/window_internals.h"

#include <algorithm>
#include <set>

namespace platform {

namespace {

struct Awaited {
    uint32_t process;
    Thread* thread;
    bool settled = false;
    std::optional<Packet> reply = {};
};

std::map<uint64_t, Awaited*>& AllAwaited() {
    RequireLock();
    static auto* awaited = new std::map<uint64_t, Awaited*>;
    return *awaited;
}

// The questions that were not answered in time: the number of the process, and the serial number of the
// question. A process gets no further questions until it has answered these.
std::set<std::pair<uint32_t, uint64_t>>& Unanswered() {
    static auto* unanswered = new std::set<std::pair<uint32_t, uint64_t>>;
    return *unanswered;
}

bool IsSilent(uint32_t process) {
    return std::ranges::any_of(Unanswered(), [&](const auto& question) { return question.first == process; });
}

std::map<uint32_t, Carrier>& Carriers() {
    static auto* carriers = new std::map<uint32_t, Carrier>;
    return *carriers;
}

void PackWords(Packet& request, MPARAM mp1, MPARAM mp2) { request.Write(mp1, mp2); }

MRESULT DeliverWords(HWND window, uint32_t message, Packet& request, Packet&) {
    MPARAM mp1 = 0, mp2 = 0;
    if (!request.Read(mp1, mp2)) return 0;
    ThisThread().nextSender = request.sender;
    const MRESULT answer = WinSendMsg(window, message, mp1, mp2);
    ThisThread().nextSender = 0; // still set if the window was gone
    return answer;
}

constexpr Carrier kPlain = {PackWords, DeliverWords};

const Carrier* CarrierOf(uint32_t message) {
    if (const auto found = Carriers().find(message); found != Carriers().end()) return &found->second;
    const bool pointer = message >= WM_MOUSEMOVE && message <= WM_BUTTON3DBLCLK;
    return pointer || message >= WM_USER ? &kPlain : nullptr;
}

bool IsPostedDde(uint32_t message) { return message >= WM_DDE_REQUEST && message <= WM_DDE_TERMINATE; }

bool CanBePosted(uint32_t message) {
    const Carrier* carrier = CarrierOf(message);
    return IsPostedDde(message) || (carrier && carrier->deliver == DeliverWords);
}

const CarriedMessages plain({WM_NULL, WM_CLOSE, WM_QUIT, WM_COMMAND, WM_FOCUSCHANGE, WM_SETFOCUS, WM_ACTIVATE,
                             WM_SYSVALUECHANGED, WM_REALIZEPALETTE, WM_CANCELMODE, WM_SAVEAPPLICATION,
                             WM_DRAWCLIPBOARD});

// The messages that a window passes to its parent, which may belong to another process.
const CarriedMessages leftToTheParent({WM_CHAR, WM_VSCROLL, WM_HSCROLL}, false);

const CarriedMessages destroy({kDestroyMessage},
                              {PackWords, [](HWND window, uint32_t, Packet&, Packet&) -> MRESULT {
                                   return WinDestroyWindow(window);
                               }});

void PackPlace(Packet& request, MPARAM mp1, MPARAM) {
    const SWP& to = *AddressOf<const SWP>(mp1);
    request.Write(to.fl, to.x, to.y, to.cx, to.cy, to.hwndInsertBehind);
}
MRESULT DeliverPlace(HWND window, uint32_t, Packet& request, Packet&) {
    SWP to = {};
    return request.Read(to.fl, to.x, to.y, to.cx, to.cy, to.hwndInsertBehind) &&
           WinSetWindowPos(window, to.hwndInsertBehind, to.x, to.y, to.cx, to.cy, to.fl);
}
const CarriedMessages place({kPlaceMessage}, {PackPlace, DeliverPlace});

// Handles kReplaceActiveMessage: activates `window` unless another window has become active. If this program
// was stopped, for example by Ctrl+Z in its terminal, packets that report a new active window may still be
// unread. So this function first sends a question to the screen's owner. When the answer arrives, the program
// has also read the packets that came before it.
MRESULT DeliverReplacement(HWND window, uint32_t, Packet& request, Packet&) {
    constexpr uint32_t kPatience = 1000;
    HWND gone = 0;
    Ask(ScreenOwner(), Packet(kIdlePacket), kPatience);
    const HWND active = WinQueryActiveWindow();
    if (!request.Read(gone) || (active && active != gone)) return false;
    WinSetWindowPos(window, 0, 0, 0, 0, 0, SWP_ACTIVATE);
    // The sender may open a window as soon as it gets the answer. So the screen's owner must have brought
    // `window` to the front before that.
    Ask(ScreenOwner(), Packet(kIdlePacket), kPatience);
    return true;
}
const CarriedMessages replaceActive({kReplaceActiveMessage}, {PackWords, DeliverReplacement});

// Handles kEnableMessage, which enables or disables a window of this process. Window::disabledBy lists the
// dialogs that have disabled the window.
//
// In this list, another process can add and remove only its own dialogs. If its message names no dialog, or a
// dialog that is not its own, a handle that contains only the number of the sending process is added or
// removed instead.
MRESULT DeliverEnable(HWND handle, uint32_t, Packet& request, Packet&) {
    bool enable = false;
    HWND dialog = 0;
    Lock lock(TheDesk().mutex);
    Window* window = TheDesk().Find(handle);
    if (!request.Read(enable, dialog) || !window || (!enable && !IsMember(request.sender))) return false;
    if (request.sender && ProcessOf(dialog) != request.sender) dialog = request.sender << kHandleBits;
    Enable(lock, window, enable, dialog);
    return true;
}
const CarriedMessages enable({kEnableMessage}, {PackWords, DeliverEnable});

void PackText(Packet& request, MPARAM mp1, MPARAM) { request.Write(AddressOf<const char>(mp1)); }
MRESULT DeliverText(HWND window, uint32_t, Packet& request, Packet&) {
    std::string text;
    return request.Read(text) && WinSetWindowText(window, text.c_str());
}
const CarriedMessages setText({WM_SETWINDOWPARAMS}, {PackText, DeliverText});

MRESULT DeliverTextQuery(HWND window, uint32_t, Packet&, Packet& reply) {
    std::string text(size_t(std::max(WinQueryWindowTextLength(window), 0)), '\0');
    WinQueryWindowText(window, text.data(), int(text.size()) + 1);
    reply.Write(text);
    return 0;
}
MRESULT UnpackText(HWND, MRESULT, Packet& reply, MPARAM mp1, MPARAM mp2) {
    std::string text;
    reply.Read(text);
    return CopyText(text, AddressOf<char>(mp1), int(mp2));
}
const CarriedMessages queryText({WM_QUERYWINDOWPARAMS}, {PackWords, DeliverTextQuery, UnpackText});

// Transfers WM_TRANSLATEACCEL, so that the shortcut keys of a frame work even while a window of another
// process inside the frame has the focus.
void PackKey(Packet& request, MPARAM mp1, MPARAM) {
    request.Write(AddressOf<const QMSG>(mp1)->mp1, AddressOf<const QMSG>(mp1)->mp2);
}
MRESULT DeliverKey(HWND window, uint32_t message, Packet& request, Packet& reply) {
    QMSG key = {window, WM_CHAR, 0, 0, 0, {}}, command = {window, WM_NULL, 0, 0, 0, {}};
    if (!request.Read(key.mp1, key.mp2) || !WinSendMsg(window, message, WordOf(&key), WordOf(&command)))
        return false;
    reply.Write(command.hwnd, command.msg, command.mp1, command.mp2);
    return true;
}
MRESULT UnpackCommand(HWND, MRESULT translated, Packet& reply, MPARAM, MPARAM mp2) {
    QMSG& command = *AddressOf<QMSG>(mp2);
    return translated && reply.Read(command.hwnd, command.msg, command.mp1, command.mp2) &&
           CanBePosted(command.msg);
}
const CarriedMessages accelerators({WM_TRANSLATEACCEL}, {PackKey, DeliverKey, UnpackCommand, false});

std::optional<Packet> Request(uint64_t serial, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    const Carrier* carrier = CarrierOf(message);
    if (!carrier) return Fail(PMERR_INVALID_PARAMETER), std::nullopt;
    ShareTurn(); // the receiver may ask who has the focus
    Packet request(kSendPacket, serial, window, message);
    carrier->pack(request, mp1, mp2);
    return request;
}

void Enqueue(Packet& request) {
    auto sent = std::make_unique<Sent>();
    if (!request.Read(sent->serial, sent->window, sent->message)) return;
    sent->request = std::make_shared<Packet>(std::move(request));
    sent->reply = std::make_shared<Packet>();
    const Window* window = TheDesk().Find(sent->window);
    if (!window || !window->queue || !CarrierOf(sent->message)) return FinishForeign(sent.release());
    window->queue->sent.push_back(sent.release());
    Wake(window->queue);
}

const SessionHandler onSend(kSendPacket, [](Lock&, Packet& packet) { Enqueue(packet); });

const SessionHandler onReply(kReplyPacket, [](Lock&, Packet& packet) {
    uint64_t serial = 0;
    const auto found = packet.Read(serial) ? AllAwaited().find(serial) : AllAwaited().end();
    Unanswered().erase({packet.sender, serial});
    if (found == AllAwaited().end() || found->second->process != packet.sender) return;
    found->second->reply = std::move(packet), found->second->settled = true;
    Signal(found->second->thread);
});

const SessionHandler onPost(kPostPacket, [](Lock& lock, Packet& packet) {
    QMSG message = {0, 0, 0, 0, uint32_t(Milliseconds()), TheDesk().input.pointer};
    HMQ handle = 0;
    if (!packet.Read(message.hwnd, handle, message.msg, message.mp1, message.mp2) ||
        !CanBePosted(message.msg))
        return;
    if (IsPostedDde(message.msg) && message.mp2 && !TakeAttachedBlock(packet)) return;
    if (const Window* window = TheDesk().Find(message.hwnd); window && window->queue)
        return Post(window->queue, message);
    for (Queue* queue : TheDesk().queues)
        if (queue->handle == handle && !message.hwnd) return Post(queue, message);
    lock.unlock();
    if (IsPostedDde(message.msg)) DosFreeMem(AddressOf<void>(message.mp2));
});

} // namespace

CarriedMessages::CarriedMessages(std::initializer_list<uint32_t> messages, Carrier carrier) {
    for (uint32_t message : messages) Carriers()[message] = carrier;
}

CarriedMessages::CarriedMessages(std::initializer_list<uint32_t> messages, std::optional<MRESULT> unanswered)
    : CarriedMessages(messages, {PackWords, DeliverWords, nullptr, unanswered}) {}

std::optional<MRESULT> SendForeign(Lock& lock, HWND window, uint32_t message, MPARAM mp1, MPARAM mp2,
                                   uint32_t timeout) {
    constexpr uint32_t kPatience = 3000; // milliseconds
    static uint64_t lastSerial = 0;
    const Carrier* carrier = CarrierOf(message);
    const std::optional<MRESULT> unanswered = carrier ? carrier->unanswered : std::nullopt;
    // A thread without a queue has no windows that would freeze. So it waits for the answer, even if the
    // message has a default answer.
    const bool isUrgent = unanswered && ThisThread().queue;
    Awaited awaited = {ProcessOf(window), &ThisThread()};
    if (isUrgent && IsSilent(awaited.process)) return unanswered;
    {
        const struct Entry {
            uint64_t serial;
            ~Entry() { AllAwaited().erase(serial); }
        } entry = {++lastSerial};
        AllAwaited()[entry.serial] = &awaited;
        const std::optional<Packet> request = Request(entry.serial, window, message, mp1, mp2);
        if (!request || !IsMember(awaited.process) || !SendPacket(awaited.process, *request))
            return unanswered;
        WaitForAnswer(lock, awaited.settled, isUrgent ? std::min(timeout, kPatience) : timeout);
        if (isUrgent && !awaited.settled) Unanswered().insert({awaited.process, entry.serial});
    }
    MRESULT answer = 0;
    if (!awaited.reply || !awaited.reply->Read(answer)) return unanswered;
    if (const auto unpack = carrier->unpack) {
        lock.unlock();
        answer = unpack(window, answer, *awaited.reply, mp1, mp2);
        lock.lock();
    }
    return answer;
}

bool PostForeign(HWND window, HMQ queue, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (!CanBePosted(message)) return Fail(PMERR_INVALID_PARAMETER);
    Packet packet(kPostPacket, window, queue, message, mp1, mp2);
    if (IsPostedDde(message) && mp2 && !AttachBlock(packet, AddressOf<void>(mp2)))
        return Fail(PMERR_INVALID_PARAMETER);
    return SendPacket(ProcessOf(window | queue), packet);
}

void Notify(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    std::optional<Packet> request = Request(0, window, message, mp1, mp2);
    if (!request) return;
    TheDesk().packets++;
    if (IsMember(ProcessOf(window)))
        SendPacket(ProcessOf(window), *request);
    else
        Enqueue(*request);
}

void NotifyToActivate(HWND window, uint32_t alsoFlags) {
    const SWP place = {SWP_ACTIVATE | alsoFlags, 0, 0, 0, 0, HWND_TOP, window};
    Notify(window, kPlaceMessage, WordOf(&place), 0);
}

MRESULT DeliverForeign(Lock& lock, Sent& sent) {
    const auto deliver = CarrierOf(sent.message)->deliver;
    TheDesk().touched = true;
    lock.unlock();
    const MRESULT answer = deliver(sent.window, sent.message, *sent.request, *sent.reply);
    lock.lock();
    return answer;
}

void FinishForeign(Sent* finished) {
    const std::unique_ptr<Sent> sent(finished);
    if (!sent->serial || !IsMember(sent->request->sender)) return;
    ShareTurn();
    Packet reply(kReplyPacket, sent->serial, sent->answer);
    reply.bytes += sent->reply->bytes;
    SendPacket(sent->request->sender, reply);
}

bool MessageIsFrom(HWND window) {
    const uint32_t sender = ThisThread().sender;
    return sender && sender == ProcessOf(window);
}

void GiveUpSendsTo(uint32_t process) {
    std::erase_if(Unanswered(), [&](const auto& question) { return question.first == process; });
    for (const auto& [serial, awaited] : AllAwaited())
        if (awaited->process == process) awaited->settled = true, Signal(awaited->thread);
}

} // namespace platform
