// Accelerators: keys that give a frame's commands wherever the focus is inside it.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/queue.h"

using HACCEL = uint32_t; // 0 if none

enum : uint16_t {
    AF_CHAR = 0x1,       // `key` is a character, as it is typed
    AF_VIRTUALKEY = 0x2, // a VK_ key
    AF_SHIFT = 0x8,      // all three must match exactly
    AF_CONTROL = 0x10,
    AF_ALT = 0x20,
    AF_SYSCOMMAND = 0x100,
    AF_HELP = 0x200,
};

struct ACCEL {
    uint16_t fs, key, cmd;
};
struct ACCELTABLE {
    uint16_t cAccel, codepage;
    ACCEL aaccel[1]; // as many as cAccel says
};

VELX_API HACCEL WinCreateAccelTable(const ACCELTABLE* table);
// Copies a table to `table`, which has `size` bytes, and returns the number of copied bytes. If `size` is 0,
// returns how many bytes the table needs.
VELX_API size_t WinCopyAccelTable(HACCEL accel, ACCELTABLE* table, size_t size);
VELX_API bool WinDestroyAccelTable(HACCEL accel);
VELX_API bool WinSetAccelTable(HACCEL accel, HWND frame); // the frame's one before stays the caller's
VELX_API HACCEL WinQueryAccelTable(HWND frame);

// From a text among a module's resources, one key a line: Ctrl+O 101, F3 0x8004 syscommand.
inline constexpr int kAcceleratorResource = 5;
VELX_API HACCEL WinLoadAccelTable(platform::Module* module, int id);

namespace platform {
// The command for a WM_CHAR; false when there is none.
bool FindAccelerator(HACCEL accel, const QMSG& key, HWND frame, QMSG* command);
} // namespace platform
