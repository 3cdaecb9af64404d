// Decides which addresses from documents are handed to the host's browser or mail program, and makes them
// safe for that.
#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace browser {

// Splits the arguments of a DDE request, which are numbers and texts in double quotes with commas between
// them. The quotes are removed.
std::vector<std::string> SplitArguments(std::string_view list);

bool IsOnTheWeb(std::string_view address); // whether it begins with http:// or https://

inline std::string WithoutFragment(const std::string& address) {
    return address.substr(0, address.find('#'));
}

// Returns the address to pass to the host's browser for a web address, or to its mail program for an e-mail
// link. Returns nothing for any other address, because that could name a file or program on this machine. Of
// an e-mail link's headers, only harmless ones are kept, such as recipients and the subject.
std::optional<std::string> AddressForHost(std::string_view address);

// Replaces each byte that is not allowed in an address by %XX: blanks, control bytes, double quotes,
// backquotes, <, >, backslashes, and bytes that are not ASCII.
std::string Escaped(std::string_view address);
std::string Unescaped(std::string_view address);

// Returns the text of a web page, without its markup, scripts and styles. Each block, such as a paragraph,
// begins a new line.
std::string WordsOfPage(std::string_view html);

} // namespace browser
