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
// The texts that these functions return end with a zero byte.

// Writes the word to `buffer` without the punctuation around it, and returns whether something was left out.
// Numbers keep their sign and decimal point. `size` is the size of the buffer in bytes. If the word with its
// punctuation does not fit, its end is cut off. `length` receives the length of the result.
VELX_API RTBool PDWordFilterWord(const PDWord* word, char* buffer, int16_t size, int16_t* length);
// Copies `text` to `buffer` without superfluous spaces and the punctuation around its words. Returns whether
// something was left out. `buffer` must be as large as `text`. `types` is a table with the type of each
// character, such as kTypeDigit. If it is null, the table for the system's encoding is used.
VELX_API RTBool PDWordFilterString(const uint16_t* types, char* buffer, const char* text);
// Copies `text` to `buffer`, and inserts spaces between words that a word finder would separate. Returns the
// number of these spaces. `size` is the size of the buffer in bytes. A text that does not fit is cut off.
// `types` is a table with the type of each character, such as kTypeDigit. If it is null, the table for the
// system's encoding is used.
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

// A word stores a ligature such as "fi" as separate letters. These functions replace two letters of a
// ligature by a single character if `map` has one for them. PDWordGetMappedString writes up to `size` bytes
// of the result, and a zero byte if there is room for it. `size` must be at most 255. Both functions return
// the length of the whole result.
VELX_API int32_t PDWordGetMappedString(const PDWord* word, char* buffer, int32_t size,
                                       const PDWordCharMap* map);
VELX_API int32_t PDWordGetMappedLength(const PDWord* word, const PDWordCharMap* map);
