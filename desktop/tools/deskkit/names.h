// What objects are called in a setup string: by their identifiers, else by their paths.
#pragma once

#include "platform/desktop/objects.h"

#include <string>

// The name of the folder that holds an object; of several that claim it, the first in the profile.
VELX_API bool GetObjectLocation(HOBJECT object, std::string* name);

namespace deskkit {

// These return an empty name, or 0, if there is none. The top of a drive has its backslash.
VELX_TYPE std::string GetObjectIdOrPath(HOBJECT object);
VELX_TYPE HOBJECT GetShadowTarget(HOBJECT shadow);
VELX_TYPE std::string GetShadowTargetName(HOBJECT shadow);

// The title of a file or folder as it is shown.
VELX_TYPE std::string GetFileSystemTitle(HOBJECT object);

} // namespace deskkit
