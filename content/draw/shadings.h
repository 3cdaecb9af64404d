// Shadings came after PDF 1.2 and are not drawn. The text on them still needs its ground: so they are one
// plain colour, as patterns are.
#pragma once

#include "content/machine.h"

// The colour in the middle of a shading; gray when that can't be told.
DRWColor PDShadingGetColor(PDContentMachine* machine, LumObj shading);

// Whether sh paints all of the clip with it. Meshes have shapes of their own.
bool PDShadingFillsClip(LumObj shading);
