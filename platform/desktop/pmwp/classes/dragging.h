// Objects in the records of drag and drop, for the windows of class libraries. WPObject::wpFormatDragItem
// goes the other way.
#pragma once

#include "platform/desktop/pmwp/classes/object.h"
#include "platform/windows/controls/drag.h"

// The object that an item names, or that of the file that it names. Null: neither.
VELX_TYPE WPObject* ObjectOfDragItem(const DRAGITEM* item);
VELX_TYPE std::vector<WPObject*> DraggedObjects(DRAGINFO* info); // those of its items that have one

// DO_COPY, DO_MOVE, DO_LINK or DO_DEFAULT, by the keys that are held. What comes from another program
// stays where it is: DO_LINK.
VELX_TYPE uint16_t DragOperation(const DRAGINFO* info);
