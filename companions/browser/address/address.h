// Decides which addresses from documents the host's browser or mail program gets, and makes them safe.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace browser {

// Splits the arguments of a DDE request: numbers, and texts in double quotes, with commas between them.
// Removes the quotes.
std::vector<std::string> SplitArguments(std::string_view list);

bool IsOnTheWeb(std::string_view address); // whether it begins with http:// or https://

inline std::string WithoutFragment(const std::string& address) {
    return address.substr(0, address.find('#'));
}

// Returns the address to pass to the host's browser or, for an e-mail link, to its mail program. An e-mail
// link keeps only harmless headers, such as the subject. Returns nothing for any other address, which could
// name a file or program on this machine.
std::optional<std::string> AddressForHost(std::string_view address);

// Replaces each byte that is not allowed in an address by %XX: blanks, control bytes, double quotes,
// backquotes, <, >, backslashes, and bytes that are not ASCII.
std::string Escaped(std::string_view address);
std::string Unescaped(std::string_view address);

// Returns the text of a web page, without markup, scripts and styles. Each block, such as a paragraph, begins
// a new line.
std::string WordsOfPage(std::string_view html);

} // namespace browser
