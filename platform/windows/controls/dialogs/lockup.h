// Locking the screen.
#pragma once

#include "platform/control/api.h"

// Covers the screen, and keeps keys and pointer from all other windows, until the user has typed the password
// that he has in the LAN domain. Without one it only blanks the screen: any key or click brings it back.
VELX_API bool WinLockupSystem();

namespace platform {
VELX_TYPE bool LockupNeedsPassword(); // whether the user has one
} // namespace platform
