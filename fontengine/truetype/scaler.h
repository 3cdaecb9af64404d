// The engine for TrueType fonts.
//
// The unit of its character space, and so of FEGlyphMetrics, is the em.
#pragma once

#include "fontengine/engine.h"

// Returns the engine, which all callers share.
FEEngine* FENewEngineTT();
