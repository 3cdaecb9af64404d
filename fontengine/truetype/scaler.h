// The engine for TrueType fonts.
//
// The unit of its character space is the em. So the values of FEGlyphMetrics are in ems, and not in
// thousandths of an em.
#pragma once

#include "fontengine/engine.h"

// Returns the engine. There is only one object, which all callers share.
FEEngine* FENewEngineTT();
