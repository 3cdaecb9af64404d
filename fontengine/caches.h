// The caches of the font engine: scaled fonts, bitmaps of glyphs, decrypted charstrings and font records. A
// scaled font is a font together with one matrix that scales and turns its glyphs.
//
// When memory runs out anywhere in the program, the engine frees cached glyphs, charstrings and unused fonts.
//
// The pointer to an entry is valid only until the next allocation anywhere in the program. It stays valid
// longer if the entry is held: a scaled font by its `useCount`, a bitmap by an FEBitmapHandle, and a font
// record by a copy of its shared pointer.
#pragma once

#include "fontengine/block_heap.h"
#include "fontengine/engine.h"

struct FECacheSize {
    int32_t used = 0, max = 0; // bytes
};

// --- Life ------------------------------------------------------------------

// Sets the budgets for the next call of FEFontRecCacheInit, in bytes. Glyph bitmaps of more than
// `largestGlyph` bytes are not cached.
VELX_TYPE void FECacheSetLimits(int32_t glyphBudget, int32_t charStringBudget, int32_t largestGlyph);

inline constexpr int kFECachesExist = -2;
// Creates all caches of the font engine. Returns kFEDone or kFECachesExist.
VELX_TYPE int FEFontRecCacheInit();
VELX_TYPE void FEFontRecCacheShutdown();

// Returns a new number at each call. The serial numbers of font records and the ids of fonts come from this
// function, so they all differ.
int32_t FENewClientID();

// --- Scaled fonts --------------------------------------------------------------

// The key of a scaled font, which is a font together with one matrix. The key contains the matrix without its
// translation, and three numbers that the font services choose, such as the id of the font.
struct FEMatrixKey {
    Fixed a, b, c, d;
    int32_t keyA, keyB, keyC;
};

// The cache entry of a scaled font, which is a font together with one matrix.
struct FEMatrixEntry {
    FEMatrixEntry* next = nullptr;
    FEMatrixKey key = {};
    FEEngine* engine = nullptr;
    std::vector<FEDictRecord> dicts;
    uint16_t useCount = 0;   // number of users; the caller of FEMatrixCacheLookup must decrement it
    uint16_t glyphCount = 0; // number of cached glyphs of this font with this matrix
    bool released = false;

    // The bounds of all glyphs that were cached with this entry, in pixels. They are valid only while
    // `bounded` is true. `bounded` becomes false if glyphs advance in opposite directions.
    bool bounded = true;
    int32_t advanceX = 0, advanceY = 0;
    int32_t minX = 0, maxX = 0, minY = 0, maxY = 0;
};

// Finds or creates the cache entry for `key`, and increments its use count. Matrices whose values are nearly
// equal (differences far below 0.001) usually share an entry. Returns null if no entry can be created.
VELX_TYPE FEMatrixEntry* FEMatrixCacheLookup(int dictCount, const FEMatrixKey& key, FEEngine& engine);
// Evicts unused FEMatrixEntry records together with their glyphs. Without `force`, keeps those with more than
// two glyphs.
void FEMatrixCachePurge(bool force);
FECacheSize FEMatrixCacheStatus();

// --- Glyphs ----------------------------------------------------------------

// The pixels of a glyph, in the layout of FEGlyphBitmap, or with one byte for each pixel if they have gray
// levels. They stay in memory as long as a copy of this handle exists.
struct FEBitmapHandle {
    int32_t width = 0, height = 0, rowBytes = 0;
    int32_t xOrigin = 0, yOrigin = 0;
    FEBlockRef bits; // empty for a glyph without ink
};

struct FEGlyphEntry {
    FEGlyphEntry* next = nullptr;
    FEBitmapHandle bitmap;
    FEGlyphMetrics metrics;
    FEMatrixEntry* owner = nullptr;
    int32_t code = 0, second = 0;
};

FEGlyphEntry* FEGlyphCacheFind(FEMatrixEntry& owner, int32_t code, int32_t second);

// Adds a copy of a glyph's bitmap and metrics to the cache, under the key (`code`, `second`). Returns null if
// the bitmap is too large, or if there is no room.
FEGlyphEntry* FEGlyphCacheBuild(FEMatrixEntry& owner, int32_t code, int32_t second,
                                const FEGlyphMetrics& metrics, const FEGlyphBitmap& bitmap);
FECacheSize FEGlyphCacheStatus(); // without the bitmaps of the glyphs
FECacheSize FEArenaStatus();      // only the bitmaps of the glyphs

// --- Charstrings -------------------------------------------------------------

// Adds a copy of a glyph's decrypted charstring to the cache. Returns this copy, or null if there is no room.
FEBytes FECharStringCacheStore(int32_t fontKey, int32_t glyph, std::span<const uint8_t> program);
FEBytes FECharStringCacheGet(int32_t fontKey, int32_t glyph);
void FECharStringCacheDropFont(int32_t fontKey);
// Despite its name, returns the size of the cache for charstrings.
FECacheSize FEBitmapCacheStatus();

// --- Font records --------------------------------------------------------------

// A font record in the cache. Records are found by the id of the font (fontengine/identity.h), or by an owner
// together with a value that this owner has chosen. A record is not evicted while there are other copies of
// its pointer.
using FERecPtr = std::shared_ptr<const FERec>;

// Adds a font record to the cache, under the font's `id`. Also increments the reference count of this id
// (fontengine/identity.h). Does nothing if the cache has a record for this id already. Returns false if
// memory runs out.
bool FEFontRecCacheAdd(FERecPtr rec, RTWord owner, RTWord value, int32_t id);
FERecPtr FEFontRecCacheGet(int32_t id);
FERecPtr FEFontRecCacheFind(RTWord value, RTWord owner);

// FEFontRecCachePurge evicts the record with this id, or all records for kFEAllFonts. Records in use are
// kept. Returns whether any record was evicted.
inline constexpr int32_t kFEAllFonts = 0;
bool FEFontRecCachePurge(int32_t id);
// Evicts the font records that were added with the owner `owner`, except those in use.
void FEFontRecCacheForget(RTWord owner);
FECacheSize FEFontRecCacheStatus();
