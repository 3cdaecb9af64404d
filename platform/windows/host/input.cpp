// The state of the keyboard and the pointer, and the way of their events to the message queues.
//
// An event is first put into the queue of the thread whose window would receive it at that moment. When the
// thread takes it out, the window is determined again, because an earlier click may have opened another one.
// If that one belongs to another thread, the event moves there.
#include "platform/windows/host/input.h"

#include "platform/control/clock.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"
#include "platform/windows/backdrop.h"
#include "platform/windows/desk.h"
#include "platform/windows/focus.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "platform/windows/question.h"
#include "platform/windows/question_internals.h"
#include "platform/windows/queue_internals.h"
#include "platform/windows/screen.h"
#include "platform/windows/session/members.h"
#include "platform/windows/tree.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace platform {

namespace {

bool IsDrag(const Input& input) {
    return input.kind == Input::Move && WinIsDrag(TheDesk().input.pressPlace, {input.x, input.y});
}

uint16_t KeyFlags(const InputState& state) {
    auto down = [&](int key) { return (state.keys[key] & 0x8000) != 0; };
    return uint16_t((down(VK_SHIFT) ? KC_SHIFT : 0) | (down(VK_CTRL) ? KC_CTRL : 0) |
                    (down(VK_ALT) ? KC_ALT : 0));
}

void SetKey(InputState& state, uint16_t key, bool down) {
    if (key >= std::size(state.keys)) return;
    uint16_t& known = state.keys[key];
    if (down && !(known & 0x8000)) known ^= 1;
    known = uint16_t((known & 0x7FFF) | (down ? 0x8000 : 0));
}

// Returns the window `handle`, which has taken over all keys or the pointer. Returns null if there is no such
// window, or if a modal window keeps input away from it.
Window* Taker(HWND handle) {
    Window* window = TheDesk().Find(handle);
    return window && ModalFor(window) ? nullptr : window;
}

// Returns the desktop's window if the key is Ctrl+Esc, with which the desktop shows its window list. Returns
// null for other keys, or if the desktop takes no input. The key goes to the desktop even if another window
// has the focus, because some windows, such as the tray bar, cannot be left by any other key.
Window* AskedForWindowList(const Input& input) {
    Window* desktop = TheDesk().screen->bottom;
    const bool isAsked = input.key == VK_ESC && input.flags & KC_CTRL;
    return isAsked && desktop && (desktop->style & (WS_BACKDROP | WS_DISABLED)) == WS_BACKDROP ? desktop
                                                                                               : nullptr;
}

// Returns the window that an event is meant for, even if a modal window keeps it from input.
Window* Aimed(const Input& input) {
    Desk& desk = TheDesk();
    if (input.kind == Input::Key) {
        if (Window* keys = Taker(desk.keys)) return keys;
        if (Window* desktop = AskedForWindowList(input)) return desktop;
        // If two programs show a question at the same time, one program can have the focus while the question
        // of the other program is active. The key then goes to the active question.
        Window *focus = desk.Find(desk.focus), *active = desk.Find(desk.active);
        const bool isAsked = active && active->style & WS_QUESTION && active->Visible();
        return focus && (!isAsked || FrameOf(focus) == active) ? focus : active;
    }
    Window* capture = Taker(desk.capture);
    if (capture && input.kind != Input::Wheel) return capture;
    // A drag begins in the window where the button was pressed, even if the first move leads out of it.
    if (Window* source = desk.Find(desk.input.dragSource); source && IsDrag(input)) return source;
    Window* at = WindowAt(desk.screen, input.x, input.y, true, true);
    return at == desk.screen ? nullptr : at;
}

// Returns the window that receives an event now, or null if there is none.
Window* TargetOf(const Input& input) {
    Window* target = Aimed(input);
    return target && ModalFor(target) ? nullptr : target;
}

// Decides where an event goes if a window of another process would receive it now. The event may have waited
// here for a while, because this process was busy. Returns false if the event is passed on to the other
// process. Returns true if it stays here. A key then goes to the window that it was pressed for (see
// LateTargetOf), and any other event is discarded.
//
// The first rule that applies decides:
// - If the user has clicked in another program after the event, the event stays here, because it was not
//   meant for that program.
// - If the user was already working in another program before the event, and still is
//   (InputState::isElsewhere), the event is passed on, because it was meant for that program.
// - If the event is at most `kLatest` old, it is passed on. The user may have typed ahead for a window that
//   the other program was just opening.
// - An older event stays here.
bool StaysHere(const Input& input) {
    constexpr uint64_t kLatest = 3000; // milliseconds
    const InputState& state = TheDesk().input;
    return input.time < state.pressedElsewhere ||
           (!state.isElsewhere && input.time + kLatest < Milliseconds());
}

// Returns the window of this process that a key was meant for when it was pressed. Returns null if the window
// is hidden, takes no input or belongs to a question window, because a late key must never answer a question.
Window* LateTargetOf(const Input& input) {
    Window* target = input.kind == Input::Key ? TheDesk().Find(input.target) : nullptr;
    for (const Window* window = target; window; window = window->parent)
        if (!window->Visible() || window->style & (WS_DISABLED | WS_QUESTION)) return nullptr;
    return target && !target->process && !ModalFor(target) ? target : nullptr;
}

// Returns the window whose process receives an event first. While a button is held, this is the process that
// has received the press, because it may be about to capture the pointer.
Window* FirstStop(const Input& input) {
    InputState& state = TheDesk().input;
    Window* target = TargetOf(input);
    if (input.kind == Input::Key || input.kind == Input::Wheel) return target;
    if (input.kind == Input::Press) state.pressed = target ? target->handle : 0;
    Window* pressed = TheDesk().Find(state.pressed);
    if (input.kind == Input::Release) state.pressed = 0;
    return pressed && pressed->process != (target ? target->process : 0) ? pressed : target;
}

// If the user has clicked on a frame that is disabled because of a dialog, brings the dialog to the front.
void RaiseDialogAt(const Input& press) {
    const Window* frame = WindowAt(TheDesk().screen, press.x, press.y, false, false);
    if (frame && frame->style & WS_DISABLED && frame->type->style & CS_FRAME) NotifyToActivate(frame->handle);
}

bool IsRepeated(const Input& input) { return input.kind == Input::Key && input.flags & KC_PREVDOWN; }

void Deliver(Input input) {
    const InputState& state = TheDesk().input;
    const Window* target = FirstStop(input);
    if (!target && input.kind == Input::Press) RaiseDialogAt(input);
    input.time = Milliseconds();
    input.pressed = IsRepeated(input) ? state.keyTime : input.time;
    input.target = target ? target->handle : 0;
    NotePress(target, input);
    if (target && target->queue) AddInput(target->queue, input);
    if (!TheDesk().others.empty()) ShareInput(input, input.target);
}

// Whether a press is the second half of a double click. If the first click has closed a dialog, the second
// one is a single click on the frame below it. But a menu that the first click has opened must recognize the
// double click.
bool IsDoubleClick(const Input& input, Window* target) {
    const Window* frame = FrameOf(target);
    return input.first && (frame->handle == input.first || !(frame->type->style & CS_FRAME));
}

uint32_t MessageOf(const Input& input, Window* target) {
    int button = 3 * (input.button - 1);
    switch (input.kind) {
    case Input::Move: return WM_MOUSEMOVE;
    case Input::Press:
        return uint32_t((IsDoubleClick(input, target) ? WM_BUTTON1DBLCLK : WM_BUTTON1DOWN) + button);
    case Input::Release: return uint32_t(WM_BUTTON1UP + button);
    case Input::Wheel: return input.flags & KC_SHIFT ? WM_HSCROLL : WM_VSCROLL;
    case Input::Key: return WM_CHAR;
    }
    return WM_NULL;
}

bool HasVanished(HWND handle) {
    const Window* window = TheDesk().Find(handle);
    return handle && !(window && OnScreen(window));
}

// Returns the top-level window that a press on the window `at` is meant for. Returns 0 if `at` is null or
// bubble help, which can disappear while the user is clicking on what is below it. Bubble help is recognized
// by the fact that it is no frame and, unlike a menu, does not capture the pointer.
HWND MeantBy(Window* at) {
    const bool canBeMeant = at && (TheDesk().capture || FrameOf(at)->type->style & CS_FRAME);
    return canBeMeant ? TopLevel(at)->handle : 0;
}

// Returns the visible top-level windows at the pointer, the uppermost first.
std::vector<HWND> WindowsAtPointer() {
    const Desk& desk = TheDesk();
    const POINTL at = desk.input.pointer;
    std::vector<HWND> windows;
    for (const Window* window = desk.screen->top; window; window = window->below)
        if (window->Visible() && at.x >= window->x && at.x < window->x + window->cx && at.y >= window->y &&
            at.y < window->y + window->cy)
            windows.push_back(window->handle);
    return windows;
}

// Whether the second press of a possible double click was meant for a window that has been closed or hidden
// since the first press. Such a press must not hit what that window had covered. `windows` are the windows
// that are now at the pointer, the uppermost first.
//
// Even if the window has been closed, returns false in two cases:
// - The uppermost window has opened since the first press. This lets the user click OK in one message after
//   the other.
// - The closed window has been gone for `kTimeToSee` or longer, so the user has seen what was below it.
bool HitsWhatWasCovered(const std::vector<HWND>& windows) {
    constexpr uint64_t kTimeToSee = 400; // milliseconds
    const InputState& state = TheDesk().input;
    return HasVanished(state.pressMeant) && Milliseconds() < state.vanished + kTimeToSee &&
           !windows.empty() && std::ranges::count(state.pressWindows, windows.front());
}

// Whether a press or release must be ignored, because it was meant for a window that has been closed or
// hidden meanwhile. It would hit what that window had covered, such as a button that lies below the OK button
// of a message.
bool IsLeftOver(const Input& input) { return !TheDesk().capture && HasVanished(input.meant); }

// Sends WM_BEGINDRAG when the pointer is moved while button 2 is held, and WM_CONTEXTMENU after a click with
// button 2.
void AfterButton2(Queue* queue, const Input& input, QMSG message) {
    InputState& state = TheDesk().input;
    bool held = state.pressButton == 2 && !state.dragTold;
    if (!held || (input.kind != Input::Move && input.kind != Input::Release)) return;
    bool still = !WinIsDrag(state.pressPlace, {input.x, input.y});
    if (input.kind == Input::Move && still) return;
    if (input.kind == Input::Release && input.button != 2) return;
    state.dragTold = true;
    if (input.kind == Input::Release && !still) return;
    message.msg = input.kind == Input::Move ? WM_BEGINDRAG : WM_CONTEXTMENU;
    if (const Window* window = TheDesk().Find(message.hwnd)) {
        const POINTL corner = ToScreen(window, {});
        message.mp1 = Words(state.pressPlace.x - corner.x, state.pressPlace.y - corner.y);
    }
    Post(queue, message);
}

} // namespace

void AddInput(Queue* queue, const Input& input) {
    std::deque<Input>& events = queue->input;
    if (input.kind == Input::Move && !events.empty() && events.back().kind == Input::Move)
        events.back() = input;
    else
        events.push_back(input);
    TheDesk().touched = true;
    Wake(queue);
}

bool TakeInput(Lock& lock, Queue* queue, const Filter& filter, bool remove, QMSG* message) {
    Desk& desk = TheDesk();
    for (size_t i = 0; i < queue->input.size();) {
        Input input = queue->input[i];
        if (IsLeftOver(input)) {
            queue->input.erase(queue->input.begin() + ptrdiff_t(i));
            desk.input.dragTold = true, desk.input.dragSource = 0; // the next move must not begin a drag
            continue;
        }
        Window* target = TargetOf(input);
        if (target && target->process && StaysHere(input)) target = LateTargetOf(input);
        if (!target || target->queue != queue) {
            queue->input.erase(queue->input.begin() + ptrdiff_t(i));
            if (target && target->queue) {
                target->queue->input.push_back(input);
                Wake(target->queue);
            } else if (target && target->process) {
                ForwardInput(input, target->handle);
            }
            continue;
        }
        if (ComesTooEarly(target, input)) {
            Post(queue, {FrameOf(target)->handle, WM_PRESSLOST, 0, 0, uint32_t(input.time), {}});
            queue->input.erase(queue->input.begin() + ptrdiff_t(i));
            continue;
        }
        uint32_t type = MessageOf(input, target);
        if (!Wanted(filter, target->handle, type)) {
            i++;
            continue;
        }
        *message = {target->handle, type, 0, 0, uint32_t(input.time), {input.x, input.y}};
        if (input.kind == Input::Key) {
            message->mp1 = Words(input.flags, 1);
            message->mp2 = Words(input.character, input.key);
        } else if (input.kind == Input::Wheel) {
            message->mp2 =
                Words(std::abs(input.button) + input.toCome, input.button > 0 ? SB_LINEUP : SB_LINEDOWN);
        } else {
            POINTL corner = ToScreen(target, {});
            message->mp1 = Words(input.x - corner.x, input.y - corner.y);
            message->mp2 = Words(0, input.flags);
        }
        if (!remove) return true;

        // An event of the wheel can scroll by several lines. Each line gets a message of its own, so the
        // event remains in the queue until the message for the last line.
        Input& left = queue->input[i];
        if (input.kind == Input::Wheel && std::abs(input.button) > 1)
            left.button += input.button > 0 ? -1 : 1;
        else
            queue->input.erase(queue->input.begin() + ptrdiff_t(i));
        if (input.kind == Input::Move) desk.input.hovered = target->handle;
        if (input.kind == Input::Press)
            desk.input.dragSource = target->handle;
        else if (input.kind == Input::Release || IsDrag(input))
            desk.input.dragSource = 0;
        AfterButton2(queue, input, *message);
        // The key can be a shortcut for a command, which then takes the place of the key. But if `filter`
        // does not accept WM_COMMAND, the caller gets the key itself.
        if (input.kind == Input::Key && !desk.keys && Wanted(filter, target->handle, WM_COMMAND)) {
            QMSG command = *message;
            command.msg = WM_NULL;
            if (Tell(lock, target->handle, WM_TRANSLATEACCEL, WordOf(message), WordOf(&command)))
                *message = command;
            return true;
        }
        if (input.kind == Input::Press && !desk.capture && FrameOf(target)->type->style & CS_FRAME)
            Activate(lock, target->handle);
        return true;
    }
    return false;
}

void PointerMoved(int32_t x, int32_t y) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    POINTL now = {x, desk.screen->cy - 1 - y};
    if (now == desk.input.pointer) return;
    desk.input.pointer = now;
    // After the pointer has moved away and back, the next press is not the second half of a double click.
    if (WinIsDrag(desk.input.pressPlace, now))
        desk.input.pressTime = uint32_t(Milliseconds()) - uint32_t(WinQuerySysValue(SV_DBLCLKTIME));
    NoticePointerLeft();
    Deliver({.kind = Input::Move, .x = now.x, .y = now.y, .flags = KeyFlags(desk.input)});
}

void ButtonChanged(int button, bool down) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    if (button < 1 || button > 3) return;
    InputState& state = desk.input;
    SetKey(state, uint16_t(VK_BUTTON1 + button - 1), down);
    HWND first = 0;
    if (down) {
        uint32_t now = uint32_t(Milliseconds()), soon = uint32_t(WinQuerySysValue(SV_DBLCLKTIME));
        const bool twice = state.pressButton == button && now - state.pressTime < soon &&
                           !WinIsDrag(state.pressPlace, state.pointer);
        if (twice) first = state.pressFrame;
        Window* at = WindowAt(desk.screen, state.pointer.x, state.pointer.y, true, true);
        state.pressFrame = at ? FrameOf(at)->handle : 0;
        std::vector<HWND> windows = WindowsAtPointer();
        if (!twice || !HitsWhatWasCovered(windows)) state.pressMeant = MeantBy(at), state.vanished = 0;
        state.pressWindows = std::move(windows);
        state.pressButton = button;
        state.pressTime = twice ? now - soon : now; // a third press begins a new double click
        state.pressPlace = state.pointer;
        state.dragTold = false;
    }
    Deliver({.kind = down ? Input::Press : Input::Release,
             .x = state.pointer.x,
             .y = state.pointer.y,
             .button = button,
             .first = first,
             .meant = state.pressMeant,
             .flags = KeyFlags(state)});
}

void WheelTurned(int32_t lines, bool sideways, int toCome) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    const InputState& state = desk.input;
    if (lines)
        Deliver({.kind = Input::Wheel,
                 .x = state.pointer.x,
                 .y = state.pointer.y,
                 .button = std::clamp(lines, -100, 100),
                 .toCome = toCome,
                 .flags = uint16_t(KeyFlags(state) | (sideways ? KC_SHIFT : 0))});
}

void NoticePointerLeft() {
    Desk& desk = TheDesk();
    if (!desk.input.vanished && HasVanished(desk.input.pressMeant)) desk.input.vanished = Milliseconds();
    const POINTL at = desk.input.pointer;
    const Window* window = desk.Find(desk.input.hovered);
    if (!window || WindowAt(desk.screen, at.x, at.y, true, true) == window) return;
    desk.input.hovered = 0;
    if (window->queue)
        Post(window->queue, {window->handle, WM_POINTERLEFT, 0, 0, uint32_t(Milliseconds()), at});
}

void NoticeKey() {
    InputState& state = TheDesk().input;
    state.keyPlace = state.pointer;
    const Window* window = TheDesk().Find(std::exchange(state.untilKey, 0));
    if (window && window->queue)
        Post(window->queue, {window->handle, WM_CLOSE, 0, 0, uint32_t(Milliseconds()), {}});
}

void NoticeActivation() {
    const Window* active = TheDesk().Find(TheDesk().active);
    if (active && !active->process) TheDesk().input.isElsewhere = false;
}

bool KeysAreForMenu() {
    Lock lock(TheDesk().mutex);
    return Taker(TheDesk().keys) != nullptr;
}

void KeyChanged(uint16_t key, uint16_t character, bool down, bool repeated) {
    Desk& desk = TheDesk();
    Lock lock(desk.mutex);
    SetKey(desk.input, key, down);
    if (down) NoticeKey();
    const bool isModifier = key == VK_SHIFT || key == VK_CTRL || key == VK_ALT;
    if (down && !repeated && !isModifier) {
        desk.input.keyTime = Milliseconds();
        desk.input.pressMeant = 0; // if the key closes the window, the next press is meant for what was below
    }
    uint16_t flags = KeyFlags(desk.input);
    bool command = flags & (KC_CTRL | KC_ALT);
    flags |= uint16_t((key ? KC_VIRTUALKEY : 0) | (character && !command ? KC_CHAR : 0) |
                      (down ? 0 : KC_KEYUP) | (repeated ? KC_PREVDOWN : 0));
    Deliver({.kind = Input::Key, .flags = flags, .character = character, .key = key});
}

std::vector<uint16_t> TypedCharacters(std::string_view utf8) {
    bool complete;
    const std::string text = FromUtf8Loosely(utf8, &complete);
    std::vector<uint16_t> characters;
    if (!complete) {
        WinAlarm(WA_WARNING);
        return characters;
    }
    // A character with two bytes in the code page becomes a single element, with the first byte in the lower
    // half.
    for (size_t at = 0; at < text.size(); at++) {
        characters.push_back(uint8_t(text[at]));
        if (IsLeadByte(uint8_t(text[at])) && at + 1 < text.size())
            characters.back() |= uint16_t(uint8_t(text[++at]) << 8);
    }
    return characters;
}

} // namespace platform

using namespace platform;

bool WinQueryPointerPos(POINTL* at) {
    Lock lock(TheDesk().mutex);
    *at = TheDesk().input.pointer;
    return true;
}

bool WinIsDrag(POINTL from, POINTL to) {
    constexpr int32_t kLeast = 10;
    return std::max(std::abs(to.x - from.x), std::abs(to.y - from.y)) >= kLeast;
}

uint16_t WinGetKeyState(uint32_t key) {
    Lock lock(TheDesk().mutex);
    const InputState& state = TheDesk().input;
    return key < std::size(state.keys) ? state.keys[key] : 0;
}
