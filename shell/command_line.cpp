#include "shell/command_line.h"

#include "shell/utilities.h"

namespace shell {

namespace {

// Returns the printer's name, which is between two bytes 0xFF in `text`. Replaces the name and these bytes by
// blanks.
std::string UILTakePrinterName(std::string* text) {
    const size_t first = text->find(kPrinterMark);
    const size_t second = first == text->npos ? first : text->find(kPrinterMark, first + 1);
    if (second == text->npos) return "";
    std::string name = text->substr(first + 1, second - first - 1);
    text->replace(first, name.size() + 2, name.size() + 2, ' ');
    return name;
}

} // namespace

CommandLine ParseCommandLine(std::string text) {
    auto take = [&](const char* what) { return UILReplaceAll(&text, what, ""); };
    CommandLine command;
    // The printer's name is removed before the switches are read. Otherwise a part of it, such as "/h" in
    // "Room 2/hall", would be taken for a switch.
    if (text.find("/p") != text.npos) command.printer = UILTakePrinterName(&text);
    command.print = take("/p");
    command.noWindow = take("/h");
    command.noOpenDialog = take("/o");
    command.noSplash = take("/s");
    command.testUpdate = take("/d") || take("/D");

    const bool quoteAfterBlank = take(" \"");
    if (!take("\"") && !quoteAfterBlank) take(" ");
    text.erase(0, text.find_first_not_of(' '));
    text.erase(text.find_last_not_of(' ') + 1);
    command.file = text;
    return command;
}

} // namespace shell
