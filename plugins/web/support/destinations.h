// Finds the destinations in a document that an address or a link names behind "#".
#pragma once

#include "docmodel/navigation/destinations.h"
#include "viewer/base/types.h"

#include <string>

// Finds a destination by its name. Returns null if there is none, or if the document can't be read.
PDViewDest PlugSupFindDest(UIDoc* doc, const std::string& name);

// Goes to a destination of the document, unless it is missing or damaged.
void PlugSupGoToDest(UIDoc* doc, const std::string& name);
