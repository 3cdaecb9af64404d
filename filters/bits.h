// Reads bits from a stream, and writes bits to memory. The most significant bit of a byte comes first.
// Internal to filters.
#pragma once

#include "filters/codec.h"

#include <algorithm>
#include <cstring>

namespace filters {

// Unused bits, which are kept until the next piece of data is decoded.
struct BitRest {
    uint64_t bits = 0; // the next bit is the top one
    int count = 0;
};

// Reads the bits of a stream, several bytes at once. The destructor returns unused whole bytes to the stream.
// It can return only bytes that are still in the stream's buffer, so this buffer is not filled again before
// more bits are needed.
class BitReader {
public:
    BitReader(BitRest& rest, RTStm* below) : in_(below), rest_(rest), bits_(rest.bits), count_(rest.count) {}
    ~BitReader() {
        in_.Back(count_ / 8);
        rest_.count = count_ % 8;
        rest_.bits = rest_.count ? bits_ & ~uint64_t{0} << (64 - rest_.count) : 0;
    }
    BitReader(const BitReader&) = delete;
    BitReader& operator=(const BitReader&) = delete;

    int Available() const { return count_; }
    // Returns the next `count` bits (1 to 32) without removing them. Bits that are not available yet are
    // zeros.
    uint32_t Peek(int count) const { return uint32_t(bits_ >> (64 - count)); }
    void Drop(int count) {
        bits_ <<= count;
        count_ -= count;
    }
    void DropToByte() { Drop(count_ % 8); }

    // Makes at least 8 more bits available. Returns false at the end of the stream.
    bool More() {
        if (in_.end - in_.next >= 8) {
            uint64_t word;
            std::memcpy(&word, in_.next, 8);
            int bytes = (64 - count_) / 8;
            bits_ |= __builtin_bswap64(word) >> (64 - 8 * bytes) << (64 - 8 * bytes) >> count_;
            in_.next += bytes;
            count_ += 8 * bytes;
            return true;
        }
        if (!in_.More()) return false;
        bits_ |= uint64_t{*in_.next++} << (56 - count_);
        count_ += 8;
        return true;
    }
    bool Need(int count) {
        while (count_ < count)
            if (!More()) return false;
        return true;
    }

    // Whether the next `length` bits (at most 48) are those of `pattern`. After the end of the stream, all
    // bits are zeros.
    bool IsNext(uint64_t pattern, int length) {
        for (;;) {
            int known = std::min(length, count_);
            if (known > 0 && bits_ >> (64 - known) != pattern >> (length - known)) return false;
            if (known == length) return true;
            if (!More()) return (pattern & ((uint64_t{1} << (length - known)) - 1)) == 0;
        }
    }

private:
    BorrowedBytes in_;
    BitRest& rest_;
    uint64_t bits_;
    int count_;
};

// Writes bits to memory.
class BitWriter {
public:
    uint8_t* out = nullptr; // where the next whole byte goes

    void Put(uint32_t code, int length) {
        bits_ = bits_ << length | code;
        for (count_ += length; count_ >= 8;) *out++ = uint8_t(bits_ >> (count_ -= 8));
    }
    // Fills the last byte up with zeros.
    void Align() {
        if (count_ > 0) Put(0, 8 - count_);
    }
    int BitsInLastByte() const { return count_; }

private:
    uint64_t bits_ = 0;
    int count_ = 0;
};

} // namespace filters
