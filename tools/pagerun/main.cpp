// pagerun shows how the core reads a PDF file.
#include "platform/control/memory.h"
#include "platform/control/password.h"
#include "tools/pagerun/command.h"
#include "tools/pagerun/output.h"

#include <algorithm>
#include <cstdio>
#include <filesystem>
#include <string_view>

namespace {

// One row of the command table. Run checks the number of words against it and takes the usage line
// from it, and PrintHelp lists it, so the row must agree with what the command's function accepts.
struct Command {
    const char* name;
    const char* words;
    size_t least, most; // the number of arguments that the command accepts
    const char* purpose;
    CommandProc run;
};

// The counts leave out the command name and the password option, which main removes. For "find"
// the most is 8: FILE, TEXT, four switches, and -from with its page. A new option of a command
// needs a higher limit here, or Run rejects the call before the function sees it.
const std::vector<Command> kCommands = {
    {"draw", "FILE PAGE[-[LAST]] DPI OUT", 4, 4,
     "renders pages to PNG or PPM files; %d in OUT is replaced by the page number", DrawPages},
    {"elements", "FILE PAGE", 2, 2, "lists the text, paths, images and forms of a page", ShowElements},
    {"find", "FILE TEXT [-word] [-case] [-back] [-all] [-from PAGE]", 2, 8,
     "lists all matches with page and bounding boxes; with -all one line per page", FindText},
    {"glyphs", "FILE PAGE", 2, 2,
     "lists the glyphs of a page: code, origin, width in the dictionary and as drawn, font", ShowGlyphs},
    {"info", "FILE [--all]", 1, 2,
     "shows pages, permissions and problems; with --all also outline, links, articles", ShowInfo},
    {"objects", "FILE [NUMBER]", 1, 2, "shows the trailer or one object", ShowObjects},
    {"print", "[SWITCHES] FILE PAGE[-[LAST]][,...] OUT", 3, 48,
     "writes a PostScript job. -level 1|2, -eps, -odd, -even, -paper WIDTHxHEIGHT, -fit, -scale PERCENT,\n"
     "      -ascii, -nocompress, -noannots, -nodsc, -halftones, -external, -passes,\n"
     "      -fonts|-base13|-type3|-resources setup|pages|none, -procsets written|supplied|needed,\n"
     "      -separations, -plate cyan|magenta|yellow|black",
     PrintPages},
    {"resources", "FILE", 1, 1, "lists the resources of all pages as a tree", ShowResources},
    {"save", "FILE OUT [-append] [KEY TEXT]", 2, 5,
     "rewrites the document, or appends to a copy; can set an entry of its document information",
     SaveDocument},
    {"select", "FILE PAGE LEFT BOTTOM RIGHT TOP [-rtf]", 6, 7,
     "prints the text in a rectangle, as plain text or RTF", SelectText},
    {"text", "FILE", 1, 1, "prints the text of all pages in reading order", ShowText},
    {"trace", "FILE PAGE [MS|yield|purge|arrive]", 2, 3,
     "traces the operators of a page as they are executed", TracePage},
    {"words", "FILE PAGE", 2, 2, "lists the words of a page with their boxes and styles", ShowWords},
};

void PrintHelp(FILE* out) {
    fputs("usage: pagerun COMMAND [-password TEXT|-] WORDS...\n\n", out);
    for (const Command& command : kCommands)
        fprintf(out, "  %s %s\n      %s\n", command.name, command.words, command.purpose);
    fputs("\nPages count from 1. The password is the user's or the owner's. With \"-password -\" it is\n"
          "asked for, or read from the standard input, and no other user of the machine can see it.\n"
          "Exit codes: 0 success, 1 complete or partial failure, 2 invalid arguments.\n",
          out);
}

// Returns the argument that is the document's file. Options may precede it.
const std::string& FileOf(const Arguments& arguments) {
    // For "print -eps a.pdf 1 out.ps", word 0 is a switch, so the first word that names an
    // existing file is taken, here a.pdf. If there is none, word 0 is used. There must be at least
    // one word, which holds because Run calls this only after its check of the count, and no
    // command accepts zero words.
    const auto isFile = [](const std::string& word) { return std::filesystem::is_regular_file(word); };
    const auto found = std::ranges::find_if(arguments.words, isFile);
    return arguments.words[0].starts_with('-') && found != arguments.words.end() ? *found
                                                                                 : arguments.words[0];
}

int Run(const Command& command, const Arguments& arguments) {
    const size_t given = arguments.words.size();
    // Stays in place if the count is wrong or if the command raises kErrorCalledWrongly, so that
    // both cases reach the usage line below, like a command that returns this value.
    int result = kCalledWrongly;
    if (given >= command.least && given <= command.most) {
        const RTErrorCode error = RTTry([&] { result = command.run(arguments); });
        if (error && error != kErrorCalledWrongly)
            return Complain(FileOf(arguments) + ": " + DescribeError(error));
    }
    if (result == kCalledWrongly) fprintf(stderr, "usage: pagerun %s %s\n", command.name, command.words);
    // Output is buffered, so a full disk may show up only when the buffer is written. Flushing
    // here, before the exit code is settled, turns such a loss into a failure; ferror also finds
    // writes that failed earlier.
    if (fflush(stdout) != 0 || ferror(stdout)) return Complain("the output cannot be written");
    return result;
}

} // namespace

int main(int count, char** words) {
    platform::TuneHeapForBitmaps();
    // Must come before anything is printed, because it replaces stdout and stderr.
    GuardOutput();
    const std::string_view name = count > 1 ? words[1] : "";
    if (name == "help" || name == "-help" || name == "--help") {
        PrintHelp(stdout);
        return kDone;
    }
    Arguments arguments;
    // Takes the password out wherever it stands after the command name, so that the commands see
    // only their own words. A -password at the very end has no value and remains an ordinary word.
    for (int i = 2; i < count; i++) {
        if (words[i] == std::string_view("-password") && i + 1 < count)
            arguments.password = words[++i] == std::string_view("-") ? platform::ReadPassword() : words[i];
        else
            arguments.words.emplace_back(words[i]);
    }
    for (const Command& command : kCommands) {
        if (name == command.name) return Run(command, arguments);
    }
    PrintHelp(stderr);
    return kCalledWrongly;
}
