// Checks the folder of the desktop before anything is corrected. It must be found, and its record must
// contain the identifier <WP_DESKTOP>.
#include "desktop/tools/boxes/boxes.h"
#include "desktop/tools/boxes/keys.h"
#include "desktop/tools/common/command_line.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/stored_values.h"
#include "desktop/tools/prfaudit/checks.h"
#include "desktop/tools/prfaudit/objects.h"
#include "desktop/tools/prfaudit/report.h"
#include "platform/control/clock.h"
#include "platform/desktop/objects.h"

namespace prfaudit {
namespace {

constexpr char kDesktopClass[] = "WPDesktop";

HOBJECT FindDesktop() {
    constexpr uint32_t kSecondTryMs = 300;
    const char* query = settings.desktopQuery.c_str();
    LogMessage(kImportant, "Querying WP_DESKTOP\n");
    HOBJECT desktop = WinQueryObject(query);
    if (!desktop) {
        platform::Wait(kSecondTryMs);
        desktop = WinQueryObject(query);
    }
    if (!desktop) {
        LogMessage(kImportant, "FATAL ERROR: Unable to locate the desktop!\n(%s not found)\n", query);
        LogMessage(kImportant,
                   "TRY Starting PRFAUDIT with the /D option.\nExample: PRFAUDIT /C /DC:\\DESKTOP.\n");
    }
    return desktop;
}

// Whether the desktop's identifier may be written to the record of `folder` without asking the user. This is
// allowed if the user has specified the folder. Otherwise, the folder was found through an entry of the
// profile, which may be damaged and lead to any folder. In this case, the identifier may be written only if
// the folder has no record, or one with the class of the desktop.
bool MayTakeIdentifier(HOBJECT folder) {
    SavedObjectData record;
    return settings.desktopQuery != kDesktopId || !GetClassInfo(HINI_PROFILE, folder, &record) ||
           record.className == kDesktopClass;
}

// Returns the folder whose record contains the identifier of the desktop. The user profile also has an entry
// for this identifier, but that may be damaged and lead to another folder.
//
// Searches only the folders that contain abstract objects, because the user profile lists these folders. If
// none of them has the identifier, returns `run.desktop`.
HOBJECT RightfulDesktop() {
    SavedObjectData record;
    for (const std::string& key : deskkit::ProfileKeys(run.user, kFolderContents)) {
        const HOBJECT folder = MakeDiskHandle(deskkit::NumberOfKey(key));
        if (GetClassInfo(HINI_PROFILE, folder, &record) && IdentifierOf(record) == kDesktopId) return folder;
    }
    return run.desktop;
}

void RepairDesktop() {
    box_beep(1);
    LogMessage(kImportant, "\n\nPrfAudit found problems with the DESKTOP.\n\n"
                           "This could be because the way the Workplace Shell stores its information \n"
                           "has been changed and this version of PrfAudit is incompatible with the WPS.\n\n"
                           "An other possible cause is that the extended attributes of the Desktop have\n"
                           "been damaged in the past.\n"
                           "Should PrfAudit try to repair the Desktop [YN]?:");
    box_flush_keys(); // a second press of the key that has started the checks is no answer
    const bool wanted = desktools::AwaitYesOrNo();
    LogMessage(kImportant, "\n");
    if (!wanted) return;
    run.desktop = RightfulDesktop();
    char path[1024];
    if (!WinQueryObjectPath(run.desktop, path, sizeof path))
        return void(LogMessage(kImportant, "ERROR: Cannot retrieve the path of the desktop!\n"));
    LogMessage(kImportant, "Assigning OBJECTID <WP_DESKTOP> to the Desktop\n");
    SetIdentifier(run.desktop, kDesktopId);
    LogMessage(kImportant, "\nPrfAudit will terminate now. Please run SHRESTRT now, and retry PRFAUDIT.\n");
}

bool CheckDesktopRecord() {
    SavedObjectData record;
    const bool hasRecord = GetClassInfo(HINI_PROFILE, run.desktop, &record);
    if (!hasRecord || IdentifierOf(record) != kDesktopId) {
        LogMessage(kImportant, hasRecord ? "FATAL ERROR: The Desktop doesn't have <WP_DESKTOP> as OBJECTID!\n"
                                         : "FATAL ERROR: Unable to get the Desktop's object data!\n");
        LogMessage(kImportant, "             Its extended attributes might have been damaged\n");
        RepairDesktop();
        return false;
    }
    if (record.className != kDesktopClass) {
        LogMessage(kImportant, "WARNING : The desktop is not of class WPDesktop,\nbut of class %s\n",
                   record.className.c_str());
        LogMessage(kImportant, "You will probably have problems like missing menu-items\n");
    }
    return true;
}

} // namespace

bool CheckDesktop() {
    run.desktop = FindDesktop();
    if (!run.desktop) return false;
    ResetBlockBuffer();
    if (IsObjectDisk(run.desktop) && MayTakeIdentifier(run.desktop)) SetIdentifier(run.desktop, kDesktopId);
    LogMessage(kImportant, "Desktop found (Desktop handle is 0x%X)\n", run.desktop);
    if (!IsObjectDisk(run.desktop))
        return LogMessage(kImportant, "ERROR: THIS IS AN OBJECT OF AN INCORRECT TYPE!\n"), false;
    const OptionalText path = ResolveDiskHandle(Mark::No, HINI_PROFILE, run.desktop);
    if (!path) return LogMessage(kImportant, "ERROR: CANNOT RESOLVE THE HANDLE TO A PATH!\n"), false;
    LogMessage(kImportant, "Desktop location: %s\n", path->c_str());
    if (!RecordOfFolder(*path))
        LogMessage(kImportant, "ERROR: CANNOT FIND THE .CLASSINFO EXTENDED ATTRIBUTE!\n");
    return CheckDesktopRecord();
}

} // namespace prfaudit
