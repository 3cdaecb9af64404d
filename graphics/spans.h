// Every shape reaches the pixels as rows of spans, which are passed from one sink to the next.
//
// The scan converter, images and masks give their pixels as spans with a coverage (0 none,
// 255 full). On the way clips lower the coverage; a painter at the end mixes its ink into
// the pixels, or a recorder keeps them as a new clip. Spans of one row come from left to
// right, rows come one after the other. Pictures that are turned by 90 degrees are an
// exception: they come in vertical strips, which can begin at the right side. They are only
// painted, never recorded.
// Internal to graphics.
#pragma once

#include <cstdint>

namespace graphics {

class SpanSink {
public:
    // `count` is at least 1, `cover` at least 1.
    virtual void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) = 0;
    virtual void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) = 0;

protected:
    ~SpanSink() = default;
};

// The exact quotient, rounded, for products of two bytes.
constexpr uint32_t DivideBy255(uint32_t product) { return (product + 128 + ((product + 128) >> 8)) >> 8; }

} // namespace graphics
