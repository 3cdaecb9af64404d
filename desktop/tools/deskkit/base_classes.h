// Internal to desktop/tools/deskkit.
// Reads the list of base classes. The upper half of an object handle is the position of the object's base
// class in this list, counted from 1.
#pragma once

namespace deskkit {

// Reads the list of base classes from the user profile. If there is none, shows a message, returns false, and
// keeps the previous list.
bool GetBaseClasses();

} // namespace deskkit
