/*
 * Checks the conversion from RGB to inks with simple printers whose colors can be worked out by
 * hand. Printer builds the parameters, NewGrid calculates a grid from them, and InksOf sends a
 * single pixel through that grid to all four plates. The tests compare these inks with known
 * results, with the light that they should let through, or with a conversion of fewer plates. The
 * exact calculation for one color is also tested directly, without a grid.
 */
#include "print/color/plate_conversion.h"

#include <gtest/gtest.h>

#include <array>
#include <memory>

namespace {

using Grid = std::unique_ptr<PSColorConvGrid, void (*)(PSColorConvGrid*)>;
using Inks = std::array<uint8_t, 4>;

// Returns the model of a printer. Each ink absorbs its complementary color, and `impurity` of the two others.
// Black lets `blackLeaves` of all colors through.
PSColorConvParams Printer(double impurity, double blackLeaves = 0) {
    PSColorConvParams params = {};
    for (int corner = 0; corner < 16; corner++) {
        for (int color = 0; color < 3; color++) {
            // Each ink multiplies the light that is left. With Printer(0.2, 0.1), corner 9 is cyan
            // with black: red becomes 0.1 * 0 = 0, green and blue 0.1 * 0.8 = 0.08.
            double light = corner & 1 ? blackLeaves : 1;
            for (int ink = 0; ink < 3; ink++)
                if (corner & 8 >> ink) light *= ink == color ? 0 : 1 - impurity;
            params.corners[corner][color] = DoubleToFixed(light);
        }
    }
    return params;
}

Grid NewGrid(const PSColorConvParams& params, int32_t blackMode) {
    return {PSColorConvNew(&params, blackMode, 17), PSColorConvFree};
}

Inks InksOf(const Grid& grid, std::array<uint8_t, 3> rgb) {
    Inks inks;
    // The 15 is the sum of the four plate flags, so `inks` gets exactly four bytes.
    PSColorConvPixels(grid.get(), rgb.data(), inks.data(), 1, true, 15);
    return inks;
}

TEST(Plates, GiveTheCornersOfTheModelBack) {
    const PSColorConvModel model = {Printer(0.2, 0.1), kNoBlack, true};
    // Odd corners contain black ink, which kNoBlack never gives back, so they are skipped.
    for (int corner = 0; corner < 16; corner += 2) {
        Fixed inks[4];
        bool isPrintable;
        PSColorConvOne(&model, model.params.corners[corner], inks, &isPrintable);
        EXPECT_TRUE(isPrintable);
        for (int ink = 0; ink < 4; ink++)
            EXPECT_NEAR(inks[ink], corner & 8 >> ink ? kFixedOne : 0, 100) << corner;
    }
    const Grid grid = NewGrid(Printer(0), kNoBlack);
    EXPECT_EQ(InksOf(grid, {255, 255, 255}), (Inks{0, 0, 0, 0}));
    EXPECT_EQ(InksOf(grid, {255, 0, 0}), (Inks{0, 255, 255, 0}));
}

TEST(Plates, KeepGraysNeutralWithAnyAmountOfBlack) {
    // Lower than any byte, so that kNoBlack passes with 0. Each further mode must then give more
    // black than the one before.
    int lastBlack = -1;
    for (const int32_t mode : {kNoBlack, kLightBlack, kMediumBlack, kHeavyBlack}) {
        const Grid grid = NewGrid(Printer(0), mode);
        for (int gray = 0; gray < 256; gray += 5) {
            const auto [c, m, y, k] = InksOf(grid, {uint8_t(gray), uint8_t(gray), uint8_t(gray)});
            EXPECT_TRUE(c == m && m == y);
            // The light that passes the colored inks is multiplied by the light that passes black.
            // Inks are interpolated, not light, and with 17 nodes the darkest cell reaches to
            // about gray 16, so more error is allowed there.
            EXPECT_NEAR((255 - c) * (255 - k) / 255, gray, gray < 16 ? 16 : 6) << mode;
        }
        const int black = InksOf(grid, {90, 90, 90})[3];
        EXPECT_GT(black, lastBlack);
        lastBlack = black;
    }
}

TEST(Plates, AreOnlyThoseThatWereAskedFor) {
    const Grid grid = NewGrid(Printer(0.1), kHeavyBlack);
    // The pixels are not packed: both nines are the unused bytes. Two pixels on two plates fill
    // the four bytes of `some`, pixel by pixel.
    const uint8_t pixels[] = {9, 40, 90, 60, 9, 70, 20, 30};
    Inks some;
    PSColorConvPixels(grid.get(), pixels, some.data(), 2, false, kMagentaPlate | kBlackPlate);
    const Inks first = InksOf(grid, {40, 90, 60}), second = InksOf(grid, {70, 20, 30});
    EXPECT_EQ(some, (Inks{first[1], first[3], second[1], second[3]}));
}

TEST(Plates, TellWhichColorsThePrinterCannotMake) {
    const Grid grid = NewGrid(Printer(0.3), kNoBlack);
    // Each expectation includes one pixel more than the last. The final one, pure green, is out of
    // reach because full cyan and yellow let only 0.7 * 0.7 = 0.49 of the green through.
    const uint8_t pixels[] = {255, 255, 255, 128, 128, 128, 250, 245, 250, 0, 255, 0};
    EXPECT_EQ(PSColorConvTestRun(grid.get(), pixels, 2, true), kRunPrintable);
    EXPECT_EQ(PSColorConvTestRun(grid.get(), pixels, 3, true), kRunDoubtful);
    EXPECT_EQ(PSColorConvTestRun(grid.get(), pixels, 4, true), kRunUnprintable);
    EXPECT_TRUE(NewGrid({}, kHeavyBlack)) << "black paper, and inks that change nothing";
}

} // namespace
