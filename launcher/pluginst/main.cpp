// PLUGINST does one of three jobs for an installer, depending on the number of arguments.
//
//     pluginst MODULE                       closes the viewer, and releases a module for replacement
//     pluginst OBJECT SETUP                 applies a setup string to an object of the desktop
//     pluginst PLUGIN FOLDER KEY [DELETE]   installs the plug-in in a browser, or removes it
//
// PLUGIN is the path of browser\brwsplug.dll in the viewer's directory. The profiles have the path of the
// browser's directory under "Netscape" and KEY. FOLDER, such as \PLUGINS, is appended to that path. Paths
// that begin with "/" are the host's; others are drive paths.
#include "platform/attributes/file_operations.h"
#include "platform/control/clock.h"
#include "platform/control/files/drives.h"
#include "platform/control/help.h"
#include "platform/control/text/code_page.h"
#include "platform/desktop/objects.h"
#include "platform/profile/profile.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/session.h"
#include "platform/windows/window.h"

#include <cstdio>
#include <cstdlib>
#include <strings.h>

namespace {

constexpr std::string_view kPlugIn = "browser\\brwsplug.dll";
constexpr char kViewerProgram[] = "novapage.exe", kViewClass[] = "UIL_UIView";
constexpr char kFormType[] = "application/vnd.fdf", kViewers[] = "Viewers", kSuffixes[] = "Suffixes";
constexpr int kExitNoObject = 1, kExitRefused = 2;

std::string PathArgument(const char* argument) {
    return *argument == '/' ? platform::DrivePath(argument) : platform::FromUtf8(argument);
}

std::string ProfileText(HINI profile, const char* application, const std::string& key) {
    char text[261] = "";
    PrfQueryProfileString(profile, application, key.c_str(), "", text, sizeof text);
    return text;
}

// --- Closing the viewer --------------------------------------------------------------------

// Asks a running viewer to close, and waits a moment. Finds only a viewer on this program's screen or on that
// of the desktop.
void CloseViewer() {
    constexpr uint32_t kPatience = 3000, kBetweenLooks = 20; // milliseconds
    if (!std::getenv("PM_SESSION") && !platform::DesktopIsRunning()) return;
    WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    for (HWND window : platform::ChildWindows(HWND_OBJECT)) {
        char name[257] = "";
        WinQueryClassName(window, name, sizeof name);
        if (std::string_view(name) != kViewClass) continue;
        WinPostMsg(window, WM_QUIT, QUIT_PROGRAM, 0); // lets the viewer ask about unsaved forms first
        for (uint32_t waited = 0; waited < kPatience && WinIsWindow(window); waited += kBetweenLooks)
            platform::Wait(kBetweenLooks);
        break;
    }
    WinDestroyMsgQueue(queue);
}

// --- The browser -----------------------------------------------------------------------------

// Returns the key, such as "TYPE3", under which the browser's list of file types has the type of form data.
// If the type is not in the list, returns the first free key, or an empty string if the list is full.
std::string TypeKey(HINI profile) {
    constexpr int kTypes = 99;
    std::string firstFree;
    for (int n = 0; n < kTypes; n++) {
        const std::string key = "TYPE" + std::to_string(n), type = ProfileText(profile, kViewers, key);
        if (type == kFormType) return key;
        if (type.empty() && firstFree.empty()) firstFree = key;
    }
    return firstFree;
}

// Registers `viewer` as the browser's helper program for form data, or none if `viewer` is null.
void RegisterHelper(HINI profile, const char* viewer) {
    PrfWriteProfileString(profile, kViewers, kFormType, viewer);
    PrfWriteProfileString(profile, kSuffixes, kFormType, viewer ? "fdf" : nullptr);
    if (const std::string key = TypeKey(profile); !key.empty())
        PrfWriteProfileString(profile, kViewers, key.c_str(), viewer ? kFormType : nullptr);
}

APIRET Remove(const std::string& module) {
    CloseViewer();
    DosReplaceModule(module.c_str(), nullptr, nullptr);
    return DosDelete(module.c_str());
}

// Copies the plug-in into the browser's folder. A running browser keeps using the plug-in that it has loaded.
APIRET Copy(const std::string& source, const std::string& module) {
    if (platform::FileExists(source) && platform::FileExists(module))
        DosReplaceModule(module.c_str(), nullptr, nullptr);
    return DosCopy(source.c_str(), module.c_str(), DCPY_EXISTING);
}

int InstallOrRemove(const std::string& source, const std::string& folder, const std::string& key,
                    bool remove) {
    if (source.size() < kPlugIn.size() ||
        strcasecmp(source.c_str() + source.size() - kPlugIn.size(), kPlugIn.data())) {
        std::fprintf(stderr, "pluginst: the plug-in's path must end with %s\n", kPlugIn.data());
        return kExitRefused;
    }
    const std::string directory = ProfileText(HINI_PROFILE, "Netscape", key);
    std::string target = directory + folder;
    APIRET code = NO_ERROR;
    if (directory.size() < 2) {
        const uint32_t error = WinGetLastError();
        code = error ? error : PRFERR_NOT_FOUND;
    } else {
        if (remove || platform::KindOfFile(target) == platform::FileKind::Folder)
            target += source.substr(source.rfind('\\'));
        const std::string viewer = source.substr(0, source.size() - kPlugIn.size()) + kViewerProgram;
        const HINI profile = PrfOpenProfile((directory + "\\netscape.ini").c_str());
        if (profile) RegisterHelper(profile, remove ? nullptr : viewer.c_str());
        code = remove ? Remove(target) : Copy(source, target);
        if (profile) PrfCloseProfile(profile);
    }
    if (code)
        std::printf("Copy %s to  %s FAILED  Error code - SYS00%d \n", platform::ToUtf8(source).c_str(),
                    platform::ToUtf8(target).c_str(), int(code));
    return 0;
}

int ApplySetup(const char* name, const char* setup) {
    const HOBJECT object = WinQueryObject(PathArgument(name).c_str());
    if (!object) return kExitNoObject;
    if (WinSetObjectData(object, platform::FromUtf8(setup).c_str()))
        std::printf("Vellixa Exe %s  , Data %s ,  Object ID %x \n", name, setup, object);
    return 0;
}

} // namespace

int main(int count, char** arguments) {
    if (platform::AnswersHelp(count, arguments)) return 0;
    switch (count - 1) {
    case 1:
        CloseViewer();
        DosReplaceModule(PathArgument(arguments[1]).c_str(), nullptr, nullptr);
        break;
    case 2: return ApplySetup(arguments[1], arguments[2]);
    case 3:
    case 4:
        return InstallOrRemove(PathArgument(arguments[1]), platform::FromUtf8(arguments[2]),
                               platform::FromUtf8(arguments[3]),
                               count > 4 && std::string_view(arguments[4]) == "DELETE");
    }
    return 0;
}
