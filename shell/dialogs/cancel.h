// Long operations call these functions often, so that the user can cancel them.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Returns true if the user has pressed and released Esc, or if the program is asked to end. Other key presses
// stay in the message queue.
VELX_API RTBool WIN_EscapeOnlyCancelProc(RTWord unused);

// Returns true if a long operation must stop. `dialog` points to the ShellDialog that shows the progress of
// the operation, or is 0 if there is none. The user can cancel the operation with the dialog's Cancel button,
// with Esc or Enter, or with a key that goes to another page, such as Page Down.
VELX_API RTBool WIN_EscapeAndClickCancelProc(RTWord dialog);
