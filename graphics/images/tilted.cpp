/*
 * Paints a picture at an angle by going backwards: for each device pixel of an incoming span, it
 * finds the place in the picture and interpolates the color there. Cover and Solid let Crossing
 * cut the span roughly to the lines between from_ and to_, and hand it to Paint in chunks. Paint
 * makes the exact test for each pixel and passes the coverage on to the next sink.
 */
#include "graphics/images/tilted.h"

#include <algorithm>
#include <cmath>

namespace graphics {

namespace {
constexpr int32_t kChunk = 256;

// Mixes two colors. `part` is the weight of `b`, from 0 to 256.
Rgb Mix(Rgb a, Rgb b, uint32_t part) {
    const uint32_t rest = 256 - part;
    // Red and blue share one multiplication: the weights add up to 256, so neither spills into the
    // other. The added halves round: 0 and 255 with `part` 128 give 128.
    const uint32_t redBlue = ((a & 0xFF00FF) * rest + (b & 0xFF00FF) * part + 0x800080) >> 8 & 0xFF00FF;
    const uint32_t green = ((a & 0xFF00) * rest + (b & 0xFF00) * part + 0x8000) >> 8 & 0xFF00;
    return redBlue | green;
}
} // namespace

// Returns the color at `place`, a position in columns and lines, interpolated between the four pixels around
// it.
Rgb TiltedSpans::Between(Point place) const {
    // Pixel centers lie at halves. With firstColumn 1, place.x = 3.75 becomes 2.25, which mixes
    // columns 2 and 3 with partX 64.
    const double x = place.x - 0.5 - double(lines_.firstColumn), y = place.y - 0.5 - double(lines_.firstLine);
    const double column = std::clamp(x, 0.0, double(lines_.lineSize - 1));
    const double line = std::clamp(y, 0.0, double(lines_.lineCount - 1));
    const int64_t left = int64_t(column), top = int64_t(line);
    const int64_t right = std::min(left + 1, lines_.lineSize - 1),
                  bottom = std::min(top + 1, lines_.lineCount - 1);
    const uint32_t partX = uint32_t((column - double(left)) * 256),
                   partY = uint32_t((line - double(top)) * 256);
    const Rgb *upper = lines_.pixels + top * lines_.lineSize,
              *lower = lines_.pixels + bottom * lines_.lineSize;
    return Mix(Mix(upper[left], upper[right], partX), Mix(lower[left], lower[right], partX), partY);
}

// Returns the part of a span that can lie between the lines `from_` and `to_` of the picture.
TiltedSpans::Part TiltedSpans::Crossing(int32_t y, int32_t x, int32_t count) const {
    const double start = toLines_({x + 0.5, y + 0.5}).y, step = toLines_.Delta({1, 0}).y;
    constexpr double kParallel = 1e-9;
    if (std::abs(step) < kParallel) return {0, count};
    const auto [low, high] = std::minmax({(from_ - start) / step, (to_ - start) / step});
    return {int32_t(std::clamp(low - 1, 0.0, double(count))),
            int32_t(std::clamp(high + 2, 0.0, double(count)))};
}

void TiltedSpans::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    const Part part = Crossing(y, x, count);
    for (int32_t done = part.begin; done < part.end; done += kChunk)
        Paint(y, x + done, std::min(part.end - done, kChunk), cover + done);
}

void TiltedSpans::Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) {
    const Part part = Crossing(y, x, count);
    uint8_t covers[kChunk];
    std::fill_n(covers, std::min(count, kChunk), cover);
    for (int32_t done = part.begin; done < part.end; done += kChunk)
        Paint(y, x + done, std::min(part.end - done, kChunk), covers);
}

// Paints a span of up to kChunk pixels.
void TiltedSpans::Paint(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    constexpr int64_t kPixel = 15; // nanoseconds
    cancel_.Count(kPixel * count);
    Rgb colors[kChunk];
    uint8_t covers[kChunk];
    for (int32_t i = 0; i < count; ++i) {
        const Point place = toLines_({x + i + 0.5, y + 0.5});
        // The line to_ itself is excluded, so two sinks whose ranges meet there do not both paint
        // a pixel.
        const bool ours = cover[i] && place.y >= from_ && place.y < to_;
        const Rgb pixel = ours ? Between(place) : 0;
        colors[i] = pixel;
        // The lowest byte of a stencil's pixel acts as coverage: 255 keeps `cover`, and 0 removes
        // it.
        covers[i] = !ours ? 0 : stencil_ ? uint8_t(DivideBy255(cover[i] * (pixel & 255))) : cover[i];
    }
    if (!stencil_) painter_.SetColors(colors, x);
    next_.Cover(y, x, count, covers);
}

} // namespace graphics
