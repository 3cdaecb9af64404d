// Translates the names of glyphs to characters of words.
#pragma once

#include <cstdint>
#include <string_view>

// Returns the code of a glyph in `encoding`, which has 256 names. The name at `code` is tried first. If the
// encoding lacks the glyph, returns the letter without its accent or style (A for "Asmall"), a similar glyph,
// or kNoGlyphCode.
//
// If the glyph stands for several letters, such as "fi" or "OEsmall", returns kLigatureCode and stores these
// letters in `letters`. They have at most five characters. `ligatures` lists all such groups of letters, and
// ends with a null.
inline constexpr int32_t kNoGlyphCode = -1, kLigatureCode = -2;
int32_t PDWFMapGlyphName(std::string_view name, const char* const* encoding, int32_t code,
                         const char* const* ligatures, std::string_view* letters);

extern const char* const kPDLigatures[17];

bool PDWFEndsWord(std::string_view name);
