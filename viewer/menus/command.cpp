// Calls the procedures of menu items and toolbar buttons.
#include "viewer/menus/command.h"

#include "support/error.h"
#include "support/notifications.h"
#include "viewer/app/app.h"
#include "viewer/base/alerts.h"
#include "viewer/doc/doc.h"

namespace viewer {

static bool Ask(Callback<RTBool (*)(RTWord)> question, bool usual) {
    if (!question.procedure || UIAppCheckFilesBusy(false)) return usual;
    const Busy busy;
    // If the procedure closes a document, its menus and toolbar must still exist for the questions about
    // their other items.
    const UIListenerScope closeLater;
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
