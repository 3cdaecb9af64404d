// The three procedures of a menu item or a toolbar button, and the rules by which they are called.
// Internal to viewer.
#pragma once

#include "viewer/commands/command_procs.h"

namespace viewer {

template <class Proc> struct Callback {
    Proc procedure = nullptr;
    RTWord clientData = 0;
};

struct Command {
    Callback<UIExecuteProc> execute = {};
    Callback<UIComputeEnabledProc> enabled = {};
    Callback<UIComputeMarkedProc> marked = {};
};

// Without a procedure, and while a file is busy, a command is enabled and not marked. An error means no.
bool IsEnabled(const Command& command);
bool IsMarked(const Command& command);

// Runs an enabled command and alerts its error; beeps instead while a file is busy. It takes a copy because
// a command may destroy its own item or button.
void Run(Command command);

} // namespace viewer
