// Tests rectangles, text formats, and the conversion of units.
#include "viewer/base/geometry.h"

#include "viewer/base/strings.h"
#include "viewer/base/system.h"

#include <gtest/gtest.h>

using namespace viewer;

// The cases are a partial overlap, a rectangle around `a`, one beyond its far corner, one before
// its near corner, and one that only touches its right side. Where nothing is shared, the expected
// result has no area and lies on a corner or side of `b`.
TEST(Geometry, AnIntersectionIsNeverInverted) {
    const UIRect a = {0, 0, 10, 10};
    const struct {
        UIRect b, result;
        bool meet;
    } cases[] = {
        {{5, 5, 20, 20}, {5, 5, 10, 10}, true},      {{-5, -5, 20, 20}, {0, 0, 10, 10}, true},
        {{20, 20, 30, 30}, {20, 20, 20, 20}, false}, {{-30, -30, -20, -20}, {-20, -20, -20, -20}, false},
        {{10, 0, 20, 10}, {10, 0, 10, 10}, false},
    };
    for (const auto& c : cases) {
        UIRect result;
        EXPECT_EQ(UIRectIntersect(&a, &c.b, &result), c.meet);
        EXPECT_EQ(result, c.result);
        EXPECT_EQ(UIRectIntersect(&a, &c.b, nullptr), c.meet);
        EXPECT_EQ(UIRectOverlap(&a, &c.b), c.meet);
    }
    EXPECT_TRUE(PointInUIRect(0, 0, &a));
    EXPECT_FALSE(PointInUIRect(10, 5, &a));
    EXPECT_FALSE(PointInUIRect(5, 10, &a));
}

TEST(Geometry, OnlyAnUprightQuadIsARectangle) {
    // The corners are listed as top left, top right, bottom left, bottom right. `turned` fails at
    // the first check, because its left corners have h = 5 and h = 0.
    const Quad upright = {{1, 2}, {7, 2}, {1, 9}, {7, 9}}, turned = {{5, 0}, {10, 5}, {0, 6}, {5, 11}};
    UIRect rect;
    EXPECT_TRUE(QuadToUIRect(&upright, &rect));
    EXPECT_EQ(rect, (UIRect{1, 2, 7, 9}));
    EXPECT_FALSE(QuadToUIRect(&turned, &rect));
    EXPECT_EQ(*QuadToEnclosingUIRect(&turned, &rect), (UIRect{0, 0, 10, 11}));
}

TEST(Format, PrintsLikePrintfAndSurvivesAnyFormat) {
    EXPECT_EQ(Format("Page %d of %ld, 100%%", {3, -12}), "Page 3 of -12, 100%");
    EXPECT_EQ(Format("[%5s|%-4s|%.2s|%c]", {"ab", "c", "defg", 'h'}), "[   ab|c   |de|h]");
    EXPECT_EQ(Format("%.2d:%04d %X %x", {7, -5, 0xBEEF, -1}), "07:-005 BEEF ffffffff");
    // The argument decides how it is printed, not the letter in the format: %s takes a number and
    // %d a text. An inserted "%s" is not read as a format again. %n, a %s without an argument and
    // a final % add nothing, so only the spaces around them remain.
    EXPECT_EQ(Format("%s %d %n %s%", {5, "%s"}), "5 %s  ");
    // An enormous width is cut so that the output has 1000 characters.
    EXPECT_EQ(Format("%99999999999999999999d", {1}).size(), 1000u);
}

TEST(Units, AreConvertedThroughPoints) {
    EXPECT_EQ(UISysConvertUnits(kFixedOne, kUnitInches, kUnitPoints), 72 * kFixedOne);
    // 612 points / 72 = 8.5 inches, which is 17 halves.
    EXPECT_EQ(UISysConvertUnits(612 * kFixedOne, kUnitPoints, kUnitInches), 17 * kFixedHalf);
    // 25.4 has no exact binary fraction, so a small difference is allowed.
    EXPECT_NEAR(FixedToDouble(UISysConvertUnits(kFixedOne, kUnitInches, kUnitMillimeters)), 25.4, 0.001);
    EXPECT_EQ(UISysConvertUnits(kFixedOne, 200, kUnitPoints), kFixedOne);
}

TEST(Units, NumbersAreWrittenAndReadWithTheSystemsSeparator) {
    // The table is static so that it outlives the registration, which lasts until the end of the
    // test.
    static const UISystemServer commas = {.getSystemRadix = [] { return ','; }};
    UISystemRegisterServer(&commas);
    char text[16];
    UISysFixedToSystemCString(3 * kFixedHalf, text, sizeof text, 2);
    // Two decimals are requested for 1.5, but no trailing zero is written.
    EXPECT_STREQ(text, "1,5");
    EXPECT_EQ(UISysSystemCStringToFixed(text), 3 * kFixedHalf);
    UISystemRegisterServer(nullptr);
}
