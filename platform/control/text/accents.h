// Accents that are characters of their own.
//
// Some systems, such as a Mac, store "ü" in names of files as "u" and an accent behind it. People see no
// difference, and their keyboards write it as one character. To the host, these are two names.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

// Whether a character is drawn on the one before it.
constexpr bool IsAccent(char32_t character) { return character >= 0x300 && character <= 0x36F; }

// A letter with its accent as one character, also a Korean syllable or a Japanese sound; 0 if there is none.
char32_t WithAccent(char32_t letter, char32_t accent);

// A text with each accent on its letter, as far as there are such characters.
std::string WithAccentsOnLetters(std::string_view utf8);

} // namespace platform
