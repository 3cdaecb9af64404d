// Splits lines and paths.
#pragma once

#include "platform/control/text/code_page.h"

#include <algorithm>
#include <string>

namespace sysclone {

using platform::Upper;

inline bool Contains(const std::string& text, std::string_view part) { return text.find(part) != text.npos; }

inline std::string SkipBlanks(const std::string& text) {
    return text.substr(std::min(text.find_first_not_of(" \t"), text.size()));
}

// Returns the part of `text` after `mark`, or an empty string if there is no `mark`.
inline std::string After(const std::string& text, std::string_view mark) {
    const size_t at = text.find(mark);
    return at == text.npos ? "" : text.substr(at + mark.size());
}

inline std::string UpTo(const std::string& text, const char* anyOf) {
    return text.substr(0, text.find_first_of(anyOf));
}

inline std::string FirstWord(const std::string& text) { return UpTo(SkipBlanks(text), " \t"); }
inline std::string NameOf(const std::string& path) { return path.substr(path.find_last_of("\\/:") + 1); }
inline std::string AsFolder(const std::string& path) { return path.ends_with('\\') ? path : path + '\\'; }
inline std::string Quoted(const std::string& text) { return '"' + text + '"'; }

} // namespace sysclone
