// Names and texts from outside, of files and documents, within our own messages. They are on one line, short
// and in quotes, so that nobody takes them for ours. Header-only, for plug-ins.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// For a message that has the quotes already. The middle of a long text is left out, because a path ends with
// what counts, and an address begins with it.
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
