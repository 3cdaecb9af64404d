// Budgets and eviction, shared between the sources of the caches.
// Internal to fontengine.
#pragma once

#include "fontengine/caches.h"

// Fonts at a matrix and glyphs share one budget. False without memory.
bool FECacheBudgetApply(int32_t budget, int32_t largestGlyph);
void FEGlyphCachesDestroy();
bool FEGlyphCachePurgeBytes(int32_t need);    // makes room for other glyphs
bool FEGlyphCacheReleaseMemory(int32_t need); // for the rest of the program

// A budget of 0 gives everything back. False without memory.
bool FECharStringCacheSize(int32_t budget);
bool FECharStringPurgeBytes(int32_t need);
