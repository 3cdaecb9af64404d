// Functions for the tests of this folder, which encode or decode a whole text.
#pragma once

#include "filters/filters.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <functional>
#include <string>
#include <string_view>

using OpenFilter = std::function<RTStm*(RTStm* below)>;

struct Decoded {
    std::string data;
    bool damaged = false; // the stream ended with its error flag set
    size_t used = 0;      // number of coded bytes that the decoder has used
    friend bool operator==(const Decoded&, const Decoded&) = default;
};

inline std::ostream& operator<<(std::ostream& out, const Decoded& decoded) {
    return out << '"' << decoded.data.substr(0, 80) << '"' << " (" << decoded.data.size() << " bytes, "
               << (decoded.damaged ? "damaged" : "whole") << ", " << decoded.used << " used)";
}

// A source that returns its text in pieces of at most `piece` bytes.
struct Trickle {
    std::string_view text;
    size_t piece;
    size_t given = 0;

    static int32_t Read(void* buffer, int32_t size, RTWord self) {
        auto* trickle = reinterpret_cast<Trickle*>(self);
        std::string_view part = trickle->text.substr(trickle->given, std::min(size_t(size), trickle->piece));
        std::memcpy(buffer, part.data(), part.size());
        trickle->given += part.size();
        return int32_t(part.size());
    }
};

inline Decoded DecodeIn(std::string_view coded, size_t piece, const OpenFilter& open) {
    Trickle trickle{coded, piece};
    RTStm* source = RTProcStmRdOpen(Trickle::Read, RTWord(&trickle));
    RTStmPtr filter(open(source));
    Decoded result;
    char buffer[1000];
    for (int32_t count; (count = RTStmRead(buffer, 1, sizeof buffer, filter.get())) > 0;)
        result.data.append(buffer, size_t(count));
    result.damaged = filter->error;
    result.used = trickle.given - size_t(source->count);
    return result;
}

// Decodes the text at once and byte by byte. Both results must be the same.
inline Decoded Decode(std::string_view coded, const OpenFilter& open) {
    Decoded atOnce = DecodeIn(coded, coded.size(), open);
    EXPECT_EQ(DecodeIn(coded, 1, open), atOnce);
    return atOnce;
}

inline int32_t AppendTo(void* data, int32_t size, RTWord text) {
    reinterpret_cast<std::string*>(text)->append(static_cast<char*>(data), size_t(size));
    return size;
}

inline std::string Encode(std::string_view plain, const OpenFilter& open) {
    std::string coded;
    RTStm* filter = open(RTProcStmWrOpen(AppendTo, RTWord(&coded)));
    EXPECT_EQ(RTStmWrite(plain.data(), 1, int32_t(plain.size()), filter), int32_t(plain.size()));
    EXPECT_EQ(RTStmClose(filter), 0u);
    return coded;
}

// Returns random bytes, which are always the same for a seed.
inline std::string Noise(size_t size, uint32_t seed = 1) {
    std::string text(size, '\0');
    for (char& c : text) {
        seed = seed * 1664525 + 1013904223;
        c = char(seed >> 24);
    }
    return text;
}
