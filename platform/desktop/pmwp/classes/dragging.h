// Finds the objects in the records of drag and drop, for the windows of the shell and of class libraries.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"
#include "platform/windows/controls/drag.h"

// Returns the object whose handle is in `item`. If `item` has no handle, returns the object of the file that
// `item` names. Returns null if this object does not exist.
VELX_TYPE WPObject* ObjectOfDragItem(const DRAGITEM* item);
VELX_TYPE std::vector<WPObject*> DraggedObjects(DRAGINFO* info); // leaves out items without an object

// Returns DO_COPY, DO_MOVE, DO_LINK or DO_DEFAULT, depending on the keys that the user holds, or held at the
// drop. Objects from another program stay where they are, so for them this is always DO_LINK.
VELX_TYPE uint16_t DragOperation(const DRAGINFO* info);

namespace platform::desktop {

// These functions ask the user before they start many programs, and show a message if something fails.
VELX_TYPE void OpenForUser(WPObject* object, uint32_t view, HWND owner);
VELX_TYPE void DropForUser(const std::vector<WPObject*>& objects, WPObject* target, uint16_t operation,
                           HWND owner);

} // namespace platform::desktop
