// Setting pixels: filled boxes, polygons, masks and lines, inside a clip area.
//
// Coordinates are device pixels and grow downwards. A line has the same pixels in both directions, even if
// only a part of it is visible.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/area.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace platform {

// How drawing changes a pixel.
struct Ink {
    uint32_t color = 0;    // 0xRRGGBB
    bool invert = false;   // the pixel becomes not (pixel xor color)
    bool halftone = false; // draws only every other pixel
    bool fillBack = false; // draws the other pixels in the color `back`
    uint32_t back = 0;
    int32_t phase = 0; // the halftone draws the pixels where x + y + phase is even
};

struct Canvas {
    uint32_t* data = nullptr; // the pixel (0, 0)
    ptrdiff_t stride = 0;     // pixels from one row to the next
    const Area* clip = nullptr;
    Box changed = {};

    uint32_t* At(int32_t x, int32_t y) const { return data + y * stride + x; }
    void Touch(const Box& box);

    void Fill(const Box& box, const Ink& ink);
    void Fill(const Area& area, const Ink& ink);
    // Draws through a mask. `coverage` has a number from 0 to 255 for each pixel, in rows of `rowBytes`
    // bytes.
    void Mask(int32_t x, int32_t y, int32_t width, int32_t height, const uint8_t* coverage,
              ptrdiff_t rowBytes, const Ink& ink);
};

// Returns how much of a pixel a smooth shape covers, from 0 to 255. `distance` is the distance from the shape
// to the middle of the pixel, in pixels. It is negative if the middle is inside the shape.
inline uint8_t Coverage(double distance) {
    return uint8_t(std::lround(255 * std::clamp(0.5 - distance, 0.0, 1.0)));
}

using Outline = std::vector<Point>;

// Returns the pixels inside outlines, as far as they lie in `bounds`. The points of an outline are the
// corners of pixels, or their middles if `centers` is true.
Area Inside(const std::vector<Outline>& outlines, bool winding, bool centers, const Box& bounds);
// Adds the pixels of a line to `pixels`, including both ends. The pen is a square with the side `pen`, and
// `from` and `to` are the positions of its upper left corner.
void AddLine(Point from, Point to, int32_t pen, const Box& bounds, std::vector<Box>& pixels);

} // namespace platform
