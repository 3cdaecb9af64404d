// The digits that a real number has beyond those of a 16.16 number: another 16 binary places.
//
// They matter for the factors of a matrix if the coordinates are large. A direct number has them in the upper
// half of its LumObj's `head`. If the number is beyond 16.16, its higher digits are there instead.
#pragma once

#include "objects/object.h"
#include "objects/syntax/scanner.h"
#include "support/fixed_text.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <string_view>

inline constexpr uint32_t kHasMoreDigits = 0x8000; // in a LumObj's head

// Returns the number in `text` minus `value`, in units of 1 / 2^32. `value` is the same number, rounded to a
// Fixed. Returns 0 for a short number that DoubleMatrixAsWritten can restore from `value` alone. `text` must
// be followed by a zero byte.
inline int16_t MoreDigitsOf(std::string_view text, Fixed value) {
    // A short number with at most four decimals, such as "0.1234", needs no more digits than those in
    // `value`, because DoubleMatrixAsWritten can restore it. So return 0.
    //
    // This does not work if `value` is a power of 2, which DoubleMatrixAsWritten does not change. For
    // example, "0.0039" is rounded to 1 / 256, and would not become 0.0039 again.
    constexpr size_t kShort = 8, kFewDecimals = 4;
    const bool isShort = text.size() < kShort && text.size() <= text.find('.') + 1 + kFewDecimals;
    if (isShort && !std::has_single_bit(uint64_t(std::llabs(value)))) return 0;
    const double rest = (CStringToDouble(text.data()) * kFixedOne - value) * kFixedOne;
    return int16_t(std::clamp(rest, -32767.0, 32767.0));
}
inline int16_t MoreDigitsOf(const LumToken& token) {
    return MoreDigitsOf({token.text, size_t(token.length)}, token.value);
}
// Returns the difference between `number` and its value as a Fixed, in units of 1 / 2^32. Returns 0 if
// `number` does not store this difference.
inline int16_t MoreDigitsOf(LumObj number) {
    const bool hasMore = !LumObjIsIndirect(number) && number.head & kHasMoreDigits;
    return hasMore ? int16_t(number.head >> 16) : int16_t(0);
}

inline double WithMoreDigits(double value, int16_t digits) { return value + std::ldexp(digits, -32); }
