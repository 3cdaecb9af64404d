// pagerun shows what the core makes of a PDF file, for people who work on the system.
#include "platform/control/memory.h"
#include "tools/pagerun/command.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string_view>

namespace {

struct Command {
    const char* name;
    const char* words;
    size_t least, most; // number of words
    const char* purpose;
    CommandProc run;
};

const std::vector<Command> kCommands = {
    {"draw", "FILE PAGE[-[LAST]] DPI OUT", 4, 4,
     "draws pages into PNG or PPM files; %d in OUT stands for the number of the page", DrawPages},
    {"elements", "FILE PAGE", 2, 2, "the text, paths, images and forms of a page", ShowElements},
    {"find", "FILE TEXT [-word] [-case] [-back] [-all] [-from PAGE]", 2, 8,
     "every hit with its page and its boxes; with -all one line for each page", FindText},
    {"glyphs", "FILE PAGE", 2, 2,
     "the glyphs of a page: code, origin, width in the dictionary and as drawn, font", ShowGlyphs},
    {"info", "FILE [--all]", 1, 2,
     "pages, permissions and problems; with --all also outline, links, articles", ShowInfo},
    {"objects", "FILE [NUMBER]", 1, 2, "the trailer or one object", ShowObjects},
    {"print", "[SWITCHES] FILE PAGE[-[LAST]][,...] OUT", 3, 48,
     "writes a PostScript job. -level 1|2, -eps, -odd, -even, -paper WIDTHxHEIGHT, -fit, -scale PERCENT,\n"
     "      -ascii, -nocompress, -noannots, -nodsc, -halftones, -external, -passes, -fontnames,\n"
     "      -fonts|-base13|-type3|-resources setup|pages|none, -procsets written|supplied|needed,\n"
     "      -separations, -plate cyan|magenta|yellow|black",
     PrintPages},
    {"resources", "FILE", 1, 1, "what the pages use, and what that uses", ShowResources},
    {"save", "FILE OUT [-append] [KEY TEXT]", 2, 5,
     "writes the document anew, or appends to a copy; sets an entry of its information", SaveDocument},
    {"select", "FILE PAGE LEFT BOTTOM RIGHT TOP [-rtf]", 6, 7,
     "the text that a rectangle touches, plain or rich", SelectText},
    {"text", "FILE", 1, 1, "the words of all pages, as they are read", ShowText},
    {"trace", "FILE PAGE [MS|yield|purge|arrive]", 2, 3, "the operators of a page as they are executed",
     TracePage},
    {"words", "FILE PAGE", 2, 2, "the words of a page with their boxes and styles", ShowWords},
};

void PrintHelp(FILE* out) {
    fputs("usage: pagerun COMMAND [-password TEXT] WORDS...\n\n", out);
    for (const Command& command : kCommands)
        fprintf(out, "  %s %s\n      %s\n", command.name, command.words, command.purpose);
    fputs("\nPages count from 1. The password is the user's or the owner's.\n"
          "Exit codes: 0 done, 1 failed wholly or in part, 2 called wrongly.\n",
          out);
}

// Switches may stand before it.
const std::string& FileOf(const Arguments& arguments) {
    const auto isFile = [](const std::string& word) { return std::filesystem::is_regular_file(word); };
    const auto found = std::ranges::find_if(arguments.words, isFile);
    return arguments.words[0].starts_with('-') && found != arguments.words.end() ? *found
                                                                                 : arguments.words[0];
}

int Run(const Command& command, const Arguments& arguments) {
    const size_t given = arguments.words.size();
    int result = kCalledWrongly;
    if (given >= command.least && given <= command.most) {
        const RTErrorCode error = RTTry([&] { result = command.run(arguments); });
        if (error) return Complain(FileOf(arguments) + ": " + DescribeError(error));
    }
    if (result == kCalledWrongly) fprintf(stderr, "usage: pagerun %s %s\n", command.name, command.words);
    if (fflush(stdout) != 0 || ferror(stdout)) return Complain("the output cannot be written");
    return result;
}

} // namespace

int main(int count, char** words) {
    platform::TuneHeapForBitmaps();
    const std::string_view name = count > 1 ? words[1] : "";
    if (name == "help" || name == "-help" || name == "--help") {
        PrintHelp(stdout);
        return kDone;
    }
    Arguments arguments;
    for (int i = 2; i < count; i++) {
        if (words[i] == std::string_view("-password") && i + 1 < count)
            arguments.password = words[++i];
        else
            arguments.words.emplace_back(words[i]);
    }
    for (const Command& command : kCommands) {
        if (name == command.name) return Run(command, arguments);
    }
    PrintHelp(stderr);
    return kCalledWrongly;
}
