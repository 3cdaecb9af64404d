// Decides how thin the lines of a path can be drawn.
// Internal to content/draw.
#pragma once

#include "content/machine.h"

// Returns how thick a shape is on average, in pixels.
double PDThicknessOf(PDContentMachine* machine, const PDPathRec* path);

// Returns the smallest width for the stroke of a path, in pixels. A line is usually at least a pixel wide, so
// that it remains visible. But small letters in drawings often consist of lines, too. These lines can be
// thinner, because a whole pixel would clog the letters.
double PDThinnestStroke(PDContentMachine* machine, const PDPathRec* path);
