/*
 * Checks run lists against plain bitmaps, and swept outlines against lists written out by hand.
 * Random shapes are united as runs and also painted one over the other, and both ways must give
 * the same bits. The other tests use small shapes whose results can be worked out on paper, and
 * inputs that must be refused.
 */
#include "fontengine/run_shape.h"

#include "fontengine/error.h"
#include "fontengine/path_sweep.h"

#include <gtest/gtest.h>
#include <random>

namespace {

using Runs = std::vector<int16_t>;
// Copies into a vector with the default allocator, since vectors with different allocators cannot
// be compared.
Runs RunsOf(const FERunShape& shape) { return {shape.runs.begin(), shape.runs.end()}; }

// Each row gets four runs of up to 9 pixels, which may overlap. The largest layout is 40 by 12
// pixels, or 72 bytes, so LayOut has room.
FERunShape RandomShape(std::mt19937& random) {
    FEGlyphBitmap bitmap;
    int x = int(random() % 40) - 20, y = int(random() % 20) - 10;
    bitmap.LayOut(x, y, x + 1 + int(random() % 40), y + 1 + int(random() % 12));
    for (int row = 0; row < bitmap.height; row++)
        for (int i = 0; i < 4; i++) {
            int from = int(random() % unsigned(bitmap.width));
            FESetBits(bitmap.bits.data() + row * bitmap.rowBytes, from,
                      std::min(from + 1 + int(random() % 9), bitmap.width));
        }
    FERunShape shape;
    FEShapeFromBitmap(bitmap, &shape);
    return shape;
}

TEST(RunShape, AgreesWithItsPixels) {
    std::mt19937 random(1);
    for (int round = 0; round < 500; round++) {
        FERunShape a = RandomShape(random), b = RandomShape(random), both, back;
        int dx = int(random() % 30) - 15, dy = int(random() % 30) - 15;
        ASSERT_EQ(FEShapeUnion(a, b, dx, dy, &both), kFEDone);
        FEGlyphBitmap joined, separate;
        ASSERT_EQ(FEShapePaint(both, &joined, 1), kFEDone);
        // These bounds come from the union, so kFEDone below also shows that they leave out no
        // pixel of `a` or `b`.
        ASSERT_TRUE(separate.LayOut(both.xmin, both.ymin, both.xend, both.yend));
        ASSERT_EQ(FEShapePaint(a, &separate, 1), kFEDone);
        // Moves the place where `b` will land, instead of its runs.
        separate.xOrigin += dx;
        separate.yOrigin += dy;
        ASSERT_EQ(FEShapePaint(b, &separate, 1), kFEDone);
        ASSERT_EQ(joined.bits, separate.bits);
        FEShapeFromBitmap(joined, &back);
        // Fails if the union leaves touching runs apart, because bits cannot show a border between
        // them.
        ASSERT_EQ(RunsOf(back), RunsOf(both));
    }
}

TEST(RunShape, FitsGrayPixelsAndClips) {
    FERunShape shape;
    shape.xmin = 5, shape.xend = 9, shape.ymin = 2, shape.yend = 3;
    shape.runs = {1, 5, 9};
    FEGlyphBitmap bitmap;
    EXPECT_EQ(FEShapePaint(shape, &bitmap, 4), kFEDone);
    EXPECT_EQ(bitmap.width, 8);
    EXPECT_EQ(bitmap.height, 4);
    EXPECT_EQ(bitmap.xOrigin, -4);
    // The columns 5 and 6 are left of this layout. The columns 7 and 8 become its first two bits,
    // 0xC0.
    ASSERT_TRUE(bitmap.LayOut(7, 0, 20, 4));
    EXPECT_EQ(FEShapePaint(shape, &bitmap, 1), kFEClipped);
    EXPECT_EQ(bitmap.bits[size_t(2 * bitmap.rowBytes)], 0xC0);
    EXPECT_EQ(FEShapeUnion(shape, shape, 0, 0, &shape), kFEBadPath);
    shape.xend = 30000;
    shape.yend = 30;
    // Without a layout, painting must ask for one, and 28 rows of 3750 bytes are refused before
    // the runs are read.
    bitmap = {};
    EXPECT_EQ(FEShapePaint(shape, &bitmap, 1), kFENoBitmapRoom);
}

TEST(PathSweep, TakesEveryPixelThatIsTouched) {
    struct Case {
        std::vector<std::pair<double, double>> points;
        int firstRow;
        Runs runs;
    };
    // The second outline misses all pixel centers of row 10, but still takes the columns 3 to 8.
    const Case cases[] = {
        {{{2, 2}, {5, 2}, {5, 5}, {2, 5}}, 2, {1, 2, 5, 1, 2, 5, 1, 2, 5}},
        {{{3.5, 10.2}, {8.5, 10.2}, {8.5, 10.4}, {3.5, 10.4}}, 10, {1, 3, 9}},
        {{{0, 0}, {4, 0}, {4, 4}}, 0, {1, 0, 4, 1, 1, 4, 1, 2, 4, 1, 3, 4}},
        // This contour goes around twice in the same direction, so the inner square is inside, too.
        {{{0, 0}, {6, 0}, {6, 3}, {0, 3}, {0, 0}, {2, 1}, {4, 1}, {4, 2}, {2, 2}, {2, 1}, {0, 0}},
         0,
         {1, 0, 6, 1, 0, 6, 1, 0, 6}},
    };
    for (const Case& c : cases) {
        FEPathSweep sweep(kFixedHalf);
        for (size_t i = 0; i < c.points.size(); i++) {
            FixedPoint p = {DoubleToFixed(c.points[i].first), DoubleToFixed(c.points[i].second)};
            if (i)
                sweep.LineTo(p);
            else
                sweep.MoveTo(p);
        }
        sweep.Close();
        FERunShape shape;
        FixedRect bounds;
        EXPECT_EQ(sweep.Sweep(&shape, &bounds), kFEDone);
        EXPECT_EQ(shape.ymin, c.firstRow);
        EXPECT_EQ(RunsOf(shape), c.runs);
    }
}

// Finding the pixels of an outline with many tall lines would take minutes.
TEST(PathSweep, RefusesThousandsOfTallLines) {
    FEPathSweep sweep(kFixedHalf);
    sweep.MoveTo({0, 0});
    // Steps sideways by the smallest unit of Fixed. 89,999 lines of 2000 rows each would make
    // about 180 million visits to a row.
    for (int i = 1; i < 90000; i++) sweep.LineTo({i, i % 2 * 2000 * kFixedOne});
    FERunShape shape;
    FixedRect bounds;
    EXPECT_EQ(sweep.Sweep(&shape, &bounds), kFENoShapeRoom);
}

} // namespace
