// Keyboard and mouse of the console, and plain lines beside the grid of video.h.
//
// Keys come from the standard input, be it a terminal or a pipe, or from a script. Reading them does
// not take over the screen. Most terminals tell of Shift, Ctrl and Alt only together with a key. Shift
// reports and Scroll Lock come from a script, and from a terminal that is set to report every key.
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
    uint8_t chScan;   // of the US keyboard
    uint8_t fbStatus; // KBDTRF_: a key, or a shift report; 0 if nothing has arrived
    uint16_t fsState; // KBDSTF_
};

// ERROR_HANDLE_EOF when no key will ever come: a question is then answered with no.
VELX_API APIRET KbdCharIn(KBDKEYINFO* key, bool wait);
VELX_API APIRET KbdPeek(KBDKEYINFO* key);
// Drops what was typed ahead on a terminal. The answers in a pipe or a script stay.
VELX_API APIRET KbdFlushBuffer();
// Sets the character from the scan code and the state of Shift.
VELX_API APIRET KbdXlate(KBDKEYINFO* key);

enum : uint16_t { KEYBOARD_BINARY_MODE = 0x04, KEYBOARD_ASCII_MODE = 0x08, KEYBOARD_SHIFT_REPORT = 0x100 };

struct KBDINFO {
    uint16_t fsMask;  // KEYBOARD_; initially ASCII mode
    uint16_t fsState; // the KBDSTF_ that hold now; only to read
};

// With shift reports, each change of a shift key arrives as a packet of its own. They need binary mode:
// ERROR_KBD_INVALID_INPUT_MASK without it, and for both modes at once.
VELX_API APIRET KbdGetStatus(KBDINFO* status);
VELX_API APIRET KbdSetStatus(const KBDINFO* status);

enum : uint16_t { MOUSE_BN1_DOWN = 0x04, MOUSE_BN2_DOWN = 0x10 };

struct MOUEVENTINFO {
    uint16_t fs;   // the buttons that are down now
    uint32_t time; // milliseconds
    int row, col;
};

// There is a mouse on a terminal and in a script. It reports presses and releases, not motion.
VELX_API APIRET MouOpen();
VELX_API APIRET MouSetEventMask(uint16_t buttons); // initially both
// After a press was read, this returns 0 once, so that a caller that polls notices even a short click.
VELX_API APIRET MouGetNumQueEl(int* events);
VELX_API APIRET MouReadEventQue(MOUEVENTINFO* event); // does not wait: ERROR_MOUSE_NO_DATA
// Where the last event was, or the place set since. The terminal draws its own pointer, and moves it
// for the user only.
VELX_API APIRET MouGetPtrPos(int* row, int* column);
VELX_API APIRET MouSetPtrPos(int row, int column);
// While the pointer is drawn, a terminal that can shows an arrow in place of its text pointer. Initially it
// is not drawn. Clicks arrive either way.
VELX_API APIRET MouDrawPtr();
VELX_API APIRET MouRemovePtr();

namespace platform {

// Writes a text of the process code page to the standard output, as terminal_text.h has it.
VELX_TYPE void ConsolePrint(std::string_view text);
// Waits for one key, without echo. One without a character comes as 0, then its scan code. EOF at the end.
VELX_TYPE int ConsoleGetKey();
// A line without its end, with echo and Backspace. Nothing at the end of the input.
VELX_TYPE std::optional<std::string> ConsoleReadLine();

} // namespace platform
