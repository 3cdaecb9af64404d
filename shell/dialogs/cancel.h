// Long operations call these functions often, to find out whether the user wants to cancel them.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Returns true if the user has pressed and released Esc, or if the program is asked to end. Other key presses
// stay in the thread's message queue, so that they take effect later.
VELX_API RTBool WIN_EscapeOnlyCancelProc(RTWord unused);

// Returns true if a long operation must stop, because the user has canceled it or the program is asked to
// end. `dialog` points to the ShellDialog that shows the progress of the operation, or is 0. The user can
// cancel with its Cancel button, with Esc or Enter, or with a key that goes to another page, such as Page
// Down.
VELX_API RTBool WIN_EscapeAndClickCancelProc(RTWord dialog);
