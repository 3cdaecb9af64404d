// Shadings came after PDF 1.2 and are not drawn. The text on them still needs its ground: so they are one
// plain colour, as patterns are.
// Internal to content/draw.
#pragma once

#include "content/machine.h"

// The colour in the middle of a shading; gray when that can't be told.
DRWColor PDShadingGetColor(PDContentMachine* machine, LumObj shading);
