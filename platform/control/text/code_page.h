// Converts texts between the process code page and Unicode. Inside the system, texts are bytes in the process
// code page. This is 850 by default, and can also be 437, 932, 1004 or 1252. UTF-8 is used where the system
// exchanges texts with the host, and for names that the code page cannot express.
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
// replaced by '?'. `exact` receives false if there were any.
VELX_TYPE std::string FromUtf8(std::string_view utf8, bool* exact = nullptr);

// Converts a text from the code page `from` to the code page `to`. The process code page does not matter.
VELX_TYPE std::string Translate(std::string_view text, int from, int to);

// ToUnicode returns the Unicode code point of a character in the code page, or 0 if there is none.
// FromUnicode returns the bytes of a character in the code page, or an empty text if the code page lacks it.
VELX_TYPE char32_t ToUnicode(std::string_view character);
VELX_TYPE std::string FromUnicode(char32_t character);

// Returns the length of the first character of `text`: 2 bytes if it begins with a lead byte and another byte
// follows, otherwise 1.
VELX_TYPE int CharLength(std::string_view text);
VELX_TYPE bool IsLeadByte(unsigned char byte);

// Converts a zero-terminated text to upper case in place. The second bytes of two-byte characters are not
// changed.
VELX_TYPE void UpperCase(char* text);
VELX_TYPE std::string Upper(std::string_view text); // returns a copy in upper case

} // namespace platform
