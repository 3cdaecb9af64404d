// The desktop shell, as its program sees it. There is one for each data folder.
#pragma once

#include "platform/control/api.h"

enum ShellEnd { kShellEnded = 0, kShellAlreadyRuns = 3, kShellFailed = 4, kShellRestarts = 5 };

// Without windows it serves requests until its last client has left, and then ends the process. With them it
// shows the desktop until it is shut down, and replaces a shell that has none.
VELX_API ShellEnd RunDesktopShell(bool withWindows);

// Lets the next shell use libraries that crashed in earlier ones.
VELX_API void ForgiveClassLibraries();
