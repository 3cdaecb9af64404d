// The engines for Type 1, compact and CID-keyed fonts.
#pragma once

#include "fontengine/engine.h"

// FENewEngineT1 returns the engine for fonts whose glyphs have names, and FENewEngineCID the engine for
// CID-keyed fonts.
FEEngine* FENewEngineT1();
FEEngine* FENewEngineCID();
