// The mark of a machine whose desktop may have objects that somebody else has made, for example from a backup
// of another machine.
//
// A tool that adds such objects sets the mark first. From then on, the desktop asks the user before it starts
// a program or loads a class library automatically for the first time; see pmwp/workplace/own_starts.h.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// Notes permanently that this machine may have objects that somebody else has made. A program that adds such
// objects must call this function first. When it returns, the note is on the disk. If the note cannot be
// written, it returns false, and the program must not add any objects.
VELX_TYPE bool NoteForeignObjects();
VELX_TYPE bool MayHaveForeignObjects();

VELX_TYPE std::string ForeignObjectsFile();

} // namespace platform
