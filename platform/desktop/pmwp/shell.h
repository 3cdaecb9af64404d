// Runs the desktop shell. There is only one shell for each data folder.
#pragma once

#include "platform/control/api.h"

enum ShellEnd { kShellEnded = 0, kShellAlreadyRuns = 3, kShellFailed = 4, kShellRestarts = 5 };

// Runs the shell in this process. A shell without windows serves requests until its last client has left, and
// then ends the process. A shell with windows replaces it, and shows the desktop until it is shut down or
// restarted.
VELX_API ShellEnd RunDesktopShell(bool withWindows);

// Lets the next shell use libraries that crashed in earlier ones.
VELX_API void ForgiveClassLibraries();
