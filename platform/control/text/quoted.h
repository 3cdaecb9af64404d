// Prepares names and texts from files and documents for our own messages. They are shortened, on one line and
// in quotes, so that nobody takes them for a part of the message. This file is header-only, so that plug-ins
// can use it, too.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// Returns a text on one line, for a message that puts it in quotes itself. If the text is longer than
// `longest` bytes, its middle is left out, because the important part of a path is at its end, and that of an
// address at its beginning.
inline std::string OneLine(std::string_view text, size_t longest = 100) {
    std::string line;
    for (const char c : text) {
        const bool isBlank = uint8_t(c) <= ' ';
        if (!isBlank || !line.ends_with(' ')) line += isBlank ? ' ' : c == '"' ? '\'' : c;
    }
    if (line.size() > longest) line.replace(longest * 3 / 5 - 3, line.size() - longest + 3, "...");
    return line;
}

inline std::string Quoted(std::string_view text) { return '"' + OneLine(text) + '"'; }

} // namespace platform
