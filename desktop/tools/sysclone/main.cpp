// SYSCLONE copies a minimal bootable system from the boot drive to another drive. The copy gets its own
// CONFIG.SYS and, if it has a graphical interface, its own profiles. See docs/boot-copy.md.
#include "desktop/tools/sysclone/screen.h"
#include "desktop/tools/sysclone/steps.h"
#include "desktop/tools/sysclone/target.h"
#include "platform/control/files/volumes.h"
#include "platform/control/processes/faults.h"

using namespace sysclone;

namespace {

// Determines the version of the running system. Releases 3.0 and 4.0 report the versions 20.30 and 20.40.
void FindVersion() {
    const platform::SystemVersion version = platform::QuerySystemVersion();
    const bool disguised = version.major == 20 && (version.minor == 30 || version.minor == 40);
    run.Major_Version = disguised ? version.minor / 10 : version.major / 10;
    run.Minor_Version = disguised ? 0 : version.minor;
}

void MakeCopy() {
    SetUP();
    Setup_Target();
    if (run.Graphical()) Install_INI_Files();
    System_Files();
    CopyTablesAndShell();
    WriteConfigAndDrivers();
    TextC("OS/2 BOOT System Creation Complete");
    Write_Trace("\nOS/2 V2 BOOT System Creation Complete : Space Left = %-8.8lu\n",
                Disk_Space_Avail(run.Target_Drive));
}

} // namespace

int main(int count, char** words) {
    DosError(0);
    FindVersion();
    const std::vector<desktools::Argument> arguments = desktools::Arguments(count, words);
    if (!arguments.empty() && arguments[0].Text() == "?") return PrintUsage(), kDone;
    run.invocation = "SYSCLONE";
    for (const desktools::Argument& argument : arguments) run.invocation += ' ' + argument.Text();

    ExitCode code = kDone;
    try {
        Parse_Args(arguments);
        MakeCopy();
    } catch (const Stop& stop) {
        code = stop.code;
    }
    RemoveTemporaryFolder();
    LeaveBox();
    return code;
}
