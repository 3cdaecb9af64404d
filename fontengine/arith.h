// The number formats that all parts of the font engine share.
//
// There are two fixed-point formats: 16.16 (Fixed), and 2.30 (Frac) for ratios and the matrices of fonts.
// Products and quotients are exact, rounded half away from zero, and saturated. A division by zero returns
// the largest value with the sign of the dividend.
#pragma once

#include "support/fixed.h"

#include <string>
#include <string_view>

using Frac = int32_t;
inline constexpr Frac kFracOne = 0x40000000;

constexpr Fixed FEFixMul(Fixed a, Fixed b) { return FixedMul(a, b); }
constexpr Fixed FEFixDiv(Fixed a, Fixed b) { return FixedDiv(a, b); }

// Multiplies a number in any fixed-point format by a fraction. The result has the format of `a`.
constexpr int32_t FEFracMul(int32_t a, Frac b) {
    return fixed_detail::Saturate(RoundShift(int64_t(a) * b, 30));
}

constexpr Frac FEFracDiv(int32_t a, int32_t b) {
    if (b == 0) return a < 0 ? kFixedMin : kFixedMax;
    uint64_t divisor = fixed_detail::Magnitude(b);
    uint64_t quotient = ((fixed_detail::Magnitude(a) << 31) / divisor + 1) >> 1;
    return fixed_detail::Saturate((a < 0) != (b < 0) ? -int64_t(quotient) : int64_t(quotient));
}

// Returns the square root of a fraction, or 0 if the fraction is negative.
Frac FEFracSqrt(Frac a);

// Whether a product or quotient was too large for its format, and was therefore saturated.
constexpr bool FESaturated(Fixed a) { return a == kFixedMax || a == kFixedMin; }

// These functions return the number in their fixed-point format that is closest to `value`.
Fixed FEFixedFrom(double value);
Frac FEFracFrom(double value);

// These functions parse a PostScript number, such as 1.5, -2.5e1 or 16#FF. They return the largest value if
// the text is not a number. Numbers that are too large are saturated.
Fixed FEParseFixed(std::string_view text);
Frac FEParseFrac(std::string_view text);

// Returns the number as text with up to five decimal places, such as 1.5, .5 or -.00002.
std::string FEFixedToText(Fixed value);
