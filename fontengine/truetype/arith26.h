// The numbers of the TrueType scaler: coordinates in 1/64 of a pixel ("26.6"), and vectors of 2.14 fractions.
//
// The programs of fonts can calculate with any numbers, so every operation is defined for all operands. Sums
// wrap around, and products and quotients are saturated.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/arith.h"

inline constexpr int32_t kPixel = 64;

using fixed_detail::Add;
using fixed_detail::Sub;

constexpr int32_t Negate(int32_t a) { return Sub(0, a); }

constexpr int32_t FloorToPixel(int32_t a) { return a & -kPixel; }
constexpr int32_t RoundToPixel(int32_t a) { return Add(a, kPixel / 2) & -kPixel; }

// Returns a * b / c, rounded half away from zero.
constexpr int32_t TTSMulDiv(int32_t a, int32_t b, int32_t c) {
    int64_t product = int64_t(a) * b;
    if (c == 0) return product < 0 ? kFixedMin : kFixedMax;
    uint64_t divisor = fixed_detail::Magnitude(c);
    int64_t quotient = int64_t((fixed_detail::Magnitude(product) + divisor / 2) / divisor);
    return fixed_detail::Saturate((product < 0) != (c < 0) ? -quotient : quotient);
}

constexpr int32_t TTSMulFrac14(int32_t a, int16_t f) {
    return fixed_detail::Saturate(RoundShift(int64_t(a) * f, 14));
}

constexpr int32_t TTSFrac14Mul(int16_t f, int16_t g) { return (f * g + 0x2000) >> 14; }

// Multiplies two 26.6 numbers. Halves are rounded upwards for small operands, otherwise away from zero.
constexpr int32_t TTSMul26(int32_t a, int32_t b) {
    auto small = [](int32_t x) { return x >= -46340 && x <= 46340; };
    int64_t product = int64_t(a) * b;
    return small(a) && small(b) ? int32_t((product + 32) >> 6)
                                : fixed_detail::Saturate(RoundShift(product, 6));
}

// Divides two 26.6 numbers, rounded toward zero.
constexpr int32_t TTSDiv26(int32_t a, int32_t b) {
    if (b == 0) return a < 0 ? kFixedMin : kFixedMax;
    return fixed_detail::Saturate(int64_t(a) * kPixel / b);
}
