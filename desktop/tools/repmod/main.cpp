// repmod: replaces a program or library that is in use. See docs/desktop-tools.md.
//
// Scripts rely on an empty standard output and the exit code 0, so a failure is reported only on the standard
// error.
#include "desktop/tools/common/command_line.h"
#include "platform/control/processes/processes.h"

#include <cstdio>

using namespace desktools;

int main(int count, char** words) {
    const std::vector<Argument> arguments = Arguments(count, words);
    if (arguments.size() != 2) return kExitDone;
    if (const APIRET code =
            DosReplaceModule(arguments[0].Path().c_str(), arguments[1].Path().c_str(), nullptr))
        fprintf(stderr, "repmod: %s was not replaced: SYS%4.4u\n", words[1], code);
    return kExitDone;
}
