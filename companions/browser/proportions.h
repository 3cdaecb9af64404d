// How large an embedded document is. The author of a web page would write its width and height into the page;
// ours takes the proportions of the document's first page.
#pragma once

#include "companions/browser/sources.h"
#include "platform/windows/types.h"

namespace browser {

double ProportionOf(Download* document);            // its width divided by its height; 0: not known yet
RECTL Fitted(const RECTL& room, double proportion); // the largest in the middle of the room

} // namespace browser
