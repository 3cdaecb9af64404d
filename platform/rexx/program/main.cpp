// rexx: runs a REXX script, which can load the suite's function libraries. See docs/rexx.md.
#include "platform/control/files/drives.h"
#include "platform/control/help.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/utf8.h"
#include "platform/rexx/rexx.h"

#include <charconv>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <optional>

namespace {

constexpr int kWrongUse = 2, kUnreadable = 3; // 3 is also the error number of REXX for an unreadable script

// Finds a script by its host path, or by its drive path, in which the extension .cmd may be omitted.
std::optional<std::string> FindScript(const std::string& name) {
    std::error_code error;
    for (const std::string& path : {name, platform::HostPath(platform::FromUtf8(name)).value_or(name),
                                    platform::HostPath(platform::FromUtf8(name + ".cmd")).value_or(name)}) {
        if (std::filesystem::exists(path, error) && !std::filesystem::is_directory(path, error)) return path;
    }
    return std::nullopt;
}

// Returns the text of a script, or nothing if the file cannot be read.
std::optional<std::string> ReadSource(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    std::string source;
    for (char c; file.get(c);) source += c;
    if (!file.eof()) return std::nullopt;
    if (source.ends_with('\x1A')) source.pop_back(); // Old editors write this character at the end of a file.
    const std::string text = platform::TextOfFile(source);
    platform::KeepOriginal(source, text);
    return text.ends_with('\n') ? text : text + '\n';
}

int ExitCode(const platform::RexxOutcome& outcome) {
    if (outcome.error) return 256 - outcome.error;
    const std::string result = outcome.result.value_or("");
    int code = 0;
    std::from_chars(result.data(), result.data() + result.size(), code);
    return code;
}

} // namespace

int main(int count, char** words) {
    if (platform::AnswersHelp(count, words)) return 0;
    if (count < 2) return platform::PrintHelp(stderr), kWrongUse;
    const std::optional<std::string> path = FindScript(words[1]), source = ReadSource(path.value_or(""));
    if (!source) {
        fprintf(stderr, "rexx: cannot read %s\n", words[1]);
        return kUnreadable;
    }
    std::string arguments;
    for (int i = 2; i < count; i++) arguments.append(i > 2 ? " " : "").append(words[i]);
    const std::string text = platform::FromUtf8(arguments);
    platform::KeepOriginal(arguments, text);
    return ExitCode(platform::RunRexx(*path, *source, text));
}
