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

// Returns the shortest decimal number that becomes the same Fixed as `x`.
static float AsWritten(double x) {
    const double fixed = FixedToDouble(NearestFixed(x));
    for (double places : {1e1, 1e2, 1e3, 1e4, 1e5}) {
        const double near = std::round(fixed * places) / places;
        if (RoundToFixedStep(near) != fixed) continue;
        // A power of 2 is exact in a Fixed. So 1 / 2048 is not replaced by 0.00049, unless that is closer to
        // `x`.
        const bool isPowerOf2 = std::has_single_bit(uint64_t(std::abs(fixed) * kFixedOne));
        return float(isPowerOf2 && std::abs(fixed - x) < std::abs(near - x) ? fixed : near);
    }
    return float(fixed);
}

DoubleMatrix DoubleMatrixAsWritten(const DoubleMatrix& m, bool isFar) {
    const auto factor = [=](double x) {
        const bool isKept = std::abs(x) >= 32768 || (isFar && x != RoundToFixedStep(x));
        return isKept ? x : AsWritten(x);
    };
    return {factor(m.a), factor(m.b), factor(m.c), factor(m.d), m.h, m.v};
}

FloatMatrix FixedMatrixAsWritten(const FixedMatrix& m) {
    const auto factor = [](Fixed x) { return AsWritten(FixedToDouble(x)); };
    return {factor(m.a), factor(m.b), factor(m.c), factor(m.d), FixedToFloat(m.h), FixedToFloat(m.v)};
}
