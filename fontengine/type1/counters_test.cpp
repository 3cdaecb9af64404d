#include "fontengine/type1/counters.h"

#include <gtest/gtest.h>

namespace {

constexpr Fixed kPixel = kFixedOne;

// Places strokes of one pixel, and returns the counters between them in pixels. `edges` are their lower edges
// in hundredths of a pixel.
std::vector<int> Counters(std::initializer_list<int> edges, Fixed expansion = kPixel / 10,
                          Fixed to = 100 * kFixedOne) {
    std::vector<FECounterStem> stems;
    for (int edge : edges) {
        Fixed low = edge * kPixel / 100, placed = IntToFixed(FixedRound(low));
        stems.push_back({low, low + kPixel, 0, to, placed, placed + kPixel, false});
    }
    FECounterControl(stems, kPixel / 4, expansion);
    std::vector<int> counters;
    for (size_t i = 1; i < stems.size(); i++)
        counters.push_back(FixedRound(stems[i].placedLow - stems[i - 1].placedHigh));
    return counters;
}

TEST(Counters, AreEqualWhereTheDesignHasThemEqual) {
    // If each stroke were placed on its own, the counters would be 2, 3 and 2 pixels.
    EXPECT_EQ(Counters({0, 340, 680, 1020}), (std::vector{2, 2, 2}));
    EXPECT_EQ(Counters({30, 390, 750, 1110}), (std::vector{3, 3, 3}));
    EXPECT_EQ(Counters({0, 340, 700, 1050}), (std::vector{3, 3, 3})) << "nearly equal";
    // If the chain cannot grow, one of the equal counters must be smaller.
    EXPECT_EQ(Counters({0, 350, 700}, 0), (std::vector{3, 2}));
    EXPECT_EQ(Counters({0, 200, 700}), (std::vector{1, 4})) << "different ones stay so";
    EXPECT_EQ(Counters({0, 152, 340}), (std::vector{0, 1})) << "the smaller one closes";
}

TEST(Counters, NeedStemsThatFaceEachOther) {
    std::vector<FECounterStem> stems = {
        {0, kPixel, 0, 100, 0, kPixel, false},
        {9 * kPixel / 2, 11 * kPixel / 2, 200, 300, 4 * kPixel, 5 * kPixel, false}};
    FECounterControl(stems, kPixel / 2, kPixel / 10);
    EXPECT_FALSE(stems[0].placed || stems[1].placed);
}

} // namespace
