// Keyboard and pointer input, on its way from the host or a script to the queue of the target
// thread.
// Internal to platform/windows.
#pragma once

#include "platform/windows/types.h"

#include <cstdint>
#include <string_view>
#include <vector>

namespace platform {

struct Input {
    enum Kind { Move, Press, Release, Wheel, Key };
    Kind kind;
    int32_t x = 0, y = 0; // of the pointer on the screen, upward
    int button = 0;       // 1 to 3; the wheel's lines, upward positive
    int toCome = 0;       // further lines of the wheel's notch
    HWND first = 0;       // of a second press soon after the first: the frame that the first one was on
    uint16_t flags = 0;   // KC_
    uint16_t character = 0;
    uint16_t key = 0;     // VK_
    uint64_t time = 0;    // Milliseconds()
    uint64_t pressed = 0; // the same; of a repeated key, when it went down
    HWND target = 0;      // the window that it was for at its time
    uint8_t hops = 0;     // how often one process has handed it to another
};

// The current state of the input devices, independent of the queues.
struct InputState {
    POINTL pointer = {};
    uint16_t keys[256] = {}; // by VK_, as WinGetKeyState answers them
    uint32_t pressTime = 0;  // of the last press of a button
    POINTL pressPlace = {};
    int pressButton = 0;
    HWND pressFrame = 0;              // the frame that was at that place
    uint64_t keyTime = 0;             // of the last key that went down
    uint64_t pressedElsewhere = 0;    // the time of the last press of a button in another process's window
    HWND pressed = 0;                 // while a button is held: the window that the press went to
    HWND dragSource = 0;              // the same, until it has been told that the pointer has left the place
    bool dragTold = false;            // WM_BEGINDRAG was sent for the button that is down
    HWND hovered = 0;                 // the window of this process that got WM_MOUSEMOVE last
    HWND untilKey = 0;                // a window of this process that gets WM_CLOSE when a key goes down
    POINTL keyPlace = {INT32_MIN, 0}; // of the pointer when a key went down last
};

// From the host or a script, on any thread. Positions count from the screen's top left corner.
void PointerMoved(int32_t x, int32_t y);
void ButtonChanged(int button, bool down);
// Upward or to the left: positive. These are the last lines of a notch, unless further ones are to come.
void WheelTurned(int32_t lines, bool sideways = false, int toCome = 0);
// A key with the character that it gives; either may be 0.
void KeyChanged(uint16_t key, uint16_t character, bool down, bool repeated);
void NoticePointerLeft(); // after a change of its place, in each process; the desk is locked
void NoticeKey();         // likewise, after one went down
bool KeysAreForMenu();    // one is open, and a letter chooses an item
// What KeyChanged gets for a typed text. One that the code page can't express, not even by look-alikes,
// sounds the alarm and gives nothing: a question mark would be searched for, stored or taken as a password.
std::vector<uint16_t> TypedCharacters(std::string_view utf8);

} // namespace platform
