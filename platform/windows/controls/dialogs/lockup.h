// Locking the screen.
#pragma once

#include "platform/control/api.h"

// Locks the screen: covers it, and keeps keys and clicks from all other windows, until the user has typed the
// password of the user's account in the LAN domain. Without such a password, the screen is only covered,
// until any key or button is pressed.
VELX_API bool WinLockupSystem();

namespace platform {
// Whether the user has a password in the LAN domain. Only then is a password necessary to unlock the screen.
VELX_TYPE bool LockupNeedsPassword();
} // namespace platform
