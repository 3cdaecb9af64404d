// Adds alignment zones that a font does not declare.
//
// An alignment zone makes letters end at the same pixel row, for example at the x-height. Without it, the
// heights of neighboring letters can differ by a pixel. Some fonts lack such a zone, and many small embedded
// fonts have none at all.
// Internal to fonts.
#pragma once

#include "fontengine/engine.h"

// Measures the heights of some letters, and adds the alignment zones that are missing. Does nothing for a
// multiple-master font, an Asian font, or a font with an unusual matrix.
void FSAddAlignmentZones(FET1Rec& font, FEEngine& engine);
