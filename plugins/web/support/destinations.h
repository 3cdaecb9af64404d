// Destinations that an address or a link names behind its "#".
#pragma once

#include "docmodel/navigation/destinations.h"
#include "viewer/base/types.h"

#include <string>

// Null if the document has no such destination, or if it cannot be read.
PDViewDest PlugSupFindDest(UIDoc* doc, const std::string& name);

// As with any other link inside the document, nothing happens if the destination is damaged.
void PlugSupGoToDest(UIDoc* doc, const std::string& name);
