// Combines letters with accents that are stored as separate characters.
//
// Some systems, such as macOS, store "ü" in file names as "u" followed by a combining accent, but keyboards
// produce "ü" as one character. For the host, these are two different names.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

// Whether a character is a combining accent, which is drawn on the character before it.
constexpr bool IsAccent(char32_t character) { return character >= 0x300 && character <= 0x36F; }

// Returns a letter and its accent as one character, or 0 if there is no such character. Also combines the
// parts of a Korean syllable, and a Japanese character with its sound mark.
char32_t WithAccent(char32_t letter, char32_t accent);

// Combines each letter and the combining accent after it into a single character, if there is one.
std::string WithAccentsOnLetters(std::string_view utf8);

} // namespace platform
