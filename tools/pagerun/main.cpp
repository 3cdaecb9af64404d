// pagerun shows what the core makes of a PDF file, for people who work on the system.
//
// Exit codes: 0 done, 1 failed, 2 called wrongly.
#include "platform/control/codepage.h"
#include "support/error.h"
#include "tools/pagerun/command.h"

#include <cstdio>
#include <string_view>

namespace {

struct Command {
    const char* name;
    const char* words;
    size_t least, most; // number of words
    const char* purpose;
    CommandProc run;
};

// A command stands here once the core can do it.
const std::vector<Command> kCommands = {
    {"draw", "FILE PAGE[-[LAST]] DPI OUT", 4, 4, "draws pages as PNG or PPM; %d in OUT: the number",
     DrawPages},
    {"info", "FILE [--all]", 1, 2, "shows pages, permissions, problems; all: links...", ShowInfo},
    {"objects", "FILE [NUMBER]", 1, 2, "shows the trailer or one object", ShowObjects},
    {"save", "FILE OUT [-append] [KEY TEXT]", 2, 5, "writes a document, or what has changed", SaveDocument},
    {"text", "FILE", 1, 1, "the words of all pages, as they are read", ShowText},
    {"trace", "FILE PAGE [MS|yield|purge|arrive]", 2, 3, "the operators of a page as they are executed",
     TracePage},
    {"words", "FILE PAGE", 2, 2, "the words of a page with their boxes and styles", ShowWords},
};

constexpr int kFailed = 1, kCalledWrongly = 2;

void PrintHelp(FILE* out) {
    fputs("usage: pagerun COMMAND [-password TEXT] WORDS...\n", out);
    for (const Command& command : kCommands)
        fprintf(out, "  %-8s %-34s %s\n", command.name, command.words, command.purpose);
}

int Run(const Command& command, const Arguments& arguments) {
    int result = kFailed;
    const RTErrorCode error = RTTry([&] { result = command.run(arguments); });
    if (!error) return result;
    char text[256] = "";
    RTGetErrorString(error, text, sizeof text);
    fprintf(stderr, "pagerun %s: %s (error %08X)\n", command.name, platform::ToUtf8(text).c_str(), error);
    return kFailed;
}

} // namespace

int main(int count, char** words) {
    RTRegisterErrorStringProc(ErrorText);
    const std::string_view name = count > 1 ? words[1] : "";
    if (name == "help" || name == "-help" || name == "--help") {
        PrintHelp(stdout);
        return 0;
    }
    Arguments arguments;
    for (int i = 2; i < count; i++) {
        if (words[i] == std::string_view("-password") && i + 1 < count)
            arguments.password = words[++i];
        else
            arguments.words.emplace_back(words[i]);
    }
    for (const Command& command : kCommands) {
        const size_t given = arguments.words.size();
        if (name == command.name && given >= command.least && given <= command.most)
            return Run(command, arguments);
    }
    PrintHelp(stderr);
    return kCalledWrongly;
}
