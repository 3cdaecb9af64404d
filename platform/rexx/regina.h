// Internal to platform/rexx.
// The interpreter's own programming interface, and functions for its texts.
#pragma once

#include "platform/rexx/rexx.h"

#define INCL_REXXSAA
#include <rexxsaa.h>

namespace platform {

static_assert(sizeof(RexxString) == sizeof(RXSTRING) &&
              offsetof(RexxString, data) == offsetof(RXSTRING, strptr));

// Returns a reference to `text` for calls in which the interpreter only reads it. An empty text gets a valid
// pointer, because a null pointer means a missing text.
inline RXSTRING Lend(std::string_view text) {
    return {text.size(), const_cast<char*>(text.data() ? text.data() : "")};
}

inline std::string Take(RXSTRING text) {
    if (!text.strptr) return "";
    std::string copy(text.strptr, text.strlength);
    RexxFreeMemory(text.strptr);
    return copy;
}

// Writes `text` to the interpreter's buffer `area` or, if that is too small, to a new one, which the
// interpreter will free. Returns false if there is not enough memory.
template <class Length> bool Give(std::string_view text, char*& area, Length& length) {
    char* place =
        area && text.size() <= length ? area : static_cast<char*>(RexxAllocateMemory(text.size() + 1));
    if (!place) return false;
    area = place;
    length = text.copy(place, text.size());
    return true;
}

} // namespace platform
