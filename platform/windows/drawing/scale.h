// How many device pixels a unit has. Programs measure in units; surfaces hold device pixels.
//
// An edge between two units becomes the nearest edge between two device pixels, counted from the corner of
// the surface. So boxes that touch still touch, whatever the scale. All arithmetic between the two is here;
// Space (space.h) applies it to what is drawn.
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
    // Between 1 and 8, in steps of a quarter.
    explicit constexpr Scale(int32_t quarters) : quarters_(std::clamp(quarters, 4, 32)) {}
    static Scale Nearest(double factor) { return Scale(int32_t(std::clamp(factor, 1.0, 8.0) * 4 + 0.5)); }
    int32_t Quarters() const { return quarters_; }
    double Factor() const { return quarters_ / 4.0; }
    bool IsOne() const { return quarters_ == 4; }
    bool IsWhole() const { return quarters_ % 4 == 0; }
    friend auto operator<=>(const Scale&, const Scale&) = default;

    // The device pixel at which a unit begins. What is out of all surfaces stays there.
    int32_t Pixel(int64_t unit) const {
        return int32_t(std::clamp<int64_t>((unit * quarters_ + 2) >> 2, -kFar, kFar));
    }
    Box Pixels(const Box& units) const {
        return {Pixel(units.left), Pixel(units.top), Pixel(units.right), Pixel(units.bottom)};
    }

    // The unit that a device pixel belongs to.
    int32_t Unit(int32_t pixel) const {
        const int64_t quarters = 4 * int64_t(pixel) + 1;
        return int32_t(quarters >= 0 ? quarters / quarters_ : -((-quarters + quarters_ - 1) / quarters_));
    }
    // The units that device pixels belong to; for the size of a surface, those that fill it.
    Box Units(const Box& pixels) const {
        return {Unit(pixels.left), Unit(pixels.top), Unit(pixels.right - 1) + 1, Unit(pixels.bottom - 1) + 1};
    }

    // Of a line, wherever it is.
    int32_t Thickness(int32_t units) const { return units > 0 ? std::max(units * quarters_ / 4, 1) : 0; }
    // Whether what moves by so many units moves by whole device pixels.
    bool Keeps(int32_t distance) const { return int64_t(distance) * quarters_ % 4 == 0; }

private:
    static constexpr int64_t kFar = 1 << 30;
    int32_t quarters_ = 4;
};

// The units of a window or a bitmap, which begin somewhere in its surface, and the device pixels there.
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
    Point corner() const { return corner_; } // in the surface, in device pixels
    // Where a unit begins, in quarters of device pixels. With all scales that is a whole number.
    int32_t QuartersX(int32_t unit) const { return (left_ + unit) * scale_.Quarters() - 4 * corner_.x; }
    // Where the first unit begins, which is up to half a device pixel from the first one.
    double OriginX() const { return scale_.Factor() * left_ - corner_.x; }
    double OriginY() const { return scale_.Factor() * top_ - corner_.y; }

private:
    Scale scale_;
    int32_t left_ = 0, top_ = 0;
    Point corner_ = {0, 0};
};

} // namespace platform
