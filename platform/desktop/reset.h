// Restarts the desktop shell with the same profiles or with others.
#pragma once

#include "platform/profile/current_pair.h"

// Ends the desktop shell, and makes all processes use the profiles in `pair`. Before the shell ends, it
// completes the tasks of the user and saves its state in the old profiles. If the desktop is on the screen, a
// new shell is started. This function then returns as soon as the new shell accepts requests.
//
// Returns false if this fails. The most important errors are:
// - PRFERR_CANNOT_READ: A new profile is missing or is not a profile, or both are the same file. Nothing has
//   changed.
// - PRFERR_CANNOT_WRITE: The choice of the new profiles could not be stored.
// - WPERR_NOT_WORKPLACE: The shell cannot be reached, or the function was called by the shell itself.
VELX_API bool PrfReset(const PRFPROFILE* pair);
