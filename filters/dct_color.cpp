// Converts rows of samples to rows of pixels and back. The loops are simple, so that the compiler can
// vectorize them.

#include "filters/dct.h"
#include "platform/control/wide.h"

#include <algorithm>

namespace filters {

namespace {

// Moves one row at a time between separate component rows and interleaved pixels. For decoding,
// WidenSamples first stretches a reduced component to the full width, then JoinSamples or a
// RowFrom function merges the rows. Encoding runs the other way: SplitSamples or a RowTo function
// separates the pixels, then NarrowSamples averages neighboring columns. The functions share no
// state.
inline uint8_t Clamp(int x) { return uint8_t(std::clamp(x, 0, 255)); }

// The conversions between RGB and YCbCr use integers with 16 bits of fraction.
struct RGB {
    uint8_t r, g, b;
};
inline RGB Convert(int y, int cb, int cr) {
    cb -= 128;
    cr -= 128;
    // Adding 32768, which is one half, rounds to nearest. Clamping is needed because valid input
    // can leave the range: y = 255 and cr = 255 give a red of 255 + 178 = 433.
    return {Clamp(y + ((91881 * cr + 32768) >> 16)), Clamp(y + ((-22554 * cb - 46802 * cr + 32768) >> 16)),
            Clamp(y + ((116130 * cb + 32768) >> 16))};
}

inline void Convert(int r, int g, int b, uint8_t& y, uint8_t& cb, uint8_t& cr) {
    // The rounding term is 32767 instead of 32768 so that the results fit a byte without clamping.
    // Pure blue gives 32768 * 255 + middle = 0xFFFFFF, hence cb = 255; one more would wrap to 0.
    constexpr int middle = (128 << 16) + 32767;
    y = uint8_t((19595 * r + 38470 * g + 7471 * b + 32768) >> 16);
    cb = uint8_t((-11059 * r - 21709 * g + 32768 * b + middle) >> 16);
    cr = uint8_t((32768 * r - 27439 * g - 5329 * b + middle) >> 16);
}

} // namespace

VELX_WIDE void JoinSamples(const DCTRows& rows, int components, uint8_t* __restrict pixels, int32_t count) {
    const uint8_t *a = rows[0], *b = rows[1], *c = rows[2], *d = rows[3];
    switch (components) {
    case 1: std::copy(a, a + count, pixels); break;
    case 2:
        for (int32_t i = 0; i < count; i++) {
            pixels[2 * i] = a[i];
            pixels[2 * i + 1] = b[i];
        }
        break;
    case 3:
        for (int32_t i = 0; i < count; i++) {
            pixels[3 * i] = a[i];
            pixels[3 * i + 1] = b[i];
            pixels[3 * i + 2] = c[i];
        }
        break;
    default:
        for (int32_t i = 0; i < count; i++) {
            pixels[4 * i] = a[i];
            pixels[4 * i + 1] = b[i];
            pixels[4 * i + 2] = c[i];
            pixels[4 * i + 3] = d[i];
        }
    }
}

VELX_WIDE void RowFromYCbCr(const DCTRows& rows, uint8_t* __restrict pixels, int32_t count) {
    const uint8_t *y = rows[0], *cb = rows[1], *cr = rows[2];
    for (int32_t i = 0; i < count; i++) {
        RGB rgb = Convert(y[i], cb[i], cr[i]);
        pixels[3 * i] = rgb.r;
        pixels[3 * i + 1] = rgb.g;
        pixels[3 * i + 2] = rgb.b;
    }
}

VELX_WIDE void RowFromYCCK(const DCTRows& rows, uint8_t* __restrict pixels, int32_t count) {
    const uint8_t *y = rows[0], *cb = rows[1], *cr = rows[2], *k = rows[3];
    for (int32_t i = 0; i < count; i++) {
        RGB rgb = Convert(y[i], cb[i], cr[i]);
        // The converted colors are complements of the inks, so they are inverted, while k is
        // copied as it is.
        pixels[4 * i] = uint8_t(255 - rgb.r);
        pixels[4 * i + 1] = uint8_t(255 - rgb.g);
        pixels[4 * i + 2] = uint8_t(255 - rgb.b);
        pixels[4 * i + 3] = k[i];
    }
}

VELX_WIDE void WidenSamples(const uint8_t* from, uint8_t* __restrict to, int32_t count, int h, int hMax) {
    if (hMax == 2 * h) {
        for (int32_t i = 0; i < count / 2; i++) to[2 * i] = to[2 * i + 1] = from[i];
        // An odd last column gets half a pair: with count = 5, the loop fills 0 to 3 and this
        // fills 4 from from[2].
        if (count % 2) to[count - 1] = from[count / 2];
    } else {
        // Repeats samples unevenly: h = 2 and hMax = 3 read 0, 0, 1, 2, 2, 3.
        for (int32_t i = 0; i < count; i++) to[i] = from[i * h / hMax];
    }
}

VELX_WIDE void SplitSamples(const uint8_t* pixels, int components, const DCTNewRows& rows, int32_t count) {
    for (int c = 0; c < components; c++) {
        uint8_t* __restrict row = rows[size_t(c)];
        for (int32_t i = 0; i < count; i++) row[i] = pixels[i * components + c];
    }
}

VELX_WIDE void RowToYCbCr(const uint8_t* pixels, const DCTNewRows& rows, int32_t count) {
    uint8_t* __restrict y = rows[0], * __restrict cb = rows[1], * __restrict cr = rows[2];
    for (int32_t i = 0; i < count; i++)
        Convert(pixels[3 * i], pixels[3 * i + 1], pixels[3 * i + 2], y[i], cb[i], cr[i]);
}

VELX_WIDE void RowToYCCK(const uint8_t* pixels, const DCTNewRows& rows, int32_t count) {
    uint8_t* __restrict y = rows[0], * __restrict cb = rows[1], * __restrict cr = rows[2], * __restrict k = rows[3];
    for (int32_t i = 0; i < count; i++) {
        // Inverts before converting, to mirror RowFromYCCK.
        Convert(255 - pixels[4 * i], 255 - pixels[4 * i + 1], 255 - pixels[4 * i + 2], y[i], cb[i], cr[i]);
        k[i] = pixels[4 * i + 3];
    }
}

VELX_WIDE void NarrowSamples(const uint8_t* from, uint8_t* __restrict to, int32_t count, int h, int hMax) {
    if (h == hMax) {
        std::copy(from, from + count, to);
    } else if (hMax == 2 * h) {
        for (int32_t i = 0; i < count / 2; i++) to[i] = uint8_t((from[2 * i] + from[2 * i + 1] + 1) >> 1);
        // The last column of an odd row has no partner to average with.
        if (count % 2) to[count / 2] = from[count - 1];
    } else {
        // Yields count * h / hMax samples, rounded up, so a partial group at the end still gets
        // one.
        for (int32_t i = 0; i * hMax < count * h; i++) {
            int32_t left = i * hMax / h;
            // The lower bound keeps the divisor above zero, and the upper one stops at the row's
            // end. With h = 2 and hMax = 3, groups of one and two columns alternate.
            int32_t right = std::clamp((i + 1) * hMax / h, left + 1, count);
            // Starting at half the group size rounds the average to nearest.
            int sum = (right - left) / 2;
            for (int32_t x = left; x < right; x++) sum += from[x];
            to[i] = uint8_t(sum / (right - left));
        }
    }
}

} // namespace filters
