// Stroke adjustment: moves horizontal and vertical lines so that they cover whole pixels, and all look
// equally thick.
// Internal to graphics.
#pragma once

#include "graphics/paths/outlines.h"
#include "graphics/paths/path.h"
#include "graphics/paths/pen.h"

namespace graphics {

// Strokes a path that consists only of single horizontal and vertical lines, like the rules of a table. Adds
// a box of whole pixels to `outlines` for each line. Returns false for other paths, or if the pen is tilted.
// Lines with a common edge get no gap between them.
bool StrokeRules(const Path& path, const Pen& pen, Outlines& outlines);

// If all straight lines of the path are horizontal or vertical, rounds the size of the pen to whole pixels,
// and moves the lines to where the pen covers whole pixels. Does nothing if all lines are very short or the
// pen is tilted.
void AdjustLines(Path& path, Pen& pen);

} // namespace graphics
