// Shadings came after PDF 1.2 and are not drawn. Text on them still needs its background, so they are painted
// in one plain color, as patterns are.
#pragma once

#include "content/machine.h"

// The color in the middle of a shading; gray when that cannot be determined.
DRWColor PDShadingGetColor(PDContentMachine* machine, LumObj shading);

// Whether sh paints all of the clip with it. Meshes have shapes of their own.
bool PDShadingFillsClip(LumObj shading);
