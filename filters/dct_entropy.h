// Decodes the data of JPEG scans to the coefficients of blocks.
// Internal to filters.
#pragma once

#include "filters/codec.h"
#include "filters/dct.h"

#include <cstring>

namespace filters {

// A table that decodes Huffman codes. The symbol of a code says how many zero coefficients to skip, and how
// many bits the value after the code has.
//
// The next 10 bits of the data are the index of an entry in `first`:
//
// - If these bits contain a whole code, the entry has its symbol.
// - If they contain a code and the value of an AC coefficient after it, the entry has this value instead of
//   the symbol. `zeros` then says how many zero coefficients to skip before it.
// - If the code is longer than 10 bits, the kind of the entry is Long, and the other tables are needed.
struct DCTDecodeTable {
    static constexpr int kFirstBits = 10;
    enum Kind : uint8_t { Long, Symbol, Value, EndOfBlock };
    struct Entry {
        int16_t value = 0;  // or the symbol
        uint8_t length = 0; // bits of the code, and of the value if that is here
        Kind kind = Long;
        uint8_t zeros = 0;
    };
    bool defined = false;
    std::array<Entry, 1 << kFirstBits> first;
    // Tables for codes of more than 10 bits. If the next 16 bits are less than limit[n], they begin with a
    // code of up to n bits. The symbol of a code with n bits is symbols[code + offset[n]].
    uint32_t limit[18];
    int32_t offset[17];
    uint8_t symbols[256];

    // Makes the table. `counts` has the number of codes for each length from 1 to 16 bits.
    void Build(DCTFailure& failure, const uint8_t counts[16], const uint8_t* symbols, bool isAC);
};

// The state of a DCTEntropyReader, which is kept from one band of the image to the next.
struct DCTBits {
    uint64_t bits = 0; // the next bit is the top one
    int count = 0;
    int madeUp = 0; // zero bits that were added after the end of the data
    int marker = 0; // the marker that ended the data, or -1 if the stream has ended
};

// Reads the coded data of a scan up to the next marker, but nothing after it.
class DCTEntropyReader {
public:
    DCTEntropyReader(DCTBits& state, RTStm* below) : in_(below), state_(state), now_(state) {}
    ~DCTEntropyReader() { state_ = now_; }
    DCTEntropyReader(const DCTEntropyReader&) = delete;
    DCTEntropyReader& operator=(const DCTEntropyReader&) = delete;

    // Decodes the coefficients of a block to `block`, in which all elements but the first must be 0. Returns
    // the position of the last coefficient in the zigzag order, -1 for an invalid code, or 64 if a run of
    // zeros is too long. After the end of the data, padding is decoded, and UsedTooMuch returns true.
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

    // Returns the marker that has ended the data, -1 if the stream has ended, or 0 before that.
    int Marker() const { return now_.marker; }

    // Skips the data before the next marker. If this marker is one of the restart markers RST0 to RST7,
    // continues after the marker and returns true. Otherwise returns false.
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

    // Makes sure that at least 32 bits are available, which is enough for a code and its value.
    void Refill() {
        if (now_.count >= 32) return;
        if (in_.end - in_.next >= 8 && now_.marker == 0) {
            uint64_t word;
            std::memcpy(&word, in_.next, 8);
            // If none of the eight bytes is 0xFF, they contain no marker and can be used as they are.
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

    // Reads a value of `size` bits, which form a number n. If the first bit is 1, the value is n. Otherwise,
    // it is n + 1 - 2^size.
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
