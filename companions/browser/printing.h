// Prints a page in which a document is embedded.
#pragma once

#include "companions/browser/object.h"

namespace browser {

// Lets the plug-in draw the document on one sheet of the default printer. `proportion` is the document's
// width divided by its height. Returns a message for the user.
std::string PrintOnSheet(Object* object, const std::string& title, double proportion);

} // namespace browser
