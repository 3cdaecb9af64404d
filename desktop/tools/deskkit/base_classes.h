// Internal to desktop/tools/deskkit.
// The list of base classes, whose order gives the upper halves of handles.
#pragma once

namespace deskkit {

bool GetBaseClasses(); // reads it from the user profile; without one, a message, and all stays as it was

} // namespace deskkit
