// Alignment zones that a font does not declare.
//
// Without a zone for it, the x-height of a text wobbles by a pixel from letter to letter.
// Some fonts forget one, and many small ones that come inside documents have none at all.
// Internal to fonts.
#pragma once

#include "fontengine/engine.h"

// Looks at the heights of a few letters and adds the zones that are missing.
void FSAddAlignmentZones(FET1Rec& font, FEEngine& engine);
