// Anti-aliased clips, and the sinks that reduce the coverage of the spans that pass through them.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"
#include "graphics/memory.h"
#include "graphics/spans.h"

namespace graphics {

// A shape that is stored as spans. Its memory depends on the length of its outline, not on its area. Send all
// spans of the shape before you read it.
class Shape final : public SpanSink {
public:
    Shape(const DRWMemObj* memory, const Box& box);

    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

    struct Span {
        int32_t x, end;
        // The index of the span's first coverage value in covers_. If all pixels of the span have the same
        // coverage c, this is -1 - c instead.
        int32_t covers;
    };
    // RowBegin returns the first span of the row `y`, and RowEnd the position after its last span. The spans
    // are ordered from left to right.
    const Span* RowBegin(int32_t y) const { return spans_.data() + RowStart(int64_t(y) - box_.top); }
    const Span* RowEnd(int32_t y) const { return spans_.data() + RowStart(int64_t(y) - box_.top + 1); }
    const uint8_t* Covers(const Span& span) const { return &covers_[span.covers]; }

    // Returns 1 if `box` is inside the shape, -1 if it is outside, and 0 otherwise.
    int Classify(const Box& box) const;

    // Returns the estimated nanoseconds for storing the spans, but not for producing them.
    int64_t Work() const { return int64_t(rows_.size() * 20 + spans_.size() * 50 + covers_.size() * 2); }

private:
    size_t RowStart(int64_t row) const;
    void Add(int32_t y, int32_t x, int32_t end, int32_t covers);

    Box box_;
    Vector<uint32_t> rows_; // for each row so far, the index of its first span
    Vector<Span> spans_;
    Vector<uint8_t> covers_;
};

// A sink that clips spans to a shape. It passes on the parts that lie inside, and multiplies their coverage
// by that of the shape.
class ClippedSpans final : public SpanSink {
public:
    ClippedSpans(const Shape& shape, SpanSink& next) : shape_(shape), next_(next) {}
    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

    int64_t Work() const { return visited_ * 4; } // estimated nanoseconds of clipping, without the next sink

private:
    template <class Part> void EachPart(int32_t y, int32_t x, int32_t count, Part&& part);

    const Shape& shape_;
    SpanSink& next_;
    int32_t row_ = INT32_MIN;            // the row that place_ belongs to
    const Shape::Span* place_ = nullptr; // the shape's span where the next search begins
    int64_t visited_ = 0;                // number of the shape's spans that were looked at
};

// A sink that passes on the parts of spans that lie inside any of several boxes, such as the visible parts of
// a window. The boxes must be sorted by their `top`.
class VisibleSpans final : public SpanSink {
public:
    VisibleSpans(const Box* boxes, int32_t count, SpanSink& next)
        : boxes_(boxes), count_(count), next_(next) {}
    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

private:
    template <class Part> void EachPart(int32_t y, int32_t x, int32_t count, Part&& part);

    const Box* boxes_;
    int32_t count_;
    SpanSink& next_;
};

// A sink that makes hard edges: it fills pixels that are at least half covered.
class HardSpans final : public SpanSink {
public:
    explicit HardSpans(SpanSink& next) : next_(next) {}
    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

private:
    SpanSink& next_;
};

} // namespace graphics
