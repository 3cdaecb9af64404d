// The engine's caches and their budgets.
//
// Fonts at a matrix, glyph bitmaps, charstrings of small fonts, and font records. The font
// services set the budgets at start-up, look entries up for every glyph and may ask for the
// sizes. When memory runs out anywhere in the program, the engine frees cached glyphs,
// charstrings and unused fonts.
//
// An entry stays valid until the next call that may add one, unless it is held: a font at
// a matrix by its useCount, a bitmap by an FEBitmapHandle, a font record by a copy of its pointer.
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
// thousandth share one. Null if no entry can be made.
VELX_TYPE FEMatrixEntry* FEMatrixCacheLookup(int dictCount, const FEMatrixKey& key, FEEngine& engine);
void FEMatrixCachePurge(bool force); // force: also entries that own glyphs
FECacheSize FEMatrixCacheStatus();

// --- Glyphs ----------------------------------------------------------------

// A cached glyph's pixels, laid out as in FEGlyphBitmap. A copy of it keeps them in memory.
struct FEBitmapHandle {
    int32_t width = 0, height = 0, rowBytes = 0;
    int32_t xOrigin = 0, yOrigin = 0;
    FEBlockRef bits; // nothing for a glyph without ink
};

struct FEGlyphEntry {
    FEGlyphEntry* next = nullptr;
    FEBitmapHandle bitmap;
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

// Records stay for a while after their last use, so that a font need not be parsed again. They are
// found by the identity of the font (fontengine/identity.h), or by a value together with the owner
// that loaded them. A record that is held outside the cache is never evicted.
using FERecPtr = std::shared_ptr<const FERec>;

// Holds the id. Nothing changes when it has a record already. False without room.
bool FEFontRecCacheAdd(FERecPtr rec, RTWord owner, RTWord value, int32_t id);
FERecPtr FEFontRecCacheGet(int32_t id);
FERecPtr FEFontRecCacheFind(RTWord value, RTWord owner);

// Evicts the record of an id, or all records, unless they are held. Returns whether any was evicted.
inline constexpr int32_t kFEAllFonts = 0;
bool FEFontRecCachePurge(int32_t id);
void FEFontRecCacheForget(RTWord owner); // evicts those that this owner has loaded, unless they are held
FECacheSize FEFontRecCacheStatus();
