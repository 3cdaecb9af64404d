// Keyboard and pointer input, on its way from the host or a script to the message queue of the thread that
// handles it.
// Internal to platform/windows.
#pragma once

#include "platform/windows/desk_mutex.h"
#include "platform/windows/queue.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace platform {

struct Filter;
struct Queue;

// An event of the keyboard or the pointer. Times are those of Milliseconds().
struct Input {
    enum Kind { Move, Press, Release, Wheel, Key };
    Kind kind;
    int32_t x = 0, y = 0; // the position of the pointer on the screen; y counts upward
    // The number of the button, from 1 to 3. For the wheel, this is the number of lines instead. It is
    // positive upward and to the left.
    int button = 0;
    // If the user scrolls with fingers, each event is one line, and several lines make up a notch. `toCome`
    // is the number of lines that must still follow to complete the notch. For the wheel of a mouse, it is 0.
    int toCome = 0;
    // For the second press of a possible double click: the frame that the first press was on.
    HWND first = 0;
    // For a press and its release: the top-level window that the user meant. If the first half of a double
    // click has closed a window, the second half is meant for that window, too.
    HWND meant = 0;
    uint16_t flags = 0; // KC_ flags
    uint16_t character = 0;
    uint16_t key = 0; // VK_
    uint64_t time = 0;
    // For a repeated key, the time at which the key went down. Otherwise, this is equal to `time`.
    uint64_t pressed = 0;
    // The window that was to receive the event when it occurred.
    HWND target = 0;
    uint8_t hops = 0; // how often a process has passed the event on to another one
};

// The state of the input devices, including events that programs have not handled yet.
struct InputState {
    POINTL pointer = {};
    uint16_t keys[256] = {}; // by VK_ code; the values are those of WinGetKeyState
    // When a button was last pressed, or an earlier time if the next press must not count as a double click.
    uint32_t pressTime = 0;
    POINTL pressPlace = {};
    int pressButton = 0;
    HWND pressFrame = 0;   // the frame at `pressPlace` when the button was pressed
    HWND pressMeant = 0;   // the window that the last press was meant for, or 0 after a key
    uint64_t vanished = 0; // when that window was closed or hidden
    // The top-level windows at `pressPlace` when the button was pressed. Only the process that owns the
    // screen records them. In other processes, this list is empty.
    std::vector<HWND> pressWindows = {};
    uint64_t keyTime = 0;          // when a key was last pressed that is not a modifier
    uint64_t pressedElsewhere = 0; // when a button was last pressed in a window of another process
    // Whether the user is working in another process: the last press on a window was in that process, and no
    // window of this process has become active since then.
    bool isElsewhere = false;
    HWND pressed = 0; // the window that a press went to, until the button is released
    // The window of this process that received a press, until the button is released or a drag has begun.
    HWND dragSource = 0;
    // Whether the last press of button 2 has already been recognized as a drag or a click.
    bool dragTold = false;
    HWND hovered = 0;                 // the window of this process that received the last WM_MOUSEMOVE
    HWND untilKey = 0;                // a window of this process that receives WM_CLOSE when a key is pressed
    POINTL keyPlace = {INT32_MIN, 0}; // the position of the pointer when a key was last pressed
};

// PointerMoved, ButtonChanged, WheelTurned and KeyChanged report input from the host or a script. Any thread
// can call them.

// Reports a new position of the pointer, counted from the top left corner of the screen in units (logical
// pixels). `x` and `y` are -1 if the pointer has left the host's window.
void PointerMoved(int32_t x, int32_t y);
void ButtonChanged(int button, bool down);

// Reports that the user has scrolled by `lines` lines, with a wheel or with fingers on a touchpad. `lines` is
// positive upward and, if `sideways` is true, to the left.
//
// With fingers, each call reports a single line. Several lines make up a notch, which turns a page, for
// example. `toCome` is the number of lines that must still follow to complete the notch. It is 0 for a wheel.
void WheelTurned(int32_t lines, bool sideways = false, int toCome = 0);

// Reports that a key was pressed or released. `key` or `character` can be 0. If `repeated` is true, the
// message has the flag KC_PREVDOWN.
void KeyChanged(uint16_t key, uint16_t character, bool down, bool repeated);

// Adds an event to a queue. The caller holds the desk's lock.
void AddInput(Queue* queue, const Input& input);
// Looks for the first event in the queue that becomes a message which `filter` accepts. Returns false if
// there is no such event. The caller holds the desk's lock. This function may release the lock for some time,
// but holds it again when it returns.
bool TakeInput(Lock& lock, Queue* queue, const Filter& filter, bool remove, QMSG* message);

// Posts WM_POINTERLEFT to the window of this process that the pointer has left, if there is one. Call this
// after the pointer or a window has moved, with the desk's lock.
//
// If the window that the last press was meant for has been closed or hidden, also records the time in
// InputState::vanished. The second half of a double click then does not hit what was below that window.
void NoticePointerLeft();

// Notes that a key was pressed. If an explanation is shown that disappears at the next key
// (controls/bubble.h), closes it. The caller holds the desk's lock.
void NoticeKey();

// If a window of this process is active, sets InputState::isElsewhere to false, because the user is then
// working in this process. Call this after a change of the active window, with the desk's lock.
void NoticeActivation();

// Whether a window, such as an open menu, has taken over all keys.
bool KeysAreForMenu();

// Converts a typed text to characters for KeyChanged. If the code page lacks one of them, and has no similar
// one, sounds the alarm and returns nothing. A question mark instead could become a part of a password.
std::vector<uint16_t> TypedCharacters(std::string_view utf8);

} // namespace platform
