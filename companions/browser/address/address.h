// Which addresses are handed to the host's browser, and in what form. They come from documents.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace browser {

// The arguments of a DDE request: numbers, and texts in double quotes, with commas between them.
std::vector<std::string> SplitArguments(std::string_view list);

// True for http, https and mailto, unless a mail is to have a file attached. Anything else could name a
// file or a program of this machine.
bool IsForHostBrowser(std::string_view address);

// With %XX for the bytes that can't stand in an address: blanks, control bytes, quotes, and all but ASCII.
std::string Escaped(std::string_view address);

} // namespace browser
