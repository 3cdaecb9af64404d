// Restarting the desktop shell, on the same profiles or on others. PrfQueryProfile tells the current ones.
#pragma once

#include "platform/profile/current_pair.h"

// The shell completes what the user has asked for, saves its state in the old pair and ends; then the new
// pair applies to all processes. If the desktop is on the screen, its new shell takes requests when this
// returns. Nothing changes unless both files exist and are profiles: PRFERR_CANNOT_READ. Also
// PRFERR_CANNOT_WRITE, WPERR_NOT_WORKPLACE.
VELX_API bool PrfReset(const PRFPROFILE* pair);
