// The engine's caches and their budgets.
//
// Fonts at a matrix, glyph bitmaps, charstrings of small fonts, and font records. The
// font services set the budgets at start-up, look entries up for every glyph and may ask
// for the sizes. When memory runs out anywhere in the program, the engine gives back
// glyphs and charstrings.
//
// An entry stays valid until the next call that may add one, unless it is held: a font at
// a matrix by its useCount, a bitmap by an FEBitmapRef, a font record by a pin.
#pragma once

#include "fontengine/block_heap.h"
#include "fontengine/engine.h"

struct FECacheSize {
    int32_t used = 0, max = 0; // bytes
};

// --- Life ------------------------------------------------------------------

// Glyph bitmaps of more than `largestGlyph` bytes are drawn but not cached.
VELX_TYPE void FECacheSetLimits(int32_t glyphBudget, int32_t charStringBudget, int32_t largestGlyph);

inline constexpr int kFECachesExist = -2, kFECachesNoMemory = -3;
// Returns kFEDone, kFECachesExist or kFECachesNoMemory.
VELX_TYPE int FEFontRecCacheInit();
VELX_TYPE void FEFontRecCacheShutdown();

// A new number for keyA, keyB or a font record's owner.
int32_t FENewClientID();

// --- Fonts at a matrix ---------------------------------------------------------

// The linear part of a matrix and three words of the font services' choice: instance,
// options.
struct FEMatrixKey {
    Fixed a, b, c, d;
    int32_t keyA, keyB, keyC;
};

struct FEMatrixEntry {
    FEMatrixEntry* next = nullptr;
    FEMatrixKey key = {};
    FEEngine* engine = nullptr;
    std::vector<FEDictRecord> dicts;
    uint16_t useCount = 0;   // lookups not yet released: decrement it when the request ends
    uint16_t glyphCount = 0; // cached glyphs of this entry
    bool released = false;

    // Bounds of all cached glyphs, in pixels, while every advance goes the same way.
    bool bounded = true;
    int32_t advanceX = 0, advanceY = 0;
    int32_t minX = 0, maxX = 0, minY = 0, maxY = 0;
};

// Finds or makes the entry and increments its use count. Matrices that differ by less than a
// thousandth share one. Null when no entry can be had.
VELX_TYPE FEMatrixEntry* FEMatrixCacheLookup(int dictCount, const FEMatrixKey& key, FEEngine& engine);
void FEMatrixCachePurge(bool force); // force: also entries that own glyphs
FECacheSize FEMatrixCacheStatus();

// --- Glyphs ----------------------------------------------------------------

// A cached glyph's pixels, laid out as in FEGlyphBitmap. A copy of it keeps them in memory.
struct FEBitmapRef {
    int32_t width = 0, height = 0, rowBytes = 0;
    int32_t xOrigin = 0, yOrigin = 0;
    FEBlockRef bits; // nothing for a glyph without ink
};

struct FEGlyphEntry {
    FEGlyphEntry* next = nullptr;
    FEBitmapRef bitmap;
    FEGlyphMetrics metrics;
    FEMatrixEntry* owner = nullptr;
    int32_t code = 0, second = 0;
};

FEGlyphEntry* FEGlyphCacheFind(FEMatrixEntry& owner, int32_t code, int32_t second);

// Keeps a copy of a glyph that was built. Null when it is too large to be kept.
FEGlyphEntry* FEGlyphCacheBuild(FEMatrixEntry& owner, int32_t code, int32_t second,
                                const FEGlyphMetrics& metrics, const FEGlyphBitmap& bitmap);
FECacheSize FEGlyphCacheStatus(); // without the bitmaps
FECacheSize FEArenaStatus();      // the bitmaps

// --- Charstrings -------------------------------------------------------------

// The copy that was kept; null without room.
FEBytes FECharStringCacheStore(int32_t fontKey, int32_t glyph, std::span<const uint8_t> program);
FEBytes FECharStringCacheGet(int32_t fontKey, int32_t glyph);
void FECharStringCacheDropFont(int32_t fontKey);
FECacheSize FEBitmapCacheStatus();

// --- Font records --------------------------------------------------------------

// Entries are found by the identity of the font (fontengine/instance.h) or by a value,
// for example its name atom, together with the owner that loaded it. The cache owns the
// records and counts their holders. A pinned entry is never evicted.
struct FEFontRecEntry {
    FEFontRecEntry* next = nullptr;
    int32_t id = 0;
    RTWord owner = 0, value = 0;
    FERec* rec = nullptr;
    bool pinned = false;
};

// The entry of the id, made when there is none. Null without room: the record then stays
// the caller's.
FEFontRecEntry* FEFontRecCacheAdd(FERec* rec, RTWord owner, RTWord value, int32_t id, bool pin);
FERec* FEFontRecCacheGet(int32_t id);
FERec* FEFontRecCacheFind(RTWord value, RTWord owner, int32_t* id);
void FEFontRecCachePurge(int32_t id);
FECacheSize FEFontRecCacheStatus();
