// Pools, lists, record lists and dictionaries.
#include "support/containers/dictionary.h"
#include "support/containers/list.h"
#include "support/containers/pool.h"
#include "support/containers/pool_record_list.h"
#include "support/containers/record_list.h"
#include "support/containers/segmented_list.h"
#include "support/error.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <set>
#include <string>

// Elements have 12 bytes and blocks have 4 elements, so a maximum of 10 becomes 3 blocks, or 12
// elements.
TEST(Pool, GrowsByBlocksToItsMaximumAndReuses) {
    os_ElemPool* pool = os_newPool(12, 4, 10, 0, 0);
    std::set<void*> elements;
    for (int i = 0; i < 12; i++) { // 10, rounded up to whole blocks
        void* element = os_newElement(pool);
        // Fills the whole element, which would damage other elements or the pool's own data if
        // they overlapped.
        std::memset(element, 0xFF, 12);
        elements.insert(element);
    }
    EXPECT_EQ(elements.size(), 12u);
    // At the maximum, os_newPoolElement returns null, while os_newElement raises an error.
    EXPECT_EQ(os_newPoolElement(pool), nullptr);
    EXPECT_EQ(RTTry([&] { os_newElement(pool); }), kErrorOutOfMemory);
    void* freed = *elements.begin();
    os_freeElement(pool, freed);
    EXPECT_EQ(os_newElement(pool), freed);
    os_freePool(pool);

    os_PoolStatus status;
    pool = os_newPool(36, 0, 0, 2, 0);
    for (int i = 0; i < 5; i++) os_newElement(pool);
    // The fourth argument provides 2 elements. The third request exceeds them and adds 60 more.
    EXPECT_EQ(os_poolStatus(pool, &status)->capacity, 60 + 2);
    os_freePool(pool);
    EXPECT_EQ(RTTry([] { os_newPool(4, -2, 0, 0, 0); }), kErrorBadParameter);
}

TEST(List, InsertsRemovesSortsAndEnumerates) {
    std::string texts[] = {"c", "a", "d", "b"};
    RTList* list = RTListNew(0);
    // A position beyond the end appends, which gives c, a, d, b.
    for (auto& text : texts) RTListInsert(list, INT32_MAX, &text);
    // A negative position inserts at the beginning, so "b" is now in the list twice.
    RTListInsert(list, -5, &texts[3]);
    // There is no position 7, so nothing is removed. The next call removes the "b" at the
    // beginning, and four items remain.
    RTListRemove(list, 7);
    RTListRemove(list, 0);
    auto byText = [](const void* a, const void* b, RTWord) {
        return int16_t(static_cast<const std::string*>(a)->compare(*static_cast<const std::string*>(b)));
    };
    RTListSort(list, byText, 0);
    std::string order;
    for (int i = 0; i < RTListCount(list); i++) order += *static_cast<std::string*>(RTListGetNth(list, i));
    EXPECT_EQ(order, "abcd");
    EXPECT_EQ(RTListIndexOf(list, &texts[0]), 2);
    EXPECT_EQ(RTListIndexOf(list, &order), -1);
    EXPECT_EQ(RTListGetNth(list, 4), nullptr);
    auto notC = [](void* item, RTWord) -> RTBool { return *static_cast<std::string*>(item) != "c"; };
    // The enumeration stops when the procedure returns false, and returns the item that it stopped
    // at.
    EXPECT_EQ(RTListEnum(list, notC, 0), &texts[0]);
    RTListDestroy(list);
}

TEST(Links, VisitsFromTheLastAndSurvivesRemoval) {
    struct Node {
        // Must be the first member, because the callback casts the address of the link to that of
        // the node.
        RTLink link;
        char name;
    };
    auto* head = static_cast<RTLink*>(RTSureMalloc(sizeof(RTLink)));
    InitLink(head);
    for (char name : {'1', '2', '3'}) {
        auto* node = static_cast<Node*>(RTSureMalloc(sizeof(Node)));
        node->name = name;
        InsertLink(head, &node->link);
    }
    std::string seen;
    // Frees the node it was called with, so ListEnum must have read the link to the next node
    // before the call.
    auto dropSecond = [](RTLink* link, RTWord data) -> RTBool {
        char name = reinterpret_cast<Node*>(link)->name;
        *reinterpret_cast<std::string*>(data) += name;
        if (name == '2') {
            RemoveLink(link);
            RTfree(link);
        }
        return true;
    };
    ListEnum(head, dropSecond, RTWord(&seen));
    ListEnum(head, dropSecond, RTWord(&seen));
    // Each link is inserted directly after the head, so the first pass visits 3, 2, 1. The second
    // finds only 3 and 1.
    EXPECT_EQ(seen, "32131");
    ListDestroy(head);
}

TEST(RecordList, KeepsTo64KilobytesAndShrinks) {
    RecLst* list = NewRecLst(16);
    EXPECT_EQ(RTTry([&] {
                  for (;;) RecLstAdd(list, nullptr);
              }),
              kErrorListFull);
    // 4068 records of 16 bytes take 65,088 bytes, just below 64 KB.
    EXPECT_EQ(list->count, 4068);
    RecLstDispose(list);

    list = NewSizedRecLst(sizeof(int), 100, 32);
    for (int i = 0; i < 100; i++) RecLstAdd(list, &i);
    // Each removal moves the next number to index 1, so 1 to 33 disappear and 0, 34, ..., 99
    // remain. These are 67 records, and the capacity falls by one step of 32, from 100 to 68.
    for (int i = 0; i < 33; i++) RecLstRemove(list, 1);
    EXPECT_EQ(list->capacity, 68);
    // Appends a copy of the last record, so 99 is at the indexes 66 and 67.
    RecLstDup(list);
    auto numbers = RecLstRecords<int>(list);
    EXPECT_EQ(numbers[0], 0);
    EXPECT_EQ(numbers[1], 34);
    EXPECT_EQ(numbers[66], 99);
    EXPECT_EQ(numbers[67], 99);
    RecLstSetSize(list, 0);
    // Even an empty list keeps room for one record.
    EXPECT_EQ(list->capacity, 1);
    RecLstDispose(list);

    // A pointer counts as 4 bytes toward the limit of 64 KB.
    list = NewPointerRecLst(0, 0);
    EXPECT_EQ(RTTry([&] {
                  for (;;) RecLstPushPtr(list, list);
              }),
              kErrorListFull);
    // Counted as 4 bytes each, these pointers take 65,424 bytes.
    EXPECT_EQ(list->count, 16356);
    RecLstDispose(list);
}

TEST(RecordList, AppendsToBuffersAtAlignedOffsets) {
    RecLst* buffer = NewRecLst(1);
    // The result is the offset of the text, after a 2-byte length. With the 0 at its end, the text
    // ends at 6.
    EXPECT_EQ(RecLstAppendBytes(buffer, "abc", 3), 2);
    EXPECT_EQ(buffer->count, 6);
    // The record begins at the next multiple of 4, so the bytes 6 and 7 are a gap. The 2 bytes
    // that follow end at 14, and the next aligned append skips to 16.
    EXPECT_EQ(RecLstAppendRecord(buffer, "wxyz", 4), 8);
    EXPECT_EQ(RecLstAppend16(buffer, "pq"), 12);
    EXPECT_EQ(RecLstAppendAligned32(buffer, "1234"), 16);
    EXPECT_EQ(RecLstAppend32(buffer, "5678"), 20);
    EXPECT_EQ(std::memcmp(buffer->records, "\3\0abc\0", 6), 0);
    EXPECT_EQ(std::memcmp(buffer->records + 8, "wxyzpq", 6), 0);
    EXPECT_EQ(std::memcmp(buffer->records + 16, "12345678", 8), 0);
    const uint16_t before = buffer->count;
    // The buffer holds 24 bytes, and 24 + 65530 exceeds the limit. The failed call must leave the
    // count as it was.
    EXPECT_EQ(RTTry([&] { RecLstAppendRecord(buffer, nullptr, 65530); }), kErrorListFull);
    EXPECT_EQ(buffer->count, before);
    RecLstDispose(buffer);
}

TEST(RecordList, SortsPointersAndKeepsEqualOnesInOrder) {
    const char* words[] = {"pear", "fig", "apple", "fir", "plum"};
    // The elements are pointers, so the comparison receives addresses of pointers. It sees only
    // the first letters: "fig" and "fir" are equal to it, and so are "pear" and "plum".
    auto byFirstLetter = [](const void* a, const void* b) {
        return int16_t(**static_cast<const char* const*>(a) - **static_cast<const char* const*>(b));
    };
    RecLstSortArray(words, 5, byFirstLetter);
    std::string order;
    for (const char* word : words) order += std::string(word) + " ";
    EXPECT_EQ(order, "apple fig fir pear plum ");
}

TEST(PooledRecordList, ElementsStayInPlace) {
    for (int size : {24, 200}) { // the small elements come from a pool
        PoolRecLst* list = NewPoolRecLst(size, 0);
        std::string text(size, 'x');
        // PoolRecLstAdd returns an index. The address behind it must survive all later additions
        // and the removal of a neighbor.
        char* first = PoolRecLstAt<char>(list, PoolRecLstAdd(list, text.data()));
        for (int i = 1; i < 500; i++) PoolRecLstAdd(list, nullptr);
        PoolRecLstRemove(list, 1);
        EXPECT_EQ(list->count, 499);
        EXPECT_EQ(PoolRecLstAt<char>(list, 0), first);
        EXPECT_EQ(std::string(first, size), text);
        // Elements that were added without data consist of zeros. After the removal, the last
        // index is 498.
        EXPECT_EQ(PoolRecLstAt<char>(list, 498)[size - 1], 0);
        PoolRecLstDispose(list);
    }
}

TEST(SegmentedBuffer, StartsSegmentsWhenItemsDoNotFit) {
    std::string item(60, 'i');
    SegRecLst* bounded = NewSegRecLst(100);
    // The upper 16 bits of a handle are the number of the segment, beginning with 1. Two items of
    // 60 bytes exceed 100, so the second starts segment 2.
    EXPECT_EQ(SegRecLstAppend(bounded, item.data(), 60), 0x10000u);
    EXPECT_EQ(SegRecLstAppend(bounded, nullptr, 60), 0x20000u);
    // Handles must remain valid when the buffer releases spare room.
    SegRecLstShrink(bounded);
    EXPECT_EQ(std::memcmp(SegRecLstGetItem(bounded, 0x10000), item.data(), 60), 0);
    SegRecLstDispose(bounded);

    SegRecLst* unbounded = NewSegRecLst(0);
    std::vector<uint32_t> handles;
    for (int i = 0; i < 100'000; i++) handles.push_back(SegRecLstAppend(unbounded, &i, sizeof i));
    // 400,000 bytes would fit into 7 segments of 64 KB, so a number above 8 shows that the
    // segments are smaller.
    EXPECT_GT(handles.back() >> 16, 8u);
    for (int i = 0; i < 100'000; i++)
        ASSERT_EQ(*static_cast<int*>(SegRecLstGetItem(unbounded, handles[i])), i);
    SegRecLstDispose(unbounded);
}

TEST(Dictionary, ChainsKeepTheirOrder) {
    RTDictionary* dictionary = RTDictionaryCreate(16, 4, sizeof(double), nullptr, nullptr);
    // HashBytes multiplies by 32, a multiple of 16, so only the last byte of a key decides the
    // bucket. Here this byte is 0.
    const int same[] = {1, 1 + 16 * 256, 1}; // all in bucket 0
    for (double value = 10; int key : same) {
        RTDictionaryAdd(dictionary, &key, &value);
        value++;
    }
    // Removes only the first entry with the key 1, whose value is 10. The later one, with 12, then
    // becomes visible.
    EXPECT_TRUE(RTDictionaryRemove(dictionary, &same[0]));
    EXPECT_EQ(*static_cast<double*>(RTDictionaryFind(dictionary, &same[0])), 12);
    EXPECT_EQ(*static_cast<double*>(RTDictionaryFind(dictionary, &same[1])), 11);
    const double other = 5;
    const int absent = 7;
    RTDictionaryReplace(dictionary, &same[1], &other);
    // Must not add an entry, as the next line checks.
    RTDictionaryReplace(dictionary, &absent, &other);
    EXPECT_EQ(RTDictionaryFind(dictionary, &absent), nullptr);
    EXPECT_FALSE(RTDictionaryRemove(dictionary, &absent));

    std::vector<double> values;
    auto collect = [](RTWord data, const void*, void* value) -> RTBool {
        reinterpret_cast<std::vector<double>*>(data)->push_back(*static_cast<double*>(value));
        return true;
    };
    RTDictionaryEnum(dictionary, collect, RTWord(&values));
    // The replaced value keeps the place of its entry in the chain, before 12.
    EXPECT_EQ(values, (std::vector<double>{5, 12}));
    RTDictionaryDestroy(dictionary);

    RTDictionary* set = RTDictionaryCreate(3, 1, 0, nullptr, nullptr);
    RTDictionaryAdd(set, "k", nullptr);
    // Even without a value, a key that exists yields an address, so null means that it is absent.
    EXPECT_NE(RTDictionaryFind(set, "k"), nullptr);
    RTDictionaryDestroy(set);
}
