// Translates the names of glyphs to characters of words.
#pragma once

#include <cstdint>
#include <string_view>

// Returns the code of a glyph in `encoding`, which has 256 names. The name at `code` is tried first. If the
// encoding does not have the glyph, returns the letter without its accent or style (A for "Asmall"), or a
// similar glyph. Returns kNoGlyphCode if there is none.
inline constexpr int32_t kNoGlyphCode = -1;
int32_t PDWFMapGlyphName(std::string_view name, const char* const* encoding, int32_t code);

// Returns whether a glyph stands for the letters of its name, such as "fi". That is so if the name has at
// most five characters and is in `ligatures`, which ends with a null.
bool PDWFIsLigature(std::string_view name, const char* const* ligatures);
extern const char* const kPDLigatures[17];

// Returns whether a word ends after the glyph with this name.
bool PDWFEndsWord(std::string_view name);
