// The coded data of JPEG scans: Huffman tables that decode several bits at once, and the
// reader that turns bits into the coefficients of blocks.
// Internal to filters.
#pragma once

#include "filters/codec.h"
#include "filters/dct.h"

#include <cstring>

namespace filters {

// A code stands for a symbol: how many zeros to pass and how many bits of a value follow. One
// look-up gives the symbol, or, when all of it lies in the first bits, even the value.
struct DCTDecodeTable {
    static constexpr int kFirstBits = 10;
    enum Kind : uint8_t { Long, Symbol, Value, EndOfBlock };
    struct Entry {
        int16_t value = 0;  // or the symbol
        uint8_t length = 0; // of the code, with the value's bits if it is there
        Kind kind = Long;
        uint8_t zeros = 0;
    };
    bool defined = false;
    std::array<Entry, 1 << kFirstBits> first;
    // For longer codes: the first 16-bit word beyond the codes of a length, and where their
    // symbols are.
    uint32_t limit[18];
    int32_t offset[17];
    uint8_t symbols[256];

    // `counts` says how many codes have 1 to 16 bits.
    void Build(DCTFailure& failure, const uint8_t counts[16], const uint8_t* symbols, bool isAC);
};

// What is kept of the bits from one band of the image to the next.
struct DCTBits {
    uint64_t bits = 0; // from the top bit on
    int count = 0;
    int madeUp = 0; // zeros after the end of the data, among the last ones
    int marker = 0; // that ended the data; -1: the source ended
};

// Reads up to the next marker. It can stay a few bytes ahead, but never after a marker.
class DCTEntropyReader {
public:
    DCTEntropyReader(DCTBits& state, RTStm* below) : in_(below), state_(state), now_(state) {}
    ~DCTEntropyReader() { state_ = now_; }
    DCTEntropyReader(const DCTEntropyReader&) = delete;
    DCTEntropyReader& operator=(const DCTEntropyReader&) = delete;

    // Decodes the coefficients of a block, which are zero before, and returns the place of
    // the last one. Past the end of the data it reads padding, which UsedTooMuch reports.
    // Returns -1 when a code means nothing, 64 when zeros run beyond the block.
    int DecodeBlock(const DCTDecodeTable& dc, const DCTDecodeTable& ac, int16_t& prediction, int16_t* block) {
        Refill();
        int size = TakeSymbol(dc);
        if (size < 0) return -1;
        prediction = int16_t(prediction + TakeValue(size));
        block[0] = prediction;
        int last = 0;
        for (int i = 1; i < 64; i++) {
            Refill();
            auto& entry = ac.first[now_.bits >> (64 - DCTDecodeTable::kFirstBits)];
            if (entry.kind == DCTDecodeTable::Value) {
                Drop(entry.length);
                i += entry.zeros;
                if (i > 63) return 64;
                block[kZigzag[size_t(i)]] = entry.value;
                last = i;
                continue;
            }
            if (entry.kind == DCTDecodeTable::EndOfBlock) {
                Drop(entry.length);
                break;
            }
            int symbol = TakeSymbol(ac);
            if (symbol < 0) return -1;
            if (symbol == 0) break;
            i += symbol >> 4;
            if (i > 63) return 64;
            if (int bits = symbol & 15) {
                block[kZigzag[size_t(i)]] = int16_t(TakeValue(bits));
                last = i;
            }
        }
        return last;
    }
    bool UsedTooMuch() const { return now_.count < now_.madeUp; }

    // What ended the data: a marker, -1, or 0 when the end was not reached yet.
    int Marker() const { return now_.marker; }

    // Drops what is left before the next marker, which must be RST0 to RST7: the data continues
    // after it.
    bool Restart() {
        while (now_.marker == 0) {
            now_.count = 0;
            LoadCarefully();
        }
        if (now_.marker < kRST0 || now_.marker > kRST0 + 7) return false;
        now_ = {};
        return true;
    }

private:
    void Drop(int count) {
        now_.bits <<= count;
        now_.count -= count;
    }

    // At least 32 bits: a code and its value.
    void Refill() {
        if (now_.count >= 32) return;
        if (in_.end - in_.next >= 8 && now_.marker == 0) {
            uint64_t word;
            std::memcpy(&word, in_.next, 8);
            // A byte of 0xFF needs a closer look.
            if (((~word - 0x0101010101010101) & word & 0x8080808080808080) == 0) {
                int bytes = (64 - now_.count) / 8;
                now_.bits |= __builtin_bswap64(word) >> (64 - 8 * bytes) << (64 - 8 * bytes) >> now_.count;
                now_.count += 8 * bytes;
                in_.next += bytes;
                return;
            }
        }
        LoadCarefully();
    }
    void LoadCarefully();

    int TakeSymbol(const DCTDecodeTable& table) {
        auto& entry = table.first[now_.bits >> (64 - DCTDecodeTable::kFirstBits)];
        if (entry.kind == DCTDecodeTable::Symbol) {
            Drop(entry.length);
            return entry.value;
        }
        return TakeLongSymbol(table);
    }
    int TakeLongSymbol(const DCTDecodeTable& table);

    // Positive values begin with a one; the others are counted from the lowest on.
    int TakeValue(int size) {
        if (size == 0) return 0;
        int value = int(now_.bits >> (64 - size));
        int lowest = now_.bits >> 63 ? 0 : 1 - (1 << size);
        Drop(size);
        return value + lowest;
    }

    BorrowedBytes in_;
    DCTBits& state_;
    DCTBits now_;
};

} // namespace filters
