#include "fontengine/type1/counters.h"

#include <gtest/gtest.h>

namespace {

constexpr Fixed kPixel = kFixedOne;

// Strokes one pixel thick, given by their lower edges in hundredths of a pixel, each placed by
// itself. Returns the counters between them in pixels.
std::vector<int> Counters(std::initializer_list<int> edges, Fixed expansion = kPixel / 10,
                          Fixed to = 100 * kFixedOne) {
    std::vector<FECounterStem> stems;
    for (int edge : edges) {
        Fixed low = edge * kPixel / 100, placed = IntToFixed(FixedRound(low));
        stems.push_back({low, low + kPixel, 0, to, placed, placed + kPixel, false});
    }
    FECounterControl(stems, kPixel / 2, expansion);
    std::vector<int> counters;
    for (size_t i = 1; i < stems.size(); i++)
        counters.push_back(FixedRound(stems[i].placedLow - stems[i - 1].placedHigh));
    return counters;
}

TEST(Counters, AreEqualWhereTheDesignHasThemEqual) {
    // Each stroke by itself would leave 2, 3 and 2 pixels, or the like.
    EXPECT_EQ(Counters({0, 340, 680, 1020}), (std::vector{2, 2, 2}));
    EXPECT_EQ(Counters({30, 390, 750, 1110}), (std::vector{3, 3, 3}));
    EXPECT_EQ(Counters({0, 340, 700, 1050}), (std::vector{3, 3, 3})) << "nearly equal";
    // Without room to grow the sum decides.
    EXPECT_EQ(Counters({0, 350, 700}, 0), (std::vector{3, 2}));
    EXPECT_EQ(Counters({0, 200, 700}), (std::vector{1, 4})) << "different ones stay so";
}

TEST(Counters, NeedStemsThatFaceEachOther) {
    std::vector<FECounterStem> stems = {
        {0, kPixel, 0, 100, 0, kPixel, false},
        {9 * kPixel / 2, 11 * kPixel / 2, 200, 300, 4 * kPixel, 5 * kPixel, false}};
    FECounterControl(stems, kPixel / 2, kPixel / 10);
    EXPECT_FALSE(stems[0].placed || stems[1].placed);
}

} // namespace
