/*
 * Builds the tables for Huffman decoding and handles the slower cases that the inline reader hands
 * over. Build has to fill a table before TakeLongSymbol can find a code in it by limit, offset and
 * symbols. LoadCarefully fills the bit buffer byte by byte, and once it meets a marker or the end
 * of the stream, it supplies zero bits instead of reading on.
 */
#include "filters/dct_entropy.h"

#include <algorithm>

namespace filters {

void DCTDecodeTable::Build(DCTFailure& failure, const uint8_t counts[16], const uint8_t* values, bool isAC) {
    first.fill({});
    uint32_t code = 0;
    int32_t index = 0;
    for (int length = 1; length <= 16; length++) {
        uint32_t count = counts[length - 1];
        offset[length] = index - int32_t(code);
        if (code + count > 1u << length) failure.Fail("Over-committed Huffman spec.");
        for (uint32_t i = 0; i < count; i++, code++, index++) {
            uint8_t symbol = symbols[index] = values[index];
            if (length > kFirstBits) continue;
            int size = symbol & 15;
            int free = kFirstBits - length;
            for (uint32_t rest = 0; rest < 1u << free; rest++) {
                Entry& entry = first[code << free | rest];
                entry = {int16_t(symbol), uint8_t(length), Symbol, 0};
                if (!isAC) continue;
                if (symbol == 0) entry.kind = EndOfBlock;
                if (size == 0 || size > free) continue;
                int value = int(rest >> (free - size));
                // A first bit of 0 means a negative value. With size 3, the bits 010 are 2, which
                // is below 4, so the value is 2 + 1 - 8 = -5.
                if (value < 1 << (size - 1)) value += 1 - (1 << size);
                entry = {int16_t(value), uint8_t(length + size), Value, uint8_t(symbol >> 4)};
            }
        }
        limit[length] = code << (16 - length);
        code <<= 1;
    }
    // A 16-bit word is always below this, so the search in TakeLongSymbol stops at 17, which
    // stands for no code.
    limit[17] = UINT32_MAX;
    defined = true;
}

int DCTEntropyReader::TakeLongSymbol(const DCTDecodeTable& table) {
    auto word = uint32_t(now_.bits >> 48);
    int length = 1;
    while (word >= table.limit[length]) length++;
    if (length > 16) return -1;
    Drop(length);
    return table.symbols[int32_t(word >> (16 - length)) + table.offset[length]];
}

void DCTEntropyReader::LoadCarefully() {
    while (now_.count <= 56) {
        int byte = now_.marker ? 0 : in_.Get();
        if (byte == 0xFF) {
            int next;
            do next = in_.Get();
            while (next == 0xFF);
            if (next != 0) {
                now_.marker = next;
                byte = 0;
            }
        } else if (byte < 0) {
            now_.marker = -1;
            byte = 0;
        }
        // The zero that takes the place of the marker counts as made up too.
        if (now_.marker) now_.madeUp += 8;
        now_.bits |= uint64_t(byte) << (56 - now_.count);
        now_.count += 8;
    }
}

} // namespace filters
