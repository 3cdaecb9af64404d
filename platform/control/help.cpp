/*
 * Prints a text resource of the program, and tells the caller whether --help was given.
 */
#include "platform/control/help.h"

#include "platform/control/modules/modules.h"

#include <string_view>

namespace platform {

void PrintHelp(std::FILE* out) {
    constexpr int kHelpResource = 10;
    const Resource text = FindResource(ProgramModule(), kHelpResource, 1);
    std::fwrite(text.data, 1, text.size, out);
}

bool AnswersHelp(int count, char** arguments) {
    // The string_view makes this compare characters instead of pointers.
    if (count < 2 || arguments[1] != std::string_view("--help")) return false;
    PrintHelp(stdout);
    return true;
}

} // namespace platform
