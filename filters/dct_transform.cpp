// The discrete cosine transforms of blocks of 8 x 8 samples, for eight columns at a time. In one dimension,
// this is the factorization by Loeffler, Ligtenberg and Moschytz, with 13 bits of fraction. The arithmetic is
// unsigned, because damaged data can cause an overflow.

#include "filters/dct.h"
#include "platform/control/wide.h"

#include <cstring>

namespace filters {

namespace {

using Words = uint32_t __attribute__((vector_size(32)));
using SignedWords = int32_t __attribute__((vector_size(32)));
using Halves = int16_t __attribute__((vector_size(16)));
using UnsignedHalves = uint16_t __attribute__((vector_size(16)));
using Bytes = uint8_t __attribute__((vector_size(8)));

constexpr int kFraction = 13;
constexpr uint32_t Fix(double x) { return uint32_t(x * (1 << kFraction) + 0.5); }

#define ALWAYS_INLINE inline __attribute__((always_inline))

ALWAYS_INLINE void ShiftRight(Words* x, int bits) {
    for (int i = 0; i < 8; i++) x[i] = Words(SignedWords(x[i]) >> bits);
}

// Transposes a block. The numbers must fit into 16 bits.
ALWAYS_INLINE void Transpose(Words* x) {
    Halves lines[8], next[8];
    for (int i = 0; i < 8; i++) lines[i] = __builtin_convertvector(x[i], Halves);
    for (int pass = 0; pass < 3; pass++) {
        for (int i = 0; i < 4; i++) {
            next[2 * i] = __builtin_shufflevector(lines[i], lines[i + 4], 0, 8, 1, 9, 2, 10, 3, 11);
            next[2 * i + 1] = __builtin_shufflevector(lines[i], lines[i + 4], 4, 12, 5, 13, 6, 14, 7, 15);
        }
        std::memcpy(lines, next, sizeof next);
    }
    for (int i = 0; i < 8; i++) x[i] = Words(__builtin_convertvector(lines[i], SignedWords));
}

// Transforms eight frequencies to eight samples. The results are divided by 2^Shift.
template <int Shift> ALWAYS_INLINE void InverseLine(Words* x, uint32_t bias) {
    Words z = (x[2] + x[6]) * Fix(0.541196100);
    Words even2 = z - x[6] * Fix(1.847759065), even3 = z + x[2] * Fix(0.765366865);
    Words even0 = ((x[0] + x[4]) << kFraction) + bias, even1 = ((x[0] - x[4]) << kFraction) + bias;
    Words a = even0 + even3, b = even1 + even2, c = even1 - even2, d = even0 - even3;

    Words sum = (x[1] + x[3] + x[5] + x[7]) * Fix(1.175875602);
    Words z1 = (x[7] + x[1]) * Fix(0.899976223), z2 = (x[5] + x[3]) * Fix(2.562915447);
    Words z3 = sum - (x[7] + x[3]) * Fix(1.961570560), z4 = sum - (x[5] + x[1]) * Fix(0.390180644);
    Words odd0 = x[7] * Fix(0.298631336) - z1 + z3, odd1 = x[5] * Fix(2.053119869) - z2 + z4;
    Words odd2 = x[3] * Fix(3.072711026) - z2 + z3, odd3 = x[1] * Fix(1.501321110) - z1 + z4;

    x[0] = a + odd3;
    x[1] = b + odd2;
    x[2] = c + odd1;
    x[3] = d + odd0;
    x[4] = d - odd0;
    x[5] = c - odd1;
    x[6] = b - odd2;
    x[7] = a - odd3;
    ShiftRight(x, Shift);
}

// Transforms eight samples to eight frequencies. The results are divided by 2^Shift.
template <int Shift> ALWAYS_INLINE void ForwardLine(Words* x) {
    constexpr uint32_t bias = 1u << (Shift - 1);
    Words a = x[0] + x[7], b = x[1] + x[6], c = x[2] + x[5], d = x[3] + x[4];
    Words odd0 = x[3] - x[4], odd1 = x[2] - x[5], odd2 = x[1] - x[6], odd3 = x[0] - x[7];

    Words z = (b - c + a - d) * Fix(0.541196100) + bias;
    x[0] = ((a + d + b + c) << kFraction) + bias;
    x[4] = ((a + d - b - c) << kFraction) + bias;
    x[2] = z + (a - d) * Fix(0.765366865);
    x[6] = z - (b - c) * Fix(1.847759065);

    Words sum = (odd0 + odd1 + odd2 + odd3) * Fix(1.175875602) + bias;
    Words z1 = (odd0 + odd3) * Fix(0.899976223), z2 = (odd1 + odd2) * Fix(2.562915447);
    Words z3 = sum - (odd0 + odd2) * Fix(1.961570560), z4 = sum - (odd1 + odd3) * Fix(0.390180644);
    x[7] = odd0 * Fix(0.298631336) - z1 + z3;
    x[5] = odd1 * Fix(2.053119869) - z2 + z4;
    x[3] = odd2 * Fix(3.072711026) - z2 + z3;
    x[1] = odd3 * Fix(1.501321110) - z1 + z4;
    ShiftRight(x, Shift);
}

} // namespace

VELX_WIDE void InverseDCT(const int16_t* coefficients, const uint16_t* quantizers, uint8_t* samples,
                          ptrdiff_t rowBytes) {
    Words x[8];
    for (int i = 0; i < 8; i++) {
        UnsignedHalves coefficient, quantizer;
        std::memcpy(&coefficient, coefficients + 8 * i, sizeof coefficient);
        std::memcpy(&quantizer, quantizers + 8 * i, sizeof quantizer);
        x[i] = Words(__builtin_convertvector(Halves(coefficient * quantizer), SignedWords));
    }
    // The first pass transforms the columns, and the second pass the rows. Between the two passes, the
    // numbers keep two bits of fraction.
    InverseLine<kFraction - 2>(x, 1u << (kFraction - 3));
    Transpose(x);
    constexpr int last = kFraction + 2 + 3;
    InverseLine<last>(x, (1u << (last - 1)) + (128u << last));
    for (Words& line : x) {
        auto sample = SignedWords(line);
        sample = sample < 0 ? 0 : sample;
        line = Words(sample > 255 ? 255 : sample);
    }
    Transpose(x);
    for (int i = 0; i < 8; i++) {
        Bytes row = __builtin_convertvector(x[i], Bytes);
        std::memcpy(samples + i * rowBytes, &row, sizeof row);
    }
}

VELX_WIDE void ForwardDCT(const uint8_t* samples, ptrdiff_t rowBytes, int16_t* coefficients) {
    Words x[8];
    for (int i = 0; i < 8; i++) {
        Bytes row;
        std::memcpy(&row, samples + i * rowBytes, sizeof row);
        x[i] = __builtin_convertvector(row, Words) - 128u;
    }
    ForwardLine<kFraction - 2>(x);
    Transpose(x);
    ForwardLine<kFraction + 2>(x);
    Transpose(x);
    for (int i = 0; i < 8; i++) {
        Halves row = __builtin_convertvector(x[i], Halves);
        std::memcpy(coefficients + 8 * i, &row, sizeof row);
    }
}

} // namespace filters
