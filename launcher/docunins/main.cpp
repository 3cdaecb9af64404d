// DOCUNINS, a program that an installer runs.
//
//     docunins            removes the viewer's objects from the desktop, and offers to delete its preferences
//     docunins Quelvar    writes the preferences that a new installation begins with
//
// It reports no errors, and its exit code is always 0.
#include "launcher/docunins/variables/variables.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/stored_file.h"
#include "platform/control/help.h"
#include "platform/desktop/objects.h"
#include "platform/desktop/profiles.h"
#include "platform/profile/profile.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/string_table.h"
#include "platform/windows/queue.h"

#include <filesystem>

namespace {

using namespace std::string_literals;

constexpr char kInstallWord[] = "Quelvar";
constexpr const char* kObjects[] = {"<VELLIXA_PERUSA_README>", "<VELLIXA_PERUSA_KEYS>", "<VELLIXA_PERUSA>",
                                    "<VELLIXA>"};
constexpr std::pair<const char*, const char*> kAssociations[] = {{"PMWP_ASSOC_TYPE", "Vellixa Document"},
                                                                 {"PMWP_ASSOC_FILTER", "*PDF"}};
enum TextId { kTextTitle = 1, kTextQuestion, kTextFirstNotice, kTextSecondNotice };

std::string Text(TextId id, std::string_view detail = "") { // `detail` replaces "%s" in the text
    return platform::LoadText(platform::ProgramModule(), id, {detail});
}
std::string PreferencesPath() { return platform::BootDrive() + ":\\OS2\\NOVAPAGE.INI"s; }

void WriteDefaultPreferences() {
    const HINI profile = PrfOpenProfile(PreferencesPath().c_str());
    if (!profile) return;
    const PrfEntry entries[] = {{"PageUnits", "\1\0"s},
                                {"oem1", Text(kTextFirstNotice) + '\0'},
                                {"oem2", Text(kTextSecondNotice) + '\0'},
                                {"oem3", " \0"s}};
    PrfWriteProfileEntries(profile, "TarvoViewer", entries);
    PrfCloseProfile(profile);
}

// Whether the object is a folder with files in it. Destroying it would delete the user's files.
bool HoldsFiles(HOBJECT object) {
    using namespace platform::desktop;
    char path[4096];
    // A program object has no files. Its path must not be looked up, because a folder with the same title
    // could have the same path.
    if (!IsOfKind(object, Kind::FileSystem) || !WinQueryObjectPath(object, path, sizeof path)) return false;
    const std::filesystem::path folder = platform::HostPath(path).value_or("");
    std::error_code error;
    return is_directory(folder, error) && !is_empty(folder, error);
}

void RemoveObjects() {
    for (const char* identifier : kObjects)
        if (const HOBJECT object = WinQueryObject(identifier); object && !HoldsFiles(object))
            WinDestroyObject(object);
}

void RemoveEmptyAssociations() {
    for (const auto& [application, key] : kAssociations) {
        char list = 1;
        uint32_t size = sizeof list;
        if (PrfQueryProfileData(HINI_USERPROFILE, application, key, &list, &size) && list == 0)
            PrfWriteProfileData(HINI_USERPROFILE, application, key, nullptr, 0);
    }
}

void OfferToRemovePreferences() {
    const std::string path = PreferencesPath();
    const HINI profile = PrfOpenProfile(path.c_str());
    if (!profile) return;
    PrfCloseProfile(profile);

    const HMQ queue = WinCreateMsgQueue();
    const uint32_t answer =
        WinMessageBox(HWND_DESKTOP, installer::OwnerWindow(), Text(kTextQuestion, path).c_str(),
                      Text(kTextTitle).c_str(), 0, MB_MOVEABLE | MB_DEFBUTTON2 | MB_QUERY | MB_YESNO);
    WinDestroyMsgQueue(queue);
    if (answer != MBID_YES) return;
    platform::RemoveStoredFile(path);
    PrfWriteProfileData(HINI_USERPROFILE, "Tarvo Vellixa", "WindowParams", nullptr, 0);
}

} // namespace

int main(int count, char** arguments) {
    if (platform::AnswersHelp(count, arguments)) return 0;
    if (count == 2 && arguments[1] == std::string_view(kInstallWord)) return WriteDefaultPreferences(), 0;
    RemoveObjects();
    RemoveEmptyAssociations();
    if (const HAB thread = WinInitialize()) {
        OfferToRemovePreferences();
        WinTerminate(thread);
    }
    return 0;
}
