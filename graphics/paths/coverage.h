// The scan converter: how much of each pixel lies inside a shape, by exact area.
//
//     scanner.Scan(box, FillRule::NonZero, sink, [&](Scanner& lines) {
//       lines.Line(a, b);
//       lines.Line(b, c);
//       lines.Line(c, a);
//     });
//
// Each line adds to the cells that it crosses how much area lies to its right; the running sum
// along a row is then the coverage. An edge that two shapes share in opposite directions
// cancels exactly, so adjacent shapes leave no seam, and the order of lines has no influence on
// the result.
// Internal to graphics.
#pragma once

#include "graphics/cancel.h"
#include "graphics/geometry.h"
#include "graphics/memory.h"
#include "graphics/spans.h"

#include <span>

namespace graphics {

Box PixelsAround(std::span<const Point> points); // empty if there are none

enum class FillRule { NonZero, EvenOdd };

class Scanner {
public:
    explicit Scanner(const DRWMemObj* memory)
        : cells_(Allocator<int32_t>(memory)), touched_(Allocator<uint64_t>(memory)),
          covers_(Allocator<uint8_t>(memory)) {}

    // Gives the sink the pixels of `box` that the shape covers. `lines` must add all lines of
    // closed outlines each time it is called: a large box is done in several bands.
    template <class Lines> void Scan(const Box& box, FillRule rule, SpanSink& sink, Lines&& lines) {
        for (int32_t top = box.top; top < box.bottom; top += height_) {
            BeginBand(box, top);
            lines(*this);
            Sweep(rule, sink);
        }
    }

    void Line(Point from, Point to);

    CancelCheck cancel; // counts lines and rows, and all that the port paints

    // What the present band can see: whatever lies wholly above, below or to the right of it
    // need not be added.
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
    int32_t stride_ = 0; // cells in a row
    int32_t words_ = 0;  // of touched_ in a row
    bool clean_ = true;
    Vector<int32_t> cells_;    // all zero between two bands
    Vector<uint64_t> touched_; // a bit for each group of cells that a line has changed
    Vector<uint8_t> covers_;   // of the row being swept
};

} // namespace graphics
