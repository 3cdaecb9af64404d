/*
 * Computes an MD5 digest from data that arrives in pieces of any length. MD5Update passes full
 * 64-byte blocks to Transform, which mixes them into the state, and keeps a remainder in the
 * context's buffer. MD5Final sends the padding and the length through MD5Update too, then writes
 * out the state. It clears the context, so MD5Init must run before the next message.
 */
#include "support/md5.h"

#include "platform/control/bytes.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace {

// floor(2^32 |sin(i + 1)|)
constexpr uint32_t kSines[64] = {
    0xd76aa478, 0xe8c7b756, 0x242070db, 0xc1bdceee, 0xf57c0faf, 0x4787c62a, 0xa8304613, 0xfd469501,
    0x698098d8, 0x8b44f7af, 0xffff5bb1, 0x895cd7be, 0x6b901122, 0xfd987193, 0xa679438e, 0x49b40821,
    0xf61e2562, 0xc040b340, 0x265e5a51, 0xe9b6c7aa, 0xd62f105d, 0x02441453, 0xd8a1e681, 0xe7d3fbc8,
    0x21e1cde6, 0xc33707d6, 0xf4d50d87, 0x455a14ed, 0xa9e3e905, 0xfcefa3f8, 0x676f02d9, 0x8d2a4c8a,
    0xfffa3942, 0x8771f681, 0x6d9d6122, 0xfde5380c, 0xa4beea44, 0x4bdecfa9, 0xf6bb4b60, 0xbebfbc70,
    0x289b7ec6, 0xeaa127fa, 0xd4ef3085, 0x04881d05, 0xd9d4d039, 0xe6db99e5, 0x1fa27cf8, 0xc4ac5665,
    0xf4292244, 0x432aff97, 0xab9423a7, 0xfc93a039, 0x655b59c3, 0x8f0ccc92, 0xffeff47d, 0x85845dd1,
    0x6fa87e4f, 0xfe2ce6e0, 0xa3014314, 0x4e0811a1, 0xf7537e82, 0xbd3af235, 0x2ad7d2bb, 0xeb86d391};

constexpr int kShifts[4][4] = {{7, 12, 17, 22}, {5, 9, 14, 20}, {4, 11, 16, 23}, {6, 10, 15, 21}};

void Transform(uint32_t state[4], const uint8_t block[64]) {
    uint32_t words[16];
    // MD5 needs the low byte first, here and in the conversions of MD5Final.
    for (int i = 0; i < 16; i++) words[i] = uint32_t(platform::FromBytes({block + 4 * i, 4}));

    uint32_t a = state[0], b = state[1], c = state[2], d = state[3];
    auto steps = [&](int round, auto mix, int factor, int offset) {
        for (int i = 0; i < 16; i++) {
            // Each round reads all 16 words in its own order: factor 5 and offset 1 give 1, 6, 11,
            // 0 and so on.
            uint32_t sum = a + mix(b, c, d) + words[(factor * i + offset) % 16] + kSines[16 * round + i];
            // `b` must be copied to `c` before it changes. After 16 steps the four variables are
            // back in their original roles.
            a = d, d = c, c = b;
            b += std::rotl(sum, kShifts[round][i % 4]);
        }
    };
    steps(
        0, [](uint32_t x, uint32_t y, uint32_t z) { return (x & y) | (~x & z); }, 1, 0);
    steps(
        1, [](uint32_t x, uint32_t y, uint32_t z) { return (x & z) | (y & ~z); }, 5, 1);
    steps(
        2, [](uint32_t x, uint32_t y, uint32_t z) { return x ^ y ^ z; }, 3, 5);
    steps(
        3, [](uint32_t x, uint32_t y, uint32_t z) { return y ^ (x | ~z); }, 7, 0);

    state[0] += a, state[1] += b, state[2] += c, state[3] += d;
}

} // namespace

void MD5Init(MD5Context* context) {
    *context = {{0x67452301, 0xefcdab89, 0x98badcfe, 0x10325476}, {0, 0}, {}};
}

void MD5Update(MD5Context* context, const void* data, uint32_t length) {
    auto* bytes = static_cast<const uint8_t*>(data);
    // The low word is enough even after it has wrapped, because 2^32 bits are a whole number of
    // blocks.
    uint32_t used = context->count[0] / 8 % 64;
    uint64_t bits = (uint64_t(context->count[1]) << 32 | context->count[0]) + uint64_t(length) * 8;
    context->count[0] = uint32_t(bits);
    context->count[1] = uint32_t(bits >> 32);

    while (length > 0) {
        // Blocks may bypass the buffer only while it is empty, otherwise bytes would be hashed out
        // of order.
        if (used == 0 && length >= 64) {
            Transform(context->state, bytes);
            bytes += 64, length -= 64;
            continue;
        }
        uint32_t part = std::min(64 - used, length);
        std::memcpy(context->buffer + used, bytes, part);
        bytes += part, length -= part, used += part;
        if (used == 64) {
            Transform(context->state, context->buffer);
            used = 0;
        }
    }
}

void MD5Final(uint8_t digest[16], MD5Context* context) {
    // The length is saved first, because MD5Update counts the padding as well.
    const std::string bits = platform::Bytes(context->count[0], 4) + platform::Bytes(context->count[1], 4);

    static const uint8_t padding[64] = {0x80};
    uint32_t used = context->count[0] / 8 % 64;
    // Fills up to byte 56 of a block, with at least one byte: 3 used bytes take 53, and 56 take
    // 64, the whole array.
    MD5Update(context, padding, used < 56 ? 56 - used : 120 - used);
    MD5Update(context, bits.data(), uint32_t(bits.size()));

    for (int i = 0; i < 4; i++) std::ranges::copy(platform::Bytes(context->state[i], 4), digest + 4 * i);
    *context = {};
}
