// Texts of words, as searching and copying need them.
//
// Searching compares words without the punctuation around them. Copying can write a ligature as the one
// character that the system's encoding has for it; a search text is spelled out in letters instead.
#pragma once

#include "content/words/word_finder.h"
#include "support/memory.h"

// --- Without punctuation ----------------------------------------------------------------------
//
// All return texts with a zero byte at the end. Null types: those of the system's encoding.

// Numbers keep sign and points. Returns whether something was left out.
VELX_API RTBool PDWordFilterWord(const PDWord* word, char* buffer, int16_t size, int16_t* length);
// The same for a text of many words. The buffer has as much room as the text takes.
VELX_API RTBool PDWordFilterString(const uint16_t* types, char* buffer, const char* text);
// Puts spaces between words that stand together, as a finder cuts them. Returns how many.
VELX_API int16_t PDWordSplitString(const uint16_t* types, char* buffer, const char* text, int16_t size);

// --- Ligatures ----------------------------------------------------------------------------------

struct PDWordCharMap;

// Those of the names that occur in the text of an encoding (support/data/README.md); null: that of
// the system. Null when there are no names.
VELX_API PDWordCharMap* PDWordCharMapParse(const char* const* names, int32_t count, const char* encoding);
VELX_API PDWordCharMap* PDWordCharMapNewDefault(const char* encoding);
VELX_API void PDWordFreeIfSet(void* map);
using PDWordCharMapPtr = std::unique_ptr<PDWordCharMap, RTFreeBlock>;

// Spells the ligatures out; returns where the copy ends. A null map only copies.
VELX_API char* PDWordCharMapApply(const char* text, char* buffer, int32_t size, const PDWordCharMap* map);

// A word with its ligatures of two letters as one character. At most `size` bytes, up to 255, and a zero
// byte when there is room for it. Returns the length, as the other one does.
VELX_API int32_t PDWordGetMappedString(const PDWord* word, char* buffer, int32_t size,
                                       const PDWordCharMap* map);
VELX_API int32_t PDWordGetMappedLength(const PDWord* word, const PDWordCharMap* map);
