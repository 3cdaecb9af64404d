// Finds the names by which setup strings refer to objects: the identifier, such as <WP_DESKTOP>, or the path
// if there is none.
#pragma once

#include "platform/control/api.h"
#include "platform/desktop/object_handle.h"

#include <string>

// Gets the name of the folder that contains `object`. If several folders in the profile list the object, the
// first one is used. Returns false if no folder is found.
VELX_API bool GetObjectLocation(HOBJECT object, std::string* name);

namespace deskkit {

// These functions return the name of an object, the object to which a shadow (a link) leads, and the name of
// that object, or an empty string or 0 if there is none. The path of the root folder of a drive ends with a
// backslash.
VELX_TYPE std::string GetObjectIdOrPath(HOBJECT object);
VELX_TYPE HOBJECT GetShadowTarget(HOBJECT shadow);
VELX_TYPE std::string GetShadowTargetName(HOBJECT shadow);

// Returns the title that the desktop shows for a file or folder.
VELX_TYPE std::string GetFileSystemTitle(HOBJECT object);

} // namespace deskkit
