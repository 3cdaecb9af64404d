// Determines the size of an embedded document. On other web pages, the author specifies width and height.
// This browser makes the page itself, and uses the proportions of the document's first page.
#pragma once

#include "companions/browser/sources.h"
#include "platform/windows/types.h"

namespace browser {

double ProportionOf(Download* document); // width / height of the first page; 0 if not known yet
// Returns the largest rectangle in the middle of `room` whose width divided by its height is `proportion`.
// Returns `room` if `proportion` is 0.
RECTL Fitted(const RECTL& room, double proportion);

} // namespace browser
