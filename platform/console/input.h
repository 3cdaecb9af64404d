// Keyboard and mouse of the console, and plain lines beside the grid of video.h.
//
// Keys come from the standard input, be it a terminal or a pipe, or from a script. Reading them does
// not take over the screen. A terminal tells nothing of shift keys pressed alone, so there are no
// shift reports, and no keyboard status to ask for them.
#pragma once

#include "platform/control/return_codes.h"

#include <optional>
#include <string>
#include <string_view>

enum : APIRET { ERROR_HANDLE_EOF = 38, ERROR_MOUSE_NO_DEVICE = 385, ERROR_MOUSE_NO_DATA = 393 };

enum : uint8_t { KBDTRF_FINAL_CHAR_IN = 0x40 };
enum : uint16_t { KBDSTF_LEFTSHIFT = 0x02, KBDSTF_CONTROL = 0x04, KBDSTF_ALT = 0x08 };

struct KBDKEYINFO {
    uint8_t chChar;   // in the process code page; 0 for function and cursor keys, and with Alt
    uint8_t chScan;   // of the US keyboard
    uint8_t fbStatus; // KBDTRF_FINAL_CHAR_IN, or 0: there is no key
    uint16_t fsState; // KBDSTF_
};

// ERROR_HANDLE_EOF when no key will ever come: a question is then answered with no.
VELX_API APIRET KbdCharIn(KBDKEYINFO* key, bool wait);
VELX_API APIRET KbdPeek(KBDKEYINFO* key);
// Drops what was typed ahead on a terminal. The answers in a pipe or a script stay.
VELX_API APIRET KbdFlushBuffer();
// Sets the character from the scan code and the state of Shift.
VELX_API APIRET KbdXlate(KBDKEYINFO* key);

enum : uint16_t { MOUSE_BN1_DOWN = 0x04, MOUSE_BN2_DOWN = 0x10 };

struct MOUEVENTINFO {
    uint16_t fs;   // the buttons that are down now
    uint32_t time; // milliseconds
    int row, col;
};

// There is a mouse on a terminal and in a script. It reports presses and releases, not motion.
VELX_API APIRET MouOpen();
VELX_API APIRET MouSetEventMask(uint16_t buttons); // at first both
// After a press was read, this once answers 0, so that who polls sees even a short click held down.
VELX_API APIRET MouGetNumQueEl(int* events);
VELX_API APIRET MouReadEventQue(MOUEVENTINFO* event); // does not wait: ERROR_MOUSE_NO_DATA
// Where the last event was, or the place set since. The terminal draws its own pointer, and moves it
// for the user only.
VELX_API APIRET MouGetPtrPos(int* row, int* column);
VELX_API APIRET MouSetPtrPos(int row, int column);

namespace platform {

// Writes a text of the process code page to the standard output, which is UTF-8.
VELX_TYPE void ConsolePrint(std::string_view text);
// Waits for one key, without echo. One without a character comes as 0, then its scan code. EOF at the end.
VELX_TYPE int ConsoleGetKey();
// A line without its end, with echo and Backspace. Nothing at the end of the input.
VELX_TYPE std::optional<std::string> ConsoleReadLine();

} // namespace platform
