// The engine of Type 1, compact and CID-keyed fonts.
#pragma once

#include "fontengine/engine.h"

// There is one engine for each of the two formats; a second call returns the same one.
FEEngine* FENewEngineT1();
FEEngine* FENewEngineCID();
