// An image that is being drawn, as a whole or band by band.
// Internal to graphics.
#pragma once

#include "graphics/images/resample.h"
#include "graphics/images/stencil_cache.h"
#include "graphics/paths/coverage.h"

#include <optional>

namespace graphics {

// The position of a picture on the device, and which of its rows a DRWPixelMap contains.
struct Frame {
    // `origin` is the corner of the picture on the device where its first row begins. `along` and `down` are
    // the vectors from there along the first row and the first column.
    Point origin, along, down;
    double firstRow, rowCount; // rows of the whole picture, numbered as in the DRWPixelMap
    bool complete;             // whether the DRWPixelMap contains the last row of the picture

    // `matrix` maps columns and rows of `image` to user space, and `toDevice` maps user space to the device.
    // If `matrix` puts the rows into only a part of the unit square, `image` is a band of a larger picture.
    Frame(const DRWPixelMap& image, const Matrix& matrix, const Matrix& toDevice);

    // Returns a box around all device pixels that the rows from `fromRow` to `toRow` can touch.
    Box Bounds(double fromRow, double toRow) const;
};

// What a call of DRWImage draws: a picture or a band (consecutive rows) of one. The caller owns `image`.
struct Band {
    const DRWPixelMap& image;
    Frame frame;
    bool stencil; // see kDRWImageMask
    bool calibrated;
    bool blocks; // see kDRWImageBlocks

    // Returns where the band begins, as a fraction of the picture's height.
    double Top() const { return (image.top - frame.firstRow) / frame.rowCount; }
};

class Picture {
public:
    struct Target {
        Box clip;
        SpanSink& sink;
        Painter& painter; // the last sink of the chain that begins with `sink`
        Scanner& scanner;
        StencilCache& stencils;
    };

    // Prepares a picture whose first band is `band`. Then call Draw for each visible band, including this
    // one.
    Picture(const Band& band, const Calibrations& calibrations, const DRWDeviceColors& device,
            const DRWMemObj* memory);

    // Returns whether `band` is a later band of this picture.
    bool GoesOn(const Band& band) const;
    void Draw(const Band& band, const Target& target);

private:
    enum class Layout { Upright, Turned, Tilted };
    struct Range {
        int64_t begin, end;
        friend bool operator==(const Range&, const Range&) = default;
    };

    bool CopyPixels(const Band& band, const Target& target, const Box& seen) const;
    bool DrawSmallStencil(const Band& band, const Target& target, const Box& seen);
    void DrawUpright(const Band& band, const Target& target);
    void DrawTurned(const Band& band, const Target& target);
    void DrawTilted(const Band& band, const Target& target);

    // Scales the rows of `band` to lines of pixels. Calls line(index, bytes) for each line in the range
    // `lines` that this band completes. `bytes` has the pixels in the range `columns`.
    template <class Line>
    void EachLine(const Band& band, const Target& target, Range lines, Range columns, Line&& line);
    // Converts the bytes of pixels to colors or, in a stencil, to coverage values.
    void Convert(const uint8_t* bytes, int64_t count, Rgb* pixels) const;
    Range ToRange(int32_t low, int32_t high, int32_t boxLow, int32_t boxHigh, bool back) const;

    const DRWMemObj* memory_;
    const DRWPixelMap form_; // the first band; its pointers may be invalid by now
    const Frame frame_;
    const bool stencil_;
    const uint8_t paper_; // in a stencil, the byte of samples that are not painted
    const bool indexed_;
    const Enlarge enlarge_;
    Rgb palette_[256];
    std::optional<ColorReader> colors_; // null for stencils and palettes

    // The picture is first scaled to `lineCount_` lines of `lineSize_` pixels. The lines are parallel to the
    // rows of the picture. If the picture is upright or turned by 90 degrees, these pixels are those of the
    // device. If it is tilted, the pixels of the device are interpolated from them.
    Layout layout_;
    Box box_ = {}; // position on the device; unused if the picture is tilted
    int64_t lineCount_ = 0, lineSize_ = 0;
    // Whether device coordinates decrease from one line, or one column, to the next.
    bool linesBack_ = false, columnsBack_ = false;
    double lastTop_ = -1; // Top() of the last band
    int64_t next_ = 0;    // the first line that was not drawn yet
    Range columns_ = {0, 0};
    Resampler resampler_;
    Vector<Rgb> pixels_; // lines that have not been painted yet
    // The number of the first line in pixels_. For a tilted picture, pixels_ still has the last line of the
    // band before, to interpolate between the two bands.
    int64_t firstKept_ = 0;
    double drawnTo_ = -1e30; // number of lines up to which a tilted picture is painted
};

} // namespace graphics
