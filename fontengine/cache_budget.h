// Functions for budgets and eviction that only the sources of the engine's caches call.
// Internal to fontengine.
#pragma once

#include "fontengine/caches.h"

// Creates two caches, whose sizes together are limited to `budget` bytes. One has an entry for each font at a
// certain matrix (FEMatrixEntry), and the other one has the glyphs of these fonts. Bitmaps of more than
// `largestGlyph` bytes are not cached. Returns false if there is not enough memory.
bool FECacheBudgetApply(int32_t budget, int32_t largestGlyph);
void FEGlyphCachesDestroy();
// Evicts glyphs to make room for other glyphs. Returns whether any glyph was evicted.
bool FEGlyphCachePurgeBytes(int32_t need);
// Evicts glyphs and returns their memory to the allocator, so that the rest of the program can use it.
// Returns whether any glyph was evicted.
bool FEGlyphCacheReleaseMemory(int32_t need);

// Creates the cache for charstrings, after freeing an existing one. With a budget of 0, only frees it.
// Returns false if there is not enough memory.
bool FECharStringCacheSize(int32_t budget);
bool FECharStringPurgeBytes(int32_t need);
