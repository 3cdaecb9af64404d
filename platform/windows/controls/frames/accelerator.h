// Accelerators: keys for the commands of a frame, wherever the focus is inside it.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/queue.h"

using HACCEL = uint32_t; // 0 if there is none

enum : uint16_t {
    AF_CHAR = 0x1,       // `key` is the character that is typed
    AF_VIRTUALKEY = 0x2, // `key` is a VK_ constant
    // Shift, Ctrl and Alt must be held if their flag is set, and must not be held otherwise.
    AF_SHIFT = 0x8,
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
    ACCEL aaccel[1]; // the number of entries is `cAccel`
};

VELX_API HACCEL WinCreateAccelTable(const ACCELTABLE* table);
// Copies the accelerators to `table`, which has `size` bytes. Returns the number of copied bytes. If `size`
// is 0, returns the number of bytes that `table` needs.
VELX_API size_t WinCopyAccelTable(HACCEL accel, ACCELTABLE* table, size_t size);
VELX_API bool WinDestroyAccelTable(HACCEL accel);
// Sets the accelerators of a frame. Its previous table is not destroyed.
VELX_API bool WinSetAccelTable(HACCEL accel, HWND frame);
VELX_API HACCEL WinQueryAccelTable(HWND frame);

// Loads an accelerator table from a text among the resources of a module. Each line has a key and its
// command, such as "Ctrl+O 101" or "F3 0x8004 syscommand".
inline constexpr int kAcceleratorResource = 5;
VELX_API HACCEL WinLoadAccelTable(platform::Module* module, int id);

namespace platform {
// Finds the accelerator for `key`, a WM_CHAR message, and writes the message of its command to `command`.
// Returns false if there is none.
bool FindAccelerator(HACCEL accel, const QMSG& key, HWND frame, QMSG* command);
} // namespace platform
