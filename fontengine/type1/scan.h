// The scan converter of Type 1 glyphs.
//
// A pixel is set when its center lies inside the outline (by the non-zero rule). So that no
// part of a glyph vanishes, every interior span of a row or column gets at least one pixel: a
// hairline is one pixel thick wherever it lies, and slanted strokes have no gaps.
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
        // Stems are one pixel wide: slanted strokes, which would get two pixels in most rows, are
        // thinned to match. The factor is that of the device, see FEDeviceParams.
        bool thinStrokes = false;
        Fixed darken = kFixedOne;
        // Narrow gaps between strokes are kept open.
        bool openGaps = false;
        FEOrientation orient;
    };

    void Start(const Options& options);

    void MoveTo(FixedPoint to) override;
    void LineTo(FixedPoint to) override;
    void CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) override;
    void Close() override;

    // The pixels, oriented. Raises an FEError when the glyph is too large or too complex.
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
    bool HasPixel(Pixel p) { // false outside
        int x = p.x - Left(), y = p.y - Top();
        return x >= 0 && y >= 0 && x < pixels_.width && y < pixels_.height &&
               Row(p.y)[x / 8] >> (7 - x % 8) & 1;
    }

    Options options_;
    std::array<Fixed, 6> thinning_ = {}; // of a span's ends, by slope
    std::vector<Segment, RTAllocator<Segment>> segments_;
    FixedPoint start_ = {}, current_ = {};
    FixedPoint low_ = {}, high_ = {}; // of all points
    FECrossings rows_, columns_;
    FEGlyphBitmap pixels_, oriented_;
    std::vector<size_t> contours_; // where the finished ones end
    FEGapPatterns gaps_;
};
