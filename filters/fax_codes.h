// The code words of fax data, for the encoder and the decoder.
//
// A run of pixels with the same color is coded by make-up codes, which stand for multiples of 64, and one
// terminating code for the rest. In two-dimensional coding, a row is described by the distances of its color
// changes from those of the row above.
// Internal to filters.
#pragma once

#include <array>
#include <cstdint>

namespace filters {

inline constexpr int32_t kMostFaxColumns = 1 << 20;

struct FaxCode {
    uint16_t bits = 0;
    uint8_t length = 0;
};

constexpr FaxCode ParseFaxCode(const char* text) {
    FaxCode code;
    for (; *text; text++, code.length++) code.bits = uint16_t(code.bits << 1 | (*text - '0'));
    return code;
}

// The codes for runs of 0 to 63 pixels, and then for runs of 64, 128 and so on to 2560.
using FaxRunCodes = std::array<FaxCode, 104>;

inline constexpr int kLongestRunCode = 2560;
constexpr size_t RunCodeIndex(int run) { return size_t(run < 64 ? run : 63 + run / 64); }
constexpr int RunOfCode(size_t index) { return index < 64 ? int(index) : int(index - 63) * 64; }

namespace fax_detail {
// clang-format off
inline constexpr const char* kWhite[] = {
    "00110101", "000111", "0111", "1000", "1011", "1100", "1110", "1111",                            // 0
    "10011", "10100", "00111", "01000", "001000", "000011", "110100", "110101",                      // 8
    "101010", "101011", "0100111", "0001100", "0001000", "0010111", "0000011", "0000100",            // 16
    "0101000", "0101011", "0010011", "0100100", "0011000", "00000010", "00000011", "00011010",       // 24
    "00011011", "00010010", "00010011", "00010100", "00010101", "00010110", "00010111", "00101000",  // 32
    "00101001", "00101010", "00101011", "00101100", "00101101", "00000100", "00000101", "00001010",  // 40
    "00001011", "01010010", "01010011", "01010100", "01010101", "00100100", "00100101", "01011000",  // 48
    "01011001", "01011010", "01011011", "01001010", "01001011", "00110010", "00110011", "00110100",  // 56
    "11011", "10010", "010111", "0110111", "00110110", "00110111", "01100100", "01100101",           // 64
    "01101000", "01100111", "011001100", "011001101", "011010010", "011010011", "011010100",         // 576
    "011010101", "011010110", "011010111", "011011000", "011011001", "011011010", "011011011",       // 1024
    "010011000", "010011001", "010011010", "011000", "010011011",                                    // 1472
};
inline constexpr const char* kBlack[] = {
    "0000110111", "010", "11", "10", "011", "0011", "0010", "00011",                                 // 0
    "000101", "000100", "0000100", "0000101", "0000111", "00000100", "00000111", "000011000",        // 8
    "0000010111", "0000011000", "0000001000", "00001100111", "00001101000", "00001101100",           // 16
    "00000110111", "00000101000", "00000010111", "00000011000", "000011001010", "000011001011",      // 22
    "000011001100", "000011001101", "000001101000", "000001101001", "000001101010", "000001101011",  // 28
    "000011010010", "000011010011", "000011010100", "000011010101", "000011010110", "000011010111",  // 34
    "000001101100", "000001101101", "000011011010", "000011011011", "000001010100", "000001010101",  // 40
    "000001010110", "000001010111", "000001100100", "000001100101", "000001010010", "000001010011",  // 46
    "000000100100", "000000110111", "000000111000", "000000100111", "000000101000", "000001011000",  // 52
    "000001011001", "000000101011", "000000101100", "000001011010", "000001100110", "000001100111",  // 58
    "0000001111", "000011001000", "000011001001", "000001011011", "000000110011", "000000110100",    // 64
    "000000110101", "0000001101100", "0000001101101", "0000001001010", "0000001001011",              // 448
    "0000001001100", "0000001001101", "0000001110010", "0000001110011", "0000001110100",             // 768
    "0000001110101", "0000001110110", "0000001110111", "0000001010010", "0000001010011",             // 1088
    "0000001010100", "0000001010101", "0000001011010", "0000001011011", "0000001100100",             // 1408
    "0000001100101",                                                                                 // 1728
};
inline constexpr const char* kEitherColor[] = {
    "00000001000", "00000001100", "00000001101", "000000010010", "000000010011", "000000010100",     // 1792
    "000000010101", "000000010110", "000000010111", "000000011100", "000000011101", "000000011110",  // 2176
    "000000011111",                                                                                  // 2560
};
// clang-format on

constexpr FaxRunCodes RunCodes(const char* const (&own)[91]) {
    FaxRunCodes codes;
    for (size_t i = 0; i < 91; i++) codes[i] = ParseFaxCode(own[i]);
    for (size_t i = 91; i < codes.size(); i++) codes[i] = ParseFaxCode(kEitherColor[i - 91]);
    return codes;
}
} // namespace fax_detail

inline constexpr FaxRunCodes kFaxRuns[2] = {fax_detail::RunCodes(fax_detail::kWhite),
                                            fax_detail::RunCodes(fax_detail::kBlack)};

// Codes for a color change that is exactly below a change in the row above, or up to 3 pixels to the left or
// right of it.
inline constexpr FaxCode kFaxVertical[7] = {ParseFaxCode("0000010"), ParseFaxCode("000010"),
                                            ParseFaxCode("010"),     ParseFaxCode("1"),
                                            ParseFaxCode("011"),     ParseFaxCode("000011"),
                                            ParseFaxCode("0000011")}; // 3 to the left ... 3 to the right
inline constexpr FaxCode kFaxPass = ParseFaxCode("0001");             // skips a run of the row above
inline constexpr FaxCode kFaxHorizontal = ParseFaxCode("001");        // two runs follow
inline constexpr FaxCode kFaxEndOfLine = ParseFaxCode("000000000001");
// The codes that begin uncompressed pixels in two-dimensional and in one-dimensional rows.
inline constexpr FaxCode kFaxUncompressed2D = ParseFaxCode("0000001111");
inline constexpr FaxCode kFaxUncompressed1D = ParseFaxCode("000000001111");

} // namespace filters
