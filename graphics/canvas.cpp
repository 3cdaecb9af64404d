// Four pixels are mixed at once, in the compiler's vector types. Devices of other depths are
// painted through a few pixels of 32 bits: screens are not among them.
#include "graphics/canvas.h"

#include <algorithm>
#include <cstring>
#include <pixman.h>

namespace graphics {

namespace {
using platform::PixelFormat;

typedef uint8_t Bytes __attribute__((vector_size(16)));
typedef uint16_t Words __attribute__((vector_size(16)));
typedef uint32_t Pixels4 __attribute__((vector_size(16)));

// Two halves of the interleaved bytes of a and b.
Bytes Low(Bytes a, Bytes b) {
    return __builtin_shuffle(a, b, Bytes{0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23});
}
Bytes High(Bytes a, Bytes b) {
    return __builtin_shuffle(a, b, Bytes{8, 24, 9, 25, 10, 26, 11, 27, 12, 28, 13, 29, 14, 30, 15, 31});
}
Words Widen(Bytes halves) { return reinterpret_cast<Words>(halves); }

Words MixWords(Words ink, Words under, Words cover) {
    Words sum = ink * cover + under * (255 - cover) + 128;
    return (sum + (sum >> 8)) >> 8;
}

Bytes Load4(const Rgb* pixels) {
    Bytes four;
    std::memcpy(&four, pixels, sizeof(four));
    return four;
}

// The cover of the first pixel is in the lowest byte.
void Mix4(Rgb* pixels, Bytes ink, uint32_t covers) {
    const Bytes zero = {};
    Bytes cover = reinterpret_cast<Bytes>(Pixels4{covers, 0, 0, 0});
    cover = Low(cover, cover);
    cover = Low(cover, cover); // each byte four times
    const Bytes under = Load4(pixels);
    Words low = MixWords(Widen(Low(ink, zero)), Widen(Low(under, zero)), Widen(Low(cover, zero)));
    Words high = MixWords(Widen(High(ink, zero)), Widen(High(under, zero)), Widen(High(cover, zero)));
    Bytes mixed = __builtin_shuffle(reinterpret_cast<Bytes>(low), reinterpret_cast<Bytes>(high),
                                    Bytes{0, 2, 4, 6, 8, 10, 12, 14, 16, 18, 20, 22, 24, 26, 28, 30});
    std::memcpy(pixels, &mixed, sizeof(mixed));
}

Rgb Mix1(Rgb under, Rgb ink, uint32_t cover) {
    auto part = [&](int shift) {
        return DivideBy255((ink >> shift & 255) * cover + (under >> shift & 255) * (255 - cover)) << shift;
    };
    return part(0) | part(8) | part(16) | part(24); // to the bit what Mix4 does
}

// Where the colour of a span's pixel i comes from.
struct PlainInk {
    Rgb color;
    Bytes four = reinterpret_cast<Bytes>(Pixels4{color, color, color, color});
    Rgb One(int32_t) const { return color; }
    Bytes Four(int32_t) const { return four; }
};
struct RowInk {
    const Rgb* colors;
    Rgb One(int32_t i) const { return colors[i]; }
    Bytes Four(int32_t i) const { return Load4(colors + i); }
};

template <class Ink> void MixCovers(Rgb* pixels, int32_t count, const uint8_t* cover, const Ink& ink) {
    int32_t i = 0;
    for (; i + 4 <= count; i += 4) {
        uint32_t covers;
        std::memcpy(&covers, cover + i, sizeof(covers));
        if (covers == 0) continue;
        const Bytes four = ink.Four(i);
        if (covers == 0xFFFFFFFF)
            std::memcpy(pixels + i, &four, sizeof(four));
        else
            Mix4(pixels + i, four, covers);
    }
    for (; i < count; ++i)
        if (cover[i]) pixels[i] = Mix1(pixels[i], ink.One(i), cover[i]);
}

template <class Ink> void MixSolid(Rgb* pixels, int32_t count, uint8_t cover, const Ink& ink) {
    int32_t i = 0;
    for (; i + 4 <= count; i += 4) Mix4(pixels + i, ink.Four(i), cover * 0x01010101u);
    for (; i < count; ++i) pixels[i] = Mix1(pixels[i], ink.One(i), cover);
}

void FillPixels(Rgb* pixels, int32_t count, Rgb color) {
    constexpr int32_t kLong = 128; // from here on the widest stores of the processor pay
    if (count < kLong || !pixman_fill(pixels, count, 32, 0, 0, count, 1, color))
        std::fill_n(pixels, count, color);
}

// Reads and writes single pixels of the other formats.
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

// Calls mix(pixels, first, count) for a span on another device, piece by piece.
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
    const Rgb* colors = row_ ? row_ + (x - rowX_) : nullptr;
    auto mix = [&](Rgb* pixels, int32_t first, int32_t part) {
        if (cover == 255 && colors)
            std::copy_n(colors + first, part, pixels);
        else if (cover == 255)
            FillPixels(pixels, part, color_);
        else if (colors)
            MixSolid(pixels, part, cover, RowInk{colors + first});
        else
            MixSolid(pixels, part, cover, PlainInk{color_});
    };
    canvas_.format == PixelFormat::Rgb32 ? mix(canvas_.Pixel(x, y), 0, count)
                                         : PaintForeign(y, x, count, mix);
}

void Painter::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    const Rgb* colors = row_ ? row_ + (x - rowX_) : nullptr;
    auto mix = [&](Rgb* pixels, int32_t first, int32_t part) {
        if (colors)
            MixCovers(pixels, part, cover + first, RowInk{colors + first});
        else
            MixCovers(pixels, part, cover + first, PlainInk{color_});
    };
    canvas_.format == PixelFormat::Rgb32 ? mix(canvas_.Pixel(x, y), 0, count)
                                         : PaintForeign(y, x, count, mix);
}

} // namespace graphics
