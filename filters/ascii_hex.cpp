// The codec for ASCIIHex, which writes each byte as two hexadecimal digits, and ends the data with ">".

#include "filters/codec.h"
#include "filters/filters.h"

#include <array>

using namespace filters;

namespace {

enum : uint8_t { Blank = 16, End, Illegal }; // below 16: the value of a digit

constexpr auto kClass = [] {
    std::array<uint8_t, 256> table{};
    table.fill(Illegal);
    for (int i = 0; i < 10; i++) table[size_t('0' + i)] = uint8_t(i);
    for (int i = 0; i < 6; i++) table[size_t('A' + i)] = table[size_t('a' + i)] = uint8_t(10 + i);
    for (uint8_t blank : {'\0', ' ', '\t', '\n', '\f', '\r'}) table[blank] = Blank;
    table['>'] = End;
    return table;
}();

// Decodes damaged data, too, and reports the error at its end. An illegal character is treated as the digit
// 0, so that the digits after it are paired correctly.
struct HexDecoder : Decoder {
    bool isSound = true;
    uint8_t buffer[2048];

    std::span<uint8_t> Decode() override {
        BorrowedBytes in(below);
        uint8_t* out = buffer;
        int high = -1; // the first digit of a pair
        while (out < std::end(buffer)) {
            if (!in.More()) {
                EndOfInput();
                break;
            }
            uint8_t value = kClass[*in.next++];
            if (value == Illegal) {
                isSound = false;
                value = 0;
            }
            if (value < Blank) {
                if (high < 0) {
                    high = value;
                } else {
                    *out++ = uint8_t(high << 4 | value);
                    high = -1;
                }
            } else if (value == End) {
                state = Ended;
                break;
            }
        }
        if (high >= 0 && state == Ended) *out++ = uint8_t(high << 4);
        if (state == Ended && !isSound) state = Damaged;
        return {buffer, out};
    }
};

struct HexEncoder : Encoder {
    static constexpr int kLineLength = 64;
    uint8_t buffer[1024];
    int column = 0;
    bool marksEnd;

    explicit HexEncoder(bool marks) : marksEnd(marks) {}

    int32_t Encode(uint8_t* data, int32_t size) override {
        constexpr char digits[] = "0123456789ABCDEF";
        char text[sizeof buffer * 2 + sizeof buffer * 4 / kLineLength + 2];
        char* out = text;
        for (int32_t i = 0; i < size; i++) {
            *out++ = digits[data[i] >> 4];
            *out++ = digits[data[i] & 15];
            if ((column += 2) == kLineLength) {
                *out++ = '\r';
                *out++ = '\n';
                column = 0;
            }
        }
        Write(text, int32_t(out - text));
        return 0;
    }

    void Finish(uint8_t* data, int32_t size) override {
        Encode(data, size);
        if (marksEnd) Write(">", 1);
    }
};

RTStm* OpenHexEncoder(RTStm* below, bool marksEnd) {
    auto* encoder = new HexEncoder(marksEnd);
    return OpenEncoder(encoder, below, encoder->buffer);
}

} // namespace

RTStm* ASCIIHexDecodeStmOpen(RTStm* below) { return OpenDecoder(new HexDecoder, below); }
RTStm* ASCIIHexEncodeStmOpen(RTStm* below) { return OpenHexEncoder(below, true); }
RTStm* ASCIIHexEncodeStmOpenNoEOD(RTStm* below) { return OpenHexEncoder(below, false); }
