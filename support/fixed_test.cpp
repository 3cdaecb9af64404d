/*
 * Checks fixed-point arithmetic, matrices, decimal text and quadrilaterals with worked values and
 * seeded random ones. Raw values count units of 1 / 65536, so 0x18000 is 1.5. One random test
 * compares products and quotients with exact 128-bit values, another writes numbers as text and
 * reads them back. The tests share no state.
 */
#include "support/fixed.h"

#include "support/fixed_text.h"
#include "support/quad.h"

#include <gtest/gtest.h>

#include <random>
#include <string>

TEST(Fixed, RoundsHalfAwayFromZeroAndSaturates) {
    EXPECT_EQ(FixedMul(0x18000, 0x18000), 0x24000);
    EXPECT_EQ(FixedMul(kFixedMax, 0x20000), kFixedMax);
    // Half of the smallest negative step is a tie, which goes away from zero to -1 instead of 0.
    EXPECT_EQ(FixedMul(-1, 0x8000), -1);
    EXPECT_EQ(FixedDiv(0x10000, 0x30000), 0x5555);
    EXPECT_EQ(FixedDiv(-0x10000, 0), kFixedMin);
    EXPECT_EQ(FixedDiv(0, 0), kFixedMax);
    // As plain integers the two limits add up to -1. Here kFixedMax wins, like an infinity.
    EXPECT_EQ(FixedAdd(kFixedMax, kFixedMin), kFixedMax);
    EXPECT_EQ(FixedAdd(0x7FFF0000, 0x10000), kFixedMax);
    EXPECT_EQ(FixedSqrt(-0x40000), 0x20000);
}

TEST(Fixed, RandomProductsAndQuotientsAreNearest) {
    std::mt19937 random(1);
    for (int i = 0; i < 100'000; i++) {
        Fixed a = Fixed(random()) >> (random() % 32), b = Fixed(random()) >> (random() % 32);
        __int128 product = __int128(a) * b, dividend = __int128(a) << 16;
        // With `bottom` made positive, `q` is nearest if twice the error is at most `bottom`. At a
        // tie the error must have the opposite sign of `top`: for 3 / 2, q = 1 leaves 2 and fails,
        // while q = 2 leaves -2 and passes. A saturated `q` is checked on its inner side only, as
        // the exact value may lie far beyond it.
        auto expectNearest = [&](Fixed q, __int128 top, __int128 bottom) {
            if (bottom < 0) top = -top, bottom = -bottom;
            __int128 error = top - q * bottom;
            if (q == kFixedMax)
                ASSERT_GE(2 * error, -bottom) << a << " " << b;
            else if (q == kFixedMin)
                ASSERT_LE(2 * error, bottom) << a << " " << b;
            else
                ASSERT_TRUE(2 * (error < 0 ? -error : error) <= bottom &&
                            (2 * error != (top < 0 ? -bottom : bottom)))
                    << a << " " << b;
        };
        expectNearest(FixedMul(a, b), product, 65536);
        if (b != 0) expectNearest(FixedDiv(a, b), dividend, b);
    }
}

TEST(Fixed, DistanceDoesNotOverflow) {
    const FixedPoint origin = {0, 0}, diagonal = {IntToFixed(3), IntToFixed(3)},
                     far = {IntToFixed(3), IntToFixed(4)};
    // The raw square of 0x30000 is 9 * 2^32, more than 32 bits hold. The distance 4.24264 is
    // 278045.7 units, which rounds to 0x43E1E.
    EXPECT_EQ(FixedPointDistance(&origin, &diagonal), 0x43E1E);
    EXPECT_EQ(FixedPointDistance(&origin, &far), 0x50000);
}

TEST(Fixed, MatricesComposeAndInvert) {
    FixedMatrix move = {kFixedOne, 0, 0, kFixedOne, IntToFixed(10), 0};
    FixedMatrix scale = {IntToFixed(2), 0, 0, IntToFixed(2), 0, 0};
    // The third argument acts first: (1, 1) is scaled to (2, 2), then moved to (12, 2). The result
    // also overwrites an operand.
    FixedMatrixConcat(&scale, &move, &scale);
    FixedPoint point = {kFixedOne, kFixedOne};
    FixedMatrixTransform(&point, &scale, &point);
    EXPECT_EQ(point, (FixedPoint{IntToFixed(12), IntToFixed(2)}));

    FixedMatrix inverse, singular = {kFixedOne, kFixedOne, kFixedOne, kFixedOne, 5, 5};
    FixedMatrixInvert(&inverse, &scale);
    FixedMatrixTransform(&point, &inverse, &point);
    EXPECT_EQ(point, (FixedPoint{kFixedOne, kFixedOne}));
    // The determinant 1 * 1 - 1 * 1 is 0, and the identity is expected instead of an inverse.
    FixedMatrixInvert(&inverse, &singular);
    EXPECT_TRUE(FixedMatrixIsIdentity(&inverse));

    FixedRect turned = {IntToFixed(4), IntToFixed(1), 0, 0}; // left and right are exchanged
    // The edges 4 and 0 become 2 * 4 + 10 = 18 and 10, and must come back in order.
    FixedMatrixTransformRect(&turned, &scale, &turned);
    EXPECT_EQ(turned, (FixedRect{IntToFixed(10), IntToFixed(2), IntToFixed(18), 0}));
}

TEST(FixedText, WritesRoundedDecimals) {
    // A value that rounds to zero loses its minus sign: -1 is -0.000015, which needs five decimals
    // to show. kFixedMax would round up to 32768.0000, so it is held at 32767.9999.
    struct {
        Fixed value;
        int decimals;
        const char* text;
    } cases[] = {{0x18000, 2, "1.5"},
                 {0x5555, 4, "0.3333"},
                 {0x5555, 0, "0"},
                 {-1, 4, "0"},
                 {-1, 5, "-0.00002"},
                 {kFixedMax, 4, "32767.9999"},
                 {kFixedMin, 4, "-32768"},
                 {0x2000, 2, "0.13"},
                 {0xA00CD, 3, "10.003"},
                 {kFixedMin + 1, 2, "-32768"},
                 {0, 9, "0"}};
    char text[20];
    for (auto& each : cases) {
        char* end = FixedToCString(each.value, text, sizeof text, int16_t(each.decimals));
        EXPECT_STREQ(text, each.text);
        EXPECT_EQ(*end, 0);
    }
    // Three bytes hold two characters and the terminating zero, so "1.5" loses its last digit.
    EXPECT_EQ(FixedToCString(0x18000, text, 3, 2), text + 2);
    EXPECT_STREQ(text, "1.");
}

TEST(FixedText, ReadsWhatItWrites) {
    std::pair<const char*, Fixed> cases[] = {
        {" -1.5", -0x18000}, {"32768", kFixedMax}, {"-40000", kFixedMin},       {".5", 0x8000},
        {"1.", 0x10000},     {"+2x", 0x20000},     {"32767.999999", kFixedMax}, {"0.000000000009", 0}};
    for (auto [text, value] : cases) EXPECT_EQ(CStringToFixed(text), value) << text;

    std::mt19937 random(2);
    char text[20];
    for (int i = 0; i < 100'000; i++) {
        Fixed x = Fixed(random()) >> (random() % 32);
        // Five decimals are enough to restore each value: they are off by at most 0.000005, less
        // than half a Fixed step, which is 0.0000076.
        FixedToCString(x, text, sizeof text, 5);
        ASSERT_EQ(CStringToFixed(text), x) << text;
    }
}

TEST(Quads, KnowPointsAndOverlaps) {
    auto box = [](int left, int top, int right, int bottom) {
        FixedRect rect = {IntToFixed(left), IntToFixed(top), IntToFixed(right), IntToFixed(bottom)};
        FixedQuad quad;
        FixedRectToFixedQuad(&rect, &quad);
        return quad;
    };
    auto has = [](const FixedQuad& quad, int h, int v) {
        FixedPoint point = {IntToFixed(h), IntToFixed(v)};
        return FixedPointInFixedQuad(&point, &quad);
    };
    const FixedQuad square = box(10, 20, 20, 10), inner = box(13, 16, 16, 13), apart = box(30, 20, 40, 10);
    EXPECT_TRUE(has(square, 15, 15));
    EXPECT_FALSE(has(square, 5, 15));
    EXPECT_FALSE(has(square, 25, 15));
    EXPECT_FALSE(has(square, 15, 25));
    EXPECT_TRUE(has(square, 15, 20)); // on the top side
    EXPECT_TRUE(has(box(-20, 20, -10, 10), -15, 15));
    EXPECT_FALSE(has(box(-20, 20, -10, 10), -25, 15));
    EXPECT_TRUE(has(box(-20, 20, 10, 10), 5, 15));

    // The corners do not follow the outline: the left one, (0, 10), comes before the bottom one,
    // (10, 0).
    const FixedQuad diamond = {{IntToFixed(10), IntToFixed(20)},
                               {IntToFixed(20), IntToFixed(10)},
                               {0, IntToFixed(10)},
                               {IntToFixed(10), 0}};
    EXPECT_TRUE(has(diamond, 9, 9));
    // This point is within the bounding box but beyond the slanted side, so a test of the bounds
    // alone would fail here.
    EXPECT_FALSE(has(diamond, 2, 18));

    EXPECT_TRUE(FixedQuadOverlap(&square, &inner)); // one inside the other
    EXPECT_TRUE(FixedQuadOverlap(&square, &diamond));
    EXPECT_FALSE(FixedQuadOverlap(&square, &apart));
}

TEST(Fixed, LargeNumbersAreReadAsDoubles) {
    // Digits past the precision of a double must still count as places: the 24 whole digits of the
    // fourth case have to give 1e23.
    const std::pair<const char*, double> cases[] = {{"40000.25", 40000.25},
                                                    {"-12345678901.5", -12345678901.5},
                                                    {"+.0625", 0.0625},
                                                    {"100000000000000000000000.5", 1e23},
                                                    {"0.1000000000000000000000001", 0.1},
                                                    {"-", 0}};
    for (const auto& [text, number] : cases) EXPECT_DOUBLE_EQ(CStringToDouble(text), number) << text;
}

TEST(Fixed, MatricesTurnCounterclockwise) {
    FixedMatrix matrix = {kFixedOne, 0, 0, 2 * kFixedOne, 3, 4};
    // The unequal scales reveal the order: the turn acts before the old matrix, so the first pair
    // is {0, 2}. The other order would give {0, 1}. The translation stays.
    FixedMatrixRotate(&matrix, IntToFixed(90));
    EXPECT_EQ(matrix, (FixedMatrix{0, 2 * kFixedOne, -kFixedOne, 0, 3, 4}));
}
