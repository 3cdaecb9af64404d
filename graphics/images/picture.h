// An image that is being drawn, as a whole or band by band.
// Internal to graphics.
#pragma once

#include "graphics/images/resample.h"
#include "graphics/images/stencil_cache.h"
#include "graphics/paths/coverage.h"

#include <optional>

namespace graphics {

// The position of a picture on the device, and which of its rows an image record contains.
struct Frame {
    Point origin, along, down; // on the device: its first corner, the first row, the first column
    double firstRow, rowCount; // of the whole picture, in rows of the record
    bool complete;             // the record has the rows to the end

    // `matrix` maps the record's columns and rows to user space, `toDevice` that to the device. A
    // record whose matrix puts its rows into a part of the unit square is a band.
    Frame(const DRWPixelMap& image, const Matrix& matrix, const Matrix& toDevice);

    // The pixels that rows of the record can reach.
    Box Bounds(double fromRow, double toRow) const;
};

// What is drawn: a record, which the caller keeps.
struct Band {
    const DRWPixelMap& image;
    Frame frame;
    bool stencil; // paints the current color where samples are 0
    bool calibrated;
    bool blocks; // see kDRWImageBlocks

    // Where it begins, as a part of the picture's height.
    double Top() const { return (image.top - frame.firstRow) / frame.rowCount; }
};

class Picture {
public:
    struct Target {
        Box clip;
        SpanSink& sink;
        Painter& painter; // where the sink leads to
        Scanner& scanner;
        StencilCache& stencils;
    };

    // The band is the picture's first one.
    Picture(const Band& band, const Calibrations& calibrations, const DRWDeviceColors& device,
            const DRWMemObj* memory);

    // Whether a band is the next one of this picture.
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

    // Calls line(index, bytes) for the lines in the range that this band finishes.
    template <class Line>
    void EachLine(const Band& band, const Target& target, Range lines, Range columns, Line&& line);
    // The bytes of a line as colors, or as the coverage of a stencil.
    void Convert(const uint8_t* bytes, int64_t count, Rgb* pixels) const;
    Range Pixels(int32_t low, int32_t high, int32_t boxLow, int32_t boxHigh, bool back) const;

    const DRWMemObj* memory_;
    const DRWPixelMap form_; // of the first band; its pointers are not followed
    const Frame frame_;
    const bool stencil_;
    const uint8_t paper_; // the sample that a stencil leaves free
    const bool indexed_;
    const Enlarge enlarge_;
    Rgb palette_[256];
    std::optional<ColorReader> colors_; // of samples that are not indexes

    // The picture as lines of pixels: its rows, at the device's resolution.
    Layout layout_;
    Box box_ = {}; // on the device, unless tilted
    int64_t lineCount_ = 0, lineSize_ = 0;
    bool linesBack_ = false, columnsBack_ = false; // against the device's direction
    double lastTop_ = -1; // where the last band began, as a part of the picture's height
    int64_t next_ = 0;    // the first line not yet drawn
    Range columns_ = {0, 0};
    Resampler resampler_;
    Vector<Rgb> pixels_; // lines that wait for being painted
    // Tilted pictures keep the last line for the next band.
    int64_t firstKept_ = 0;
    double drawnTo_ = -1e30; // in lines
};

} // namespace graphics
