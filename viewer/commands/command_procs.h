// What menu items and toolbar buttons have in common: procedures that do the work, and that say whether it is
// possible now and whether to show a check mark or a pressed button.
#pragma once

#include "viewer/base/types.h"

using UIExecuteProc = void (*)(RTWord clientData);
using UIComputeEnabledProc = RTBool (*)(RTWord clientData);
using UIComputeMarkedProc = RTBool (*)(RTWord clientData);
