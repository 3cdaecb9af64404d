// The codec for ASCII85, which writes bytes as text in base 85. Five characters stand for four bytes, "z" for
// four zero bytes, and "~>" ends the data. The last group may be shorter: it has one character more than it
// has bytes.

#include "filters/codec.h"
#include "filters/filters.h"

#include <array>

using namespace filters;

namespace {

// The classes of characters. A number below 85 is the value of a digit. All other classes have the top bit
// set, so that a single test shows whether all five characters of a group are digits.
enum : uint8_t { Special = 0x80, Blank = Special, Zeros, Tilde, Illegal };

constexpr auto kClass = [] {
    std::array<uint8_t, 256> table{};
    table.fill(Illegal);
    for (int i = 0; i < 85; i++) table[size_t('!' + i)] = uint8_t(i);
    for (int i = 8; i <= 13; i++) table[size_t(i)] = Blank;
    table[0] = table[' '] = Blank;
    table['z'] = Zeros;
    table['~'] = Tilde;
    return table;
}();

uint8_t* PutWord(uint8_t* out, uint32_t word) {
    for (int shift = 24; shift >= 0; shift -= 8) *out++ = uint8_t(word >> shift);
    return out;
}

// Decodes damaged data, too, and reports the error at its end. An illegal character is treated as a digit, so
// that the groups after it are decoded correctly.
struct Base85Decoder : Decoder {
    bool isSound = true;
    uint8_t buffer[2048];

    std::span<uint8_t> Decode() override {
        BorrowedBytes in(below);
        uint8_t* out = buffer;
        uint32_t word = 0;
        int digits = 0;
        while (out < std::end(buffer)) {
            if (digits == 0) out = DecodeWholeGroups(in, out);
            if (out == std::end(buffer)) break;
            if (!in.More()) {
                EndOfInput();
                break;
            }
            const uint8_t character = *in.next++;
            const uint8_t value = kClass[character];
            if (value == Tilde) {
                int next = in.Get(); // a line break may be inside of the end mark
                while (next >= 0 && kClass[next] == Blank) next = in.Get();
                if (next == '>' || next < 0) {
                    state = Ended;
                    break;
                }
                in.Back(1);
            }
            const bool isWrong = value > Zeros || (value == Zeros && digits > 0);
            isSound &= !isWrong;
            if (value < Special || isWrong) {
                word = word * 85 + character - '!';
                if (++digits == 5) {
                    out = PutWord(out, word);
                    digits = 0;
                    word = 0;
                }
            } else if (value == Zeros) {
                out = PutWord(out, 0);
            }
        }
        if (digits > 0) {
            word++;
            for (int i = digits; i < 5; i++) word *= 85;
            uint8_t bytes[4];
            PutWord(bytes, word);
            for (int i = 0; i < std::max(digits - 1, 1); i++) *out++ = bytes[i];
        }
        if (state == Ended && !isSound) state = Damaged;
        return {buffer, out};
    }

    uint8_t* DecodeWholeGroups(BorrowedBytes& in, uint8_t* out) {
        while (in.end - in.next >= 5 && out < std::end(buffer)) {
            uint8_t a = kClass[in.next[0]], b = kClass[in.next[1]], c = kClass[in.next[2]],
                    d = kClass[in.next[3]], e = kClass[in.next[4]];
            if ((a | b | c | d | e) & Special) break;
            out = PutWord(out, a * 52200625u + b * 614125u + c * 7225u + d * 85u + e);
            in.next += 5;
        }
        return out;
    }
};

struct Base85Encoder : Encoder {
    static constexpr int kLineLength = 64;
    uint8_t buffer[2048];
    int column = 0;

    int32_t Encode(uint8_t* data, int32_t size) override {
        char text[sizeof buffer / 4 * 5 + sizeof buffer / kLineLength * 4];
        char* out = text;
        for (; size >= 4; data += 4, size -= 4) {
            if (column >= kLineLength) {
                *out++ = '\r';
                *out++ = '\n';
                column = 0;
            }
            uint32_t word = uint32_t(data[0]) << 24 | data[1] << 16 | data[2] << 8 | data[3];
            if (word == 0) {
                *out++ = 'z';
                column++;
            } else {
                PutGroup(out, word);
                out += 5;
                column += 5;
            }
        }
        Write(text, int32_t(out - text));
        return size;
    }

    void Finish(uint8_t* data, int32_t size) override {
        int32_t left = Encode(data, size);
        if (left > 0) {
            uint32_t word = 0;
            for (int32_t i = 0; i < 4; i++) word = word << 8 | (i < left ? data[size - left + i] : 0);
            char group[5];
            PutGroup(group, word);
            Write(group, left + 1);
        }
        Write("~>", 2);
    }

    static void PutGroup(char* out, uint32_t word) {
        for (int i = 4; i >= 0; i--, word /= 85) out[i] = char('!' + word % 85);
    }
};

} // namespace

RTStm* ASCII85DecodeStmOpen(RTStm* below) { return OpenDecoder(new Base85Decoder, below); }

RTStm* ASCII85EncodeStmOpen(RTStm* below) {
    auto* encoder = new Base85Encoder;
    return OpenEncoder(encoder, below, encoder->buffer);
}
