// Spans of 32-bit pixels are blended in a loop without branches, so that the compiler can vectorize it.
// Pixels of other formats, which screens don't use, are converted to 32 bits, blended and converted back.
#include "graphics/canvas.h"

#include "platform/control/wide.h"

#include <algorithm>
#include <cstring>
#include <pixman.h>

namespace graphics {

namespace {
using platform::PixelFormat;

typedef uint32_t Four __attribute__((vector_size(16)));

// Blends the color `ink` into the pixel `under`, or four colors into four pixels if `Pixel` is Four. Two
// bytes of a pixel are calculated at once, and rounded like in DivideBy255.
template <class Pixel> [[gnu::always_inline]] inline Pixel MixPixel(Pixel under, Pixel ink, Pixel cover) {
    constexpr uint32_t kPair = 0x00FF00FF, kHalves = 0x00800080;
    const Pixel even = (ink & kPair) * cover + (under & kPair) * (255 - cover) + kHalves;
    const Pixel odd = (ink >> 8 & kPair) * cover + (under >> 8 & kPair) * (255 - cover) + kHalves;
    return ((even + (even >> 8 & kPair)) >> 8 & kPair) | ((odd + (odd >> 8 & kPair)) & ~kPair);
}

// These functions return the color or the coverage of the pixel `i` in a span. They get one value for all
// pixels, or an array. FourAt returns the values of four pixels, beginning with `i`.
uint32_t At(uint32_t same, int64_t) { return same; }
template <class T> uint32_t At(const T* row, int64_t i) { return row[i]; }
template <class Source> [[gnu::always_inline]] inline Four FourAt(Source source, int64_t i) {
    return Four{At(source, i), At(source, i + 1), At(source, i + 2), At(source, i + 3)};
}

template <class Ink, class Cover>
VELX_WIDE void MixSpan(Rgb* __restrict pixels, int32_t count, Ink ink, Cover cover) {
    // The compiler vectorizes the first loop for blocks of this many pixels. The spans of letters and edges
    // are shorter, so the second loop blends four pixels at once.
    constexpr int32_t kLong = 32;
    int64_t i = 0;
    for (; i < count / kLong * kLong; ++i) pixels[i] = MixPixel(pixels[i], At(ink, i), At(cover, i));
    for (; i + 4 <= count; i += 4) {
        const Four mixed = MixPixel(FourAt(pixels, i), FourAt(ink, i), FourAt(cover, i));
        std::memcpy(pixels + i, &mixed, sizeof mixed);
    }
    for (; i < count; ++i) pixels[i] = MixPixel(pixels[i], At(ink, i), At(cover, i));
}

void FillPixels(Rgb* pixels, int32_t count, Rgb color) {
    constexpr int32_t kLong = 128; // from this length on, pixman_fill is faster
    if (count < kLong || !pixman_fill(pixels, count, 32, 0, 0, count, 1, color))
        std::fill_n(pixels, count, color);
}

// Functions that read and write a pixel in a format other than Rgb32.
struct Foreign {
    Rgb (*get)(const uint8_t* row, int32_t x);
    void (*put)(uint8_t* row, int32_t x, Rgb color);
};

const Foreign kForeign[] = {
    // Mono
    {[](const uint8_t* row, int32_t x) -> Rgb { return row[x >> 3] & (0x80 >> (x & 7)) ? 0xFFFFFF : 0; },
     [](uint8_t* row, int32_t x, Rgb color) {
         uint8_t bit = uint8_t(0x80 >> (x & 7));
         row[x >> 3] = Luminance(color) >= 128 ? row[x >> 3] | bit : row[x >> 3] & ~bit;
     }},
    // Gray8
    {[](const uint8_t* row, int32_t x) -> Rgb { return row[x] * 0x010101u; },
     [](uint8_t* row, int32_t x, Rgb color) { row[x] = Luminance(color); }},
    // Rgb565
    {[](const uint8_t* row, int32_t x) -> Rgb {
         uint16_t pixel;
         std::memcpy(&pixel, row + 2 * int64_t(x), 2);
         return FromRgb565(pixel);
     },
     [](uint8_t* row, int32_t x, Rgb color) {
         uint16_t pixel = uint16_t((color >> 8 & 0xF800) | (color >> 5 & 0x07E0) | (color >> 3 & 0x001F));
         std::memcpy(row + 2 * int64_t(x), &pixel, 2);
     }},
    // Rgb888
    {[](const uint8_t* row, int32_t x) -> Rgb {
         const uint8_t* pixel = row + 3 * int64_t(x);
         return MakeRgb(pixel[0], pixel[1], pixel[2]);
     },
     [](uint8_t* row, int32_t x, Rgb color) {
         uint8_t* pixel = row + 3 * int64_t(x);
         pixel[0] = uint8_t(color >> 16), pixel[1] = uint8_t(color >> 8), pixel[2] = uint8_t(color);
     }},
};
} // namespace

// Paints a span on pixels in a format other than Rgb32. Converts up to 64 of them at once to Rgb32 and back,
// and calls mix(pixels, first, count) in between.
template <class Mix> void Painter::PaintForeign(int32_t y, int32_t x, int32_t count, Mix&& mix) const {
    uint8_t* row = canvas_.Row(y);
    const int32_t column = x - canvas_.box.left;
    const Foreign& foreign = kForeign[int(canvas_.format)];
    const Rgb inversion = canvas_.inverted ? 0xFFFFFF : 0;
    Rgb pixels[64];
    for (int32_t first = 0; first < count; first += 64) {
        const int32_t part = std::min(count - first, 64);
        for (int32_t i = 0; i < part; ++i) pixels[i] = foreign.get(row, column + first + i) ^ inversion;
        mix(pixels, first, part);
        for (int32_t i = 0; i < part; ++i) foreign.put(row, column + first + i, pixels[i] ^ inversion);
    }
}

void Painter::Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) {
    spans_++, pixels_ += count;
    const Rgb* colors = row_ ? row_ + (x - rowX_) : nullptr;
    auto mix = [&](Rgb* pixels, int32_t first, int32_t part) {
        if (cover == 255 && colors)
            std::copy_n(colors + first, part, pixels);
        else if (cover == 255)
            FillPixels(pixels, part, color_);
        else if (colors)
            MixSpan(pixels, part, colors + first, cover);
        else
            MixSpan(pixels, part, color_, cover);
    };
    canvas_.format == PixelFormat::Rgb32 ? mix(canvas_.Pixel(x, y), 0, count)
                                         : PaintForeign(y, x, count, mix);
}

void Painter::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    spans_++, pixels_ += count;
    const Rgb* colors = row_ ? row_ + (x - rowX_) : nullptr;
    auto mix = [&](Rgb* pixels, int32_t first, int32_t part) {
        if (colors)
            MixSpan(pixels, part, colors + first, cover + first);
        else
            MixSpan(pixels, part, color_, cover + first);
    };
    canvas_.format == PixelFormat::Rgb32 ? mix(canvas_.Pixel(x, y), 0, count)
                                         : PaintForeign(y, x, count, mix);
}

} // namespace graphics
