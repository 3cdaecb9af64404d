// Functions for budgets and eviction that only the sources of the engine's caches call.
// Internal to fontengine.
#pragma once

#include "fontengine/caches.h"

// Sets the memory budget for glyphs. Creates the cache of scaled fonts (FEMatrixEntry) and the cache of their
// glyphs, in place of existing ones. A scaled font is a font together with the matrix that scales its glyphs.
// `budget` limits the total size of both caches in bytes. Bitmaps of more than `largestGlyph` bytes are not
// cached.
void FECacheBudgetApply(int32_t budget, int32_t largestGlyph);
void FEGlyphCachesDestroy();
// Evicts glyphs from the cache until at least `need` bytes are freed. Frees fewer bytes if too few glyphs can
// be evicted. Returns whether any glyph was evicted.
bool FEGlyphCachePurgeBytes(int32_t need);
// Evicts glyphs until at least `need` bytes of memory are returned to the allocator. Frees less memory if too
// few glyphs can be evicted. Returns whether any glyph was evicted.
bool FEGlyphCacheReleaseMemory(int32_t need);

// Creates the cache for charstrings in place of an existing one, or none if `budget` is 0.
void FECharStringCacheSize(int32_t budget);
// Evicts charstrings from the cache until at least `need` bytes are freed. Frees fewer bytes if too few
// charstrings can be evicted. Returns whether any charstring was evicted.
bool FECharStringPurgeBytes(int32_t need);
