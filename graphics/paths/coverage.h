// The scan converter. It calculates how much of each pixel lies inside a shape.
//
//     scanner.Scan(box, FillRule::NonZero, sink, [&](Scanner& lines) {
//       lines.Line(a, b);
//       lines.Line(b, c);
//       lines.Line(c, a);
//     });
//
// The order of the lines does not matter. If two parts of a shape share an edge, but go along it in opposite
// directions, there is no seam between them. The method is explained in coverage.cpp.
// Internal to graphics.
#pragma once

#include "graphics/cancel.h"
#include "graphics/geometry.h"
#include "graphics/memory.h"
#include "graphics/spans.h"

#include <span>

namespace graphics {

Box PixelsAround(std::span<const Point> points); // empty if there are no points

enum class FillRule { NonZero, EvenOdd };

class Scanner {
public:
    explicit Scanner(const DRWMemObj* memory)
        : cells_(Allocator<int32_t>(memory)), touched_(Allocator<uint64_t>(memory)),
          covers_(Allocator<uint8_t>(memory)) {}

    // Sends the pixels of `box` that are covered by a shape to `sink`. A large box is divided into bands. For
    // each band, lines(*this) is called, and must add all lines of the shape. The outlines of the shape must
    // be closed.
    template <class Lines> void Scan(const Box& box, FillRule rule, SpanSink& sink, Lines&& lines) {
        for (int32_t top = box.top; top < box.bottom; top += height_) {
            BeginBand(box, top);
            lines(*this);
            Sweep(rule, sink);
        }
    }

    void Line(Point from, Point to);

    CancelCheck cancel; // counts the time for all drawing of the port, except that of the Stroker

    // These functions return the sides of the current band. The caller of Line can leave out lines that are
    // completely above, below or to the right of the band.
    double Left() const { return left_; }
    double Top() const { return top_; }
    double Right() const { return left_ + width_; }
    double Bottom() const { return top_ + height_; }

private:
    void BeginBand(const Box& box, int32_t top);
    void ClippedLine(Point from, Point to);
    void InnerLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1);
    void RowLine(int32_t row, int32_t x0, int32_t x1, int32_t dy);
    void Touch(int32_t row, int32_t first, int32_t last);
    void Sweep(FillRule rule, SpanSink& sink);

    int32_t left_ = 0, top_ = 0, width_ = 0, height_ = 0;
    int32_t stride_ = 0; // number of cells in a row of pixels
    int32_t words_ = 0;  // number of elements in touched_ for a row of pixels
    bool clean_ = true;
    Vector<int32_t> cells_;    // see coverage.cpp; all zero between two bands
    Vector<uint64_t> touched_; // a bit for each group of cells that a line has changed
    Vector<uint8_t> covers_;   // coverage of the current row
};

} // namespace graphics
