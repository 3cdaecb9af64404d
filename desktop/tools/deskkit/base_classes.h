// Internal to desktop/tools/deskkit.
// Reads the list of base classes. The upper half of an object handle is the position of the object's base
// class in this list, counted from 1.
#pragma once

namespace deskkit {

// If the user profile has no list of base classes, shows a message, returns false, and keeps the previous
// list.
bool GetBaseClasses();

} // namespace deskkit
