// Converts texts between the process code page and Unicode. Inside the system, texts are bytes in the process
// code page: 850 by default, or 437, 932, 1004 or 1252. UTF-8 is used for texts of the host, and for names
// that the code page cannot express.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

VELX_TYPE int CodePage();
VELX_TYPE bool SetCodePage(int codePage); // false if the code page is not supported

VELX_TYPE std::string ToUtf8(std::string_view text);
VELX_TYPE void AppendUtf8(std::string* utf8, char32_t character);
// Converts UTF-8 to the process code page. Invalid bytes, and characters that the code page lacks, are
// replaced by '?'. `exact` then receives false.
VELX_TYPE std::string FromUtf8(std::string_view utf8, bool* exact = nullptr);

// Converts a text from the code page `from` to the code page `to`.
VELX_TYPE std::string Translate(std::string_view text, int from, int to);

// ToUnicode returns the code point of a character in the code page, or 0. FromUnicode returns the bytes of a
// character in the code page, or an empty text if the code page lacks it.
VELX_TYPE char32_t ToUnicode(std::string_view character);
VELX_TYPE std::string FromUnicode(char32_t character);

// Returns the length of the first character of `text`: 2 bytes if it begins with a lead byte and another byte
// follows, otherwise 1.
VELX_TYPE int CharLength(std::string_view text);
VELX_TYPE bool IsLeadByte(unsigned char byte);

// Converts a zero-terminated text to upper case in place. The second bytes of two-byte characters remain
// unchanged.
VELX_TYPE void UpperCase(char* text);
VELX_TYPE std::string Upper(std::string_view text); // returns a copy in upper case

} // namespace platform
