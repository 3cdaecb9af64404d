// The gate that every action of a document passes: what the document may do by itself, and what only after
// the user's click. UIDocPerformAction asks it before it calls a handler, be that the viewer's own or a
// plug-in's, which says what its actions do (UIActionHandlerProcs::effect).
//
// Internal to viewer.
#pragma once

#include "viewer/annots/action_handler.h"

namespace viewer {

// Whether the document may do this now. If not, its status row says what was blocked. Data for another server
// goes out only if the user agrees. The target is what the document names: an address, a file, a command.
bool GateOpens(UIDoc* doc, UIActionEffect effect, const std::string& target);

bool IsFromWeb(UIDoc* doc);

} // namespace viewer
