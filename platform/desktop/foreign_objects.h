// The mark of a machine whose desktop may have objects that somebody else has made, for example from a backup
// of another machine.
//
// A tool that adds such objects sets the mark first. Then the desktop asks the user before it starts a
// program or loads a class library automatically for the first time; see pmwp/workplace/own_starts.h.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// Records that this machine's desktop may have objects that its user has not made, such as objects from a
// backup of another machine. From then on, the desktop asks the user before it starts a program by itself for
// the first time. Call this before you add such objects. If it returns false, do not add them.
VELX_TYPE bool NoteForeignObjects();
VELX_TYPE bool MayHaveForeignObjects();

VELX_TYPE std::string ForeignObjectsFile();

} // namespace platform
