// The records of the viewer's own commands. A record has all that menus, toolbar and shell need to know of
// the command, except where it appears (places.cpp).
// Internal to viewer/commands.
#pragma once

#include "viewer/base/action_effect.h"
#include "viewer/base/icons.h"
#include "viewer/menus/command.h"

#include <span>

namespace viewer {

enum CommandTrait : uint8_t {
    kInFullScreen = 1, // intended for full-screen mode, too
    kInBrowser = 2,    // the shortcut also works for a document in a browser's window
};

struct BuiltInCommand {
    const char* name;
    int32_t title, help; // the numbers of the texts in the language library; 0 if there is none
    UIExecuteProc execute;
    UIComputeEnabledProc enabled = nullptr;
    UIComputeMarkedProc marked = nullptr;
    uint8_t traits = 0;
    UIActionEffect effect = kEffectCommand; // the effect of a document's action that runs the command
    int32_t icon = kIconUnknownButton;      // of the toolbar button
    // Whether pressing the toolbar button now could change what the window shows. If so, the click stops the
    // drawing of the current page.
    UIComputeEnabledProc leavesPage = nullptr;
};

std::span<const BuiltInCommand> FileCommands(), ViewCommands(), WindowCommands();

} // namespace viewer
