// Objects in the records of drag and drop, for the windows of class libraries. WPObject::wpFormatDragItem
// goes the other way.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"
#include "platform/windows/controls/drag.h"

// The object that an item names, or that of the file that it names. Null: neither.
VELX_TYPE WPObject* ObjectOfDragItem(const DRAGITEM* item);
VELX_TYPE std::vector<WPObject*> DraggedObjects(DRAGINFO* info); // those of its items that have one

// DO_COPY, DO_MOVE, DO_LINK or DO_DEFAULT, by the keys that are held, or were at the drop. What comes from
// another program stays where it is: DO_LINK.
VELX_TYPE uint16_t DragOperation(const DRAGINFO* info);

namespace platform::desktop {

// What the user has asked for. These ask before they start many programs, and say so when something fails.
VELX_TYPE void OpenForUser(WPObject* object, uint32_t view, HWND owner);
VELX_TYPE void DropForUser(const std::vector<WPObject*>& objects, WPObject* target, uint16_t operation,
                           HWND owner);

} // namespace platform::desktop
