// The cache of font records, and the functions that create and destroy all caches in fontengine/caches.h.
#include "fontengine/cache_budget.h"
#include "fontengine/cache_table.h"
#include "fontengine/identity.h"

namespace {

constexpr int32_t kEntryBytes = 24;
constexpr int32_t kPurgePriority = 1000;
constexpr int32_t kLargePurge = 15360;

// FECacheSetLimits only stores these budgets; FEFontRecCacheInit applies them, so a change while
// the caches run waits for the next start.
int32_t glyphBudget = 0, charStringBudget = 0, largestGlyph = 0;
bool running = false;

struct FEFontRecEntry {
    FEFontRecEntry* next = nullptr;
    int32_t id = 0;
    RTWord owner = 0, value = 0;
    FERecPtr rec;

    // The cache's own reference counts as one, so more than one means that a caller still uses the
    // record.
    bool IsHeld() const { return rec.use_count() > 1; }
};

class Table final : public FECacheTable<FEFontRecEntry> {
private:
    bool MayGo(const FEFontRecEntry& entry) override { return !entry.IsHeld(); }
    void Drop(FEFontRecEntry& entry) override {
        // This must come before the reset, as it reads the record's serial. The charstrings of a
        // record that a caller still holds are kept, since that caller can still ask for them.
        if (!entry.IsHeld()) FECharStringCacheDropFont(entry.rec->serial);
        entry.rec.reset();
        FEKeyRelease(entry.id);
    }
} table;

FEFontRecEntry* EntryOf(int32_t id) {
    return table.Lookup(uint32_t(id), [=](const FEFontRecEntry& entry) { return entry.id == id; });
}

// Frees cached data when the program is short of memory: first glyphs, then charstrings, and then fonts. If
// `amount` is positive, stops as soon as something was freed. Returns whether anything was freed.
RTBool PurgeEngine(int32_t amount, RTWord) {
    // With an amount of 500, freed glyphs end the purge. With 0, `need` is 15360 and all three
    // stages run.
    int32_t need = amount > 0 ? amount : kLargePurge;
    bool glyphs = FEGlyphCacheReleaseMemory(need);
    bool programs = (amount <= 0 || !glyphs) && FECharStringPurgeBytes(need);
    bool fonts = (amount <= 0 || !(glyphs || programs)) && FEFontRecCachePurge(kFEAllFonts);
    return glyphs || programs || fonts;
}

} // namespace

void FECacheSetLimits(int32_t glyphs, int32_t charStrings, int32_t largest) {
    glyphBudget = glyphs;
    charStringBudget = charStrings;
    largestGlyph = largest;
}

int FEFontRecCacheInit() {
    if (running) return kFECachesExist;
    running = true;
    table.Create(10, 10, 3);
    FECharStringCacheSize(charStringBudget);
    if (largestGlyph > 0) FECacheBudgetApply(glyphBudget, largestGlyph);
    // Registered last, so that a purge cannot reach caches that are still being set up.
    MemRegisterClientCallback(PurgeEngine, 0, kPurgePriority);
    return 0;
}

void FEFontRecCacheShutdown() {
    if (!running) return;
    running = false;
    // Must precede the teardown, or a purge could run into half-destroyed caches.
    MemUnregisterClientCallback(PurgeEngine, 0);
    FEGlyphCachesDestroy();
    FECharStringCacheSize(0);
    table.Destroy();
}

int32_t FENewClientID() {
    static int32_t last = 0;
    // The first ID is 1, which leaves 0 free to mean no match in FEFontRecCacheFind.
    return ++last;
}

bool FEFontRecCacheAdd(FERecPtr rec, RTWord owner, RTWord value, int32_t id) {
    // A record already stored under this ID is kept, and the new one is ignored.
    if (EntryOf(id)) return true;
    // The assignment below replaces the whole entry, so it passes `next` back in to keep the
    // table's link.
    FEFontRecEntry* entry = table.Add(uint32_t(id), true);
    if (!entry) return false;
    *entry = {entry->next, id, owner, value, std::move(rec)};
    FEKeyRetain(id);
    return true;
}

FERecPtr FEFontRecCacheGet(int32_t id) {
    const FEFontRecEntry* entry = EntryOf(id);
    return entry ? entry->rec : nullptr;
}

FERecPtr FEFontRecCacheFind(RTWord value, RTWord owner) {
    int32_t id = 0;
    table.ForEach([&](const FEFontRecEntry& entry) {
        if (id == 0 && entry.value == value && entry.owner == owner) id = entry.id;
    });
    return FEFontRecCacheGet(id); // this also marks the record as recently used
}

bool FEFontRecCachePurge(int32_t id) {
    return table.RemoveIf([=](const FEFontRecEntry& entry) {
        return (id == kFEAllFonts || entry.id == id) && !entry.IsHeld();
    }) > 0;
}

void FEFontRecCacheForget(RTWord owner) {
    table.RemoveIf([=](const FEFontRecEntry& entry) { return entry.owner == owner && !entry.IsHeld(); });
}

// The count may exceed the capacity: with 12 records and a capacity of 10, both figures are for
// 12.
FECacheSize FEFontRecCacheStatus() {
    return {table.Bytes(table.Count(), kEntryBytes),
            table.Bytes(std::max(table.Capacity(), table.Count()), kEntryBytes)};
}
