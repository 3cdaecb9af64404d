// The pixels that the library draws on, and the Painter, which mixes colors into them.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"
#include "graphics/spans.h"

namespace graphics {

// A color as 0x00RRGGBB, whatever the format of the device is.
using Rgb = uint32_t;

constexpr Rgb MakeRgb(uint32_t red, uint32_t green, uint32_t blue) { return red << 16 | green << 8 | blue; }
constexpr uint8_t Luminance(Rgb color) {
    return uint8_t(((color >> 16 & 255) * 77 + (color >> 8 & 255) * 151 + (color & 255) * 28 + 128) >> 8);
}

constexpr Rgb FromRgb565(uint32_t pixel) {
    auto widen = [](uint32_t value, int bits) { return (value << (8 - bits)) | (value >> (2 * bits - 8)); };
    return MakeRgb(widen(pixel >> 11 & 31, 5), widen(pixel >> 5 & 63, 6), widen(pixel & 31, 5));
}

// The pixels that an operation draws on.
struct Canvas {
    uint8_t* data = nullptr; // begins with the pixel in the top left corner of `box`
    int64_t rowBytes = 0;
    Box box = {};
    platform::PixelFormat format = platform::PixelFormat::Rgb32;
    bool inverted = false; // for gray devices: whether 0 is white and not black

    uint8_t* Row(int32_t y) const { return data + (int64_t(y) - box.top) * rowBytes; }
    // Returns the address of a pixel. The format of the canvas must be Rgb32.
    Rgb* Pixel(int32_t x, int32_t y) const { return reinterpret_cast<Rgb*>(Row(y)) + (x - box.left); }
};

// The last sink of a chain. It paints spans onto a canvas, in one color or with a color for each pixel. All
// spans must lie in the box of the canvas.
class Painter final : public SpanSink {
public:
    explicit Painter(const Canvas& canvas) : canvas_(canvas) {}

    void SetColor(Rgb color) { color_ = color, row_ = nullptr; }
    // Sets a separate color for each column, until SetColor or SetColors is called again. `colors` points to
    // the color for the column `x`, and must exist until the spans are painted.
    void SetColors(const Rgb* colors, int32_t x) { row_ = colors, rowX_ = x; }

    void Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) override;
    void Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) override;

    int64_t Work() const { return spans_ * 25 + pixels_ / 4; } // estimated nanoseconds of painting so far

private:
    template <class Mix> void PaintForeign(int32_t y, int32_t x, int32_t count, Mix&& mix) const;

    const Canvas& canvas_;
    Rgb color_ = 0;
    const Rgb* row_ = nullptr;
    int32_t rowX_ = 0;
    int64_t spans_ = 0, pixels_ = 0;
};

} // namespace graphics
