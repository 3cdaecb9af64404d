/*
 * Appends 8-byte items until the array refuses to grow, and checks that each new item is zero and
 * how many fit.
 */
#include "support/containers/item_array.h"

#include <gtest/gtest.h>

TEST(ItemArray, GrowsUpToItsLimit) {
    RTItemArray* array = RTItemArrayNew(3, 8);
    int64_t* item = nullptr;
    for (int64_t i = 0; (item = static_cast<int64_t*>(RTItemArrayAppend(array))); i++) {
        ASSERT_EQ(*item, 0);
        *item = i;
    }
    EXPECT_EQ(array->count, 8103); // 50 more items would exceed 65,000 bytes
    EXPECT_EQ(reinterpret_cast<int64_t*>(array->items)[8102], 8102);
    RTItemArrayFree(array);
}
