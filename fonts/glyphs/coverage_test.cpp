#include "fonts/glyphs/coverage.h"

#include <gtest/gtest.h>
#include <numeric>

namespace {

// Returns how much of each pixel a polygon covers, in percent, row by row.
std::vector<int> Covered(const std::vector<FSPoint>& corners, int width, int height) {
    FSCoverage coverage;
    coverage.Start(width, height);
    for (size_t i = 0; i < corners.size(); i++) coverage.Add({corners[i], corners[(i + 1) % corners.size()]});
    std::vector<uint8_t> levels(101), pixels(size_t(width * height));
    std::iota(levels.begin(), levels.end(), 0);
    coverage.Paint(levels, pixels.data(), width);
    return {pixels.begin(), pixels.end()};
}

TEST(Coverage, IsTheAreaInEachPixel) {
    const std::pair<std::vector<FSPoint>, std::vector<int>> cases[] = {
        {{{0.5, 0.5}, {2, 0.5}, {2, 2}, {0.5, 2}}, {25, 50, 50, 100}},
        {{{0.5, 2}, {2, 2}, {2, 0.5}, {0.5, 0.5}}, {25, 50, 50, 100}}, // in the other direction
        {{{0, 0}, {2, 1}, {0, 1}}, {75, 25, 0, 0}},
        {{{-4, 0}, {6, 1}, {-4, 1}}, {55, 45, 0, 0}}, // extends beyond both sides of the box
        {{{-9, -9}, {9, 9}, {-9, 9}}, {50, 0, 100, 50}},
        {{{3, 0}, {9, 0}, {9, 2}}, {0, 0, 0, 0}},
        {{{0, 0}, {1, 0}, {1, 1}, {0, 1}, {0, 0}, {1, 0}, {1, 1}, {0, 1}}, {100, 0, 0, 0}}, // twice
    };
    for (auto& one : cases) EXPECT_EQ(Covered(one.first, 2, 2), one.second) << &one - cases;
}

} // namespace
