// Texts inside the system are bytes in the process code page: 850, or another of
// 437, 850, 932, 1004 and 1252. UTF-8 exists only at the border.
#pragma once

#include "platform/control/api.h"

#include <string>
#include <string_view>

namespace platform {

VELX_TYPE int CodePage();
VELX_TYPE bool SetCodePage(int codePage); // false for one that is not there

VELX_TYPE std::string ToUtf8(std::string_view text);
VELX_TYPE void AppendUtf8(std::string* utf8, char32_t character);
// Characters that the code page lacks become '?'; `exact` tells whether there were any.
VELX_TYPE std::string FromUtf8(std::string_view utf8, bool* exact = nullptr);

// Text of one code page in another, whichever the process has.
VELX_TYPE std::string Translate(std::string_view text, int from, int to);

// One character to and from Unicode; 0 when there is none.
VELX_TYPE char32_t ToUnicode(std::string_view character);
VELX_TYPE std::string FromUnicode(char32_t character);

// The bytes of the character at the start of a text: 1, or 2 after a lead byte.
VELX_TYPE int CharLength(std::string_view text);
VELX_TYPE bool IsLeadByte(unsigned char byte);

// Upper case in place, by code page; leaves the second bytes of characters alone.
VELX_TYPE void UpperCase(char* text);
VELX_TYPE std::string Upper(std::string_view text); // the same for a copy

} // namespace platform
