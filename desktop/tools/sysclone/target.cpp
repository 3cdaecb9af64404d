/*
 * Prepares the drive or the diskettes that receive the new system, and answers questions about
 * their size, labels and file system. Setup_Target reads the volume label, waits for a suitable
 * diskette, tests whether the drive takes files, formats it if needed and creates the first
 * folders. For diskettes it goes on to Process_Floppy, which decides whether a second one is
 * needed. The user's options and the results are shared through `run`. Volume labels carry
 * information from step to step: Change_Disk recognizes a target diskette only by the label that
 * was written to it here.
 */
#include "desktop/tools/sysclone/target.h"

#include "desktop/tools/sysclone/copying.h"
#include "desktop/tools/sysclone/file_lists.h"
#include "desktop/tools/sysclone/steps.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/volumes.h"
#include "platform/control/text/messages.h"

#include <filesystem>

namespace sysclone {

namespace {

constexpr uint64_t kSmallestDiskette = 1'213'952; // in bytes; the system needs two of them

struct Label {
    APIRET error;
    std::string text;

    explicit Label(char drive) { error = DosQueryVolumeLabel(DriveNumber(drive), &text); }
    bool Is(const std::string& wanted) const { return !error && Upper(text) == wanted; }
    bool Unformatted() const { return error == ERROR_NOT_DOS_DISK; }
    // An unformatted diskette gives an error too, but it is present and can be formatted, so it
    // counts as a medium.
    bool HasMedium() const { return !error || Unformatted(); }
    bool OfInstallDiskette() const {
        return Is("DISK 0") || Is("DISK 1") || Is("DISK 2") || Is("SP DISK 1") || Is("SP DISK 2");
    }
};

std::string TargetLabel(int number) { return Format("SYSCLONE_%d", number); }

FSALLOCATE QuerySpace(char drive) {
    FSALLOCATE space = {};
    if (const APIRET code = DosQueryFSInfo(DriveNumber(drive), &space))
        Write_Trace("DST Error Code %u\n", code);
    return space;
}

// After a failed query this compares 0 with 0 and returns true, so the callers test for an
// unformatted disk first.
bool IsEmpty(char drive) {
    const FSALLOCATE space = QuerySpace(drive);
    return space.cUnit == space.cUnitAvail;
}

// Reads the label again after each key, and returns the first one that `suits` accepts. `suits` is
// called only when a medium is in the drive, so it need not handle other errors.
template <class Suits> Label AwaitDiskette(const std::string& prompt, char drive, Suits suits) {
    TextC(prompt, kStatusRow - 1);
    TextC("Press any key to Continue", kStatusRow + 1, Clear::Row);
    for (;;) {
        AwaitKey();
        if (const Label label(drive); label.HasMedium() && suits(label)) return label;
    }
}

[[noreturn]] void CannotAccess(int place, ExitCode exit, APIRET code) {
    Fail(exit, Format("%d-Could not Access Target Drive \"%c\"", place, run.Target_Drive),
         Quoted(Get_Message(code)));
}

// Whether files can be written to the target drive. Returns false if it is full or not formatted. After any
// other error, ends the program.
bool TakesFiles() {
    // A folder needs space on the drive, so creating one shows whether the drive is full. The name
    // gets more `$` signs until it is unused; otherwise, an existing file or folder would make the
    // test fail.
    std::string scratch = OnTarget("\\SYCL$$$");
    while (platform::KindOfFile(scratch) != platform::FileKind::None) scratch += '$';
    const APIRET code = DosCreateDir(scratch.c_str());
    if (code && code != ERROR_NOT_DOS_DISK && code != ERROR_DISK_FULL)
        CannotAccess(3, kTargetUnwritable, code);
    return !code && DosDeleteDir(scratch.c_str()) == NO_ERROR;
}

// Shows `choices`, waits until the user presses one of `keys`, and returns it. If the key is T, ends the
// program.
int Choose(const std::vector<std::string>& choices, const std::string& keys) {
    int row = kStatusRow;
    for (const std::string& choice : choices) TextC(choice, row += 2, Clear::Row);
    for (;;) {
        const int key = AwaitKey();
        if (key && Contains(keys, std::string(1, char(key)))) return key == 'T' ? (Terminate(), 0) : key;
        if (key) Beep();
    }
}

// Whether formatting `drive` would delete the file or folder that `path` leads to, or a link on the way
// there. `path` can begin with another drive letter, because Z: is the root folder of the host, and because
// links and mount points can lead to `drive`.
bool LiesOn(char drive, const std::string& path) {
    namespace fs = std::filesystem;
    // Walks up from the path twice, once as written and once with links resolved, and compares
    // each folder with the root of `drive`. If C:\LINK leads to D:\DATA, the written path
    // C:\LINK\A shows that formatting C: would delete the link, and the resolved path D:\DATA\A
    // shows that formatting D: would delete the file. A path that cannot be resolved becomes empty
    // and matches nothing.
    std::error_code error;
    const fs::path root = platform::HostPath(OnDrive(drive, "\\")).value_or("");
    const fs::path given = platform::HostPath(path).value_or("");
    for (fs::path place : {given, fs::weakly_canonical(given, error)})
        for (; place.has_relative_path(); place = place.parent_path())
            if (fs::equivalent(place, root, error)) return true;
    return false;
}

// Runs FORMAT, which erases a drive. If the drive contains the installation files, the list of additions, a
// file that it names, or the folder for temporary files, ends the program instead.
void RunFormat(char drive, const std::string& arguments, const std::string& input = "") {
    std::vector<std::string> needed = ListedFiles();
    needed.insert(needed.end(), {run.Source_Path, run.File_List, run.TMP_Dir});
    for (const std::string& path : needed)
        if (!path.empty() && LiesOn(drive, path))
            Error_Msg(Format("Drive \"%c:\" Can Not be Formatted, It Contains ", drive) + Quoted(path));
    Run_IT(run.SYCLDIR + "FORMAT.COM", arguments, input);
}

void FormatDiskette(char drive, int number) {
    if (run.Format_HPFS) Error_Msg(Format("Drive \"%c:\" Can Not be Formated for HPFS", drive));
    if (!run.Format_FAT)
        Choose({Format("%-49s", Format("Enter \"F\" to Format Drive \"%c:\"", drive).c_str()),
                Format("%-49s", "Enter \"T\" to Terminate the SYSCLONE Process")},
               "FT");
    TextC(Format("Formatting Drive \"%c:\" for FAT", drive));
    RunFormat(drive, Format("%c: /FS:FAT /ONCE /V:SYSCLONE_%d /Q", drive, number));
    Write_Trace("Drive \"%c:\" Formatted for FAT\n", drive);
}

// Formats the target drive, after asking the user if necessary. Returns false if the user refuses.
bool FormatHardDisk(char drive, bool required) {
    // Format_FAT wins if both options are set. B is offered only when formatting is optional; when
    // it is required, T takes its place.
    const int choice = run.Format_FAT ? 'F'
                       : run.Format_HPFS
                           ? 'H'
                           : Choose({Format("Enter \"F\" to Format Drive \"%c:\" for FAT    ", drive),
                                     Format("Enter \"H\" to Format Drive \"%c:\" for HPFS   ", drive),
                                     required ? "Enter \"T\" to Terminate the Install"
                                              : "Enter \"B\" to Bypass the FORMAT    "},
                                    required ? "FHT" : "FHB");
    if (choice == 'B') return false;
    // FORMAT asks for confirmation. The answer is the first letter of system message 0, so it
    // follows the language of the message file instead of being a fixed Y.
    std::string yes;
    DosGetMessage({}, 0, kSystemMessageFile, &yes);
    run.HPFS_Active |= choice == 'H';
    const char* system = choice == 'H' ? "HPFS" : "FAT";
    TextC(Format("Formatting Drive \"%c:\" for %s", drive, system));
    RunFormat(drive, OnDrive(drive, choice == 'H' ? " /FS:HPFS /V:SYSCLONE" : " /FS:FAT  /V:SYSCLONE /Q"),
              yes.substr(0, 1) + "\r\n");
    Write_Trace("Drive \"%c:\" Formatted for %s (Total:%lu / Avail:%lu)\n", drive, system,
                Disk_Space_Total(drive), Disk_Space_Avail(drive));
    return true;
}

void Format_Disk(char drive, int number, const Label& label, bool required) {
    TextC("VOLUME LABEL: " + (label.text.empty() ? "(none)" : label.text), kStatusRow - 2);
    TextC(Format("***** Warning - Disk %c: is about to be Formatted ******", drive), kStatusRow - 1,
          Clear::Row);
    TextC("*** If you continue, Any existing Data will be lost ***", kStatusRow, Clear::Row);
    if (run.Format_NONE && required) Error_Msg(Format("A Format of Drive \"%c:\" is Required", drive));
    if (!run.Format_NONE && run.ToDiskette()) return FormatDiskette(drive, number);
    if (run.Format_NONE || !FormatHardDisk(drive, required))
        Write_Trace("Format for Drive \"%c:\" Bypassed\n", drive);
}

void MakeSystemFolders(char drive) {
    MakeFolder(OnDrive(drive, "\\OS2"));
    MakeFolder(OnDrive(drive, "\\OS2\\DLL"));
    if (run.VDM_Install) MakeFolder(OnDrive(drive, "\\OS2\\MDOS"));
}

void PrepareSecondDiskette() {
    // A separate second drive may already hold the diskette, so the user is asked only if that
    // drive has no medium. With a single drive, disk 1 is still in A:, so the prompt always comes,
    // and the label SYSCLONE_1 is refused so that the first disk is not overwritten.
    const char drive = run.B_Install ? run.Target_Drive2 : 'A';
    Label label(drive);
    if (!run.B_Install || !label.HasMedium())
        label = AwaitDiskette(
            Format("Insert SYSCLONE Target Disk 2 into Drive %c:", drive), drive, [](const Label& found) {
                return !found.OfInstallDiskette() && (run.B_Install || !found.Is(TargetLabel(1)));
            });
    if (label.Unformatted() || !IsEmpty(drive))
        Format_Disk(drive, 2, label, label.Unformatted());
    else
        Write_Trace("Target Disk 2 is already Formatted for FAT and Empty\n");
    MakeSystemFolders(drive);
    DosSetVolumeLabel(DriveNumber(drive), TargetLabel(2).c_str());
    if (!run.B_Install) Change_Disk(1, 'A', Diskette::Target);
}

void Process_Floppy() {
    const uint64_t size = Disk_Space_Total('A');
    if (size < kSmallestDiskette)
        Error_Msg("Target Drive \"A:\" is too small to contain a Minimal BOOT System");
    // Only ERROR_INVALID_DRIVE means that there is no such drive; an empty one gives another error
    // and still counts.
    const bool B_Drive = Label(run.Target_Drive2).error != ERROR_INVALID_DRIVE;
    run.Two_Disk |= size == kSmallestDiskette;
    run.B_Install = run.Two_Disk && B_Drive && run.Target_Drive2 != 'A';
    if (run.Two_Disk) PrepareSecondDiskette();
}

} // namespace

uint64_t Disk_Space_Total(char drive) {
    const FSALLOCATE space = QuerySpace(drive);
    // For example, 2371 units of one 512-byte sector give 1,213,952 bytes, exactly
    // kSmallestDiskette.
    return space.cUnit * space.cSectorUnit * space.cbSector;
}

uint64_t Disk_Space_Avail(char drive) {
    const FSALLOCATE space = QuerySpace(drive);
    return space.cUnitAvail * space.cSectorUnit * space.cbSector;
}

bool UsesHpfs(char drive) {
    FSQBUFFER attached;
    return DosQueryFSAttach(OnDrive(drive, "").c_str(), &attached) == NO_ERROR &&
           Upper(attached.szFSDName) == "HPFS";
}

void Change_Disk(int number, char drive, Diskette kind) {
    std::string wanted = TargetLabel(number), name = Format("SYSCLONE Target Disk %d", number);
    if (kind == Diskette::Install && run.SP211) {
        // Service pack labels count from 1, so number 0 asks for SP DISK 1, while the plain
        // install diskettes start at DISK 0.
        wanted = Format("SP DISK %d", number + 1);
        name = Format("OS/2 2.1 Service Pack Install Disk %d", number + 1);
    } else if (kind == Diskette::Install) {
        wanted = Format("DISK %d", number);
        name = Format("OS/2 %d.%-2.2d Install Disk %d", run.Major_Version, run.Minor_Version, number);
    }
    if (Label(drive).Is(wanted))
        return Write_Trace("Volume \"%s\" is already in Drive %c:\n", wanted.c_str(), drive);

    TextC(Format("Insert %s in Drive %c:", name.c_str(), drive), kStatusRow - 1);
    TextC("Then press any key to Continue", kStatusRow + 1, Clear::Row);
    Write_Trace("Target Volume Label : \"%s\"\n", wanted.c_str());
    for (;; AwaitKey()) {
        const Label label(drive);
        Write_Trace("Current Volume Label\"%s\" in Drive %c:\n", label.text.c_str(), drive);
        if (label.Is(wanted)) break;
    }
    Write_Trace("%s Inserted in Drive A:\n", name.c_str());
    Blank_Lines();
}

void Setup_Target() {
    const char drive = run.Target_Drive;
    Label label(drive);
    // An invalid drive is not worth waiting for, since no diskette can cure it; it goes on to
    // CannotAccess. Any other error, including that of an unformatted diskette, leads to the
    // prompt.
    if (run.ToDiskette() && label.error != ERROR_INVALID_DRIVE && (label.error || label.OfInstallDiskette()))
        label = AwaitDiskette("Insert SYSCLONE Target Disk 1 into Drive A", drive,
                              [](const Label& found) { return !found.OfInstallDiskette(); });
    if (!label.HasMedium()) CannotAccess(2, kTargetUnreadable, label.error);

    // The unformatted case is tested first, so TakesFiles runs only on a drive whose label could
    // be read. A full drive also has to be formatted.
    const bool Force_Format = label.Unformatted() || !TakesFiles();
    if (Force_Format || !IsEmpty(drive))
        Format_Disk(drive, 1, label, Force_Format);
    else
        Write_Trace("Drive \"%c:\" is already Formatted for FAT and Empty\n", drive);
    if (run.ToDiskette()) DosSetVolumeLabel(DriveNumber(drive), TargetLabel(1).c_str());

    // The folders come after formatting, which would erase them, and \OS2 must exist before
    // \OS2\INSTALL.
    MakeSystemFolders(drive);
    MakeFolder(OnTarget("\\OS2\\INSTALL"));
    if (run.ToDiskette())
        Process_Floppy();
    else
        run.Two_Disk = false;
    // This is read last, because formatting can change the file system. If two diskettes share one
    // drive, disk 1 is back in it by now.
    run.Target_FSType = UsesHpfs(drive);
}

} // namespace sysclone
