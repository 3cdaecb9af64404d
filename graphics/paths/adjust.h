// Stroke adjustment: lines along the device's axes on whole pixels, all equally thick.
// Internal to graphics.
#pragma once

#include "graphics/paths/outlines.h"
#include "graphics/paths/path.h"
#include "graphics/paths/pen.h"

namespace graphics {

// A path of nothing but single lines along the axes, as tables are ruled: appends the boxes
// that they fill and returns true. The sides of thick ones are rounded each for itself, so
// that lines which were to touch do.
bool StrokeRules(const Path& path, const Pen& pen, Outlines& outlines);

// When all straight lines of the path run along the axes, moves them to where the pen covers
// whole pixels, and makes the pen a whole number of pixels wide. Curves follow their ends.
void AdjustLines(Path& path, Pen& pen);

} // namespace graphics
