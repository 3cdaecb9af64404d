// The mark of a machine whose objects may come from somebody else: a backup can be anybody's.
//
// A tool that writes such objects sets the mark first. From then on the desktop asks its user before it
// starts by itself what it has never started before; see pmwp/workplace/own_starts.h.
#pragma once

#include "platform/control/api.h"

#include <string>

namespace platform {

// The mark is on the disk when this returns, and stays. False if it cannot be written; then the tool must not
// write anything either.
VELX_TYPE bool NoteForeignObjects();
VELX_TYPE bool MayHaveForeignObjects();

VELX_TYPE std::string ForeignObjectsFile();

} // namespace platform
