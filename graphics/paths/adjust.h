// Stroke adjustment. It moves horizontal and vertical lines so that they cover whole pixels. Without it, some
// lines of the same width would look thicker than others.
// Internal to graphics.
#pragma once

#include "graphics/paths/outlines.h"
#include "graphics/paths/path.h"
#include "graphics/paths/pen.h"

namespace graphics {

// Strokes a path that consists only of single horizontal and vertical lines, like the rules of a table. For
// each line, adds a box of whole pixels to `outlines`. Returns false, and adds nothing, if the path has other
// lines or the pen is tilted. In thick lines, the two sides are rounded separately, so that lines with a
// common edge touch each other without a gap.
bool StrokeRules(const Path& path, const Pen& pen, Outlines& outlines);

// Adjusts a path whose straight lines are all horizontal or vertical. Rounds the width and the height of the
// pen to whole pixels, and moves each line to a position where the pen covers whole pixels. Curves move with
// their end points. Does nothing if a line is slanted, if all lines are very short, or if the pen is tilted.
void AdjustLines(Path& path, Pen& pen);

} // namespace graphics
