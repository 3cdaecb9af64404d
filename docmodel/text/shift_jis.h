// Converts Japanese texts so that a search also finds other forms of their characters.
//
// The first bytes of two-byte characters are those of the system's multibyte encoding (host_encoding.h).
// Internal to docmodel.
#pragma once

#include <string>
#include <string_view>

// Returns the length of the first character of `text` in bytes. This is 1 if the second byte of a two-byte
// character is missing.
size_t PDShiftJISCharLength(std::string_view text);

// Converts narrow and wide Latin letters to upper case.
std::string PDShiftJISUpperCase(std::string_view text);

// Converts wide characters to their narrow forms, if there are any. Hiragana and katakana both become narrow
// katakana, with voicing marks as separate characters.
std::string PDShiftJISNarrow(std::string_view text);
