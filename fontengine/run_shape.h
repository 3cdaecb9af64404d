// Glyphs as pixels: run-length shapes and one-bit bitmaps.
//
// For upright text, the rows of the device are counted downwards (the caller's matrix has a negative d), so
// the first row of a shape or bitmap is the top one.
#pragma once

#include "support/fixed.h"
#include "support/memory.h"

#include <vector>

// The pixels of a glyph in run-length form. For each row from `ymin` to `yend` - 1, `runs` has the number of
// runs, and the start and end column of each. The end column does not belong to the run. The runs of a row
// are in ascending order and do not touch each other.
struct FERunShape {
    int16_t xmin = 0, xend = 0;
    int16_t ymin = 0, yend = 0;
    std::vector<int16_t, RTAllocator<int16_t>> runs;

    bool Empty() const { return xmin == xend || ymin == yend; }
};

// The pixels of a glyph as a bitmap. The leftmost pixel of a row is the most significant bit of its first
// byte. LayOut gives each row a whole number of 16-bit words. The pixel (x, y) of the device is at (x +
// xOrigin, y + yOrigin) in the bitmap.
struct FEGlyphBitmap {
    int32_t width = 0, height = 0;
    int32_t rowBytes = 0; // 0 if the bitmap has no layout yet
    int32_t xOrigin = 0, yOrigin = 0;
    std::vector<uint8_t, RTAllocator<uint8_t>> bits;

    // Allocates and clears the pixels from (`xmin`, `ymin`) to (`xend` - 1, `yend` - 1) of the device.
    // Returns false if the bitmap would be larger than kFEMaxBitmapBytes.
    bool LayOut(int32_t xmin, int32_t ymin, int32_t xend, int32_t yend);
};

// The size of the largest bitmap that the engine builds, in bytes. For a larger glyph, FEBuildCharBox can
// build the pixels in run-length form, and FEBuildCharPathTT the outline.
inline constexpr int32_t kFEMaxBitmapBytes = 32736;

// Paints a shape into a bitmap. If the bitmap has no layout yet, it gets one that fits the shape. In the gray
// modes 2 and 4, the sides of this layout are at multiples of 2 or 4. If the bitmap has a layout, it keeps
// its contents, and parts of the shape that are outside it are cut off. Returns kFEDone, kFEClipped if a part
// was cut off, or kFENoBitmapRoom if the bitmap would be too large.
int FEShapePaint(const FERunShape& shape, FEGlyphBitmap* bitmap, int grayMode);

void FEShapeFromBitmap(const FEGlyphBitmap& bitmap, FERunShape* shape);

// Combines the shape `a` with the shape `b`, which is moved by (`dx`, `dy`). Returns kFEBadPath if `result`
// is `a` or `b`.
int FEShapeUnion(const FERunShape& a, const FERunShape& b, int dx, int dy, FERunShape* result);

// Removes all rows of a shape except those from `ymin` to `yend` - 1. Then removes empty rows and columns at
// its sides.
void FEShapeCut(FERunShape* shape, int ymin, int yend);

// Sets the pixels from `start` to `end` - 1 in a row of a bitmap. There must be at least one pixel to set.
void FESetBits(uint8_t* row, int start, int end);
