// The scale of the screen: the number of device pixels in a unit. Programs measure windows and drawings in
// units, which are logical pixels. Surfaces contain device pixels.
//
// An edge between two units becomes the nearest edge between two device pixels, counted from the corner of
// the surface. So boxes that touch in units also touch in device pixels, at every scale.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/area.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace platform {

class Scale {
public:
    constexpr Scale() = default;
    // Creates a scale between 1 and 8, in steps of a quarter.
    explicit constexpr Scale(int32_t quarters) : quarters_(std::clamp(quarters, 4, 32)) {}
    static Scale Nearest(double factor) { return Scale(int32_t(std::clamp(factor, 1.0, 8.0) * 4 + 0.5)); }
    int32_t Quarters() const { return quarters_; }
    double Factor() const { return quarters_ / 4.0; }
    bool IsOne() const { return quarters_ == 4; }
    bool IsWhole() const { return quarters_ % 4 == 0; }
    friend auto operator<=>(const Scale&, const Scale&) = default;

    // Returns the device pixel at which a unit (logical pixel) begins. So that the result fits into 32 bits,
    // it is limited to the range from -kFar to kFar, which contains all surfaces.
    int32_t Pixel(int64_t unit) const {
        return int32_t(std::clamp<int64_t>((unit * quarters_ + 2) >> 2, -kFar, kFar));
    }
    Box Pixels(const Box& units) const {
        return {Pixel(units.left), Pixel(units.top), Pixel(units.right), Pixel(units.bottom)};
    }

    // Returns the number of the unit (logical pixel) that contains a device pixel.
    int32_t Unit(int32_t pixel) const {
        const int64_t quarters = 4 * int64_t(pixel) + 1;
        return int32_t(quarters >= 0 ? quarters / quarters_ : -((-quarters + quarters_ - 1) / quarters_));
    }
    // Returns the units (logical pixels) that contain a box of device pixels.
    Box Units(const Box& pixels) const {
        return {Unit(pixels.left), Unit(pixels.top), Unit(pixels.right - 1) + 1, Unit(pixels.bottom - 1) + 1};
    }

    // Returns the thickness of a line in device pixels. It does not depend on the line's position.
    int32_t Thickness(int32_t units) const { return units > 0 ? std::max(units * quarters_ / 4, 1) : 0; }
    // Whether a distance in units (logical pixels) is a whole number of device pixels at this scale.
    bool Keeps(int32_t distance) const { return int64_t(distance) * quarters_ % 4 == 0; }

private:
    static constexpr int64_t kFar = 1 << 30;
    int32_t quarters_ = 4;
};

// Converts between the units (logical pixels) of a window or bitmap and the device pixels of its surface. A
// window can begin anywhere in the surface.
class Grid {
public:
    Grid() = default;
    Grid(Scale scale, int32_t left, int32_t top)
        : scale_(scale), left_(left), top_(top), corner_{scale.Pixel(left), scale.Pixel(top)} {}

    Point Pixel(Point unit) const {
        if (scale_.IsOne()) return unit;
        return {scale_.Pixel(int64_t(left_) + unit.x) - corner_.x,
                scale_.Pixel(int64_t(top_) + unit.y) - corner_.y};
    }
    Box Pixels(const Box& units) const {
        const Point first = Pixel({units.left, units.top}), end = Pixel({units.right, units.bottom});
        return {first.x, first.y, end.x, end.y};
    }
    Area Pixels(const Area& units) const {
        if (scale_.IsOne()) return units;
        std::vector<Box> boxes(units.Boxes().begin(), units.Boxes().end());
        for (Box& box : boxes) box = Pixels(box);
        return Area(std::span<const Box>(boxes));
    }
    Box Units(const Box& pixels) const {
        return Moved(scale_.Units(Moved(pixels, corner_.x, corner_.y)), -left_, -top_);
    }
    Scale scale() const { return scale_; }
    // Returns where the window or bitmap begins in its surface, in device pixels.
    Point corner() const { return corner_; }
    // Returns where a unit (logical pixel) begins, in quarters of a device pixel. This is a whole number at
    // every scale.
    int32_t QuartersX(int32_t unit) const { return (left_ + unit) * scale_.Quarters() - 4 * corner_.x; }
    // These functions return the exact position at which the window or bitmap begins, in device pixels
    // relative to `corner()`. The position can differ from 0 by a fraction of a pixel, because `corner()` is
    // rounded.
    double OriginX() const { return scale_.Factor() * left_ - corner_.x; }
    double OriginY() const { return scale_.Factor() * top_ - corner_.y; }

private:
    Scale scale_;
    int32_t left_ = 0, top_ = 0;
    Point corner_ = {0, 0};
};

} // namespace platform
