#include "platform/control/text/quoted.h"

#include "platform/control/files/shown_names.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace platform {

std::string OneLine(std::string_view text, size_t longest) {
    // In `text`, an alias such as "Rechnung~LAR8DIRR.pdf" can stand for a whole file name (shown_names.h).
    // Spelled replaces the alias by the characters of this name, so that the text can be cut between any two
    // characters.
    const std::string spelled = text.size() > longest ? Spelled(text) : std::string(text);
    std::string line;
    for (const char c : spelled) {
        const bool isBlank = uint8_t(c) <= ' ';
        if (!isBlank || !line.ends_with(' ')) line += isBlank ? ' ' : c == '"' ? '\'' : c;
    }

    std::vector<size_t> characters; // where each one begins in `line`
    for (size_t at = 0; at < line.size();
         at += std::max<size_t>(AliasLength(std::string_view(line).substr(at)), 1))
        characters.push_back(at);
    if (characters.size() <= longest) return line;
    const size_t start = longest * 3 / 5 - 3, end = characters.size() - longest + start + 3;
    return line.substr(0, characters[start]) + "..." + line.substr(characters[end]);
}

} // namespace platform
