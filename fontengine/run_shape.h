// Glyphs as pixels: run-length shapes and one-bit bitmaps.
//
// Glyph masks travel through the engine as run-length shapes. Device rows are counted
// downwards for upright text (the caller's matrix has a negative d), so that the first
// row of a shape or bitmap is the top one.
#pragma once

#include "support/fixed.h"
#include "support/memory.h"

#include <vector>

// For each row from ymin to yend - 1, `runs` holds a count n and n pairs of columns
// (start, end), end exclusive, in order and never touching.
struct FERunShape {
    int16_t xmin = 0, xend = 0;
    int16_t ymin = 0, yend = 0;
    std::vector<int16_t, RTAllocator<int16_t>> runs;

    bool Empty() const { return xmin == xend || ymin == yend; }
};

// Rows are whole 16-bit words; the leftmost pixel is the most significant bit of a byte.
// A pixel (x, y) of the device lies at (x + xOrigin, y + yOrigin) in the bitmap.
struct FEGlyphBitmap {
    int32_t width = 0, height = 0;
    int32_t rowBytes = 0; // 0: not laid out yet
    int32_t xOrigin = 0, yOrigin = 0;
    std::vector<uint8_t, RTAllocator<uint8_t>> bits;

    // Clears and lays out a bitmap for the pixels of a device box. False when it would be
    // larger than the engine builds.
    bool LayOut(int32_t xmin, int32_t ymin, int32_t xend, int32_t yend);
};

// The largest bitmap that the engine builds. Larger text is drawn in another way.
inline constexpr int32_t kFEMaxBitmapBytes = 32736;

// Paints a shape. A bitmap with no layout yet gets one that fits: exactly in gray mode 1,
// with sides on multiples of 2 or 4 pixels in gray modes 2 and 4. A bitmap with a layout
// keeps its contents and takes what falls inside it. kFEDone, kFEClipped or
// kFENoBitmapRoom.
int FEShapePaint(const FERunShape& shape, FEGlyphBitmap* bitmap, int grayMode);

void FEShapeFromBitmap(const FEGlyphBitmap& bitmap, FERunShape* shape);

// a together with b moved by (dx, dy). The result may be neither of them: kFEBadPath.
int FEShapeUnion(const FERunShape& a, const FERunShape& b, int dx, int dy, FERunShape* result);

// Leaves the rows from ymin to yend - 1, without empty ones and empty columns at the sides.
void FEShapeCut(FERunShape* shape, int ymin, int yend);

// Sets the pixels [start, end) of a row. At least one.
void FESetBits(uint8_t* row, int start, int end);
