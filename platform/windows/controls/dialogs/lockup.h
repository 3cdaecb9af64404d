// Locking the screen.
#pragma once

#include "platform/control/api.h"

// Covers the screen, and keeps keys and clicks from all other windows, until the user has typed the password
// of the account in the LAN domain. Without such a password, a key or a click uncovers the screen.
VELX_API bool WinLockupSystem();

namespace platform {
// Whether the user has a password in the LAN domain. If so, this password is needed to unlock the screen.
VELX_TYPE bool LockupNeedsPassword();
} // namespace platform
