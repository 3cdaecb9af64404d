#include "companions/browser/address/address.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdint>

namespace browser {
namespace {

std::string LowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = char(std::tolower(uint8_t(c)));
    return lower;
}

} // namespace

std::string Unescaped(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); i++) {
        uint8_t byte = uint8_t(text[i]), escaped = 0;
        const char* digits = text.data() + i + 1;
        if (byte == '%' && i + 2 < text.size() &&
            std::from_chars(digits, digits + 2, escaped, 16).ptr == digits + 2) {
            byte = escaped;
            i += 2;
        }
        plain += char(byte);
    }
    return plain;
}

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

bool IsOnTheWeb(std::string_view address) {
    const std::string start = LowerCase(address.substr(0, sizeof "https://"));
    return start.starts_with("http://") || start.starts_with("https://");
}

bool IsForHostBrowser(std::string_view address) {
    if (!LowerCase(address).starts_with("mailto:")) return IsOnTheWeb(address);
    const std::string mail = LowerCase(Unescaped(address));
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

std::string WordsOfPage(std::string_view html) {
    constexpr std::string_view kBlocks = " br div h1 h2 h3 h4 h5 h6 li p pre tr ",
                               kUnshown = " script style title ";
    constexpr std::pair<std::string_view, char> kEntities[] = {
        {"&amp;", '&'}, {"&lt;", '<'}, {"&gt;", '>'}, {"&quot;", '"'}, {"&#39;", '\''}, {"&nbsp;", ' '}};
    const std::string lower = LowerCase(html);
    std::string words;
    const auto separate = [&](char by) {
        if (words.ends_with(' ')) words.pop_back();
        if (!words.empty() && !words.ends_with('\n')) words += by;
    };
    for (size_t at = 0; at < html.size(); at++) {
        const auto entity =
            std::ranges::find_if(kEntities, [&](auto& e) { return html.substr(at).starts_with(e.first); });
        if (html[at] == '<') {
            const std::string name = lower.substr(at + 1, lower.find_first_of("> \t\r\n", at) - at - 1);
            if (kUnshown.find(" " + name + " ") != html.npos) at = lower.find("</" + name, at);
            if (kBlocks.find(" " + name.substr(name.starts_with('/')) + " ") != html.npos) separate('\n');
            at = std::min(lower.find('>', at), html.size());
        } else if (entity != std::end(kEntities)) {
            words += entity->second, at += entity->first.size() - 1;
        } else if (std::isspace(uint8_t(html[at]))) {
            separate(' ');
        } else {
            words += html[at];
        }
    }
    return words;
}

} // namespace browser
