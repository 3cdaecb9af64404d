/*
 * Converts Shift-JIS text one character at a time. Convert cuts off a character of one or two
 * bytes, packs it into a number, passes it to Narrow or UpperCase, and writes the result back as
 * bytes. Where a character ends depends on the lead bytes of the current host encoding, so that
 * must be set before these functions are called.
 */
#include "docmodel/text/shift_jis.h"

#include "docmodel/text/host_encoding.h"

#include <algorithm>

namespace {

// A character is represented by a number: its only byte, or its two bytes with the first one in the upper
// half.
struct Symbol {
    // Several wide codes can share a narrow one: 8171 and 8183 both become 3C.
    uint16_t wide, narrow;
};
constexpr Symbol kSymbols[] = {{0x8140, 0x20}, {0x8141, 0xA4}, {0x8142, 0xA1}, {0x8143, 0x2C}, {0x8144, 0x2E},
                               {0x8145, 0xA5}, {0x8146, 0x3A}, {0x8147, 0x3B}, {0x8148, 0x3F}, {0x8149, 0x21},
                               {0x814A, 0xDE}, {0x814B, 0xDF}, {0x814C, 0x27}, {0x814D, 0x60}, {0x814E, 0x22},
                               {0x814F, 0x5E}, {0x8150, 0x7E}, {0x8151, 0x5F}, {0x815B, 0xB0}, {0x815E, 0x2F},
                               {0x8162, 0x7C}, {0x8169, 0x28}, {0x816A, 0x29}, {0x816D, 0x5B}, {0x816E, 0x5D},
                               {0x816F, 0x7B}, {0x8170, 0x7D}, {0x8171, 0x3C}, {0x8172, 0x3E}, {0x8175, 0xA2},
                               {0x8176, 0xA3}, {0x817B, 0x2B}, {0x817C, 0x2D}, {0x8181, 0x3D}, {0x8183, 0x3C},
                               {0x8184, 0x3E}, {0x818F, 0x5C}, {0x8190, 0x24}, {0x8193, 0x25}, {0x8194, 0x23},
                               {0x8195, 0x26}, {0x8196, 0x2A}, {0x8197, 0x40}};

// The narrow katakana for each wide one, in the order of the wide ones. A voicing mark is a second byte. 0
// means that there is no narrow form.
constexpr uint16_t kNarrowKana[86] = {
    0xA7,   0xB1,   0xA8,   0xB2,   0xA9,   0xB3,   0xAA,   0xB4,   0xAB,   0xB5,   0xB6,   0xB6DE, 0xB7,
    0xB7DE, 0xB8,   0xB8DE, 0xB9,   0xB9DE, 0xBA,   0xBADE, 0xBB,   0xBBDE, 0xBC,   0xBCDE, 0xBD,   0xBDDE,
    0xBE,   0xBEDE, 0xBF,   0xBFDE, 0xC0,   0xC0DE, 0xC1,   0xC1DE, 0xAF,   0xC2,   0xC2DE, 0xC3,   0xC3DE,
    0xC4,   0xC4DE, 0xC5,   0xC6,   0xC7,   0xC8,   0xC9,   0xCA,   0xCADE, 0xCADF, 0xCB,   0xCBDE, 0xCBDF,
    0xCC,   0xCCDE, 0xCCDF, 0xCD,   0xCDDE, 0xCDDF, 0xCE,   0xCEDE, 0xCEDF, 0xCF,   0xD0,   0xD1,   0xD2,
    0xD3,   0xAC,   0xD4,   0xAD,   0xD5,   0xAE,   0xD6,   0xD7,   0xD8,   0xD9,   0xDA,   0xDB,   0xDC,
    0xDC,   0,      0,      0xA6,   0xDD,   0xB3DE, 0xB6,   0xB9};

uint16_t Narrow(uint16_t code) {
    // Codes behind the unused 7F are one too high for a continuous count, so the ranges that cross
    // it subtract this gap.
    const int gap = (code & 0xFF) > 0x7E; // 7F is never a second byte
    // Digits and Latin letters keep their distances from ASCII: 824F becomes 30, the digit 0, and
    // 8281 becomes 8281 - 1 - 821F = 61, the letter a.
    if (code >= 0x824F && code <= 0x829A) return uint16_t(code - gap - 0x821F);
    uint16_t narrow = 0;
    // Hiragana begin behind 7F, so they need no gap. Both kana ranges lead to the same 86 entries:
    // 82AA and 834B have index 11 and become B6DE, and the last katakana, 8396, has index 85.
    if (code >= 0x829F && code <= 0x82F4)
        narrow = kNarrowKana[code - 0x829F];
    else if (code >= 0x8340 && code <= 0x8396)
        narrow = kNarrowKana[code - gap - 0x8340];
    else if (const Symbol* symbol = std::ranges::find(kSymbols, code, &Symbol::wide);
             symbol != std::end(kSymbols))
        narrow = symbol->narrow;
    return narrow ? narrow : code;
}

// The distance between wide cases is 21 instead of 20, because the unused 7F lies between them:
// 8281 becomes 8260. Wide letters stay wide.
uint16_t UpperCase(uint16_t code) {
    if (code >= 'a' && code <= 'z') return uint16_t(code - 0x20);
    return code >= 0x8281 && code <= 0x829A ? uint16_t(code - 0x21) : code;
}

std::string Convert(std::string_view text, uint16_t (*convert)(uint16_t)) {
    std::string result;
    while (!text.empty()) {
        const size_t length = PDShiftJISCharLength(text);
        uint16_t code = 0;
        // The cast is needed because char can be signed, and a byte from 80 upwards would then set
        // the upper half too.
        for (const char byte : text.substr(0, length)) code = uint16_t(code << 8 | uint8_t(byte));
        code = convert(code);
        // The two bytes can also be two characters, such as B6DE, a narrow katakana and its
        // voicing mark.
        if (code > 0xFF) result += char(code >> 8);
        result += char(code);
        text.remove_prefix(length);
    }
    return result;
}

} // namespace

size_t PDShiftJISCharLength(std::string_view text) {
    // The size is checked first, so a lead byte at the end counts as a character of its own and no
    // byte behind the text is taken. An empty text also gives 1, so a caller that steps through a
    // text must stop when it is empty.
    return text.size() > 1 && PDIsHostFirstByte(reinterpret_cast<const uint8_t*>(text.data())) ? 2 : 1;
}

std::string PDShiftJISUpperCase(std::string_view text) { return Convert(text, UpperCase); }
std::string PDShiftJISNarrow(std::string_view text) { return Convert(text, Narrow); }
