#include "graphics/images/tilted.h"

#include <algorithm>
#include <cmath>

namespace graphics {

namespace {
constexpr int32_t kChunk = 256;

// `part` of 256 parts of b.
Rgb Mix(Rgb a, Rgb b, uint32_t part) {
    const uint32_t rest = 256 - part;
    const uint32_t redBlue = ((a & 0xFF00FF) * rest + (b & 0xFF00FF) * part + 0x800080) >> 8 & 0xFF00FF;
    const uint32_t green = ((a & 0xFF00) * rest + (b & 0xFF00) * part + 0x8000) >> 8 & 0xFF00;
    return redBlue | green;
}
} // namespace

// The color between the four pixels around a place; beyond the border, that of the border.
Rgb TiltedSpans::Between(Point place) const {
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

void TiltedSpans::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    for (int32_t done = 0, part; done < count; done += part) {
        part = std::min(count - done, kChunk);
        Rgb colors[kChunk];
        uint8_t covers[kChunk];
        for (int32_t i = 0; i < part; ++i) {
            const Point place = toLines_({x + done + i + 0.5, y + 0.5});
            const bool ours = cover[done + i] && place.y >= from_ && place.y < to_;
            const Rgb pixel = ours ? Between(place) : 0;
            colors[i] = pixel;
            covers[i] = !ours      ? 0
                        : stencil_ ? uint8_t(DivideBy255(cover[done + i] * (pixel & 255)))
                                   : cover[done + i];
        }
        if (!stencil_) painter_.SetColors(colors, x + done);
        next_.Cover(y, x + done, part, covers);
    }
}

void TiltedSpans::Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) {
    uint8_t covers[kChunk];
    std::fill_n(covers, std::min(count, kChunk), cover);
    for (int32_t done = 0; done < count; done += kChunk)
        Cover(y, x + done, std::min(count - done, kChunk), covers);
}

} // namespace graphics
