// The engine's own numbers.
//
// Two fixed-point formats, 16.16 (Fixed) and 2.30 (Frac, from -2 to just below 2; font
// matrices and ratios), and the number texts of font programs. Products and quotients
// are exact, rounded half away from zero and saturated; a division by zero gives the
// largest value of the dividend's sign.
#pragma once

#include "support/fixed.h"

#include <string>
#include <string_view>

using Frac = int32_t;
inline constexpr Frac kFracOne = 0x40000000;

constexpr Fixed FEFixMul(Fixed a, Fixed b) { return FixedMul(a, b); }
constexpr Fixed FEFixDiv(Fixed a, Fixed b) { return FixedDiv(a, b); }

// Anything times a fraction.
constexpr int32_t FEFracMul(int32_t a, Frac b) {
    return fixed_detail::Saturate(RoundShift(int64_t(a) * b, 30));
}

// a / b as a fraction.
constexpr Frac FEFracDiv(int32_t a, int32_t b) {
    if (b == 0) return a < 0 ? kFixedMin : kFixedMax;
    uint64_t divisor = fixed_detail::Magnitude(b);
    uint64_t quotient = ((fixed_detail::Magnitude(a) << 31) / divisor + 1) >> 1;
    return fixed_detail::Saturate((a < 0) != (b < 0) ? -int64_t(quotient) : int64_t(quotient));
}

// The square root of a fraction, 0 for a negative one.
Frac FEFracSqrt(Frac a);

// Whether a product or quotient left the range.
constexpr bool FESaturated(Fixed a) { return a == kFixedMax || a == kFixedMin; }

// The nearest number of the format.
Fixed FEFixedFrom(double value);
Frac FEFracFrom(double value);

// Numbers as PostScript writes them: 1.5, -2.5e1, 16#FF. Text that is not a number gives the
// largest value, as does a number that is too large.
Fixed FEParseFixed(std::string_view text);
Frac FEParseFrac(std::string_view text);

// At most five places after the point and no leading zero: 1.5, .5, -.00002.
std::string FEFixedToText(Fixed value);
