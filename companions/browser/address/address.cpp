#include "companions/browser/address/address.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdint>
#include <utility>

namespace browser {
namespace {

constexpr std::string_view kMailScheme = "mailto:";

std::string LowerCase(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = char(std::tolower(uint8_t(c)));
    return lower;
}

// --- E-mail links --------------------------------------------------------------------------

// Whether a header of an e-mail link may be passed on. Some other headers attach or insert a file.
bool IsHarmlessHeader(std::string_view name) {
    constexpr std::string_view kHarmless[] = {"to", "cc", "bcc", "subject", "body", "in-reply-to"};
    return std::ranges::count(kHarmless, name) > 0;
}

// Whether `text`, a part of an e-mail link, hides a header that attaches or inserts a file. Such a header can
// be hidden by escaped separators, such as "%26" for "&". Some mail programs unescape the link, even twice,
// before they divide it into headers. So this function searches the unescaped text.
bool HidesFile(std::string text) {
    constexpr int kMostEscapes = 4;
    for (int i = 0; i < kMostEscapes; i++) text = Unescaped(text);
    text = LowerCase(text);
    for (size_t at = 0; (at = text.find_first_of("?&;", at)) != text.npos;) {
        const std::string_view next = std::string_view(text).substr(++at);
        if (next.starts_with("attach") || next.starts_with("insert")) return true;
    }
    return false;
}

// Replaces each apostrophe that could end a quoted text by a typographic one. The host's scripts put texts
// from the link between apostrophes on the command lines of mail programs. With such an apostrophe, a link
// could add arguments of its own.
std::string WithoutClosingQuotes(std::string_view text) {
    std::string safe;
    while (!text.empty()) {
        const size_t quote = text.starts_with("%27") ? 3 : text[0] == '\'' ? 1 : 0;
        const std::string next = LowerCase(text.substr(quote, 3));
        const bool closes = quote && (next.empty() || next[0] == ',' || next == "%2c");
        const size_t length = std::max<size_t>(quote, 1);
        safe += closes ? "%E2%80%99" : text.substr(0, length);
        text.remove_prefix(length);
    }
    return safe;
}

std::string Replaced(std::string text, std::string_view sign, std::string_view by) {
    for (size_t at = 0; (at = text.find(sign, at)) != text.npos;) text.replace(at, sign.size(), by);
    return text;
}

// Makes the recipients of an e-mail link safe for the host's scripts. The scripts unescape recipients, drop
// zero bytes there, and take a backslash for the start of another escape.
std::string HarmlessRecipients(std::string text) {
    for (const char* sign : {"%5C", "%5c", "%00", "%0,"}) text = Replaced(text, sign, "_");
    return Replaced(text, "&", "%26");
}

// Returns the e-mail link with only those headers that IsHarmlessHeader allows.
std::string HarmlessMail(std::string_view address) {
    const auto take = [&](char separator) {
        const std::string part(address.substr(0, address.find(separator)));
        address.remove_prefix(std::min(address.size(), part.size() + 1));
        return HidesFile(part) ? "" : part;
    };
    address.remove_prefix(kMailScheme.size());
    std::string mail = std::string(kMailScheme) + WithoutClosingQuotes(HarmlessRecipients(take('?')));
    for (char separator = '?'; !address.empty();) {
        std::string header = take('&');
        if (header.starts_with("amp;")) header.erase(0, 4); // escaped as on a web page
        const std::string name = LowerCase(Unescaped(header.substr(0, header.find('='))));
        if (!IsHarmlessHeader(name)) continue;
        // Escape the commas in all headers except the recipients. The host's scripts write the headers on the
        // command line of a mail program, where a comma can begin another argument. Some of these scripts
        // protect only the recipients, by apostrophes.
        const bool isRecipient = name == "to" || name == "cc" || name == "bcc";
        mail += std::exchange(separator, '&') +
                WithoutClosingQuotes(isRecipient ? HarmlessRecipients(header) : Replaced(header, ",", "%2C"));
    }
    return mail;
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

std::optional<std::string> AddressForHost(std::string_view address) {
    if (LowerCase(address.substr(0, kMailScheme.size())) == kMailScheme)
        return HarmlessMail(Escaped(address));
    return IsOnTheWeb(address) ? std::optional(Escaped(address)) : std::nullopt;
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
