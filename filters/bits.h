// Bits out of a stream, the most significant first.
#pragma once

#include "filters/codec.h"

#include <cstring>

// The bits of a byte that was used in part, kept from one piece of data to the next.
struct BitRest {
  uint64_t bits = 0; // from the top bit on
  int count = 0;
};

// Takes many bytes at once out of the stream's buffer; whole bytes that were not used go
// back at the end of the scope. A new buffer is only fetched for bits that are surely
// needed, because bytes of the old one could not go back.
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

  // Whether `count` bits (at most 32) are there. Asked only for what will be dropped.
  bool Need(int count) { return count_ >= count || Load(count); }

  // The next bits, zeros behind the last one that is there.
  uint32_t Peek(int count) const { return uint32_t(bits_ >> (64 - count)); }
  int Available() const { return count_; }
  void Drop(int count) {
    bits_ <<= count;
    count_ -= count;
  }

 private:
  bool Load(int count) {
    if (in_.end - in_.next >= 8) {
      uint64_t word;
      std::memcpy(&word, in_.next, 8);
      int bytes = (63 - count_) / 8;
      word = __builtin_bswap64(word) >> (64 - 8 * bytes) << (64 - 8 * bytes);
      bits_ |= word >> count_;
      in_.next += bytes;
      count_ += 8 * bytes;
      return true;
    }
    while (count_ < count) {
      if (!in_.More()) return false;
      bits_ |= uint64_t{*in_.next++} << (56 - count_);
      count_ += 8;
    }
    return true;
  }

  BorrowedBytes in_;
  BitRest& rest_;
  uint64_t bits_;
  int count_;
};

// Bits into memory, the most significant first.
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
