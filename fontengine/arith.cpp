/*
 * Converts between text, doubles and the two fixed-point formats. ParseNumber turns text into a
 * double, and ToUnits scales this by a power of two, rounds it and saturates it. Text that is not
 * a number passes between them as an infinity, which becomes kFixedMax. FEFixedToText goes the
 * other way, using only integers.
 */
#include "fontengine/arith.h"

#include <charconv>
#include <cmath>

namespace {

constexpr double kNoNumber = HUGE_VAL;

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// Parses an integer with an explicit base, such as 16#FF.
double ParseRadix(std::string_view base, std::string_view digits) {
    int radix = 0;
    int64_t value = 0;
    if (std::from_chars(base.data(), base.data() + base.size(), radix).ec != std::errc()) return kNoNumber;
    // std::from_chars requires a base from 2 to 36, and would accept a minus sign after the #.
    if (radix < 2 || radix > 36 || digits.empty() || digits[0] == '-') return kNoNumber;
    const char* end = digits.data() + digits.size();
    auto [stop, error] = std::from_chars(digits.data(), end, value, radix);
    return error == std::errc() && stop == end ? double(value) : kNoNumber;
}

double ParseNumber(std::string_view text) {
    // The sign is removed first, because std::from_chars rejects a plus, and so that it also
    // applies to radix numbers: -8#17 is -15.
    double sign = 1;
    if (!text.empty() && (text[0] == '-' || text[0] == '+')) {
        if (text[0] == '-') sign = -1;
        text.remove_prefix(1);
    }
    // std::from_chars would also accept names such as "inf", which are not numbers in PostScript.
    if (text.empty() || !(IsDigit(text[0]) || text[0] == '.')) return kNoNumber;
    size_t mark = text.find('#');
    if (mark != text.npos) return sign * ParseRadix(text.substr(0, mark), text.substr(mark + 1));

    double value = 0;
    const char* end = text.data() + text.size();
    auto [stop, error] = std::from_chars(text.data(), end, value);
    // Even for a number out of range, `stop` is the end of its text, so trailing characters are
    // detected first.
    if (stop != end) return kNoNumber;
    if (error == std::errc()) return sign * value;
    // The number is out of range. With a negative exponent it is too small, otherwise too large.
    return text.find("e-") != text.npos || text.find("E-") != text.npos ? 0 : kNoNumber;
}

int32_t ToUnits(double value, int bits) {
    double scaled = std::ldexp(value, bits);
    // The range is checked before the cast, which is undefined for values that do not fit. The
    // infinity may be negative here, because ParseNumber applies the sign to it.
    if (std::fabs(value) == kNoNumber || value != value || scaled >= 2147483647.0) return kFixedMax;
    if (scaled <= -2147483648.0) return kFixedMin;
    return int32_t(scaled < 0 ? scaled - 0.5 : scaled + 0.5);
}

} // namespace

// The root of a * 2^30 is already in units of 2^-30: for a quarter, 2^28, it is 2^29, a half.
Frac FEFracSqrt(Frac a) { return a <= 0 ? 0 : Frac(std::sqrt(double(a) * kFracOne) + 0.5); }

Fixed FEFixedFrom(double value) { return ToUnits(value, 16); }

Frac FEFracFrom(double value) { return ToUnits(value, 30); }

Fixed FEParseFixed(std::string_view text) { return ToUnits(ParseNumber(text), 16); }

Frac FEParseFrac(std::string_view text) { return ToUnits(ParseNumber(text), 30); }

std::string FEFixedToText(Fixed value) {
    if (value == 0) return "0";
    std::string text = value < 0 ? "-" : "";
    uint64_t magnitude = fixed_detail::Magnitude(value);
    if (magnitude >> 16) text += std::to_string(magnitude >> 16);
    if (uint64_t fraction = magnitude & 0xFFFF) {
        // For the value 1 this gives 132768 >> 16 = 2, padded to 00002. The largest fraction gives
        // 99998, so rounding never carries into the whole part.
        std::string places = std::to_string((fraction * 100000 + 0x8000) >> 16);
        text += "." + std::string(5 - places.size(), '0') + places;
        while (text.back() == '0') text.pop_back();
    }
    return text;
}
