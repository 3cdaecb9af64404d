#include "companions/browser/address/address.h"

#include <cctype>
#include <charconv>
#include <cstdint>

namespace browser {
namespace {

// In lower case, and with each %XX as the byte that it stands for.
std::string Plain(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        uint8_t byte = uint8_t(text[i]), escaped = 0;
        const char* digits = text.data() + i + 1;
        if (byte == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, escaped, 16).ptr == digits + 2) {
            byte = escaped;
            i += 2;
        }
        plain += char(std::tolower(byte));
    }
    return plain;
}

} // namespace

std::vector<std::string> SplitArguments(std::string_view list) {
    std::vector<std::string> arguments(1);
    bool quoted = false;
    for (char c : list) {
        if (c == '"')
            quoted = !quoted;
        else if (c == ',' && !quoted)
            arguments.emplace_back();
        else
            arguments.back() += c;
    }
    return arguments;
}

bool IsForHostBrowser(std::string_view address) {
    std::string start(address.substr(0, sizeof "https://"));
    for (char& c : start) c = char(std::tolower(uint8_t(c)));
    if (!start.starts_with("mailto:")) return start.starts_with("http://") || start.starts_with("https://");
    const std::string mail = Plain(address);
    return mail.find("?attach") == mail.npos && mail.find("&attach") == mail.npos;
}

std::string Escaped(std::string_view address) {
    constexpr std::string_view kUnsafe = "\"<>\\`", kDigits = "0123456789ABCDEF";
    std::string escaped;
    for (char c : address) {
        const auto byte = uint8_t(c);
        if (byte <= ' ' || byte > '~' || kUnsafe.find(c) != kUnsafe.npos)
            escaped += {'%', kDigits[byte >> 4], kDigits[byte & 15]};
        else
            escaped += c;
    }
    return escaped;
}

} // namespace browser
