/*
 * Translates between lists of words and command-line text, and builds the environment of a new
 * program. QuotedArgument writes a word so that SplitTail reads the same word again, so their
 * rules for backslashes must change together. ChildEnvironment collects lines of the form
 * NAME=value, and then adjusts those that connect the program with this one.
 */
#include "platform/control/arguments.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/modules/modules.h"
#include "platform/control/processes/machine.h"
#include "platform/control/text/code_page.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <unistd.h>
#include <utility>

namespace platform {

std::vector<std::string> SplitTail(std::string_view tail) {
    std::vector<std::string> words;
    bool inWord = false, quoted = false;
    size_t backslashes = 0;
    for (size_t at = 0, length = 1; at < tail.size(); at += length) {
        // Whole characters are taken, so a second byte that equals a backslash or quote has no
        // effect. The minimum of 1 keeps the loop moving.
        length = size_t(std::max(CharLength(tail.substr(at)), 1));
        const char c = tail[at];
        if (!quoted && (c == ' ' || c == '\t')) {
            inWord = false, backslashes = 0;
            continue;
        }
        // The word begins before its quote is examined, so "" yields an empty word.
        if (!std::exchange(inWord, true)) words.emplace_back();
        std::string& word = words.back();
        // The backslashes are already in the word, and half of them go. Of two, one stays and the
        // quote switches quoting; of three, one stays and the quote is text.
        if (c == '"') word.resize(word.size() - (backslashes + 1) / 2);
        if (c == '"' && backslashes % 2 == 0)
            quoted = !quoted;
        else
            word += tail.substr(at, length);
        backslashes = c == '\\' ? backslashes + 1 : 0;
    }
    return words;
}

std::string QuotedArgument(std::string_view word) {
    std::string quoted = "\"";
    size_t backslashes = 0;
    for (size_t at = 0, length = 1; at < word.size(); at += length) {
        length = size_t(std::max(CharLength(word.substr(at)), 1));
        // Doubles the n backslashes already written and adds one for the quote: one before a quote
        // becomes three.
        if (word[at] == '"') quoted.append(backslashes + 1, '\\');
        quoted += word.substr(at, length);
        backslashes = word[at] == '\\' ? backslashes + 1 : 0;
    }
    // Trailing backslashes are doubled, or they would escape the closing quote.
    return quoted.append(backslashes, '\\') + '"';
}

std::string ArgumentBlock(std::string_view program, std::string_view tail) {
    return std::string(program) + '\0' + std::string(tail) + '\0';
}

std::vector<std::string> ChildEnvironment(const char* block) {
    std::vector<std::string> variables;
    auto remove = [&](const std::string& name) {
        // The "=" keeps longer names that merely start with this one.
        std::erase_if(variables, [&](const std::string& line) { return line.starts_with(name + "="); });
    };
    auto set = [&](const std::string& name, const std::string& value) {
        remove(name);
        variables.push_back(name + "=" + value);
    };
    if (block) {
        for (; *block; block += std::strlen(block) + 1) variables.push_back(HostText(block));
    } else {
        for (char** line = environ; *line; line++) variables.emplace_back(*line);
        remove("PM_SCRIPT");
        if (!LibraryPath().empty()) set("BEGINLIBPATH", ToUtf8(LibraryPath()));
    }
    // Set VELLIXA_DATA only if the new program would not find this data folder by itself. If it were always
    // set, a program that is started after "su" in a terminal on the desktop would use this folder instead of
    // that of the other user.
    remove("VELLIXA_DATA");
    const auto data = FindDrive(BootDrive());
    const char* home = getenv("HOME");
    // The new program may get another HOME from `block`, and then the usual folder must be passed,
    // too.
    const bool keepsHome = !home || std::ranges::count(variables, std::string("HOME=") + home);
    if (data && !(keepsHome && IsUsualDataFolder(data->folder))) set("VELLIXA_DATA", data->folder);
    if (SessionNumber()) set("PM_SESSION", std::to_string(SessionNumber()));
    return variables;
}

} // namespace platform
