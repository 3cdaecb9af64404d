// The cache of decrypted charstrings (glyph programs).
#include "fontengine/cache_budget.h"
#include "fontengine/cache_table.h"

#include <cstring>

namespace {

constexpr int32_t kEntryBytes = 16;
// The assumed size of one program. It sets how many entries a budget buys, and how much is purged
// when the table is full.
constexpr int32_t kAverageBytes = 100;

// The heap of the charstrings. Its blocks must not move, because entries point to them.
FEHeap programs(FECharStringPurgeBytes, FEHeap::kFixedBlocks);

struct Entry {
    Entry* next = nullptr;
    int32_t fontKey = 0, glyph = 0;
    FEBytes program;
};

class Table final : public FECacheTable<Entry> {
private:
    // An owner count of 1 means that only the table holds the program. Each FEBytes handed out
    // shares the owner and so keeps its entry from being purged.
    bool MayGo(const Entry& entry) override { return entry.program.owner.use_count() == 1; }
    void Drop(Entry& entry) override { entry.program = {}; }
} table;

uint32_t HashOf(int32_t fontKey, int32_t glyph) { return uint32_t(glyph) + uint32_t(fontKey) * 2654435761u; }

} // namespace

void FECharStringCacheSize(int32_t budget) {
    table.Destroy();
    if (budget <= 0) return;
    // A budget of 50000 gives 50000 / 116 = 431 entries; one of 1000 would give 8 and is raised to
    // 10.
    int capacity = std::clamp(budget / (kEntryBytes + kAverageBytes), 10, 65535);
    table.Create(capacity, 10, 7);
    programs.limit = std::max(budget - table.Bytes(capacity, kEntryBytes), 0);
}

bool FECharStringPurgeBytes(int32_t need) {
    int32_t before = programs.Used();
    int removed = 0;
    table.Sweep(2, [&](int more) {
        removed += more;
        return before - programs.Used() >= need;
    });
    // True even if less than `need` was freed, so callers must not rely on the amount.
    return removed > 0;
}

FEBytes FECharStringCacheStore(int32_t fontKey, int32_t glyph, std::span<const uint8_t> program) {
    if (!table.Exists() || program.size() > size_t(programs.limit)) return {};
    // The program is copied before an entry is added, so that a failed allocation leaves no entry
    // without bytes.
    FEBlockRef copy = programs.Alloc(int32_t(program.size()));
    if (!copy) return {};
    std::memcpy(copy.data(), program.data(), program.size());
    while (table.Count() >= table.Capacity())
        if (!FECharStringPurgeBytes(kAverageBytes)) return {};
    Entry* entry = table.Add(HashOf(fontKey, glyph), false);
    if (!entry) return {};
    entry->fontKey = fontKey;
    entry->glyph = glyph;
    // The span must be taken before `copy` is moved into the shared owner.
    std::span<const uint8_t> bytes(copy.data(), program.size());
    entry->program = {bytes, std::make_shared<FEBlockRef>(std::move(copy))};
    return entry->program;
}

FEBytes FECharStringCacheGet(int32_t fontKey, int32_t glyph) {
    Entry* entry = table.Lookup(HashOf(fontKey, glyph),
                                [=](const Entry& e) { return e.fontKey == fontKey && e.glyph == glyph; });
    return entry ? entry->program : FEBytes{};
}

void FECharStringCacheDropFont(int32_t fontKey) {
    table.RemoveIf([=](const Entry& entry) { return entry.fontKey == fontKey; });
}

// Despite its name, this reports on the charstrings: the bytes in use, then the limit.
FECacheSize FEBitmapCacheStatus() {
    return {table.Bytes(table.Count(), kEntryBytes) + programs.Used(),
            table.Exists() ? table.Bytes(table.Capacity(), kEntryBytes) + programs.limit : 0};
}
