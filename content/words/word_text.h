// The texts of words for searching and copying.
//
// A search compares words without the punctuation around them, and spells out ligatures in the text to be
// searched for. When text is copied, a ligature can become the single character that the system's encoding
// has for it.
#pragma once

#include "content/words/word_finder.h"
#include "support/memory.h"

// --- Without punctuation ----------------------------------------------------------------------
//
// The texts that these functions return end with a zero byte. If `types` is null, the character types of the
// system's encoding are used.

// Writes the word to `buffer` without the punctuation around it, and returns whether something was left out.
// Numbers keep their sign and decimal point.
VELX_API RTBool PDWordFilterWord(const PDWord* word, char* buffer, int16_t size, int16_t* length);
// Removes the punctuation around the words of a text, and returns whether something was left out. `buffer`
// must be as large as `text`.
VELX_API RTBool PDWordFilterString(const uint16_t* types, char* buffer, const char* text);
// Copies a text, and inserts spaces between words that a word finder would separate. Returns the number of
// spaces.
VELX_API int16_t PDWordSplitString(const uint16_t* types, char* buffer, const char* text, int16_t size);

// --- Ligatures ----------------------------------------------------------------------------------

struct PDWordCharMap;

// Creates a map of those ligatures in `names` that an encoding has as single characters. `encoding` is the
// content of an encoding file (support/data/README.md), or null for the system's encoding. Returns null if
// `count` is 0.
VELX_API PDWordCharMap* PDWordCharMapParse(const char* const* names, int32_t count, const char* encoding);
VELX_API PDWordCharMap* PDWordCharMapNewDefault(const char* encoding);
VELX_API void PDWordFreeIfSet(void* map);
using PDWordCharMapPtr = std::unique_ptr<PDWordCharMap, RTFreeBlock>;

// Copies a text to `buffer`, and returns the end of the copy. Replaces the ligatures in `map` by their
// letters. If `map` is null, replaces nothing. A text that does not fit is cut off.
VELX_API char* PDWordCharMapApply(const char* text, char* buffer, int32_t size, const PDWordCharMap* map);

// These functions treat two letters of a ligature as the single character that `map` has for them.
// PDWordGetMappedString writes up to `size` bytes of the word, and a zero byte if there is room for it.
// `size` is at most 255. Both functions return the length of the whole text.
VELX_API int32_t PDWordGetMappedString(const PDWord* word, char* buffer, int32_t size,
                                       const PDWordCharMap* map);
VELX_API int32_t PDWordGetMappedLength(const PDWord* word, const PDWordCharMap* map);
