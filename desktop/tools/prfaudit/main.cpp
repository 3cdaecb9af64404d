// PRFAUDIT checks the data of the desktop in the user and system profile and, with the option /C, repairs it.
//
// Without /C, it writes only its log and the list of startup classes that the user has accepted. With /C,
// each write to a profile is done completely or not at all, and no data is lost if the program is stopped
// between two writes.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/common/command_line.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/profiles.h"
#include "desktop/tools/prfaudit/report.h"
#include "desktop/tools/prfaudit/run.h"
#include "platform/control/bytes.h"
#include "platform/control/modules/load_module.h"
#include "platform/control/processes/processes.h"

#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

using namespace desktools;
using namespace prfaudit;

namespace {

constexpr char kNeededVersion[] = "2.12";
constexpr int kMoveOrdinal = 287;

int firstOutput = -1; // a copy of the standard output from before the screen is used

bool LibraryIsRecentEnough() {
    if (strncmp(GetDeskKitVersion(), kNeededVersion, strlen(kNeededVersion)) >= 0) return true;
    Print("This program needs DESKKIT.DLL version %s\n", kNeededVersion);
    Print("Current DESKKIT.DLL version is %s\n", GetDeskKitVersion());
    return false;
}

// Ends the program after a signal. The console library has restored the terminal already, and all changes to
// the profiles have been written.
void OnAbort(int) {
    constexpr std::string_view kText = "\nprogram aborted!\n";
    [[maybe_unused]] const ssize_t done = write(firstOutput, kText.data(), kText.size());
    _exit(kExitFailed);
}

void CatchAborts() {
    firstOutput = fcntl(STDOUT_FILENO, F_DUPFD_CLOEXEC, 0);
    for (int signal : {SIGINT, SIGQUIT, SIGABRT}) std::signal(signal, OnAbort);
    DosExitList(EXLST_ADD, [](uint32_t reason) {
        if (reason == TC_KILLPROCESS) OnAbort(SIGTERM);
    });
}

void LoadMoveEntry() {
    if (!IsKite()) return;
    platform::Module* shell = nullptr;
    std::string failed;
    if (const APIRET code = DosLoadModule(&failed, "PMWP", &shell))
        Fatal("PMWP.DLL has not been loaded SYS%4.4u on %s - Exiting...", code, failed.c_str());
    run.MoveObjectEntry = reinterpret_cast<decltype(run.MoveObjectEntry)>(ModuleEntry(shell, kMoveOrdinal));
}

// Whether the list of base classes fits the handles in the profile. The upper half of a handle is a position
// in this list. If a name were lost or the order had changed, all objects would seem to be missing.
bool KindsFitTheHandles() {
    if (!IsObjectAbstract(MakeAbstractHandle(1)) || !IsObjectDisk(MakeDiskHandle(1))) return false;
    int abstract = 0, files = 0, others = 0;
    for (const std::string& key : deskkit::ProfileKeys(run.user, kIdentifiers)) {
        const HOBJECT object = ByteReader(deskkit::ProfileValue(run.user, kIdentifiers, key)).Number(4);
        (IsObjectAbstract(object) ? abstract : IsObjectDisk(object) ? files : others)++;
    }
    constexpr int kFewStrays = 2;
    return (abstract && files) || others <= kFewStrays;
}

// Starts the library DESKKIT. DeskKitInitTerm may start the shell, which then creates a new desktop. This is
// allowed only if corrections are enabled. Otherwise, SetInis is called instead.
bool StartLibrary() {
    if (!(settings.correct ? DeskKitInitTerm(nullptr, kDeskKitLoad) : SetInis(run.user, run.system)))
        return false;
    if (!KindsFitTheHandles()) Fatal("FATAL CORRUPTION DETECTED in %s!", kBaseClasses);
    return true;
}

bool UserHasBackup() {
    const int key =
        ShowBox("WARNING: PRFAUDIT will modify INI files without intervention./DID YOU MAKE A BACKUP "
                "COPY of OS2.INI and OS2SYS.INI?//If not, please press ESCAPE now!");
    return key != kKeyEscape && key != kKeyNone;
}

bool DesktopIsUsable() {
    if (!settings.correct || run.desktop || CheckDesktop()) return true;
    LogMessage(kImportant, "Press any key.\n");
    box_flush_keys();
    box_get_key();
    return false;
}

void CheckObjectsAndReferences() {
    using enum References;
    if (!settings.alternateDirectory) CheckClassTable();
    CheckAbstractObjects();
    CheckReferenceRecords(Icons);
    CheckAssociations(Associations::ByFilter);
    CheckAssociations(Associations::ByType);
    for (References which : {Checksums, FolderPlaces, JobPlaces, PalettePlaces, StatusPlaces, PrintObjects})
        CheckReferenceRecords(which);
    CheckStartupFolders();
    CheckReferenceRecords(Templates);
    CheckLocation();
    CheckReferenceRecords(WorkAreas);
    if (settings.testFolders && !settings.alternateDirectory) ScanLocalDisks();
    ResetBlockBuffer();
}

void RunChecks() {
    if (settings.handlesOnly)
        run.knowsUse = false;
    else
        CheckObjectsAndReferences();
    if ((settings.correct || run.recheck) && !CheckHandlesIntegrity(Pass::Later)) return;
    CheckHandlesPaths();
}

void OfferReset() {
    if (Ask("WARNING!//The workplace shell needs to be reset NOW/to make sure the changes aren't lost./Reset "
            "NOW?",
            kYes))
        ShRestrt();
    else
        ShowBox("Please PRESS Control-Alt-Delete NOW!");
}

ExitCode Audit() {
    LoadMoveEntry();
    LoadStartupClasses();
    OpenProfiles();
    CheckProfileFiles();
    if (!StartLibrary()) return kExitFailed;
    if (!settings.alternateDirectory) ReadArchiveBase();

    // DesktopIsUsable can start the shell, which would make damage in the handle table permanent. So the
    // profiles are backed up first. If the first record of a drive in the table is wrong,
    // CheckHandlesIntegrity must correct it before DesktopIsUsable is called.
    const bool tableComesFirst = settings.correct && HasWrongFirstNode();
    if (settings.correct && !BackupIniFiles() && !UserHasBackup()) return kExitDone;
    if (!tableComesFirst && !DesktopIsUsable()) return kExitFailed;
    if (CheckHandlesIntegrity(Pass::First)) {
        if (!DesktopIsUsable()) return kExitFailed;
        RunChecks();
    }

    CloseProfiles();
    if (run.needsReset) OfferReset();
    ShowBox("See Prfaudit.log for the report!/Press any key to exit");
    return kExitDone;
}

} // namespace

int main(int count, char** words) {
    if (!LibraryIsRecentEnough()) return kExitFailed;
    CatchAborts();
    Print("PRFAUDIT version 2.46 (%s)\n", "Mar 15 2000");
    Print("Checks the information the Workplace Shell stores in the ini files.\nUse /? to query options\n\n");
    if (!ReadCommandLine(count, words)) return kExitFailed;
    if (IsCheckedProfile(settings.logFile) || !OpenLog())
        return Fail("Unable to create logfile %s\n", settings.logFile.c_str());
    Print("Hit any key...\n");
    box_get_key();

    StartScreen();
    const ExitCode code = Audit();
    box_exit_screen();
    return CloseLog() ? code : Fail("Unable to write logfile %s\n", settings.logFile.c_str());
}
