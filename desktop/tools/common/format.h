// Functions that format a text like printf, and return it as a string of any length.
#pragma once

#include <cstdarg>
#include <cstdio>
#include <string>

namespace desktools {

inline std::string FormatList(const char* format, va_list arguments) {
    va_list again;
    va_copy(again, arguments);
    const int length = vsnprintf(nullptr, 0, format, again);
    va_end(again);
    std::string text(length > 0 ? length : 0, '\0');
    vsnprintf(text.data(), text.size() + 1, format, arguments);
    return text;
}

[[gnu::format(printf, 1, 2)]] inline std::string Format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    std::string text = FormatList(format, arguments);
    va_end(arguments);
    return text;
}

} // namespace desktools
