// What menu items and toolbar buttons have in common: a procedure that does the work, one that says
// whether that is possible now, and one that says whether to show a check mark or a pressed button.
#pragma once

#include "viewer/base/types.h"

using UIExecuteProc = void (*)(RTWord clientData);
using UIComputeEnabledProc = RTBool (*)(RTWord clientData);
using UIComputeMarkedProc = RTBool (*)(RTWord clientData);
