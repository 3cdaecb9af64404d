// shrestrt: restarts the desktop shell with its current profiles. See docs/desktop-tools.md.
#include "desktop/tools/common/command_line.h"
#include "platform/desktop/reset.h"

using namespace desktools;

int main(int count, char** words) {
    const std::vector<Argument> arguments = Arguments(count, words);
    Print("ShRestrt - Restarts OS/2's workplace shell, version 1.1 (%s)\n\n", "Nov  7 1999");
    // Only the first argument is looked at, so a Y switch in a later place does not suppress the
    // question.
    if (arguments.empty() || !arguments[0].IsSwitch('Y')) {
        Print("Are you sure you wanne restart the WorkPlace Shell [Y/N]?\n");
        if (!KeyIsYes()) return Fail("As I already thought - no guts..\n");
    }
    Print("Querying location of INI-files...");
    PRFPROFILE pair;
    if (!PrfQueryProfile(&pair)) return Fail("Error while retrieving current profile info!\n");
    Print("done!\nUser INI is %s\nSystem INI is %s\n", pair.userName.c_str(), pair.systemName.c_str());
    // PrfReset gets the same pair that was just queried, so the shell restarts but keeps its INI
    // files. The query must therefore succeed first.
    if (!PrfReset(&pair)) return Fail("Error while resetting the workplace shell\n");
    Print("Workplace shell should now be restarting\nIf not: Sorry, you'll have to press C-A-D!\n");
    return kExitDone;
}
