#include "support/util.h"

#include "platform/control/clock.h"

#include <gtest/gtest.h>

#include <ctime>
#include <string>

TEST(Util, NullPointersHaveFixedResults) {
    char text[8] = "abc";
    EXPECT_EQ(RTmemcpy(text, nullptr, 4), text);
    EXPECT_EQ(text[0], 0);
    EXPECT_EQ(RTmemcpy(nullptr, text, 4), nullptr);
    EXPECT_EQ(RTmemcmp(nullptr, "a", 1), 0);
    EXPECT_EQ(RTstrcmp("a", nullptr), 1);
    EXPECT_EQ(RTstrcasecmp(nullptr, "a"), 0);
    EXPECT_EQ(RTstrcasecmp("a", nullptr), 1);
    EXPECT_EQ(RTstrncasecmp(nullptr, "a", 1), 0);
    EXPECT_EQ(RTstrcat(text, nullptr), text);
    EXPECT_EQ(RTstrlen(nullptr), 0);
    EXPECT_EQ(RTstrstr("a", nullptr), nullptr);
}

TEST(Util, ComparesWithoutRegardToCase) {
    EXPECT_LT(RTstrcasecmp("abc", "ABD"), 0);
    EXPECT_EQ(RTstrcasecmp("aBc", "AbC"), 0);
    EXPECT_GT(RTstrcasecmp("abcd", "ABC"), 0);
    EXPECT_EQ(RTstrncasecmp("abcd", "ABCx", 3), 0);
}

TEST(Util, FindsPatternsFromBothEnds) {
    const char* hello = "hello";
    EXPECT_EQ(RTmemsubmem(hello, 5, "lo", 2), hello + 3);
    EXPECT_EQ(RTmemrsubmem(hello, 5, "l", 1), hello + 3);
    EXPECT_EQ(RTmemrsubmem(hello, 5, "hello!", 6), nullptr);
    EXPECT_EQ(RTmemrsubmem(hello, 5, "he", 2), hello);
}

TEST(Util, ReadsAndWritesNumbers) {
    struct {
        const char* text;
        int32_t value;
        const char* rest;
    } cases[] = {{"  -42abc", -42, "abc"},
                 {"99999999999 ", INT32_MAX, " "},
                 {"-99999999999", INT32_MIN, ""},
                 {"+", 0, ""},
                 {"2147483646", 2147483646, ""}};
    for (auto& each : cases) {
        int32_t value = 1;
        EXPECT_STREQ(RTScanInt32(each.text, &value), each.rest);
        EXPECT_EQ(value, each.value) << each.text;
    }
    EXPECT_EQ(CStringToUns16("-1"), 65535);
    EXPECT_EQ(CStringToUns16("70000"), 65535);
    EXPECT_EQ(CStringToInt16("40000"), 32767);

    char text[12];
    Int32ToCString(INT32_MIN, text, sizeof text);
    EXPECT_STREQ(text, "-2147483648");
    Uns32ToCString(4000000000, text, 5); // the text does not fit
    EXPECT_STREQ(text, "4000");
}

TEST(Util, TellsTheTimeOfTheClock) {
    platform::ManualClock clock;
    platform::Clock* old = platform::SetClock(&clock);
    uint32_t ticks = RTTicks();
    clock.Wait(160);
    EXPECT_EQ(RTTicks() - ticks, 10u);

    PDTimeRec time = {};
    time.zone = 7;
    RTGetTime(&time);
    EXPECT_EQ(time.year, 2001);
    EXPECT_EQ(time.month, 9);
    EXPECT_EQ(time.second, 40);
    EXPECT_EQ(time.zone, 7);
    platform::SetClock(old);
}
