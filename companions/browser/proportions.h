// Determines the size of an embedded document. This browser makes the page itself, so no author has specified
// width and height.
#pragma once

#include "companions/browser/sources.h"
#include "platform/windows/types.h"

namespace browser {

// Returns the width divided by the height of the first /MediaBox in the document, normally that of the first
// page. Returns 0 if none has arrived yet.
double ProportionOf(Download* document);
// Returns the largest rectangle of this `proportion` (width / height) in the middle of `room`. Returns `room`
// if `proportion` is 0.
RECTL Fitted(const RECTL& room, double proportion);

} // namespace browser
