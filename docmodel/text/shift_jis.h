// Converts Japanese texts so that a search also finds other forms of the same characters.
//
// The bytes that begin a two-byte character are those of the system's multibyte encoding (host_encoding.h).
// Internal to docmodel.
#pragma once

#include <string>
#include <string_view>

// Returns the length of the first character of `text` in bytes. If `text` ends after the first byte of a
// two-byte character, that byte counts as a character.
size_t PDShiftJISCharLength(std::string_view text);

// Converts Latin letters to upper case, narrow ones as well as wide ones.
std::string PDShiftJISUpperCase(std::string_view text);

// Converts the wide characters that have a narrow form. Latin letters, digits and Western symbols become
// ASCII. Hiragana and katakana become narrow katakana, with their voicing marks as separate characters.
// Japanese symbols become narrow ones, too.
std::string PDShiftJISNarrow(std::string_view text);
