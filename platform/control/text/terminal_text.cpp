#include "platform/control/text/terminal_text.h"

#include <bit>
#include <cstdint>
#include <cstdlib>
#include <string_view>

namespace platform {

namespace {

constexpr std::string_view kReplacement = "\uFFFD";

// Returns the length in bytes of the first character of `text`, or 0 if the rest of this character is still
// missing. If `text` begins with a control character or invalid bytes that must be replaced, returns their
// length as a negative number.
int LengthOf(std::string_view text) {
    const auto byte = [=](size_t i) { return uint8_t(text[i]); };
    if (byte(0) == '\a' || byte(0) == '\t' || byte(0) == '\n' || (byte(0) >= ' ' && byte(0) < 0x7F)) return 1;
    if (byte(0) == '\r') return text.size() < 2 ? 0 : byte(1) == '\n' ? 2 : -1;
    if (byte(0) < 0xC2 || byte(0) > 0xF4) return -1;
    const int length = std::countl_one(byte(0));
    for (size_t i = 1; int(i) < length; i++) {
        if (i == text.size()) return 0;
        if ((byte(i) & 0xC0) != 0x80) return -1;
        const int start = byte(0) << 8 | byte(1);
        if (start >= 0xC280 && start < 0xC2A0) return -2; // these are control characters, too
        // Invalid UTF-8: characters in more bytes than necessary, surrogates, and values beyond the range of
        // Unicode.
        if ((start >= 0xE080 && start < 0xE0A0) || (start >= 0xEDA0 && start < 0xEE00) ||
            (start >= 0xF080 && start < 0xF090) || start >= 0xF490)
            return -1;
    }
    return length;
}

} // namespace

std::string TakeTerminalText(std::string* utf8) {
    const std::string_view all = *utf8;
    std::string clean;
    size_t at = 0;
    for (int length; at < all.size(); at += size_t(std::abs(length))) {
        length = LengthOf(all.substr(at));
        if (length == 0) break;
        clean += length < 0 ? kReplacement : all.substr(at, size_t(length));
    }
    utf8->erase(0, at);
    return clean;
}

std::string TerminalText(std::string utf8) {
    const std::string clean = TakeTerminalText(&utf8);
    return utf8.empty() ? clean : clean + std::string(kReplacement);
}

} // namespace platform
