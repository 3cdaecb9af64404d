// The mark of a machine whose desktop may have objects that somebody else has made, for example from a backup
// of another machine.
//
// A tool that adds such objects sets the mark first. Then the desktop asks the user before it starts a
// program or loads a class library automatically for the first time; see pmwp/workplace/own_starts.h.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// Marks this machine as one whose desktop may have objects that somebody else has made. A program must call
// this before it adds such objects, and must not add them if this returns false.
VELX_TYPE bool NoteForeignObjects();
VELX_TYPE bool MayHaveForeignObjects();

VELX_TYPE std::string ForeignObjectsFile();

} // namespace platform
