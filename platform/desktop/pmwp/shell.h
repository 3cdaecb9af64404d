// Runs the desktop shell. There is only one shell for each data folder.
#pragma once

#include "platform/control/api.h"

enum ShellEnd { kShellEnded = 0, kShellAlreadyRuns = 3, kShellFailed = 4, kShellRestarts = 5 };

// Runs the shell in this process. If `withWindows` is true, shows the desktop until it is shut down or
// restarted. This replaces a running shell without windows. If `withWindows` is false, serves requests until
// the last client has left, and then ends the process.
VELX_API ShellEnd RunDesktopShell(bool withWindows);

// Lets the next shell load class libraries that have crashed an earlier shell. Otherwise, such a library is
// not loaded until one of its classes is registered again.
VELX_API void ForgiveClassLibraries();
