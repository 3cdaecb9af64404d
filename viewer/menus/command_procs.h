// The procedures of a menu item or a toolbar button. They run its command, and tell whether the command is
// possible now and whether to show a check mark or a pressed button.
#pragma once

#include "viewer/base/types.h"

using UIExecuteProc = void (*)(RTWord clientData);
using UIComputeEnabledProc = RTBool (*)(RTWord clientData);
using UIComputeMarkedProc = RTBool (*)(RTWord clientData);
