#include "support/fixed.h"

#include <gtest/gtest.h>

TEST(Fixed, RoundsHalfAwayFromZeroAndSaturates) {
    EXPECT_EQ(FixedMul(0x18000, 0x18000), 0x24000);
    EXPECT_EQ(FixedMul(kFixedMax, 0x20000), kFixedMax);
    EXPECT_EQ(FixedMul(-1, 0x8000), -1);
    EXPECT_EQ(FixedDiv(0x10000, 0x30000), 0x5555);
    EXPECT_EQ(FixedDiv(-0x10000, 0), kFixedMin);
}

TEST(Fixed, DistanceDoesNotOverflow) {
    const FixedPoint origin = {0, 0}, diagonal = {IntToFixed(3), IntToFixed(3)}, far = {IntToFixed(3), IntToFixed(4)};
    EXPECT_EQ(FixedPointDistance(&origin, &diagonal), 0x43E1E);
    EXPECT_EQ(FixedPointDistance(&origin, &far), 0x50000);
}
