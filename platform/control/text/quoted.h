// Prepares names and texts from files and documents for our own messages. They are shortened, on one line and
// in quotes, so that nobody takes them for a part of the message. This file is header-only, so that plug-ins
// can use it, too.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// Returns `text` on one line, without quotes around it. Double quotes inside the text become single ones, so
// a message can put the result in double quotes. If the text is longer than `longest` bytes, its middle is
// replaced by "...", because the important part of a path is its end, and the important part of an address is
// its beginning.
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
