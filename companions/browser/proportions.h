// Determines the size of an embedded document. On other web pages, the author specifies width and height.
// This browser makes the page itself, and uses the proportions of the document's first page.
#pragma once

#include "companions/browser/sources.h"
#include "platform/windows/types.h"

namespace browser {

// Returns the width divided by the height of the first /MediaBox in the document, which is normally that of
// the first page. Returns 0 if none has been found in the data that has arrived.
double ProportionOf(Download* document);
// Returns the largest rectangle in the middle of `room` whose width divided by its height is `proportion`.
// Returns `room` if `proportion` is 0.
RECTL Fitted(const RECTL& room, double proportion);

} // namespace browser
