// Names that every font knows by number: the standard strings of compact fonts, and the
// standard encoding, by which accented glyphs name their parts.
#pragma once

#include <cstdint>

inline constexpr int kFEStandardStrings = 391;

const char* FEStandardString(int number); // null from kFEStandardStrings on
const char* FEStandardName(int code);     // null for a code without a glyph
