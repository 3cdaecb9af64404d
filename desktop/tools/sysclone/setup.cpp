// The first step of SYSCLONE. It identifies the running system, checks the options, and copies files from the
// installation diskettes.
#include "desktop/tools/sysclone/config_file.h"
#include "desktop/tools/sysclone/copying.h"
#include "desktop/tools/sysclone/steps.h"
#include "desktop/tools/sysclone/target.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/volumes.h"
#include "platform/control/files/whole_file.h"
#include "platform/control/modules/modules.h"
#include "platform/control/processes/processes.h"

#include <ctime>

namespace sysclone {

namespace {

constexpr char kTraceName[] = "SYSCLONE.LOG";

std::string currentLevel = "    ", priorLevel = "    "; // the service levels
std::vector<std::string> madeFolders;                   // temporary folders; the outer one is first

// Compares the current and the prior service level as a pair. For example, 6200 with prior level
// 2010 gives "6200/2010", which sets SP211; Check_OS2_Version then adds GA210.
void DetectRelease() {
    constexpr size_t kCurrentAt = 47, kPriorAt = 55, kLength = 4;
    std::string bytes;
    // A level file that cannot be read counts as GA300, and the |= below keeps that result.
    run.GA300 = platform::ReadWholeFile(OnBoot("\\OS2\\INSTALL\\SYSLEVEL.OS2"), 1 << 16, &bytes) != 0;
    // Pads to 59 characters, so that substr can't throw on a short or missing file; the levels are
    // then blank.
    bytes.resize(kPriorAt + kLength, ' ');
    currentLevel = bytes.substr(kCurrentAt, kLength);
    priorLevel = bytes.substr(kPriorAt, kLength);
    const std::string levels = currentLevel + '/' + priorLevel;
    run.GA200 = levels == "2000/2000";
    run.SP200 = levels == "6055/2000";
    run.GA210 = levels == "2010/2010" || levels == "2011/2011";
    run.SP211 = levels == "6200/2010" || levels == "6300/2011";
    run.MR211 = levels == "6200/6200";
    run.GA300 |= priorLevel == "3000" || priorLevel == "3001" || run.Major_Version == 3;
    run.GA400 = priorLevel == "4000" || run.Major_Version == 4;
    // FindVersion turns 20.40 into 4.0 but leaves 20.45 as 2.45, hence this test for major version
    // 2.
    run.GA450 = priorLevel == "4500" || (run.Major_Version == 2 && run.Minor_Version == 45);
}

void Check_OS2_Version() {
    if (run.Major_Version <= 1)
        Fail(kSystemTooOld, "SYSCLONE Must be Run from an Active OS/2 V2.x or V3.x System",
             Format("Current System on Drive %c is %d.%d", run.BOOT_Drive[0], run.Major_Version,
                    run.Minor_Version));
    // If one of these flags is already set, the level file is not read, and the trace log shows
    // blank service levels.
    if (!(run.GA200 || run.GA210 || run.SP211 || run.MR211 || run.GA300 || run.GA400 || run.GA450))
        DetectRelease();
    // The group flags are set last, after detection, so that later code can test GA210 or GA300
    // alone.
    run.GA210 |= run.SP200 || run.SP211 || run.MR211;
    run.GA300 |= run.GA400 || run.GA450;
}

const char* ReleaseName() {
    const std::pair<bool, const char*> releases[] = {
        {run.GA200, "GA200"}, {run.SP200, "SP200"}, {run.MR211, "MR211"}, {run.GA210, "GA210"},
        {run.GA400, "GA400"}, {run.GA450, "GA450"}, {run.GA300, "GA300"}};
    for (const auto& [is, name] : releases)
        if (is) return name;
    return "GA300d";
}

// Needs SYCLDIR, the default place for the log. A path that names a folder gets the standard file
// name appended.
void OpenTrace() {
    if (run.Trace_File.empty()) run.Trace_File = run.SYCLDIR;
    if (IsFolder(run.Trace_File)) run.Trace_File = AsFolder(run.Trace_File) + kTraceName;
    if (traceFile.Create(run.Trace_File) != NO_ERROR)
        Error_Msg("Could not Open Trace file " + Quoted(run.Trace_File));
}

// Creates a folder for the files of this process inside the temporary folder, so that they cannot replace
// existing files with the same names.
void MakeTemporaryFolder() {
    std::vector<std::string> places = {run.ALT_TEMP_Dir};
    if (run.ALT_TEMP_Dir.empty()) places = {run.SYCLDIR + "SYCLTEMP", OnBoot("\\SYCLTEMP")};
    APIRET code = NO_ERROR;
    for (const std::string& place : places) {
        // A failure is ignored, since the folder may already exist. It is then not recorded, so
        // RemoveTemporaryFolder leaves it in place.
        if (DosCreateDir(place.c_str()) == NO_ERROR) madeFolders.push_back(place);
        // The process number keeps runs at the same time apart. Process 300 gets SY00012C, whose
        // eight characters also fit a FAT name.
        const std::string own = AsFolder(place) + Format("SY%06X", platform::CurrentProcess());
        if ((code = DosCreateDir(own.c_str())) != NO_ERROR) continue;
        madeFolders.push_back(own);
        run.TMP_Dir = AsFolder(own);
        return;
    }
    CopyFailed(code, places.back(), places.back());
}

// The |= keeps ABIOS on if the option has already set it, whatever the BIOS reports.
platform::Bios Get_BIOS_Info() {
    const platform::Bios bios = platform::QueryBios();
    run.ABIOS |= bios.hasAbios;
    return bios;
}

void TraceHeader() {
    constexpr size_t kWidth = 75;
    const time_t now = platform::Seconds();
    char when[32];
    strftime(when, sizeof when, "Date:%m/%d/%y  Time:%H:%M:%S", localtime(&now));
    Write_Trace("\n\n");
    for (const std::string& row :
         Box({Format(" SYSCLONE V%04X Trace Log - %s", SYSCLONE_Version, when)}, kWidth))
        Write_Trace("%s\n", row.c_str());
    Write_Trace("\n");
}

// Runs before the drive checks, so that the log of a refused run still shows its arguments and
// paths.
void Set_Trace(const platform::Bios& BIOS_Info) {
    TraceHeader();
    // The drive is asked for its size only if it is not a diskette and the answer will be logged.
    // OnTarget later puts the drive in front, which gives "A:  (Removable)".
    const std::string size = run.ToDiskette() || !run.Trace
                                 ? "  (Removable)"
                                 : Format(" (Total:%lu / Avail:%lu)", Disk_Space_Total(run.Target_Drive),
                                          Disk_Space_Avail(run.Target_Drive));
    const std::pair<const char*, std::string> facts[] = {
        {"Invocation Arguments", run.invocation},
        {"      Version", Format("Major=%d Minor=%d", run.Major_Version, run.Minor_Version)},
        {"  Current CSD", "XR0" + currentLevel},
        {"    Prior CSD", "XR0" + priorLevel},
        {"   OS/2 Level", ReleaseName()},
        {"        ABIOS", run.ABIOS ? "Active" : "InActive"},
        {"        Model", Format("%0X", BIOS_Info.model)},
        {"     SubModel", Format("%0X", BIOS_Info.submodel)},
        {" Target Drive", OnTarget(size)},
        {"Current Drive", run.startFolder.substr(0, 2)},
        {"   BOOT Drive", run.BOOT_Drive},
        {"  Source Path", run.Source_Path},
        {"    Temp Path", run.TMP_Dir},
        {"    Swap Path", run.Swap_Path},
        {" SYSCLONE Path", run.SYCLDIR},
        {"    File List", run.File_List}};
    for (const auto& [name, value] : facts) Write_Trace("%s : %s\n", name, value.c_str());
    Write_Trace("\n");
}

// Puts the boot drive's DLL folder in front of the configured LIBPATH, so that it is searched
// first; without a LIBPATH line, it is the only entry. From "MOUSE.SYS TYPE=PCLOGIC$", the mouse
// driver becomes "PCLOGIC".
void ReadRunningSystem() {
    run.LIB_Path = OnBoot("\\OS2\\DLL;");
    for (const std::string& line : ReadConfig(OnBoot("\\CONFIG.SYS"), "REM ")) {
        if (line.starts_with("LIBPATH=")) run.LIB_Path = OnBoot("\\OS2\\DLL;") + After(line, "=");
        if (Contains(line, "\\MOUSE.SYS")) run.Alt_Mouse_Driver = UpTo(FirstWord(After(line, "TYPE=")), "$");
        run.HPFS386_Active |= Contains(line, "HPFS386");
    }
}

// Comparing the root folders also catches a different letter that leads to the boot drive.
bool IsBootDrive(char drive) {
    return drive == run.BOOT_Drive[0] || platform::SameFile(OnDrive(drive, "\\"), run.BOOT_Drive);
}

void CheckDrives() {
    if (run.BOOT_Drive[0] == 'A') Error_Msg("SYSCLONE can not be run from a system BOOTed from Drive A:");
    if (run.SYCLDIR[0] == 'A') Error_Msg("SYSCLONE can not be run from Drive A:");
    if (run.Graphical() && run.ToDiskette())
        Error_Msg("TYPE=PM or TYPE=WPS is not valid for a Floppy Disk Install");
    // The second target drive matters only for diskettes. Otherwise it may just hold its default,
    // B.
    if (IsBootDrive(run.Target_Drive) || (run.ToDiskette() && IsBootDrive(run.Target_Drive2)))
        Error_Msg("You cannot Install a BOOT System on the Active OS/2 Drive");
}

void Check_Alt_Source() {
    run.One_Source = !IsFile(InSource(0, "SYSINSTX.COM"));
    if (!IsFile(InSource(0, "SYSINSTX.COM")))
        Fail(kNoSource, "Could not Access SOURCE= Path",
             Quoted(Get_Message(IsFolder(run.Source_Path) ? ERROR_FILE_NOT_FOUND : ERROR_PATH_NOT_FOUND)));
    // Has to come after One_Source is settled, or InSource would give the wrong path. It protects
    // the source's CONFIG.SYS from being overwritten.
    if (platform::SameFile(InSource(1, "CONFIG.SYS"), OnTarget("\\CONFIG.SYS")))
        Error_Msg("The New CONFIG.SYS Would Replace That of the SOURCE= Path");
}

// Checks that the boot drive contains a system, before the target drive is erased.
void CheckForSystem() {
    for (const char* file : {"\\CONFIG.SYS", "\\OS2LDR", "\\OS2KRNL"})
        if (!IsFile(OnBoot(file))) CopyFailed(ERROR_FILE_NOT_FOUND, OnBoot(file), OnTarget("\\"));
}

// Stores the files in the temporary folder, because drive A is also the target and the
// installation diskettes will have to leave it.
void FetchFromInstallDiskettes() {
    Change_Disk(0, 'A', Diskette::Install);
    TextC("Copying Files from Install Disk 0");
    Copy_IT("A:\\SYSINSTX.COM", run.TMP_Dir);
    Change_Disk(1, 'A', Diskette::Install);
    TextC("Copying Files from Install Disk 1");
    Copy_IT("A:\\CONFIG.SYS", run.TMP_Dir + "CONFIG.TMP");
    // With GA400, the two tables are read from diskette 2; otherwise diskette 1 is still in the
    // drive.
    if (run.GA400) Change_Disk(2, 'A', Diskette::Install);
    for (const char* table : {"A:\\KEYBOARD.DCP", "A:\\VTBL850.DCP"}) Copy_IT(table, run.TMP_Dir);
}

} // namespace

// The order matters. The boot drive is needed to detect the release, and the release to check the
// VDM option. SYCLDIR must be known before the trace file and the temporary folder are created,
// and both of these come before Set_Trace, which logs their paths.
void SetUP() {
    run.BOOT_Drive = OnDrive(platform::BootDrive(), "\\");
    run.BOOT_FSType = UsesHpfs(run.BOOT_Drive[0]);
    Check_OS2_Version();
    run.startFolder = AsFolder(platform::FullPath("."));
    if (run.ToDiskette() && run.ALT_NLS) Error_Msg("The NLS option is not valid for a Floppy Disk Install");
    if (run.ToDiskette() && run.VDM_Install && !run.GA300)
        Error_Msg("The VDM option is only valid for OS/2 KITE v3.0 and above");

    const std::string program = platform::ModulePath(platform::ProgramModule());
    // Keeps the final backslash: D:\TOOLS\SYSCLONE.EXE gives D:\TOOLS\.
    run.SYCLDIR = program.substr(0, program.rfind('\\') + 1);
    // Without LXLITE.EXE beside the program, the LX option is silently turned off.
    run.LX = run.LX && IsFile(run.SYCLDIR + "LXLITE.EXE");
    if (run.Trace) OpenTrace();
    if (run.ToDiskette() || run.LX) MakeTemporaryFolder();
    Set_Trace(Get_BIOS_Info());
    Draw_Box();

    CheckDrives();
    if (run.Alt_Source) Check_Alt_Source();
    CheckForSystem();
    // From here on, paths without a drive letter, such as \OS2\CHKDSK.COM, refer to the boot
    // drive. The start folder was saved earlier because this changes the current drive.
    DosSetDefaultDisk(DriveNumber(run.BOOT_Drive[0]));
    ReadRunningSystem();
    if (run.ToDiskette() && !run.Alt_Source) FetchFromInstallDiskettes();
}

// Runs after success and after an error, so it must cope with a setup that stopped halfway. The
// whole tree is deleted only if TMP_Dir shows that it is this process's own folder.
void RemoveTemporaryFolder() {
    if (madeFolders.empty()) return;
    if (run.TMP_Dir == AsFolder(madeFolders.back())) platform::DeleteTree(madeFolders.back());
    // DosDeleteDir removes only empty folders, so an outer folder that still holds other files
    // stays. If the process's own folder was the only one made, it is already gone and the call
    // has no effect.
    DosDeleteDir(madeFolders.front().c_str());
}

} // namespace sysclone
