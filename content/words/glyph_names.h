// What the names of glyphs mean for the text of words.
#pragma once

#include <cstdint>
#include <string_view>

// The code of a glyph in an encoding of 256 names, tried at `code` first. A glyph that the encoding
// lacks becomes the letter without its accent or style ("Asmall"), or a similar-looking glyph.
inline constexpr int32_t kNoGlyphCode = -1;
int32_t PDWFMapGlyphName(std::string_view name, const char* const* encoding, int32_t code);

// A name of up to five characters in the list, which ends with a null: such a glyph stands for the
// letters of its name.
bool PDWFIsLigature(std::string_view name, const char* const* ligatures);
extern const char* const kPDLigatures[17];

// Whether a word ends after the glyph.
bool PDWFEndsWord(std::string_view name);
