// The scan converter for Type 1 glyphs, which converts outlines to pixels.
//
// Usually, a pixel is set if its center is inside the outline, according to the non-zero winding rule. In
// addition, each part of a row or column that is inside the outline gets at least one pixel, so that no part
// of a glyph vanishes.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/path.h"
#include "fontengine/type1/crossings.h"
#include "fontengine/type1/gap_patterns.h"
#include "fontengine/type1/orientation.h"

#include <array>

class FEScanConverter final : public FEPathProcs {
public:
    struct Options {
        Fixed flatness = kFixedHalf;
        // `thinStrokes` is set if stems are one pixel wide. Slanted strokes are then made thinner, or they
        // would get two pixels in most rows. `darken` is `darkenX` of FEDeviceParams.
        bool thinStrokes = false;
        Fixed darken = kFixedOne;
        // Whether narrow gaps between strokes are kept open.
        bool openGaps = false;
        FEOrientation orient;
    };

    void Start(const Options& options);

    void MoveTo(FixedPoint to) override;
    void LineTo(FixedPoint to) override;
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override;
    void Close() override;

    // Stores the pixels of the glyph in the orientation of the device. Raises an FEError if the glyph is too
    // large or too complex.
    void Finish(FERunShape* shape);

private:
    struct Segment {
        FixedPoint from, to;
    };

    struct Pixel {
        int x, y;
    };

    struct Pixels {
        int first, end;
    };

    Pixels PixelsOf(const FECrossings::Crossing& from, const FECrossings::Crossing& to, bool row) const;
    void FindCrossings(FECrossings* lines, bool rows) const;
    void PaintRows();
    void MendColumns();
    void OpenGaps();

    int Left() const { return -pixels_.xOrigin; }
    int Top() const { return -pixels_.yOrigin; }
    uint8_t* Row(int y) { return pixels_.bits.data() + size_t(y - Top()) * size_t(pixels_.rowBytes); }
    bool HasPixel(Pixel p) { // false outside the bitmap
        int x = p.x - Left(), y = p.y - Top();
        return x >= 0 && y >= 0 && x < pixels_.width && y < pixels_.height &&
               Row(p.y)[x / 8] >> (7 - x % 8) & 1;
    }

    Options options_;
    std::array<Fixed, 6> thinning_ = {}; // how much is cut off at the ends of a thin span, by slope
    std::vector<Segment, RTAllocator<Segment>> segments_;
    FixedPoint start_ = {}, current_ = {};
    FixedPoint low_ = {}, high_ = {}; // bounding box of all points
    FECrossings rows_, columns_;
    FEGlyphBitmap pixels_, oriented_;
    std::vector<size_t> contours_; // index behind the last segment of each finished contour
    FEGapPatterns gaps_;
};
