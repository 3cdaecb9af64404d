// Predefined names that fonts refer to by number: the standard strings of compact fonts, and the glyph names
// of the standard encoding.
#pragma once

#include <cstdint>
#include <span>

inline constexpr int kFEStandardStrings = 391;

const char* FEStandardString(int number); // null if there is no such string
const char* FEStandardName(int code);     // null for a code without a glyph

// A range of standard strings. A predefined charset is a list of such ranges. It names all glyphs of a
// compact font except for .notdef, which is the first one. The charsets are Latin (0), expert (1) and a
// subset of expert (2).
struct FEStringRange {
    uint16_t first, last;
};
inline constexpr int kFEPredefinedCharsets = 3;
std::span<const FEStringRange> FEPredefinedCharset(int number);
