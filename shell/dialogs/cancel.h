// Long operations call these functions often, to find out whether the user wants to cancel them.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Returns true if the user has pressed and released Esc, or if the program is asked to end. Other key presses
// stay in the thread's message queue, so that they take effect later.
VELX_API RTBool WIN_EscapeOnlyCancelProc(RTWord unused);

// For work that shows its progress in a ShellDialog, to which `dialog` points. Returns true if the dialog was
// canceled or its Cancel button is being pressed, if the user has released a key that leaves the page, such
// as Esc or Page Down, or if the program is asked to end.
VELX_API RTBool WIN_EscapeAndClickCancelProc(RTWord dialog);
