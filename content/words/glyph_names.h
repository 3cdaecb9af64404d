// Translates the names of glyphs to characters of words.
#pragma once

#include <cstdint>
#include <string_view>

// Returns the code of a glyph in `encoding`, which has 256 names. The name at `code` is tried first. If the
// encoding lacks the glyph, returns the letter without its accent or style (A for "Asmall"), a similar glyph,
// or kNoGlyphCode.
inline constexpr int32_t kNoGlyphCode = -1;
int32_t PDWFMapGlyphName(std::string_view name, const char* const* encoding, int32_t code);

// Returns whether a glyph stands for the letters of its name, such as "fi": whether the name has at most five
// characters and is in `ligatures`, which ends with a null.
bool PDWFIsLigature(std::string_view name, const char* const* ligatures);
extern const char* const kPDLigatures[17];

bool PDWFEndsWord(std::string_view name);
