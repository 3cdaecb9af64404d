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

// Returns the identifier of an object, or the path of a file or folder without one. Returns an empty string
// for any other object. The path of the root folder of a drive ends with a backslash.
VELX_TYPE std::string GetObjectIdOrPath(HOBJECT object);
// These functions return the object to which a shadow (a link) leads, or the result of GetObjectIdOrPath for
// that object. If `shadow` is not a shadow, they return 0 or an empty string.
VELX_TYPE HOBJECT GetShadowTarget(HOBJECT shadow);
VELX_TYPE std::string GetShadowTargetName(HOBJECT shadow);

// Returns the title that the desktop shows for a file or folder.
VELX_TYPE std::string GetFileSystemTitle(HOBJECT object);

} // namespace deskkit
