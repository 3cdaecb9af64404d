// Restarts the desktop shell with the same profiles or with others.
#pragma once

#include "platform/profile/current_pair.h"

// Ends the shell and makes all processes use the profiles in `pair`. The shell first completes the tasks of
// the user and saves its state in the old profiles. If the desktop is on the screen, a new shell is started,
// which accepts requests when this function returns. If a file of a new pair is missing or is not a profile,
// nothing changes, and the error is PRFERR_CANNOT_READ. Other errors are PRFERR_CANNOT_WRITE and
// WPERR_NOT_WORKPLACE.
VELX_API bool PrfReset(const PRFPROFILE* pair);
