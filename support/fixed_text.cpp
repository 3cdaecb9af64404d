#include "support/fixed_text.h"

#include "support/util.h"

#include <algorithm>
#include <bit>
#include <charconv>
#include <cmath>
#include <cstring>

char* FixedToCString(Fixed x, char* buffer, int32_t size, int16_t decimals) {
    if (!buffer || size <= 0) return buffer;
    decimals = std::clamp<int16_t>(decimals, 0, 9);
    uint64_t unit = 1;
    for (int i = 0; i < decimals; i++) unit *= 10;

    uint64_t magnitude = (fixed_detail::Magnitude(x) * unit + 0x8000) >> 16;
    if (magnitude >= 32768 * unit)
        magnitude = x < 0 ? 32768 * unit : 32768 * unit - 1; // rounding has exceeded the range

    char text[24];
    char* end = text;
    if (x < 0 && magnitude) *end++ = '-';
    end = std::to_chars(end, text + sizeof text, magnitude / unit).ptr;
    uint64_t fraction = magnitude % unit;
    if (fraction) *end++ = '.';
    while (fraction) {
        fraction *= 10;
        *end++ = char('0' + fraction / unit);
        fraction %= unit;
    }

    int32_t length = std::min(int32_t(end - text), size - 1);
    std::memcpy(buffer, text, length);
    buffer[length] = 0;
    return buffer + length;
}

Fixed CStringToFixed(const char* text) {
    while (RTisspace(*text)) text++;
    bool negative = *text == '-';
    if (*text == '-' || *text == '+') text++;
    const Fixed tooLarge = negative ? kFixedMin : kFixedMax;

    uint32_t whole = 0;
    for (; RTisdigit(*text); text++) {
        whole = whole * 10 + (*text - '0');
        if (whole > 32767) return tooLarge;
    }

    // Up to eight decimals are read, in units of 1 / 2^28.
    uint32_t fraction = 0;
    if (*text == '.') {
        uint32_t place = 10;
        for (text++; RTisdigit(*text) && place <= 100'000'000; text++, place *= 10)
            fraction += (*text - '0') * ((1u << 28) / place);
    }
    uint32_t magnitude = (whole << 16) + ((fraction + 0x800) >> 12);
    if (magnitude > uint32_t(kFixedMax)) return tooLarge;
    return negative ? -Fixed(magnitude) : Fixed(magnitude);
}

double CStringToDouble(const char* text) {
    constexpr uint64_t kEnough = 100'000'000'000'000'000; // more digits than a double has
    const bool negative = *text == '-';
    if (negative || *text == '+') text++;
    uint64_t digits = 0;
    double unit = 1; // the number is `digits` divided by this
    for (bool isFraction = false; RTisdigit(*text) || (*text == '.' && !isFraction); text++) {
        if (*text == '.') {
            isFraction = true;
        } else if (digits < kEnough) {
            digits = digits * 10 + uint64_t(*text - '0');
            if (isFraction) unit *= 10;
        } else if (!isFraction) {
            unit /= 10;
        }
    }
    const double number = double(digits) / unit;
    return negative ? -number : number;
}

// Returns the shortest decimal number that becomes the same Fixed as `x`. If it would need more than
// `mostDecimals`, returns `x`.
static float AsWritten(Fixed x, int mostDecimals) {
    const double fixed = FixedToDouble(x);
    // A power of 2 is exact as a Fixed. Without this line, 1 / 2048 would become 0.00049.
    if (std::has_single_bit(fixed_detail::Magnitude(x))) return float(fixed);
    double places = 1;
    for (int decimals = 1; decimals <= mostDecimals; decimals++) {
        places *= 10;
        const double near = std::round(fixed * places) / places;
        if (RoundToFixedStep(near) == fixed) return float(near);
    }
    return float(fixed);
}

DoubleMatrix DoubleMatrixAsWritten(const DoubleMatrix& m) {
    const auto factor = [](double x) -> double {
        if (std::abs(x) >= 32768 || x != RoundToFixedStep(x)) return x;
        // AsWritten replaces `x` by the shortest decimal number that becomes the same Fixed. Such a number
        // never needs more than five decimals. But if `x` is small, a number with five decimals can differ
        // too much from it: 3 / 4096 would become 0.00073, which is 0.3 % smaller. So a small `x` stays
        // unchanged if four decimals are not enough.
        return AsWritten(NearestFixed(x), std::abs(x) < 1.0 / 16 ? 4 : 5);
    };
    return {factor(m.a), factor(m.b), factor(m.c), factor(m.d), m.h, m.v};
}

FloatMatrix FixedMatrixAsWritten(const FixedMatrix& m) {
    const auto factor = [](Fixed x) { return AsWritten(x, 5); };
    return {factor(m.a), factor(m.b), factor(m.c), factor(m.d), FixedToFloat(m.h), FixedToFloat(m.v)};
}
