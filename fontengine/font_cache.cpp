// Font records by identity, and the life of all the caches.
#include "fontengine/cache_budget.h"
#include "fontengine/cache_table.h"
#include "fontengine/identity.h"

namespace {

constexpr int32_t kEntryBytes = 24;
constexpr int32_t kPurgePriority = 1000;
constexpr int32_t kLargePurge = 15360;

int32_t glyphBudget = 0, charStringBudget = 0, largestGlyph = 0;
bool running = false;

class Table final : public FECacheTable<FEFontRecEntry> {
private:
    // A record that somebody else holds too is still in use.
    bool MayGo(const FEFontRecEntry& entry) override { return !entry.pinned && entry.rec->useCount <= 1; }
    void Drop(FEFontRecEntry& entry) override {
        if (--entry.rec->useCount <= 0) {
            FECharStringCacheDropFont(entry.rec->serial);
            delete entry.rec;
        }
        FEKeyRelease(entry.id);
    }
} table;

FEFontRecEntry* EntryOf(int32_t id) {
    return table.Lookup(uint32_t(id), [=](const FEFontRecEntry& entry) { return entry.id == id; });
}

// Runs when memory is short anywhere in the program.
RTBool PurgeEngine(int32_t amount, RTWord) {
    int32_t need = amount > 0 ? amount : kLargePurge;
    bool glyphs = FEGlyphCacheReleaseMemory(need);
    bool programs = (amount <= 0 || !glyphs) && FECharStringPurgeBytes(need);
    return glyphs || programs;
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
    if (!table.Create(10, 10, 3) || !FECharStringCacheSize(charStringBudget) ||
        (largestGlyph > 0 && !FECacheBudgetApply(glyphBudget, largestGlyph))) {
        FEFontRecCacheShutdown();
        return kFECachesNoMemory;
    }
    MemRegisterClientCallback(PurgeEngine, 0, kPurgePriority);
    return 0;
}

void FEFontRecCacheShutdown() {
    if (!running) return;
    running = false;
    MemUnregisterClientCallback(PurgeEngine, 0);
    FEGlyphCachesDestroy();
    FECharStringCacheSize(0);
    table.Destroy();
}

int32_t FENewClientID() {
    static int32_t last = 0;
    return ++last;
}

FEFontRecEntry* FEFontRecCacheAdd(FERec* rec, RTWord owner, RTWord value, int32_t id, bool pin) {
    if (FEFontRecEntry* entry = EntryOf(id)) return entry;
    FEFontRecEntry* entry = table.Add(uint32_t(id), false);
    if (!entry) entry = table.Add(uint32_t(id), true);
    if (!entry) return nullptr;
    *entry = {entry->next, id, owner, value, rec, pin};
    rec->useCount++;
    FEKeyRetain(id);
    return entry;
}

FERec* FEFontRecCacheGet(int32_t id) {
    FEFontRecEntry* entry = EntryOf(id);
    return entry ? entry->rec : nullptr;
}

FERec* FEFontRecCacheFind(RTWord value, RTWord owner, int32_t* id) {
    FERec* found = nullptr;
    table.ForEach([&](const FEFontRecEntry& entry) {
        if (found || entry.value != value || entry.owner != owner) return;
        found = entry.rec;
        if (id) *id = entry.id;
    });
    return found;
}

void FEFontRecCachePurge(int32_t id) {
    table.RemoveIf([=](const FEFontRecEntry& entry) {
        return entry.id == id && !entry.pinned && entry.rec->useCount <= 1;
    });
}

FECacheSize FEFontRecCacheStatus() {
    return {table.Bytes(table.Count(), kEntryBytes),
            table.Bytes(std::max(table.Capacity(), table.Count()), kEntryBytes)};
}
