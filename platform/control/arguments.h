// Converts the argument and environment blocks of DosExecPgm to those of the host. Only for this folder.
#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace platform {

// The words of a command tail, in the code page. Backslashes are special only before a quote.
std::vector<std::string> SplitTail(std::string_view tail);

// The environment of a new program in UTF-8: the block's, or ours for null, with what leads it to our
// machine and screen.
std::vector<std::string> ChildEnvironment(const char* block);

} // namespace platform
