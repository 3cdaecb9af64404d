// Long operations poll these functions to find out whether the user wants to cancel.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// True when Esc was released, or the program is to end. Other keys that were pressed stay in the thread's
// queue.
VELX_API RTBool WIN_EscapeOnlyCancelProc(RTWord unused);

// For work that shows a ShellDialog: true when that is canceled, when its Cancel button is being
// pressed, when a key that leaves the page was released, or when the program is to end.
VELX_API RTBool WIN_EscapeAndClickCancelProc(RTWord dialog);
