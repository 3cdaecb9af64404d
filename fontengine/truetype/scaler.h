// The engine of TrueType fonts.
//
// Character space is the em itself: FEGlyphMetrics count in ems, not in thousandths.
#pragma once

#include "fontengine/engine.h"

// There is one; a second call returns the same.
FEEngine* FENewEngineTT();
