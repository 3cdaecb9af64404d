// The mark of a machine whose desktop may have objects that somebody else has made, for example from a backup
// of another machine.
//
// A tool that adds such objects sets the mark first. From then on, the desktop asks the user before it starts
// a program automatically for the first time; see pmwp/workplace/own_starts.h.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// Sets the mark permanently. When this function returns, the mark is on the disk. Returns false if it cannot
// be written; then the tool must not add any objects.
VELX_TYPE bool NoteForeignObjects();
VELX_TYPE bool MayHaveForeignObjects();

VELX_TYPE std::string ForeignObjectsFile();

} // namespace platform
