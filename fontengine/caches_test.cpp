/*
 * Tests the caches of the font engine against a fake engine whose pixels depend on the number of
 * the glyph, so that a bitmap from the wrong entry can be recognized. The caches are global: a
 * test of the fixture calls Start before it uses them, and the destructor shuts them down so that
 * the next test can create its own. The tests mostly fill a cache beyond its size, then check what
 * was evicted, what was kept because it is in use, and how many bytes are counted. The hash table
 * and the arenas are also tested alone, with objects of their own.
 */
#include "fontengine/caches.h"

#include "fontengine/arena.h"
#include "fontengine/cache_table.h"
#include "fontengine/identity.h"
#include "support/error.h"

#include <gtest/gtest.h>
#include <random>

namespace {

class FakeEngine final : public FEEngine {
public:
    int NewTransform(const FERec&, int, const FixedMatrix&, const FEDeviceParams&, const Fixed*,
                     std::unique_ptr<FETransform>* at) override {
        *at = std::make_unique<FETransform>();
        return kFEDone;
    }
    int BuildShape(FETransform&, const FEGlyph&, FEBuildRequest&, FERunShape*) override { return kFEFailed; }
    int BuildBitmap(FETransform&, const FEGlyph& glyph, FEBuildRequest&, FEGlyphBitmap* bitmap) override {
        built++;
        // Numbers divisible by 7 give a glyph without ink. The others are squares of 5 to 44
        // pixels: glyph 41 gives 5 + 41 % 40 = 6.
        int size = glyph.glyph % 7 == 0 ? 0 : 5 + glyph.glyph % 40;
        if (!bitmap->LayOut(0, 0, size, size)) return kFENoBitmapRoom;
        std::fill(bitmap->bits.begin(), bitmap->bits.end(), uint8_t(glyph.glyph));
        return kFEDone;
    }
    int BuildPath(FETransform&, const FEGlyph&, FEBuildRequest&, FEPathProcs&, bool) override {
        return kFEFailed;
    }
    int Metrics(FETransform&, const FEGlyph&, FEBuildRequest&) override { return kFEFailed; }
    FixedPoint TransformPoint(const FETransform&, FixedPoint p) const override { return p; }
    int built = 0;
};

class Caches : public testing::Test {
protected:
    void Start(int32_t glyphs, int32_t charStrings = 0) {
        // The limits apply to the next initialization, so they must be set before it.
        FECacheSetLimits(glyphs, charStrings, 4096);
        ASSERT_EQ(FEFontRecCacheInit(), 0);
    }
    // This body runs before the members are destroyed, so the entries are gone while the engine
    // they point to still exists.
    ~Caches() override { FEFontRecCacheShutdown(); }

    // The glyph budget covers all three sizes, and the status of the glyph cache leaves out the
    // bitmaps.
    static int32_t Used() {
        return FEMatrixCacheStatus().used + FEGlyphCacheStatus().used + FEArenaStatus().used;
    }

    // The lookup increments the use count. Until the caller lowers it, the entry cannot be evicted
    // and its pointer stays valid.
    FEMatrixEntry* At(int font) {
        FEMatrixEntry* at = FEMatrixCacheLookup(1, {kFixedOne, 0, 0, kFixedOne, font + 1, 0, 0}, engine);
        FEBuildCharPrepare(*at, engine, &rec, 0, kIdentity);
        return at;
    }

    FakeEngine engine;
    FERec rec;
};

TEST_F(Caches, GiveTheRightGlyphsWithinTheirBudget) {
    constexpr int32_t kBudget = 30000;
    Start(kBudget);
    std::mt19937 random(5);
    int hits = 0;
    for (int request = 0; request < 30000; request++) {
        // Nine of ten requests choose among eight common glyphs, which gives hits. The others
        // range over 200 glyphs and force evictions.
        int font = int(random() % 40), glyph = int(random() % 10 ? random() % 8 : random() % 200);
        FEMatrixEntry* at = At(font);
        FEGlyphEntry* entry = FEGlyphCacheFind(*at, glyph, 0);
        hits += entry != nullptr;
        if (!entry) {
            FEGlyphBitmap bitmap;
            // Adding the font to the glyph number makes the pixels differ between fonts: glyph 5
            // has the value 8 in font 3, but 9 in font 4. The largest sum, 199 + 39 = 238, still
            // fits in a byte.
            ASSERT_EQ(FEBuildCharBitmap(*at, engine, {rec, 0, glyph + font}, &bitmap, nullptr), kFEDone);
            entry = FEGlyphCacheBuild(*at, glyph, 0, {}, bitmap);
        }
        if (entry && entry->bitmap.bits) {
            ASSERT_EQ(entry->bitmap.bits.data()[0], uint8_t(glyph + font));
        }
        at->useCount--;
        ASSERT_LE(Used(), kBudget);
    }
    // A cache that stored nothing would also keep to its budget, so hits are required too.
    EXPECT_GT(hits, 10000);
}

TEST_F(Caches, GiveMemoryBackButNotWhatIsInUse) {
    Start(100000);
    int32_t withoutGlyphs = FEGlyphCacheStatus().used;
    FEMatrixEntry* at = At(0);
    FEGlyphBitmap bitmap;
    FEBitmapHandle drawn;
    for (int glyph = 1; glyph < 7; glyph++) {
        FEBuildCharBitmap(*at, engine, {rec, 0, glyph}, &bitmap, nullptr);
        FEGlyphEntry* entry = FEGlyphCacheBuild(*at, glyph, 0, {}, bitmap);
        ASSERT_NE(entry, nullptr);
        // The copied handle shares the block of pixels, which protects this glyph from the purge
        // below.
        if (glyph == 3) drawn = entry->bitmap;
    }
    RTDebug(kRTDebugPurgeAll, 0, 0);
    EXPECT_NE(FEGlyphCacheFind(*at, 3, 0), nullptr);
    EXPECT_EQ(FEGlyphCacheFind(*at, 4, 0), nullptr);
    EXPECT_EQ(drawn.bits.data()[0], 3);
    FEMatrixCachePurge(true);
    EXPECT_EQ(At(0), at) << "in use";
    // At(0) in the check above has raised the count to 2, so a single decrement would still hold
    // the entry.
    at->useCount = 0;
    FEMatrixCachePurge(true);
    EXPECT_EQ(drawn.bits.data()[0], 3);
    EXPECT_EQ(FEGlyphCacheStatus().used, withoutGlyphs) << "the entry took its glyphs along";
}

// A text clip can hold more glyphs than the cache has room for. Checking all of them for each further glyph
// would take minutes.
TEST_F(Caches, AreQuickWhileAllGlyphsAreInUse) {
    Start(16 << 20);
    FEMatrixEntry* at = At(0);
    FEGlyphBitmap bitmap;
    bitmap.LayOut(0, 0, 8, 8);
    std::vector<FEBitmapHandle> clip;
    int glyph = 0;
    while (const FEGlyphEntry* entry = FEGlyphCacheBuild(*at, glyph++, 0, {}, bitmap))
        clip.push_back(entry->bitmap);
    // All bitmaps are held by `clip`, so each call must fail without evicting anything. There is
    // no time limit here: a slow search shows as a test that takes very long.
    for (int i = 0; i < 100'000; i++) ASSERT_EQ(FEGlyphCacheBuild(*at, glyph++, 0, {}, bitmap), nullptr);
    const size_t count = clip.size();
    clip.clear();
    bool isCached = false;
    // After a sweep that found too little, the table may wait until it has grown by 1/64 before it
    // sweeps again. One success within that many attempts is therefore enough.
    for (size_t i = 0; i <= count / 64; i++) isCached |= !!FEGlyphCacheBuild(*at, glyph++, 0, {}, bitmap);
    EXPECT_TRUE(isCached);
}

struct Element {
    Element* next = nullptr;
    bool isInUse = true;
};
class CountingTable final : public FECacheTable<Element> {
public:
    int checks = 0;

private:
    bool MayGo(const Element& element) override {
        checks++;
        return !element.isInUse;
    }
    void Drop(Element&) override {}
};

// While a text clip is collected, nearly all elements are in use. Checking all of them for each new one would
// take minutes, even if every search finds an element to remove.
TEST(CacheTable, IsNotSearchedForEachElementWhileMostAreInUse) {
    CountingTable table;
    // The table gets 257 buckets, the first listed prime that is at least 1006 / 7 = 143. It is
    // full at 1000 elements and grows beyond 2000 only because Add is forced.
    table.Create(1000, 100, 7);
    constexpr uint32_t kCount = 5000;
    for (uint32_t i = 0; i < kCount; i++) table.Add(i, true);
    table.checks = 0;
    // Add does not look for equal hashes, so this adds 5000 more elements, each evictable as soon
    // as it is in. When a sweep at 5000 elements removes fewer than 100, the next one waits for
    // 5000 + 5000 / 64 = 5078. Checking 5000 elements for each addition would take 25 million
    // checks, while the bound is one million.
    for (uint32_t i = 0; i < kCount; i++) table.Add(i, true)->isInUse = false;
    EXPECT_LT(table.checks, 200 * int(kCount));
    EXPECT_LT(table.Count(), int(kCount + kCount / 10)) << "unused elements are still removed";
    // The destructor does not free the elements. Destroy removes even those in use, since it does
    // not ask MayGo.
    table.Destroy();
}

TEST_F(Caches, ShareFontsAtNearlyTheSameMatrix) {
    Start(100000);
    FEMatrixKey key = {12 * kFixedOne, 0, 0, -12 * kFixedOne, 1, 2, 3};
    FEMatrixEntry* at = FEMatrixCacheLookup(1, key, engine);
    key.a += 9;
    // The first lookup still holds its entry, so an equal address means the same entry and not
    // reused memory.
    EXPECT_EQ(FEMatrixCacheLookup(1, key, engine), at);
    key.keyC++;
    EXPECT_NE(FEMatrixCacheLookup(1, key, engine), at);
}

TEST_F(Caches, KeepCharstringsOfOneFontApart) {
    Start(0, 20000);
    std::vector<uint8_t> program(100);
    for (int i = 0; i < 1000; i++) {
        program[0] = uint8_t(i);
        // The programs alone take 100000 bytes, five times the budget, so old ones must be evicted
        // on the way.
        ASSERT_TRUE(FECharStringCacheStore(i % 3, i, program));
        ASSERT_LE(FEBitmapCacheStatus().used, 20000);
    }
    EXPECT_EQ(FECharStringCacheGet(0, 999).bytes[0], uint8_t(999));
    // Glyph 999 was stored only for font 999 % 3 = 0, and glyph 998 only for font 2.
    EXPECT_FALSE(FECharStringCacheGet(1, 999));
    FECharStringCacheDropFont(0);
    EXPECT_FALSE(FECharStringCacheGet(0, 999));
    EXPECT_TRUE(FECharStringCacheGet(2, 998));
}

TEST_F(Caches, OwnFontRecordsUntilNobodyHoldsThem) {
    Start(0);
    struct Rec final : FERec {
        explicit Rec(int& count) : count_(count) { count_++; }
        ~Rec() override { count_--; }
        int& count_;
    };
    int alive = 0;
    int32_t ids[20];
    FERecPtr inUse;
    for (int i = 0; i < 20; i++) {
        ids[i] = FEFontLookup({FEKey::kUniqueID, kFEType1, {i}}, RTAtom(i));
        ASSERT_TRUE(FEFontRecCacheAdd(std::make_shared<Rec>(alive), 7, i, ids[i]));
        if (i == 0) inUse = FEFontRecCacheGet(ids[0]);
    }
    EXPECT_LT(alive, 20) << "a cache for ten fonts";
    EXPECT_TRUE(FEFontRecCachePurge(ids[19]));
    EXPECT_EQ(FEFontRecCacheGet(ids[19]), nullptr);
    EXPECT_GT(alive, 1);
    RTDebug(kRTDebugPurgeAll, 0, 0);
    EXPECT_EQ(alive, 1);
    // The value comes before the owner here, while FEFontRecCacheAdd takes the owner first.
    EXPECT_EQ(FEFontRecCacheFind(0, 7), inUse);
    EXPECT_EQ(FEFontRecCacheFind(0, 8), nullptr);
    inUse.reset();
    // The records count in the local `alive`, so they must be destroyed before the test returns.
    // The fixture's own shutdown would come too late for that.
    FEFontRecCacheShutdown();
    EXPECT_EQ(alive, 0);
    // Each id has one use from the lookup above. The key disappears only if the cache has also
    // returned the use it took.
    for (int32_t held : ids) FEKeyRelease(held);
    EXPECT_EQ(FEInstGetKey(ids[0]), nullptr) << "the cache gave its use back";
}

using Arena = std::unique_ptr<FEArena, void (*)(FEArena*)>;

// The result is null if the layout is refused, and the deleter is then not called.
Arena NewArena(const FEArenaLayout& layout) { return {FEArenaCreate(layout), FEArenaDestroy}; }

bool Store(const Arena& arena, int key, size_t length) {
    return !FEArenaStore(*arena, int16_t(key), std::vector(length, uint8_t(key))).empty();
}

// Returns the keys from 1 to 9 that have a block in the arena, which must be complete.
std::string KeysIn(const Arena& arena) {
    std::string keys;
    for (int16_t key = 1; key <= 9; key++) {
        // Finding a block also marks it as used, so a call of this function leaves the highest key
        // as the most recently used.
        const std::span<const uint8_t> block = FEArenaFind(*arena, key);
        EXPECT_EQ(size_t(std::ranges::count(block, key)), block.size());
        if (!block.empty()) keys += char('0' + key);
    }
    return keys;
}

TEST(Arenas, EvictWhatWasUsedLeastRecently) {
    const Arena arena = NewArena({.areaBytes = 100, .entryMax = 4});
    for (int key : {1, 2, 3}) ASSERT_TRUE(Store(arena, key, 30));
    // Now 2 is the oldest. Only 10 of the 100 bytes are free, so 2 and 3 go to make room for 60.
    // Without this line, 1 would be evicted first.
    FEArenaFind(*arena, 1);
    ASSERT_TRUE(Store(arena, 4, 60));
    EXPECT_EQ(KeysIn(arena), "14") << "two neighbors made room";
    EXPECT_FALSE(Store(arena, 5, 101));
    EXPECT_EQ(KeysIn(arena), "14") << "nothing goes for a block that can never fit";
    // The bytes would suffice, since 30 + 60 + 6 = 96. But 7 would be the fifth entry, so 1 has to
    // go.
    for (int key : {5, 6, 7}) ASSERT_TRUE(Store(arena, key, 2));
    EXPECT_EQ(KeysIn(arena), "4567") << "no more entries than these";
    ASSERT_TRUE(Store(arena, 8, 100));
    EXPECT_EQ(KeysIn(arena), "8");
    FEArenaClear(*arena);
    EXPECT_EQ(KeysIn(arena), "");
}

TEST(Arenas, KeepToTheirLayout) {
    EXPECT_FALSE(NewArena({.areaBytes = 100, .entryMax = kFEArenaMostEntries + 1}));
    // The byte at index 1 of a block belongs to its key here, so two blocks can share the number
    // 1.
    const Arena arena = NewArena({.areaBytes = 100, .entryMax = 4, .entrySize = 3, .keyData = {{{1, 1}}}});
    EXPECT_FALSE(Store(arena, 1, 4));
    const uint8_t first[] = {10, 1, 0}, second[] = {20, 2, 0}, absent = 3;
    FEArenaStore(*arena, 1, first);
    FEArenaStore(*arena, 1, second);
    EXPECT_TRUE(std::ranges::equal(FEArenaFind(*arena, 1, {&second[1], 1}), second));
    EXPECT_TRUE(FEArenaFind(*arena, 1, {&absent, 1}).empty());
}

TEST(Identity, IsOneForEqualKeys) {
    const FEKey key = {FEKey::kXUID, kFEType1, {1, 2, 3}};
    int32_t id = FEFontLookup(key, 5);
    EXPECT_EQ(FEFontLookup(key, 6), id);
    EXPECT_NE(FEFontLookup({FEKey::kXUID, kFETrueType, {1, 2, 3}}, 5), id);
    // Both lookups of the equal key counted as a use, so the key survives the first release and
    // goes with the second.
    FEKeyRelease(id);
    EXPECT_EQ(*FEInstGetKey(id), key);
    FEKeyRelease(id);
    EXPECT_EQ(FEInstGetKey(id), nullptr);

    int32_t unique = FEFontLookup({FEKey::kUniqueID, kFEType1, {99}}, 5);
    // The result is also true for 98, a number that this test gives to no font. It is false for 99
    // with another atom than the one it was registered with.
    EXPECT_TRUE(FEInstExists(kFEType1, 98, 6));
    EXPECT_TRUE(FEInstExists(kFEType1, 99, 5));
    EXPECT_FALSE(FEInstExists(kFEType1, 99, 6));
    FEKeyRelease(unique);
}

} // namespace
