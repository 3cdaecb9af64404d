// Keyboard and mouse of the text console, and plain input and output without the grid of video.h.
//
// Keys come from the standard input, which may be a terminal or a pipe, or from a script that plays the user
// (script.h). Shift, Ctrl and Alt alone, and the state of Scroll Lock, are reported only by a script, or by a
// terminal that is set to report every key.
#pragma once

#include "platform/control/return_codes.h"

#include <optional>
#include <string>
#include <string_view>

enum : APIRET { ERROR_HANDLE_EOF = 38, ERROR_KBD_INVALID_INPUT_MASK = 378 };
enum : APIRET { ERROR_MOUSE_NO_DEVICE = 385, ERROR_MOUSE_NO_DATA = 393 };

enum : uint8_t { KBDTRF_SHIFT_KEY_IN = 0x01, KBDTRF_FINAL_CHAR_IN = 0x40 };
enum : uint16_t { KBDSTF_RIGHTSHIFT = 0x01, KBDSTF_LEFTSHIFT = 0x02, KBDSTF_CONTROL = 0x04 };
enum : uint16_t { KBDSTF_ALT = 0x08, KBDSTF_SCROLLLOCK_ON = 0x10 };

struct KBDKEYINFO {
    uint8_t chChar;   // in the process code page; 0 for function and cursor keys, and with Alt
    uint8_t chScan;   // the key's scan code on a US keyboard
    uint8_t fbStatus; // KBDTRF_ flags: a key, or a change of the shift keys; 0 if there is nothing to read
    uint16_t fsState; // KBDSTF_
};

// Reads the next key. If there is none and `wait` is false, fbStatus is 0. Returns ERROR_HANDLE_EOF at the
// end of the input.
VELX_API APIRET KbdCharIn(KBDKEYINFO* key, bool wait);
VELX_API APIRET KbdPeek(KBDKEYINFO* key);
// Discards the keys that the user of a terminal has typed in advance. Call this before each question, so that
// one key cannot answer several questions. Until the next key is accepted, the console then also ignores a
// key that is still held down, and keys and clicks that come too soon to be an answer. Input from a pipe or a
// script is kept for later questions.
VELX_API APIRET KbdFlushBuffer();
// Sets the key's character (chChar) according to its scan code and the shift keys.
VELX_API APIRET KbdXlate(KBDKEYINFO* key);

enum : uint16_t { KEYBOARD_BINARY_MODE = 0x04, KEYBOARD_ASCII_MODE = 0x08, KEYBOARD_SHIFT_REPORT = 0x100 };

struct KBDINFO {
    uint16_t fsMask;  // KEYBOARD_; initially ASCII mode
    uint16_t fsState; // KBDSTF_ flags of the keys that are down or switched on now; read-only
};

// With KEYBOARD_SHIFT_REPORT, KbdCharIn also reports each change of a shift key. This needs
// KEYBOARD_BINARY_MODE without KEYBOARD_ASCII_MODE. Otherwise, KbdSetStatus returns
// ERROR_KBD_INVALID_INPUT_MASK.
VELX_API APIRET KbdGetStatus(KBDINFO* status);
VELX_API APIRET KbdSetStatus(const KBDINFO* status);

enum : uint16_t { MOUSE_BN1_DOWN = 0x04, MOUSE_BN2_DOWN = 0x10 };

struct MOUEVENTINFO {
    uint16_t fs;   // the buttons that were down after the event
    uint32_t time; // milliseconds
    int row, col;
};

// Opens the mouse, which reports only presses and releases. Returns ERROR_MOUSE_NO_DEVICE if there is neither
// a terminal nor a script that plays the user (script.h).
VELX_API APIRET MouOpen();
VELX_API APIRET MouSetEventMask(uint16_t buttons); // which buttons are reported; initially both
// Gets the number of waiting mouse events. After a press was read, the next call returns 0 in `events`,
// because a program that reads all events at once would otherwise miss a short click.
VELX_API APIRET MouGetNumQueEl(int* events);
// Reads the next mouse event, or returns ERROR_MOUSE_NO_DATA if there is none.
VELX_API APIRET MouReadEventQue(MOUEVENTINFO* event);
// These functions return and change the stored position of the mouse. Each mouse event stores its position,
// too. The pointer on the screen does not move.
VELX_API APIRET MouGetPtrPos(int* row, int* column);
VELX_API APIRET MouSetPtrPos(int row, int column);
// These functions change the terminal's mouse pointer to an arrow and back, if the terminal supports this.
VELX_API APIRET MouDrawPtr();
VELX_API APIRET MouRemovePtr();

namespace platform {

// Writes a text in the process code page to the standard output. terminal_text.h describes how the text is
// converted for a terminal.
VELX_TYPE void ConsolePrint(std::string_view text);
// Waits for a key and returns its character, without showing it. For a key without a character, returns 0,
// and the key's scan code at the next call. Returns EOF at the end of the input.
VELX_TYPE int ConsoleGetKey();
// Reads a line, and returns it without the line end. Shows the typed characters, and lets the user correct
// them with Backspace. Returns nullopt if the input ends before the first character.
VELX_TYPE std::optional<std::string> ConsoleReadLine();

} // namespace platform
