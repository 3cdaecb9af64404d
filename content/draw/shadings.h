// Shadings came after PDF 1.2 and are not drawn. But text on a shading needs a background. So most shadings
// are painted in a single color.
#pragma once

#include "content/machine.h"

// Returns the color in the middle of a shading, or gray if that cannot be determined.
DRWColor PDShadingGetColor(PDContentMachine* machine, LumObj shading);

// Returns whether the operator sh fills the whole clip with this shading. Only axial and radial shadings do.
bool PDShadingFillsClip(LumObj shading);
