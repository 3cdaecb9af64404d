#include "desktop/tools/backup/deskload/restore.h"

#include "desktop/tools/backup/look_up.h"
#include "desktop/tools/common/command_line.h"
#include "desktop/tools/common/error_texts.h"
#include "desktop/tools/common/format.h"
#include "desktop/tools/deskkit/handles.h"
#include "desktop/tools/deskkit/library.h"
#include "desktop/tools/deskkit/saved_object_data.h"
#include "platform/attributes/attributes.h"
#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/last_error.h"
#include "platform/control/text/messages.h"
#include "platform/desktop/setup_string.h"

#include <algorithm>
#include <filesystem>
#include <set>

using platform::desktop::SameWord;

namespace desktools {

namespace {

constexpr char kLaunchPad[] = "WPLaunchPad", kTrayBar[] = "TrayDock", kUrl[] = "WPUrl",
               kDesktop[] = "<WP_DESKTOP>";

std::string GetPMErrorText() {
    const uint32_t code = platform::TakeLastError();
    if (const std::string text = KnownErrorText(code); !text.empty()) return text;
    ERRINFO info;
    if (!WinGetErrorInfo(&info)) return Format("PM returned error %d (0x%4.4X)\n", code, code);
    info.messages.resize(2);
    return Format("%s, %s\nError No = 0x%X", info.messages[0].c_str(), info.messages[1].c_str(), code);
}

void Complain(const char* complaint) {
    Print("%s\n%s\nHit any key..\n", complaint, GetPMErrorText().c_str());
    AwaitKey();
}

bool SetOptions(HOBJECT object, const std::string& setup, const char* complaint) {
    return WinSetObjectData(object, setup.c_str()) || (Complain(complaint), false);
}

// Removes the keys from `setup` that the oldest version of the system accepts only for an existing object,
// and returns them. The first key always stays.
std::string SplitExtraOptions(std::string* setup) {
    std::string extra;
    for (const char* start : {"SET ", "ASSOCFILTER=", "ASSOCTYPE=", "MAXIMIZED=", "MINIMIZED="})
        for (const std::string& key : SplitKeys(std::exchange(*setup, "")))
            (key.starts_with(start) && !setup->empty() ? extra : *setup) += key;
    std::ranges::replace(extra, '|', '\n');
    return extra;
}

// Replaces ADDTRAY by SETTRAY, because ADDTRAY adds a tray even if the tray bar already has one with the same
// name. If several trays in `setup` have the same name, only the first ADDTRAY is replaced. Otherwise, the
// second SETTRAY would replace the objects that the first one has put into the tray.
void SetTraysByName(std::string* setup) {
    std::set<std::string> names;
    for (const std::string& key : SplitKeys(std::exchange(*setup, ""))) {
        const SetupString parsed(key);
        const SetupString::Entry* tray = parsed.Find("ADDTRAY");
        *setup += tray && names.insert(tray->List()[0]).second ? "SETTRAY=" + tray->written + ';' : key;
    }
}

void RemoveKey(std::string* setup, const char* keyword) {
    for (const std::string& key : SplitKeys(std::exchange(*setup, "")))
        if (!SetupString(key).Find(keyword)) *setup += key;
}

std::string PathOfFile(HOBJECT object) { // empty if it is not a file or folder
    char path[4096] = "";
    return IsObjectDisk(object) && WinQueryObjectPath(object, path, sizeof path) ? path : "";
}

bool IsWebAddress(const std::string& path) {
    return SameWord(SavedObjectData(platform::AttributeData(path, ".CLASSINFO").erase(0, 4)).className, kUrl);
}

// Whether the object must keep its name when a backup is restored. Otherwise, a backup from somebody else
// could rename any document of the user. Returns false for the desktop, for the folders and web addresses
// inside it, and for objects that are not files or folders.
bool KeepsItsName(HOBJECT object) {
    const std::string path = PathOfFile(object), desktop = PathOfFile(WinQueryObject(kDesktop));
    if (path.empty() || path == desktop) return false;
    const auto real = [](const std::filesystem::path& hostPath) {
        std::error_code error;
        return canonical(hostPath, error).string() + '/';
    };
    const std::filesystem::path host = platform::HostPath(path).value_or("");
    return !real(host.parent_path()).starts_with(real(platform::HostPath(desktop).value_or(""))) ||
           !(platform::KindOfFile(path) == platform::FileKind::Folder || IsWebAddress(path));
}

std::string Shown(const std::string& field, char loneCaret) {
    return SetupString::Entry{"", field}.Value(loneCaret);
}

bool WantsObject(const RestoreOptions& options) {
    Print("Do you want to (re)create this object? [YN]:\n");
    const bool yes = options.answersYes || AwaitYesOrNo();
    Print(options.answersYes ? "Y\n" : "\n");
    return yes;
}

// Creates an object from its record. `known` is the existing object with the same identifier, or 0. An
// existing object is replaced, but a tray bar, file or folder is only updated.
//
// If the folder in the record does not exist, `known` or its replacement stays in the folder of `known`. If
// `known` is 0, the object is created on the desktop.
HOBJECT CreateObject(ObjectRecord record, HOBJECT known) {
    std::string location = Shown(record.location, '^');
    if (!known && !WinQueryObject(location.c_str())) {
        Print("Location %s not found, creating object on the Desktop\n", location.c_str());
        location = kDesktop;
    }
    const auto create = [&](uint32_t ifExists) {
        platform::TakeLastError(); // discards an earlier error
        return WinCreateObject(record.className.c_str(), Shown(record.title, '\n').c_str(),
                               record.setup.c_str(), location.c_str(), ifExists);
    };
    if (known && !IsObjectDisk(known))
        return create(record.className == kTrayBar ? CO_UPDATEIFEXISTS : CO_REPLACEIFEXISTS);
    if (const HOBJECT object = create(CO_FAILIFEXISTS)) return object;
    // Creating a file or folder fails if it already exists on the disk, for example because only the profiles
    // were lost. The existing file or folder then gets the identifier and settings from the record.
    const uint32_t error = platform::TakeLastError();
    RemoveKey(&record.setup, "TITLE"); // the object has this name already
    if (error == WPERR_ALREADY_EXISTS) return create(CO_UPDATEIFEXISTS);
    platform::SetLastError(error);
    return 0;
}

HOBJECT FindObject(const std::string& id) {
    const HOBJECT object = id.empty() ? 0 : LookUp(id);
    if (!id.empty()) Print(object ? "Object %s already exist !" : "Object %s does not exist!", id.c_str());
    Print("\n");
    return object;
}

} // namespace

void RestoreObject(ObjectRecord record, const RestoreOptions& options) {
    Print("Processing '%s', ", record.title.c_str());
    RemoveKey(&record.setup, "OPEN"); // otherwise, a backup could start any program
    const std::string extra = Is21() ? "" : SplitExtraOptions(&record.setup);
    if (record.className == kTrayBar) SetTraysByName(&record.setup);
    const std::string id = SetupString(record.setup).Value("OBJECTID").value_or("");
    HOBJECT object = FindObject(id);
    if (KeepsItsName(object)) record.title.clear(), RemoveKey(&record.setup, "TITLE");
    // On the desktop, a web address is an object that is stored as a file. The extended attributes of the
    // file contain the class of the object. Without them, the file is an ordinary document, and the object
    // must be created again.
    const bool isLost = SameWord(record.className, kUrl) && object && !IsWebAddress(PathOfFile(object));
    if (!object && platform::IsObjectAway(id.c_str()))
        return Print("It is on a drive that is not available, and keeps its settings.\n");
    if (object && !options.recreates && SameWord(record.className, "WPShadow")) return;
    if (object && !options.recreates && !isLost && !SameWord(record.className, kLaunchPad)) {
        if (!SetOptions(object, record.setup, "Error while setting options.")) return;
    } else if (!WantsObject(options)) {
        return;
    } else if (!(object = CreateObject(record, object))) {
        Print("Error while creating object %s!\n%s\nHit any key...\n", record.title.c_str(),
              GetPMErrorText().c_str());
        return AwaitKey();
    } else if (const uint32_t error = platform::TakeLastError()) { // created, but without some settings
        platform::SetLastError(error);
        Complain("Error while setting options.");
    }
    if (!extra.empty()) SetOptions(object, extra, "Error while setting extra options");
}

} // namespace desktools
