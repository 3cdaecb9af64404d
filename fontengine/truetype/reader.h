// Reads big-endian numbers from the tables of a font. Beyond the end of the data, all numbers are 0.
#pragma once

#include <algorithm>
#include <cstdint>
#include <span>

class TTSReader {
public:
    explicit TTSReader(std::span<const uint8_t> data, size_t at = 0) : data_(data), at_(at) {}

    int U8() { return at_ < data_.size() ? data_[at_++] : (at_++, 0); }
    int U16() {
        int high = U8();
        return high << 8 | U8();
    }
    int S16() { return int16_t(U16()); }
    uint32_t U32() {
        uint32_t high = uint32_t(U16());
        return high << 16 | uint32_t(U16());
    }

    void Skip(size_t bytes) { at_ += bytes; }
    size_t Position() const { return at_; }
    bool PastEnd() const { return at_ > data_.size(); }

    // Returns the next `count` bytes, or fewer if the data ends before.
    std::span<const uint8_t> Bytes(size_t count) {
        std::span<const uint8_t> rest = at_ < data_.size() ? data_.subspan(at_) : std::span<const uint8_t>();
        at_ += count;
        return rest.first(std::min(count, rest.size()));
    }

private:
    std::span<const uint8_t> data_;
    size_t at_;
};
