// Sets pixels. Each pixel of a line is computed from the ends of the line, with 64 bits.
#include "platform/windows/drawing/raster.h"

#include <algorithm>
#include <cstdlib>

namespace platform {

namespace {

// The largest coordinate. Larger ones are never visible, and are replaced by this limit, so that products fit
// into 64 bits.
constexpr int32_t kFar = 1 << 26;

Point Limited(Point p) { return {std::clamp(p.x, -kFar, kFar), std::clamp(p.y, -kFar, kFar)}; }

void Put(uint32_t* pixel, int32_t x, int32_t y, const Ink& ink) {
    uint32_t color = ink.color;
    if (ink.halftone && (x + y + ink.phase) & 1) {
        if (!ink.fillBack) return;
        color = ink.back;
    }
    *pixel = ink.invert ? (*pixel ^ ~color) & 0xFFFFFF : color;
}

int64_t FloorDiv(int64_t a, int64_t b) { // b > 0
    return a >= 0 ? a / b : -((-a + b - 1) / b);
}

// Calls `pixel(x, y)` for each pixel of a line, except for those outside `box`.
template <class Pixel> void WalkLine(Point from, Point to, const Box& box, Pixel pixel) {
    from = Limited(from), to = Limited(to);
    bool steep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
    // Walks along the longer axis, always in the same direction. So a line has the same pixels if its ends
    // are exchanged.
    if (steep ? to.y < from.y : to.x < from.x) std::swap(from, to);
    int64_t start = steep ? from.y : from.x, end = steep ? to.y : to.x;
    int64_t other = steep ? from.x : from.y, length = end - start;
    int64_t rise = steep ? to.x - from.x : to.y - from.y;
    int64_t low = steep ? box.top : box.left, high = steep ? box.bottom : box.right;
    int64_t otherLow = steep ? box.left : box.top, otherHigh = steep ? box.right : box.bottom;

    int64_t first = std::max(start, low), last = std::min(end, high - 1);
    if (first > last) return;
    // Along the shorter axis, the line begins at the coordinate `other`, and `step` is the distance of the
    // current pixel from there. At `first`, this distance is round(rise * (first - start) / length), with
    // halves rounded up.
    int64_t scaled = 2 * rise * (first - start) + length;
    int64_t step = length ? FloorDiv(scaled, 2 * length) : 0;
    int64_t rest = scaled - step * 2 * length;
    for (int64_t i = first; i <= last; i++) {
        int64_t at = other + step;
        if (at >= otherLow && at < otherHigh) pixel(int32_t(steep ? at : i), int32_t(steep ? i : at));
        rest += 2 * rise;
        while (rest >= 2 * length && length) rest -= 2 * length, step++;
        while (rest < 0) rest += 2 * length, step--;
    }
}

} // namespace

void Canvas::Touch(const Box& box) {
    if (Empty(box)) return;
    if (Empty(changed))
        changed = box;
    else
        changed = {std::min(changed.left, box.left), std::min(changed.top, box.top),
                   std::max(changed.right, box.right), std::max(changed.bottom, box.bottom)};
}

void Canvas::Fill(const Box& box, const Ink& ink) {
    for (const Box& visible : clip->Boxes()) {
        if (visible.top >= box.bottom) break;
        Box part = Common(box, visible);
        if (Empty(part)) continue;
        for (int32_t y = part.top; y < part.bottom; y++) {
            uint32_t* row = At(part.left, y);
            if (!ink.halftone && !ink.invert)
                std::fill_n(row, part.right - part.left, ink.color);
            else
                for (int32_t x = part.left; x < part.right; x++) Put(row++, x, y, ink);
        }
        Touch(part);
    }
}

void Canvas::Fill(const Area& area, const Ink& ink) {
    for (const Box& box : area.Boxes()) Fill(box, ink);
}

void Canvas::Mask(int32_t left, int32_t top, int32_t width, int32_t height, const uint8_t* coverage,
                  ptrdiff_t rowBytes, const Ink& ink) {
    Box box = {left, top, left + width, top + height};
    for (const Box& visible : clip->Boxes()) {
        Box part = Common(box, visible);
        if (Empty(part)) continue;
        for (int32_t y = part.top; y < part.bottom; y++) {
            const uint8_t* from = coverage + (y - top) * rowBytes + (part.left - left);
            uint32_t* pixel = At(part.left, y);
            for (int32_t x = part.left; x < part.right; x++, pixel++) {
                uint32_t c = *from++;
                if (ink.invert || ink.halftone) {
                    if (c >= 128) Put(pixel, x, y, ink);
                    continue;
                }
                if (!c) continue;
                if (c == 255) {
                    *pixel = ink.color;
                    continue;
                }
                // Mixes two color channels at a time. `c` becomes the weight of the new color, in 256ths.
                c += c >> 7;
                uint32_t old = *pixel;
                uint32_t redBlue = (ink.color & 0xFF00FF) * c + (old & 0xFF00FF) * (256 - c) + 0x800080;
                uint32_t green = (ink.color & 0xFF00) * c + (old & 0xFF00) * (256 - c) + 0x8000;
                *pixel = (redBlue >> 8 & 0xFF00FF) | (green >> 8 & 0xFF00);
            }
        }
        Touch(part);
    }
}

void AddLine(Point from, Point to, int32_t pen, const Box& bounds, std::vector<Box>& pixels) {
    const size_t before = pixels.size();
    const int32_t more = pen - 1;
    WalkLine(from, to, {bounds.left - more, bounds.top - more, bounds.right, bounds.bottom},
             [&](int32_t x, int32_t y) {
                 if (pixels.size() > before && pixels.back().top == y && pixels.back().right == x)
                     pixels.back().right = x + 1;
                 else
                     pixels.push_back({x, y, x + 1, y + 1});
             });
    for (size_t i = before; i < pixels.size(); i++) pixels[i].right += more, pixels[i].bottom += more;
}

Area Inside(const std::vector<Outline>& outlines, bool winding, bool centers, const Box& bounds) {
    struct Crossing {
        int32_t y, x; // `x` is the first pixel to the right of the edge
        int32_t direction;
    };
    std::vector<Crossing> crossings;
    // The distance from a point to the middle of the pixel with the same coordinates, in half pixels. It is 0
    // if the points are the middles of pixels.
    int64_t half = centers ? 0 : 1;
    for (const Outline& outline : outlines) {
        for (size_t i = 0; i < outline.size(); i++) {
            Point a = Limited(outline[i]), b = Limited(outline[(i + 1) % outline.size()]);
            int32_t direction = 1;
            if (a.y > b.y) std::swap(a, b), direction = -1;
            int32_t first = std::max(a.y, bounds.top),
                    last = std::min(b.y, bounds.bottom); // the lower end is not included
            int64_t dx = int64_t(b.x) - a.x, dy = int64_t(b.y) - a.y;
            for (int32_t y = first; y < last; y++) {
                // `at` is the x coordinate at which the edge crosses the middle of this row. It is counted in
                // half pixels and multiplied by `dy`, so that it is a whole number. `x` is the first pixel
                // whose middle is not to the left of the edge.
                int64_t at = 2 * int64_t(a.x) * dy + dx * (2 * int64_t(y - a.y) + half);
                int64_t x = -FloorDiv(-(at - half * dy), 2 * dy);
                crossings.push_back(
                    {y, int32_t(std::clamp<int64_t>(x, bounds.left, bounds.right)), direction});
            }
        }
    }
    std::sort(crossings.begin(), crossings.end(),
              [](const Crossing& a, const Crossing& b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    std::vector<Box> spans;
    int32_t depth = 0;
    for (size_t i = 0; i + 1 < crossings.size(); i++) {
        const Crossing &a = crossings[i], &b = crossings[i + 1];
        depth += winding ? a.direction : 1;
        if (a.y != b.y) {
            depth = 0;
            continue;
        }
        if ((winding ? depth != 0 : depth & 1) && a.x < b.x) spans.push_back({a.x, a.y, b.x, a.y + 1});
    }
    return Area(std::span<const Box>(spans));
}

} // namespace platform
