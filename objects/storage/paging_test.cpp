#include "objects/storage/paging.h"

#include "objects/storage/document_record.h"
#include "objects/streams/stream_data.h"
#include "objects/test_document.h"
#include "objects/test_file.h"
#include "platform/control/memory.h"

#include <csignal>
#include <random>
#include <sys/resource.h>

using namespace objects;

namespace {

using Paging = DocumentTest;

constexpr int32_t kMost = 250000; // the limit of a document with a budget of 200000 bytes

TEST_F(Paging, NumbersAndStringsComeBackAsTheyWere) {
    LumObj array = LumNewArray(doc, true, 0);
    std::string bytes;
    for (int i = 0; i < 256; i++) bytes += char(i);
    LumArrayPut(array, 0, LumNewString(doc, false, bytes.data(), 256));
    std::vector<Fixed> numbers = {0, kFixedOne, kFixedMax, kFixedMin, -1, kFixedMin + 1};
    for (Fixed x = 0; x < 0x10000; x += 13) numbers.push_back(x - 0x8000 * (x & 1) * 3);
    for (Fixed number : numbers) LumArrayPut(array, LumArrayLength(array), LumDirectFixed(number));
    LumArrayPut(array, LumArrayLength(array), LumDirectInteger(INT32_MIN + 1));

    LumObjUnload(array);
    EXPECT_EQ(LumStringCopy(LumArrayGet(array, 0)), bytes);
    for (size_t i = 0; i < numbers.size(); i++) {
        LumObj number = LumArrayGet(array, int32_t(i + 1));
        ASSERT_EQ(LumObjGetType(number), kLumFixed) << i;
        ASSERT_EQ(LumFixedValue(number), numbers[i]) << i;
    }
    EXPECT_EQ(LumIntegerValue(LumArrayGet(array, LumArrayLength(array) - 1)), INT32_MIN + 1);
}

TEST_F(Paging, HandlesIntoObjectsStayGood) {
    LumObj dict = LumNewDict(doc, true, 0);
    LumDictPut(dict, atom::Kids, Parse("[(first) [(second)] << /A (third) >>]"));
    LumObj kids = LumDictGet(dict, atom::Kids);
    LumObj first = LumArrayGet(kids, 0), second = LumArrayGet(LumArrayGet(kids, 1), 0);
    LumObj third = LumDictGet(LumArrayGet(kids, 2), RTAtomFromString("A"));
    LumObjUnload(dict);
    EXPECT_EQ(LumStringCopy(third), "third");
    EXPECT_EQ(LumStringCopy(second), "second");

    LumArrayInsert(kids, 0, Parse("[(new)]"));
    LumObjDestroy(first);
    LumObjUnload(dict);
    LumObjUnload(dict);
    EXPECT_EQ(LumStringCopy(second), "second");
    EXPECT_TRUE(LumObjEqual(second, LumArrayGet(LumArrayGet(kids, 2), 0)));
    EXPECT_TRUE(LumObjIsNull(first));

    // After an object was removed from its container, it is evicted separately.
    LumObj inner = LumArrayGet(kids, 2);
    LumArrayRemove(kids, inner);
    LumObjUnload(inner);
    LumObjUnload(dict);
    EXPECT_EQ(Text(inner), "[ (second)] ");
    EXPECT_EQ(Text(kids), "[ [ (new)] null << /A (third)>> ] ");
}

TEST_F(Paging, ManyObjectsStayWithinTheBudget) {
    const int count = 20000;
    std::vector<LumObj> objects;
    auto expected = [](int i, int version) {
        return "object " + std::to_string(i) + " version " + std::to_string(version);
    };
    auto put = [&](int i, int version) {
        std::string text = expected(i, version);
        LumObj array = LumNewArray(doc, false, 2);
        LumArrayPut(array, 0, LumNewString(doc, false, text.data(), int32_t(text.size())));
        LumArrayPut(array, 1, objects[size_t(i / 2)]);
        LumObjDestroyDeep(LumDictGet(objects[size_t(i)], atom::Kids));
        LumDictPut(objects[size_t(i)], atom::Kids, array);
    };
    int32_t most = 0;
    for (int i = 0; i < count; i++) {
        objects.push_back(LumNewDict(doc, true, 1));
        put(i, 0);
        most = std::max(most, LumDocGetStorageUsed(doc));
    }
    std::vector<uint8_t> versions(count, 0);
    std::mt19937 random(1);
    for (int round = 0; round < 10000; round++) {
        int i = int(random() % count);
        if (round % 3 == 0) put(i, ++versions[size_t(i)]);
        LumObj kids = LumDictGet(objects[size_t(i)], atom::Kids);
        ASSERT_EQ(LumStringCopy(LumArrayGet(kids, 0)), expected(i, versions[size_t(i)]));
        ASSERT_TRUE(LumObjEqual(LumArrayGet(kids, 1), objects[size_t(i / 2)]));
        most = std::max(most, LumDocGetStorageUsed(doc));
    }
    EXPECT_LE(most, kMost);
}

TEST_F(Paging, SurvivesTheWantOfMemory) {
    LumObj list = LumNewArray(doc, true, 0);
    int64_t budget = int64_t(platform::SetMemoryBudget(0));
    AtExit restore([=] { platform::SetMemoryBudget(uint64_t(budget)); });
    int failures = 0;
    for (int i = 0; i < 300; i++) {
        platform::SetMemoryBudget(platform::MemoryUsed() + size_t(i * 37 % 3000));
        RTErrorCode error = RTTry([&] {
            std::string text = "<< /A [ (" + std::to_string(i) + ") [ (x) ] ] /B (y) >>";
            LumObjUnload(LumArrayGet(list, i / 2));
            LumArrayPut(list, i, Parse(text));
        });
        failures += error == kErrorOutOfMemory;
        if (error) {
            platform::SetMemoryBudget(uint64_t(budget));
            LumArrayPut(list, i, Parse("<< /A [ (" + std::to_string(i) + ") ] >>"));
        }
    }
    platform::SetMemoryBudget(uint64_t(budget));
    EXPECT_GT(failures, 30);
    for (int i = 0; i < 300; i++) {
        LumObj entry = LumArrayGet(LumDictGet(LumArrayGet(list, i), RTAtomFromString("A")), 0);
        ASSERT_EQ(LumStringCopy(entry), std::to_string(i));
    }
}

TEST_F(Paging, SurvivesAFullDisk) {
    signal(SIGXFSZ, SIG_IGN);
    const std::string text(1000, 'x');
    auto fill = [&] {
        for (int i = 0; i < 500; i++) LumNewString(doc, true, text.data(), int32_t(text.size()));
    };
    const LumObj first = LumNewString(doc, true, text.data(), int32_t(text.size()));
    rlimit limit, small;
    getrlimit(RLIMIT_FSIZE, &limit);
    small = limit;
    small.rlim_cur = 100000;
    setrlimit(RLIMIT_FSIZE, &small);
    fill();
    EXPECT_GT(LumDocGetStorageUsed(doc), kMost);
    setrlimit(RLIMIT_FSIZE, &limit);
    fill();
    EXPECT_LE(LumDocGetStorageUsed(doc), kMost);
    for (int32_t i = LumObjGetID(first); i < LumDocGetNumIndirectObjects(doc); i++)
        ASSERT_EQ(LumStringCopy(LumDocGetObject(doc, i)), text) << i;
}

// Writing other objects to the temporary file, to make room for the copy of a string, does not count as a use
// of them. So the string itself stays in memory.
TEST_F(Paging, AStringCanBeCopiedFromItsOwnBytes) {
    const std::string small(300, 's'), large(20000, 'x');
    for (int i = 0; i < 40; i++) LumNewString(doc, true, small.data(), int32_t(small.size()));
    std::vector<LumObj> strings;
    for (int i = 0; i < 11; i++)
        strings.push_back(LumNewString(doc, true, large.data(), int32_t(large.size())));
    for (int i = 0; i < 30; i++) {
        for (LumObj string : strings) LumStringCopy(string);
        int32_t length;
        const uint8_t* bytes = LumStringValue(strings[0], &length);
        ASSERT_EQ(LumStringCopy(LumNewString(doc, true, bytes, length)), large) << i;
    }
}

// A loop over a large array must not read it again for every element.
TEST_F(Paging, WhatIsInUseStays) {
    LumObj large = LumNewArray(doc, true, 0);
    for (int i = 0; i < 32766; i++) LumArrayPut(large, i, LumDirectInteger(i));
    std::vector<LumObj> others;
    for (int i = 0; i < 3000; i++) others.push_back(LumNewString(doc, true, nullptr, 1000));
    int32_t loads = 0;
    for (int i = 0; i < 3000; i++) {
        loads += !LumDocGetEntry(doc, large.word)->Has(kLoaded);
        ASSERT_EQ(LumIntegerValue(LumArrayGet(large, i)), i);
        LumStringCopy(others[size_t(i)]);
    }
    EXPECT_LE(loads, 1);
}

// The eviction of a changed stream reads its Length. Here this contains a reference that extends the table.
TEST_F(Paging, TheTableCanGrowDuringAnEviction) {
    const std::string text =
        TestFile()
            .Add({{1, "<< >>"}, {2, "<< /Length 3 0 R >> stream\nabc\nendstream"}, {3, "[ 900 0 R ]"}},
                 "/Root 1 0 R")
            .text;
    Open(text);
    const LumObj stream = LumDocGetObject(doc, 2);
    LumDictPut(stream, atom::A, LumDirectInteger(1));
    for (int i = 0; i < 500; i++) LumStringCopy(LumNewString(doc, false, nullptr, 1000));
    EXPECT_FALSE(LumDocGetEntry(doc, stream.word)->Has(kLoaded));
    EXPECT_GT(LumDocGetNumIndirectObjects(doc), 900);
    char data[10];
    EXPECT_EQ(LumStreamGetData(stream, data, sizeof data), 3);
}

TEST_F(Paging, HandlesStayGoodWhenALengthIsCorrected) {
    const std::string text =
        TestFile()
            .Add({{1, "<< >>"}, {2, "<< /Length (x) /A [ (inner) ] >> stream\nabc\nendstream"}},
                 "/Root 1 0 R")
            .text;
    Open(text);
    const LumObj stream = LumDocGetObject(doc, 2), inner = LumArrayGet(LumDictGet(stream, atom::A), 0);
    LumDictPut(stream, atom::B, LumDirectInteger(1));
    LumObjUnload(stream);
    EXPECT_EQ(LumStringCopy(inner), "inner");
}

TEST_F(Paging, HeldObjectsStay) {
    LumObj dict = LumNewDict(doc, true, 0);
    LumDictPut(dict, atom::Kids, Parse("[(held)]"));
    LumObj text = LumArrayGet(LumDictGet(dict, atom::Kids), 0);
    {
        LumHold hold(text);
        int32_t length;
        const uint8_t* bytes = LumStringValue(text, &length);
        LumObjUnload(dict);
        for (int i = 0; i < 1000; i++) LumNewString(doc, true, nullptr, 1000);
        EXPECT_EQ(std::string_view(reinterpret_cast<const char*>(bytes), size_t(length)), "held");
        EXPECT_TRUE(LumDocGetEntry(doc, text.word)->Has(kLoaded));
    }
    LumObjUnload(dict);
    EXPECT_FALSE(LumDocGetEntry(doc, text.word)->Has(kLoaded));
}

TEST_F(Paging, PurgeTakesUnchangedObjects) {
    std::vector<LumObj> strings;
    for (int i = 0; i < 100; i++) strings.push_back(LumNewString(doc, true, nullptr, 1000));
    EXPECT_FALSE(LumStoragePurgeProc(0, 0));
    for (LumObj string : strings) LumObjUnload(string);
    for (LumObj string : strings) LumStringCopy(string);
    int32_t before = LumDocGetStorageUsed(doc);
    EXPECT_TRUE(LumStoragePurgeProc(50000, 0));
    EXPECT_LE(LumDocGetStorageUsed(doc), before - 50000);
    while (LumStoragePurgeProc(-1, 0)) continue;
    EXPECT_EQ(LumStringCopy(strings[50]), std::string(1000, '\0'));
}

} // namespace
