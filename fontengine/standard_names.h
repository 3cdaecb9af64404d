// Predefined names, which fonts refer to by number: the standard strings of compact fonts, and
// the standard encoding, by which accented glyphs name their parts.
#pragma once

#include <cstdint>
#include <span>

inline constexpr int kFEStandardStrings = 391;

const char* FEStandardString(int number); // null from kFEStandardStrings on
const char* FEStandardName(int code);     // null for a code without a glyph

// The strings of the glyphs after .notdef in a compact font that names one of these charsets: Latin, expert,
// and a part of that.
struct FEStringRange {
    uint16_t first, last;
};
inline constexpr int kFEPredefinedCharsets = 3;
std::span<const FEStringRange> FEPredefinedCharset(int number);
