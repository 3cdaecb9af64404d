// fuzz tests the core with damaged and hostile input. README.md describes how to use it.
//
// Exit codes: 0 if nothing was found, 2 for invalid arguments. `fuzz variants` returns 1 if it has found
// something.
#include "tools/fuzz/commands.h"

#include <cstdio>
#include <fstream>
#include <sstream>

namespace {

constexpr char kHelp[] = "usage, where KIND is file, font, image, cmap, fdf, desktop, link, textora, glyphs\n"
                         "or codec:\n"
                         "  fuzz replay KIND INPUT...                uses each input once\n"
                         "  fuzz wrap KIND INPUT                     prints the document that carries it\n"
                         "  fuzz variants KIND FIRST COUNT INPUT...  uses so many damaged variants\n"
                         "  fuzz --search=KIND [-OPTION...] FOLDER...  runs libFuzzer\n";

constexpr int kCalledWrongly = 2;

std::vector<std::string> ReadFiles(char** first, char** end) {
    std::vector<std::string> files;
    for (char** name = first; name < end; name++) {
        const std::ifstream file(*name, std::ios::binary);
        if (!file) {
            perror(*name);
            exit(kCalledWrongly);
        }
        std::ostringstream bytes;
        bytes << file.rdbuf();
        files.push_back(bytes.str());
    }
    return files;
}

} // namespace

int main(int count, char** words) {
    char** const end = words + count;
    // libFuzzer gets the whole command line, and uses it again if it restarts this program. It ignores an
    // option that begins with "--", but takes a word that is no option for the name of a folder. So the kind
    // of input must be a part of the option `--search`. In the commands below, it is a separate word.
    if (constexpr std::string_view kSearch = "--search=";
        count > 1 && std::string_view(words[1]).starts_with(kSearch)) {
        if (const InputUser use = UserOfKind(words[1] + kSearch.size())) return Search(use, count, words);
    }
    const InputUser use = count > 3 ? UserOfKind(words[2]) : nullptr;
    const std::string_view command = use ? words[1] : "";
    if (command == "replay") {
        for (const std::string& input : ReadFiles(words + 3, end)) use(input);
        return 0;
    }
    if (const DocumentMaker make = command == "wrap" && count == 4 ? MakerOfKind(words[2]) : nullptr) {
        const std::string document = make(ReadFiles(words + 3, end)[0]);
        fwrite(document.data(), 1, document.size(), stdout);
        return 0;
    }
    if (command == "variants" && count > 5)
        return TryVariants(use, unsigned(atoi(words[3])), unsigned(atoi(words[4])),
                           ReadFiles(words + 5, end));
    fputs(kHelp, stderr);
    return kCalledWrongly;
}
