// The gate that every action of a document must pass. It decides what the document may do by itself, and what
// it may do only after the user's click. UIDocPerformAction asks the gate before each action, whose handler
// says what effect it has (UIActionHandlerProcs::effect).
// Internal to viewer.
#pragma once

#include "viewer/base/action_effect.h"
#include "viewer/base/types.h"

#include <string>

namespace viewer {

// Returns whether `doc` may now perform an action with the effect `effect`. `target` is the address, file or
// command that the document names. Before data is sent to an address that is not on the document's web
// server, the user is asked. If the action is blocked without asking the user, the status row of the document
// says what was blocked.
bool GateOpens(UIDoc* doc, UIActionEffect effect, const std::string& target);

bool IsFromWeb(UIDoc* doc);

} // namespace viewer
