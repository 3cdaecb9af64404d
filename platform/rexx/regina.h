// Internal to platform/rexx.
// The interpreter's own interface.
#pragma once

#include "platform/rexx/rexx.h"

#define INCL_REXXSAA
#include <rexxsaa.h>

namespace platform {

static_assert(sizeof(RexxString) == sizeof(RXSTRING) &&
              offsetof(RexxString, data) == offsetof(RXSTRING, strptr));

// For a text that the interpreter only reads. An empty one still has a pointer, or it would be none.
inline RXSTRING Lend(std::string_view text) {
    return {text.size(), const_cast<char*>(text.data() ? text.data() : "")};
}

// Takes over a text that the interpreter allocated.
inline std::string Take(RXSTRING text) {
    if (!text.strptr) return "";
    std::string copy(text.strptr, text.strlength);
    RexxFreeMemory(text.strptr);
    return copy;
}

// Puts a text into an area that the interpreter offers, or into a larger one that it will free.
template <class Length> bool Give(std::string_view text, char*& area, Length& length) {
    char* place =
        area && text.size() <= length ? area : static_cast<char*>(RexxAllocateMemory(text.size() + 1));
    if (!place) return false;
    area = place;
    length = text.copy(place, text.size());
    return true;
}

} // namespace platform
