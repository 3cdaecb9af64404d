/*
 * Checks parsing, writing and the arithmetic of fractions, including the limits of the formats.
 * Parsed numbers are compared with the results of FEFixedFrom, so both sides are rounded by the
 * same rule.
 */
#include "fontengine/arith.h"

#include <gtest/gtest.h>

namespace {

TEST(EngineNumbers, AreReadAsPostScriptWritesThem) {
    // Both spellings of 0.001 are about 65.536 units, and become 66.
    for (auto [text, value] :
         std::initializer_list<std::pair<const char*, double>>{{"1.5", 1.5},
                                                               {"-2.5e1", -25},
                                                               {"+.25", 0.25},
                                                               {"16#FF", 255},
                                                               {"-8#17", -15},
                                                               {"12.", 12},
                                                               {"0.00100000004749745", 0.001},
                                                               {"1e-40", 0}})
        EXPECT_EQ(FEParseFixed(text), FEFixedFrom(value)) << text;
    // The last two are valid numbers, but 16.16 ends just below 32768. Saturation gives them the
    // same result as text that is not a number.
    for (const char* text : {"", "-", "1.5x", "37#1", "16#", "inf", "1e99", "40000"})
        EXPECT_EQ(FEParseFixed(text), kFixedMax) << text;
    EXPECT_EQ(FEParseFrac("0.5"), kFracOne / 2);
    // -2 is the lowest value of 2.30, so it is represented exactly here.
    EXPECT_EQ(FEParseFrac("-2"), kFixedMin);
}

TEST(EngineNumbers, AreWrittenBriefly) {
    // One unit is 1/65536, about 0.0000153, which rounds to .00002 at five places.
    for (auto [value, text] : std::initializer_list<std::pair<Fixed, const char*>>{{0x18000, "1.5"},
                                                                                   {0x8000, ".5"},
                                                                                   {0x10000, "1"},
                                                                                   {-0x8000, "-.5"},
                                                                                   {1, ".00002"},
                                                                                   {0, "0"},
                                                                                   {kFixedMin, "-32768"}})
        EXPECT_EQ(FEFixedToText(value), text);
}

TEST(EngineNumbers, DivideAndTakeRootsOfFractions) {
    // 2^30 / 3 is 357913941.33, which is rounded down.
    EXPECT_EQ(FEFracDiv(1, 3), 357913941);
    // The quotient -2 just fits, and equals the value that saturation would give.
    EXPECT_EQ(FEFracDiv(-4, 2), kFixedMin);
    EXPECT_EQ(FEFracDiv(5, 0), kFixedMax);
    EXPECT_EQ(FEFracSqrt(kFracOne / 4), kFracOne / 2);
    EXPECT_EQ(FEFracSqrt(-1), 0);
}

} // namespace
