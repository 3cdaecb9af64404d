// Anti-aliased clips, and the sinks that reduce the coverage of the spans that pass through them.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"
#include "graphics/memory.h"
#include "graphics/spans.h"

namespace graphics {

// A shape kept as the spans that it was made of, so it costs as much as its outline is long.
// Made once by sending it spans, then only read.
class Shape final : public SpanSink {
public:
    Shape(const DRWMemObj* memory, const Box& box);

    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

    struct Span {
        int32_t x, end;
        int32_t
            covers; // where its coverage begins in Covers(), or -1 - coverage when it is the same everywhere
    };
    // The spans of a row, from left to right.
    const Span* RowBegin(int32_t y) const { return spans_.data() + RowStart(int64_t(y) - box_.top); }
    const Span* RowEnd(int32_t y) const { return spans_.data() + RowStart(int64_t(y) - box_.top + 1); }
    const uint8_t* Covers(const Span& span) const { return &covers_[span.covers]; }

    // -1: the box lies outside, 1: inside, 0: partly.
    int Classify(const Box& box) const;

    // Nanoseconds that making it has taken, about, beside the lines.
    int64_t Work() const { return int64_t(rows_.size() * 20 + spans_.size() * 50 + covers_.size() * 2); }

private:
    size_t RowStart(int64_t row) const;
    void Add(int32_t y, int32_t x, int32_t end, int32_t covers);

    Box box_;
    Vector<uint32_t> rows_; // first span of each row begun so far; the last one ends with spans_
    Vector<Span> spans_;
    Vector<uint8_t> covers_;
};

// Passes on the part of each span that lies inside a shape.
class ClippedSpans final : public SpanSink {
public:
    ClippedSpans(const Shape& shape, SpanSink& next) : shape_(shape), next_(next) {}
    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

    int64_t Work() const { return visited_ * 4; } // nanoseconds, about, beside that of the next sink

private:
    template <class Part> void EachPart(int32_t y, int32_t x, int32_t count, Part&& part);

    const Shape& shape_;
    SpanSink& next_;
    int32_t row_ = INT32_MIN;            // the row of
    const Shape::Span* place_ = nullptr; // the first span that can matter for the rest of it
    int64_t visited_ = 0;                // spans of the shape
};

// Passes on the part of each span that lies in one of several boxes.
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

// Makes hard edges: a pixel counts when half of it is covered.
class HardSpans final : public SpanSink {
public:
    explicit HardSpans(SpanSink& next) : next_(next) {}
    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

private:
    SpanSink& next_;
};

} // namespace graphics
