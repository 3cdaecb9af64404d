// The caches for scaled fonts and for their glyphs. A scaled font is a font together with one matrix.
//
// Each glyph belongs to the entry of its scaled font. If this entry is evicted, so are its glyphs. The tables
// of both caches and the pixels of the glyphs share one budget.
#include "fontengine/cache_budget.h"
#include "fontengine/cache_table.h"

#include <cstring>

namespace {

// How many bytes a cache entry takes from the caches' budget: the entry of a scaled font, and the entry of a
// glyph without its bitmap.
constexpr int32_t kMatrixEntryBytes = 84;
constexpr int32_t kGlyphEntryBytes = 48;

constexpr int kGlyphPurgePercent = 10;
constexpr int kGlyphHotLimit = 3;
constexpr int kMatrixHotLimit = 7;
constexpr int32_t kLeastPurge = 500;

int32_t glyphBudget = 0;
int32_t largestGlyphBytes = 0;
bool EvictGlyphs(int32_t bytes);
FEHeap pixels(EvictGlyphs, FEHeap::kMovableBlocks);

class GlyphTable final : public FECacheTable<FEGlyphEntry> {
private:
    bool MayGo(const FEGlyphEntry& glyph) override { return !glyph.bitmap.bits.IsShared(); }
    void Drop(FEGlyphEntry& glyph) override {
        glyph.bitmap.bits = {};
        glyph.owner->glyphCount--;
    }
} glyphs;

class MatrixTable final : public FECacheTable<FEMatrixEntry> {
public:
    bool force = false;

private:
    bool MayGo(const FEMatrixEntry& entry) override {
        return entry.useCount == 0 && (force || entry.glyphCount <= 2);
    }
    void Drop(FEMatrixEntry& entry) override {
        entry.released = true;
        entry.dicts.clear();
        orphans_ = orphans_ || entry.glyphCount > 0;
    }
    void AfterPurge() override {
        if (orphans_) glyphs.RemoveIf([](const FEGlyphEntry& glyph) { return glyph.owner->released; });
        orphans_ = false;
    }

    bool orphans_ = false;
} matrices;

// Evicts glyphs until at least `bytes` bytes were freed, if there are enough glyphs. Returns false if all
// glyphs are in use. Finding that out takes long, so the next calls return false at once.
bool EvictGlyphs(int32_t bytes) {
    static int waiting = 0; // calls until the next attempt
    if (waiting > 0) {
        waiting--;
        return false;
    }
    if (FEGlyphCachePurgeBytes(bytes)) return true;
    waiting = glyphs.Count() / 64;
    return false;
}

int32_t TableBytes() { return FEMatrixCacheStatus().used + FEGlyphCacheStatus().used; }

// Evicts glyphs until the budget has room for `bytes` more bytes. Returns false if EvictGlyphs fails.
bool MakeRoom(int32_t bytes) {
    while (TableBytes() + pixels.Used() + bytes > glyphBudget)
        if (!EvictGlyphs(bytes)) return false;
    return true;
}

// Returns the hash of a scaled font. The values of the matrix are rounded to multiples of 1/1024. So nearly
// equal matrices usually have the same hash.
uint32_t HashOf(const FEMatrixKey& key) {
    auto rounded = [](Fixed value) { return uint32_t((int64_t(value) * 1024 + 0x8000) >> 16); };
    uint32_t hash = uint32_t(key.keyA) ^ rounded(key.a) << 16 ^ rounded(key.b) << 12 ^ rounded(key.c) << 8 ^
                    rounded(key.d) << 4;
    return hash * 1103515245 + uint32_t(key.keyB) * 4 + uint32_t(key.keyC);
}

bool Matches(const FEMatrixKey& a, const FEMatrixKey& b) {
    auto near = [](Fixed x, Fixed y) { return std::llabs(int64_t(x) - y) <= 64; };
    return a.keyA == b.keyA && a.keyB == b.keyB && a.keyC == b.keyC && near(a.a, b.a) && near(a.b, b.b) &&
           near(a.c, b.c) && near(a.d, b.d);
}

uint32_t HashOf(const FEMatrixEntry& owner, int32_t code, int32_t second) {
    // Without multiplying by this large number, keys with small differences in two parts would often have the
    // same hash.
    constexpr uint32_t kSpread = 2654435761u;
    const auto place = uint32_t(reinterpret_cast<uintptr_t>(&owner) >> 4);
    return (place * kSpread + uint32_t(second)) * kSpread + uint32_t(code);
}

// Extends the bounds of `owner` to include a new glyph.
void AddToBounds(FEMatrixEntry& owner, const FEGlyphEntry& glyph) {
    auto advance = [&](Fixed value, int32_t* bound) {
        int32_t whole = FixedFloor(value);
        if ((value > 0 && *bound < 0) || (value < 0 && *bound > 0)) owner.bounded = false;
        if (value > 0) *bound = std::max(*bound, whole + 1);
        if (value < 0) *bound = std::min(*bound, whole);
    };
    advance(glyph.metrics.deviceWidth.h, &owner.advanceX);
    advance(glyph.metrics.deviceWidth.v, &owner.advanceY);
    const FEBitmapHandle& bitmap = glyph.bitmap;
    owner.minX = std::min(owner.minX, -bitmap.xOrigin);
    owner.maxX = std::max(owner.maxX, bitmap.width - bitmap.xOrigin + 2);
    owner.minY = std::min(owner.minY, -bitmap.yOrigin);
    owner.maxY = std::max(owner.maxY, bitmap.height - bitmap.yOrigin + 2);
}

} // namespace

// --- Budget ----------------------------------------------------------------

void FECacheBudgetApply(int32_t budget, int32_t largestGlyph) {
    FEGlyphCachesDestroy();
    // These estimates determine the size of the tables: a glyph takes about 35 bytes of pixels and 60 bytes
    // in the tables, and the cache has about 16 glyphs of each scaled font.
    glyphBudget = std::clamp(budget, 1000, 100000000);
    largestGlyphBytes = largestGlyph;
    int glyphCapacity = std::clamp(int(glyphBudget / (35 + 60 + kMatrixEntryBytes / 16.0)), 10, 65535);
    int matrixPurge = std::max(glyphCapacity / 16 / 10, kMatrixHotLimit);
    int matrixCapacity = std::max(glyphCapacity / 16, matrixPurge);
    glyphs.Create(glyphCapacity, glyphCapacity * kGlyphPurgePercent / 100, kGlyphHotLimit);
    matrices.Create(matrixCapacity, matrixPurge, kMatrixHotLimit);
}

void FEGlyphCachesDestroy() {
    glyphs.Destroy();
    matrices.Destroy();
}

// Evicts glyphs until at least `need` bytes or a tenth of all bytes were freed, whichever is more. Fewer
// bytes are freed if too few glyphs can be evicted. Returns whether any glyph was evicted.
bool FEGlyphCachePurgeBytes(int32_t need) {
    int32_t before = pixels.Used();
    int32_t target = std::max({need, before / 100 * kGlyphPurgePercent, kLeastPurge});
    int removed = 0;
    glyphs.Sweep(2, [&](int more) {
        removed += more;
        return before - pixels.Used() + removed * kGlyphEntryBytes >= target;
    });
    return removed > 0;
}

bool FEGlyphCacheReleaseMemory(int32_t need) {
    const int32_t before = pixels.Total();
    bool hasEvicted = false;
    // Compact the heap after each eviction, because only whole chunks return to the allocator.
    while (before - pixels.Total() < need && FEGlyphCachePurgeBytes(need)) {
        hasEvicted = true;
        pixels.Compact();
    }
    return hasEvicted;
}

// --- Scaled fonts --------------------------------------------------------------

FEMatrixEntry* FEMatrixCacheLookup(int dictCount, const FEMatrixKey& key, FEEngine& engine) {
    uint32_t hash = HashOf(key);
    FEMatrixEntry* entry = matrices.Lookup(hash, [&](const FEMatrixEntry& e) { return Matches(e.key, key); });
    if (!entry) {
        // The entry is added even if MakeRoom fails, because no glyph could be drawn without the entry.
        MakeRoom(kMatrixEntryBytes);
        entry = matrices.Add(hash, true);
        if (!entry) return nullptr;
        entry->key = key;
        entry->engine = &engine;
        entry->dicts.resize(size_t(std::max(dictCount, 1)));
    }
    entry->useCount++;
    return entry;
}

void FEMatrixCachePurge(bool force) {
    matrices.force = force;
    matrices.PurgeHard(matrices.Count());
    matrices.force = false;
}

FECacheSize FEMatrixCacheStatus() {
    return {matrices.Bytes(matrices.Count(), kMatrixEntryBytes),
            matrices.Bytes(std::max(matrices.Capacity(), matrices.Count()), kMatrixEntryBytes)};
}

// --- Glyphs ----------------------------------------------------------------

FEGlyphEntry* FEGlyphCacheFind(FEMatrixEntry& owner, int32_t code, int32_t second) {
    return glyphs.Lookup(HashOf(owner, code, second), [&](const FEGlyphEntry& glyph) {
        return glyph.owner == &owner && glyph.code == code && glyph.second == second;
    });
}

FEGlyphEntry* FEGlyphCacheBuild(FEMatrixEntry& owner, int32_t code, int32_t second,
                                const FEGlyphMetrics& metrics, const FEGlyphBitmap& bitmap) {
    if (!glyphs.Exists() || int64_t(bitmap.bits.size()) > largestGlyphBytes) return nullptr;
    while (glyphs.Count() >= glyphs.Capacity())
        if (!EvictGlyphs(kLeastPurge)) return nullptr;
    if (!MakeRoom(kGlyphEntryBytes)) return nullptr;

    pixels.limit = glyphBudget - TableBytes() - kGlyphEntryBytes;
    FEBitmapHandle copy = {bitmap.width, bitmap.height, bitmap.rowBytes, bitmap.xOrigin, bitmap.yOrigin, {}};
    if (!bitmap.bits.empty()) {
        copy.bits = pixels.Alloc(int32_t(bitmap.bits.size()));
        if (!copy.bits) return nullptr;
        std::memcpy(copy.bits.data(), bitmap.bits.data(), bitmap.bits.size());
    }
    FEGlyphEntry* glyph = glyphs.Add(HashOf(owner, code, second), false);
    if (!glyph) return nullptr;
    glyph->bitmap = std::move(copy);
    glyph->metrics = metrics;
    glyph->owner = &owner;
    glyph->code = code;
    glyph->second = second;
    owner.glyphCount++;
    if (owner.bounded) AddToBounds(owner, *glyph);
    return glyph;
}

FECacheSize FEGlyphCacheStatus() {
    return {glyphs.Bytes(glyphs.Count(), kGlyphEntryBytes),
            glyphs.Bytes(glyphs.Capacity(), kGlyphEntryBytes)};
}

FECacheSize FEArenaStatus() { return {pixels.Used(), glyphs.Exists() ? glyphBudget - TableBytes() : 0}; }
