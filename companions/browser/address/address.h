// Which addresses are handed to the host's browser, and in what form. They come from documents.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace browser {

// The arguments of a DDE request: numbers, and texts in double quotes, with commas between them.
std::vector<std::string> SplitArguments(std::string_view list);

bool IsOnTheWeb(std::string_view address); // http or https

inline std::string WithoutFragment(const std::string& address) {
    return address.substr(0, address.find('#'));
}

// What the host's browser or mail program gets for a web address or an e-mail link; nothing for any other
// address, which could name a file or program on this machine. Of a link's headers, only those for recipients
// and texts are passed on.
std::optional<std::string> AddressForHost(std::string_view address);

// With %XX for bytes that are not allowed in an address: blanks, control bytes, quotes, and all but ASCII.
std::string Escaped(std::string_view address);
std::string Unescaped(std::string_view address);

// The words of a web page, without its markup, scripts and styles; blocks begin new lines.
std::string WordsOfPage(std::string_view html);

} // namespace browser
