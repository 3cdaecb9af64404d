// Printing a page on which a document is embedded.
#pragma once

#include "companions/browser/object.h"

namespace browser {

// Has the object draw itself inside the margins of one sheet, on the default printer. Returns the message
// to show to the user.
std::string PrintOnSheet(Object* object, const std::string& title, double proportion);

} // namespace browser
