// Pixels of any device, and the painter that mixes ink into them.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"
#include "graphics/spans.h"

namespace graphics {

// A color is 0x00RRGGBB, whatever the device makes of it.
using Rgb = uint32_t;

constexpr Rgb MakeRgb(uint32_t red, uint32_t green, uint32_t blue) { return red << 16 | green << 8 | blue; }
constexpr uint8_t Luminance(Rgb color) {
    return uint8_t(((color >> 16 & 255) * 77 + (color >> 8 & 255) * 151 + (color & 255) * 28 + 128) >> 8);
}

constexpr Rgb FromRgb565(uint32_t pixel) {
    auto widen = [](uint32_t value, int bits) { return (value << (8 - bits)) | (value >> (2 * bits - 8)); };
    return MakeRgb(widen(pixel >> 11 & 31, 5), widen(pixel >> 5 & 63, 6), widen(pixel & 31, 5));
}

// The pixels of a device at this moment.
struct Canvas {
    uint8_t* data = nullptr; // the pixel at the box's left top corner
    int64_t rowBytes = 0;
    Box box = {};
    platform::PixelFormat format = platform::PixelFormat::Rgb32;
    bool inverted = false; // gray devices: 0 is white

    uint8_t* Row(int32_t y) const { return data + (int64_t(y) - box.top) * rowBytes; }
    // Only with 32 bits.
    Rgb* Pixel(int32_t x, int32_t y) const { return reinterpret_cast<Rgb*>(Row(y)) + (x - box.left); }
};

// The last sink of the chain: paints spans with one color or with a row of them. Spans must lie in
// the canvas's box.
class Painter final : public SpanSink {
public:
    explicit Painter(const Canvas& canvas) : canvas_(canvas) {}

    void SetColor(Rgb color) { color_ = color, row_ = nullptr; }
    // Colors for the spans that follow; `colors` is the one at `x`.
    void SetColors(const Rgb* colors, int32_t x) { row_ = colors, rowX_ = x; }

    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

    int64_t Work() const { return spans_ * 25 + pixels_ / 4; } // nanoseconds that painting has taken, about

private:
    template <class Mix> void PaintForeign(int32_t y, int32_t x, int32_t count, Mix&& mix) const;

    const Canvas& canvas_;
    Rgb color_ = 0;
    const Rgb* row_ = nullptr;
    int32_t rowX_ = 0;
    int64_t spans_ = 0, pixels_ = 0;
};

} // namespace graphics
