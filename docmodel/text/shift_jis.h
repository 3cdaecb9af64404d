// Japanese texts in the form in which searching compares them.
//
// Lead bytes are those of the system's multibyte encoding (host_encoding.h).
// Internal to docmodel.
#pragma once

#include <string>
#include <string_view>

// The length of the first character. A lead byte at the very end counts as a character.
size_t PDShiftJISCharLength(std::string_view text);

// Latin letters, narrow and wide.
std::string PDShiftJISUpperCase(std::string_view text);

// Wide letters, digits and symbols become ASCII; hiragana and katakana become narrow katakana, with their
// voicing marks as characters of their own.
std::string PDShiftJISNarrow(std::string_view text);
