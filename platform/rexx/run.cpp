// Runs a script, and converts the lines that it reads and prints between UTF-8 and the code page.
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/rexx/halt.h"
#include "platform/rexx/regina.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>

namespace platform {
namespace {

char kExit[] = "VELLIXA";

LONG WriteLine(const RXSTRING& text, FILE* stream) {
    const std::string line = ShownUtf8({text.strptr, RXSTRLEN(text)}) + '\n';
    fwrite(line.data(), 1, line.size(), stream);
    fflush(stream);
    return RXEXIT_HANDLED;
}

LONG ReadLine(RXSTRING& text) {
    const HaltableCall reading;
    std::string line;
    for (int c; (c = getchar()) != EOF && c != '\n';) line += char(c);
    if (line.ends_with('\r')) line.pop_back(); // from a text file with the line ends of other systems
    // If the user halts the script, reading fails. The error is cleared, because the script may continue and
    // read again.
    if (ferror(stdin)) clearerr(stdin);
    const std::string converted = FromUtf8(line);
    KeepOriginal(line, converted);
    return Give(converted, text.strptr, text.strlength) ? RXEXIT_HANDLED : RXEXIT_RAISE_ERROR;
}

LONG OnExit(LONG kind, LONG request, PEXIT record) noexcept {
    if (kind == RXINI) return WatchForHalt(), RXEXIT_NOT_HANDLED;
    RXSTRING& text = *reinterpret_cast<RXSTRING*>(record); // each record used below has only this field
    switch (request) {
    case RXSIOSAY: return WriteLine(text, stdout);
    case RXSIOTRC: return WriteLine(text, stderr);
    case RXSIOTRD: return ReadLine(text);
    default: return RXEXIT_NOT_HANDLED;
    }
}

// Makes the interpreter report unknown functions as errors, instead of running a program of the host with
// that name. The user's own options follow and take precedence.
void RefuseCommandsAsFunctions() {
    const std::string option = "NOEXT_COMMANDS_AS_FUNCS ";
    const char* given = getenv("REGINA_OPTIONS");
    const std::string options = given ? given : "";
    if (!options.starts_with(option)) setenv("REGINA_OPTIONS", (option + options).c_str(), 1);
}

// Whether a script consists only of comments, white space, semicolons, and commas that continue a line. The
// interpreter crashes when it runs such a script from memory.
bool IsEmpty(std::string_view source) {
    if (source.starts_with("#!")) source.remove_prefix(std::min(source.find('\n'), source.size()));
    int openComments = 0;     // comments can be nested
    bool isContinued = false; // whether this line has a comma, which only blanks and comments may follow
    while (!source.empty()) {
        size_t length = 1;
        if (source.starts_with("/*"))
            openComments++, length = 2;
        else if (source.starts_with("*/") && openComments > 0)
            openComments--, length = 2;
        else if (source.starts_with("--") && !openComments)
            length = std::min(source.find('\n'), source.size());
        else if (!openComments && !strchr(isContinued ? " \t\r\n\v\f" : ",; \t\r\n\v\f", source[0]))
            return false;
        else if (!openComments)
            isContinued = source[0] == ',' || (isContinued && source[0] != '\n');
        source.remove_prefix(length);
    }
    return openComments == 0;
}

} // namespace

RexxOutcome RunRexx(const std::string& name, std::string_view source, std::string_view arguments) {
    if (IsEmpty(source)) return {};
    RefuseCommandsAsFunctions();
    RexxRegisterExitExe(kExit, OnExit, nullptr);
    RXSYSEXIT exits[] = {{kExit, RXINI}, {kExit, RXSIO}, {nullptr, RXENDLST}};
    RXSTRING program[2] = {Lend(source), {}}; // the interpreter puts the parsed script into the second one
    RXSTRING argument = Lend(arguments), result = {};
    SHORT number = 0;
    const long code = long(RexxStart(arguments.empty() ? 0 : 1, &argument, name.c_str(), program, "SYSTEM",
                                     RXCOMMAND, exits, &number, &result));
    Take(program[1]);
    RexxOutcome outcome = {int(labs(code))};
    if (result.strptr) outcome.result = Take(result);
    return outcome;
}

} // namespace platform
