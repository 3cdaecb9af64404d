/*
 * Builds a two-axis corner table and checks the two directions of the calculation against each
 * other: from a design to the weights of its masters, and from wanted metrics back to a design.
 * The fitting tests use made-up stem and width metrics, for which a solution either is known to
 * exist or lies outside the ranges of the axes.
 */
#include "fontengine/mm_fit.h"

#include <cstdlib>
#include <gtest/gtest.h>
#include <random>

namespace {

constexpr Fixed kOne = kFixedOne;

// A corner table for two axes, with the master design i at corner i.
std::vector<uint8_t> TwoAxes() {
    std::vector<uint8_t> table = FENewBitIndexTable(2, 4);
    for (int i = 0; i < 4; i++) {
        const Fixed corner[] = {i & 1 ? kOne : 0, i & 2 ? kOne : 0};
        EXPECT_TRUE(FEBitIndexTableSet(table, i, corner));
        EXPECT_FALSE(FEBitIndexTableSet(table, i, corner)) << "taken";
    }
    return table;
}

// Sums the metric over the four masters by weight, so it gives the value that a fitted design
// really produces.
Fixed Blend(const std::vector<uint8_t>& table, std::span<const Fixed> design, const MMTarget& metric) {
    std::array<Fixed, kFEMaxMasters> weights;
    EXPECT_TRUE(MMDesignToWeights(table, design, weights));
    int64_t sum = 0;
    for (int i = 0; i < 4; i++) sum += FEFixMul(weights[size_t(i)], metric.masters[size_t(i)]);
    return Fixed(sum);
}

TEST(MultipleMasters, WeighTheCornersOfTheDesignSpace) {
    std::vector<uint8_t> table = TwoAxes();
    std::array<Fixed, 4> weights;
    const Fixed inside[] = {kOne / 4, kOne / 2}, corner[] = {kOne, 0};
    ASSERT_TRUE(MMDesignToWeights(table, inside, weights));
    // Corner 0 gets (1 - 1/4) * (1 - 1/2) = 3/8, and corner 1 gets 1/4 * 1/2 = 1/8.
    EXPECT_EQ(weights, (std::array{kOne * 3 / 8, kOne / 8, kOne * 3 / 8, kOne / 8}));
    ASSERT_TRUE(MMDesignToWeights(table, corner, weights));
    EXPECT_EQ(weights, (std::array{0, kOne, 0, 0}));
    EXPECT_TRUE(FENewBitIndexTable(15, 2).empty());
    EXPECT_TRUE(FENewBitIndexTable(2, 17).empty());
    EXPECT_FALSE(MMDesignToWeights(FENewBitIndexTable(1, 2), std::array{0}, weights))
        << "no masters in place";
}

TEST(MultipleMasters, FitStemAndWidth) {
    std::vector<uint8_t> table = TwoAxes();
    const MMAxis axes[] = {{0}, {1}};
    std::mt19937 random(3);
    for (int round = 0; round < 2000; round++) {
        auto metric = [&](int from, int step0, int step1) {
            auto noise = [&] { return int(random() % 20); };
            MMTarget m = {};
            // The noise at the fourth corner differs from the sum of the other two, which usually
            // leaves a u v term, so that the quadratic equation is exercised.
            m.masters = {from * kOne, (from + step0 + noise()) * kOne, (from + step1 + noise()) * kOne,
                         (from + step0 + step1 + noise()) * kOne};
            return m;
        };
        MMTarget stem = metric(40, 120, 3), width = metric(300, 80, 400);
        const std::array<Fixed, 2> wanted = {Fixed(random() % (kOne + 1)), Fixed(random() % (kOne + 1))};
        // Both targets are taken from one real design within the ranges, so a solution must exist.
        stem.value = Blend(table, wanted, stem);
        width.value = Blend(table, wanted, width);
        std::array<Fixed, 2> design = {kOne / 2, kOne / 2};
        const MMTarget targets[] = {stem, width};
        ASSERT_TRUE(MMFitSolve(table, design, axes, targets));
        EXPECT_LT(std::abs(Blend(table, design, stem) - stem.value), kOne);
        EXPECT_LT(std::abs(Blend(table, design, width) - width.value), kOne);
    }
}

TEST(MultipleMasters, ComeAsNearAsTheyCan) {
    std::vector<uint8_t> table = TwoAxes();
    const MMAxis axes[] = {{0}, {1}};
    // The stem depends on axis 0 alone and is 100 at u = 1/2. The width depends on axis 1 alone
    // and would need v = (900 - 300) / 400 = 1.5.
    MMTarget stem = {{40 * kOne, 160 * kOne, 40 * kOne, 160 * kOne}, 100 * kOne};
    MMTarget width = {{300 * kOne, 300 * kOne, 700 * kOne, 700 * kOne}, 900 * kOne};
    std::array<Fixed, 2> design = {kOne / 2, kOne / 2};
    ASSERT_TRUE(MMFitSolve(table, design, axes, std::array{stem, width}));
    EXPECT_EQ(design, (std::array{kOne / 2, kOne})) << "the right stem and the widest glyph";
    // No design reaches 1000, so the solver lowers it to 160, which holds along the whole side u =
    // 1.0.
    stem.value = 1000 * kOne;
    ASSERT_TRUE(MMFitSolve(table, design, axes, std::array{stem, width}));
    EXPECT_EQ(design, (std::array{kOne, kOne}));

    // 512/1024 raises the upper line to 1.5, just enough to allow the exact solution.
    MMLimits limits = MMLimits::FromTable({0, 0, 0, 0, 0, 0, 512, 512});
    stem.value = 100 * kOne;
    ASSERT_TRUE(MMFitSolve(table, design, axes, std::array{stem, width}, &limits));
    EXPECT_EQ(design, (std::array{kOne / 2, 3 * kOne / 2}));

    std::array<Fixed, 2> single = {0, 0};
    ASSERT_TRUE(MMFitSolve(table, single, std::span(axes).first(1), std::array{stem}));
    EXPECT_EQ(single, (std::array{kOne / 2, 0}));
    // On axis 0 the width is 300 at both ends, not 900.
    EXPECT_FALSE(MMFitSolve(table, single, std::span(axes).first(1), std::array{width}))
        << "does not depend on it";
}

} // namespace
