// Functions for budgets and eviction that only the sources of the engine's caches call.
// Internal to fontengine.
#pragma once

#include "fontengine/caches.h"

// Creates two caches, for fonts at a matrix (FEMatrixEntry) and for their glyphs. `budget` limits their total
// size in bytes. Bitmaps of more than `largestGlyph` bytes are not cached. Returns false if memory runs out.
bool FECacheBudgetApply(int32_t budget, int32_t largestGlyph);
void FEGlyphCachesDestroy();
// Evicts glyphs. Returns whether any glyph was evicted.
bool FEGlyphCachePurgeBytes(int32_t need);
// Evicts glyphs and returns their memory to the allocator. Returns whether any glyph was evicted.
bool FEGlyphCacheReleaseMemory(int32_t need);

// Creates the cache for charstrings in place of an existing one, or none if `budget` is 0. Returns false if
// memory runs out.
bool FECharStringCacheSize(int32_t budget);
bool FECharStringPurgeBytes(int32_t need);
