// Setting pixels: filled boxes, polygons, masks and the pixels of lines, inside a clip area.
//
// Coordinates are device pixels and grow downwards. Everything is exact: a line has the same pixels in
// both directions and whatever part of it is visible.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/area.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace platform {

// How a pixel is changed.
struct Ink {
    uint32_t color = 0;    // 0xRRGGBB
    bool invert = false;   // target = not (target xor color): twice brings it back
    bool halftone = false; // every other pixel only,
    bool fillBack = false; // and the others in `back`
    uint32_t back = 0;
    int32_t phase = 0; // the halftone has the pixels where x + y + phase is even
};

struct Canvas {
    uint32_t* data = nullptr; // of the pixel (0, 0)
    ptrdiff_t stride = 0;     // pixels from row to row
    const Area* clip = nullptr;
    Box changed = {};

    uint32_t* At(int32_t x, int32_t y) const { return data + y * stride + x; }
    void Touch(const Box& box);

    void Fill(const Box& box, const Ink& ink);
    void Fill(const Area& area, const Ink& ink);
    // Coverage 0 to 255 in rows of `width`.
    void Mask(int32_t x, int32_t y, int32_t width, int32_t height, const uint8_t* coverage,
              ptrdiff_t rowBytes, const Ink& ink);
};

// What an anti-aliased shape covers of a pixel whose middle is so far outside of it.
inline uint8_t Coverage(double distance) {
    return uint8_t(std::lround(255 * std::clamp(0.5 - distance, 0.0, 1.0)));
}

using Outline = std::vector<Point>;

// The pixels inside outlines, as far as they lie in `bounds`. Points are pixel corners, or
// with `centers` the middles of pixels.
Area Inside(const std::vector<Outline>& outlines, bool winding, bool centers, const Box& bounds);
// The pixels of a line, both ends included. The pen is a square; the points are its upper left corner.
void AddLine(Point from, Point to, int32_t pen, const Box& bounds, std::vector<Box>& pixels);

} // namespace platform
