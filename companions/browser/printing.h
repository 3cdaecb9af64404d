// Printing a page on which a document is embedded.
#pragma once

#include "companions/browser/object.h"

namespace browser {

// Has the object draw itself inside the margins of one sheet, on the default printer. Returns what the user
// is told.
std::string PrintOnSheet(Object* object, const std::string& title);

} // namespace browser
