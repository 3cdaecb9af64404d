// The records of the viewer's own commands. Each stands behind the procedures that do the work, and has all
// that menus, toolbar and shell need to know of the command, except its places (places.cpp).
// Internal to viewer/commands.
#pragma once

#include "viewer/annots/action_handler.h"
#include "viewer/base/icons.h"
#include "viewer/commands/command.h"

#include <span>
#include <string_view>

namespace viewer {

enum CommandTrait : uint8_t {
    kInFullScreen = 1, // also allowed there
    kInBrowser = 2,    // its key also works for a document in a browser's window
};

struct BuiltInCommand {
    const char* name;
    int32_t title, help; // the numbers of the texts in the language library; 0 if there is none
    UIExecuteProc execute;
    UIComputeEnabledProc enabled = nullptr;
    UIComputeMarkedProc marked = nullptr;
    uint8_t traits = 0;
    UIActionEffect effect = kEffectCommand; // when an action of a document runs it
    int32_t icon = kIconUnknownButton;      // of its button
    // Whether its button would show something else, so that drawing the page any further is a waste.
    UIComputeEnabledProc leavesPage = nullptr;
};

std::span<const BuiltInCommand> FileCommands(), ViewCommands(), WindowCommands();

const BuiltInCommand* FindCommand(std::string_view name); // null if there is none

} // namespace viewer
