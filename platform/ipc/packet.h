// A message between two processes. It consists of 64-bit little-endian numbers, texts that begin with their
// length, and at most one file descriptor.
//
//     Packet packet(kKind, window, title);        ...        if (!packet.Read(window, title)) return;
#pragma once

#include "platform/control/bytes.h"
#include "platform/control/descriptor.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>

namespace platform {

class Packet {
public:
    Packet() = default;
    template <class... Values> explicit Packet(uint8_t ofKind, const Values&... values) : kind(ofKind) {
        Write(values...);
    }

    template <class... Values> void Write(const Values&... values) { (Put(values), ...); }
    // Reads the next values. If the packet is too short, returns false, and the missing values are 0 or
    // empty.
    template <class... Values> bool Read(Values&... values) { return (Take(values), ..., good_); }
    bool AtEnd() const { return !good_ || at_ == bytes.size(); }

    uint8_t kind = 0;
    std::string bytes;
    std::shared_ptr<Descriptor> descriptor;
    uint32_t sender = 0; // in a packet that was received, the number of the process that sent it
    uint32_t ticket = 0; // the same number in a question and its answer; 0 in all other packets

private:
    template <class T> static constexpr bool kIsNumber = std::is_integral_v<T> || std::is_enum_v<T>;

    template <class T>
    requires kIsNumber<T>
    void Put(T value) { bytes += Bytes(uint64_t(value), 8); }
    void Put(std::string_view text) {
        Put(text.size());
        bytes += text;
    }

    template <class T>
    requires std::is_integral_v<T>
    void Take(T& value) { value = T(FromBytes(Next(8))); }
    void Take(std::string& text) {
        size_t length = 0;
        Take(length);
        text = Next(length);
    }
    std::string_view Next(size_t length) {
        good_ = good_ && length <= bytes.size() - at_;
        return good_ ? std::string_view(bytes).substr(std::exchange(at_, at_ + length), length) : "";
    }

    size_t at_ = 0;
    bool good_ = true;
};

} // namespace platform
