// Spans are runs of pixels in a row, with a coverage from 0 (none) to 255 (full). Every shape is drawn as
// spans, which go through a chain of sinks.
//
// The scan converter, boxes, images and masks produce the spans. On the way, clips reduce the coverage. The
// last sink is a Painter, which mixes its color into the pixels, or a Shape, which stores the spans as a new
// clip.
//
// Spans come row by row, and from left to right in each row. Only images that are turned by 90 degrees come
// in vertical strips, which can begin at the right side. They are never stored.
// Internal to graphics.
#pragma once

#include <cstdint>

namespace graphics {

class SpanSink {
public:
    // Draws `count` pixels of the row `y`, from the column `x` on, all with the coverage `cover`. `count` and
    // `cover` are at least 1.
    virtual void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) = 0;
    // Draws `count` pixels of the row `y`, from the column `x` on. `cover` has their coverage.
    virtual void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) = 0;

protected:
    ~SpanSink() = default;
};

// Returns `product` / 255, correctly rounded. `product` is the product of two numbers from 0 to 255.
constexpr uint32_t DivideBy255(uint32_t product) { return (product + 128 + ((product + 128) >> 8)) >> 8; }

} // namespace graphics
