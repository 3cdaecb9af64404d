// The three procedures of a menu item or a toolbar button, and the rules by which they are called.
#pragma once

#include "viewer/menus/command_procs.h"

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

// These functions call the procedures of `command`. A command that lacks the procedure is enabled and not
// marked. While a file waits for data, every command is enabled and not marked. If the procedure raises an
// error, the result is false.
bool IsEnabled(const Command& command);
bool IsMarked(const Command& command);

// Runs `command` if it is enabled, and shows its error to the user. While a file waits for data, beeps
// instead. The parameter is a copy, because a command may destroy its own menu item or button.
void Run(Command command);

} // namespace viewer
