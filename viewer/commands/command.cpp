// Finds the built-in commands, and calls the procedures of menu items and toolbar buttons.
#include "viewer/commands/command.h"

#include "support/error.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/commands/built_in_commands.h"
#include "viewer/doc/doc.h"

#include <algorithm>

namespace viewer {

const BuiltInCommand* FindCommand(std::string_view name) {
    for (const auto commands : {FileCommands(), ViewCommands(), WindowCommands()})
        if (const auto found = std::ranges::find(commands, name, &BuiltInCommand::name);
            found != commands.end())
            return &*found;
    return nullptr;
}

static bool Ask(Callback<RTBool (*)(RTWord)> question, bool usual) {
    if (!question.procedure || UIAppCheckFilesBusy(false)) return usual;
    const Busy busy;
    bool answer = false;
    RTIgnoreErrors([&] { answer = question.procedure(question.clientData); });
    return answer;
}

bool IsEnabled(const Command& command) { return Ask(command.enabled, true); }
bool IsMarked(const Command& command) { return Ask(command.marked, false); }

void Run(Command command) {
    if (!command.execute.procedure || UIAppCheckFilesBusy(true) || !IsEnabled(command)) return;
    const Busy busy;
    const RTErrorCode error = RTTry([&] { command.execute.procedure(command.execute.clientData); });
    if (!error) return;
    if (UIDoc* doc = UIAppGetActiveDoc())
        UIDocAlertError(doc, kAlertContextNone, error);
    else
        UIAlertError(kAlertContextNone, error);
}

} // namespace viewer
