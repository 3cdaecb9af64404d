// Finds the names by which setup strings refer to objects. This is the identifier of an object, such as
// <WP_DESKTOP>, or its path if it has none.
#pragma once

#include "platform/desktop/objects.h"

#include <string>

// Gets the name of the folder that contains an object. If several folders list the object, this is the first
// one in the profile. Returns false if there is none.
VELX_API bool GetObjectLocation(HOBJECT object, std::string* name);

namespace deskkit {

// These functions return the name of an object, the object to which a shadow (a link) leads, and the name of
// that object. They return an empty string or 0 if there is none. The path of the root folder of a drive ends
// with a backslash.
VELX_TYPE std::string GetObjectIdOrPath(HOBJECT object);
VELX_TYPE HOBJECT GetShadowTarget(HOBJECT shadow);
VELX_TYPE std::string GetShadowTargetName(HOBJECT shadow);

// Returns the title that the desktop shows for a file or folder.
VELX_TYPE std::string GetFileSystemTitle(HOBJECT object);

} // namespace deskkit
