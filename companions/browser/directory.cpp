/*
 * Loads the plug-in DLLs of one folder into a list, finds an entry by MIME type or file extension,
 * and starts it when it is needed. The list is filled by the first lookup that finds a plug-in and
 * then kept, so callers can hold pointers to its entries. Starting a plug-in also records it in
 * `started`, which the shutdown goes through. The browser's directory comes from the profiles,
 * where the installation writes it.
 */
#include "companions/browser/directory.h"

#include "platform/attributes/file_operations.h"
#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "platform/control/processes/processes.h"
#include "platform/profile/profile.h"

#include <algorithm>
#include <list>
#include <strings.h>
#include <unistd.h>

namespace browser {
namespace {

constexpr char kApplication[] = "Netscape", kVersion[] = "2.02", kPlugInFolder[] = "\\PLUGINS";

std::string ProfileText(HINI profile, const char* application, const std::string& key) {
    char text[261] = "";
    PrfQueryProfileString(profile, application, key.c_str(), "", text, sizeof text);
    return text;
}

std::string Directory() { return ProfileText(HINI_PROFILE, kApplication, kVersion); }

std::string ResourceText(platform::Module* module, NPResource id) {
    const platform::Resource resource = platform::FindResource(module, kNPDataResource, id);
    // The text ends at the first zero byte. If there is none, find returns npos and substr takes
    // the whole resource.
    const std::string_view bytes(static_cast<const char*>(resource.data), resource.size);
    return std::string(bytes.substr(0, bytes.find('\0')));
}

template <class Function> Function* Entry(const PlugIn& plugIn, const char* name) {
    return reinterpret_cast<Function*>(platform::ModuleEntry(plugIn.module, name));
}

std::string OwnFolder() {
    const std::string program = platform::ModulePath(platform::ProgramModule());
    return program.substr(0, program.rfind('\\')) + "\\browser\\";
}

std::list<PlugIn>& PlugIns() {
    static std::list<PlugIn> plugIns;
    // An empty list counts as not yet searched, so the folder is searched again until a plug-in
    // has been loaded.
    if (!plugIns.empty()) return plugIns;
    // If the browser is not installed, only the plug-ins in the folder "browser" next to this program are
    // available.
    const std::string own = OwnFolder(),
                      folder = Directory().empty() ? own : Directory() + kPlugInFolder + "\\";
    for (const std::string& name : platform::FindFiles(folder + "*.dll"))
        // A plug-in in the folder `own` is preferred to its copy in `folder`, which may be too old for this
        // browser.
        if (platform::Module* module =
                platform::LoadModule((platform::FileExists(own + name) ? own : folder) + name))
            plugIns.push_back(
                {module, ResourceText(module, kNPMimeType), ResourceText(module, kNPFileExtension)});
    return plugIns;
}

template <class Test> PlugIn* FindPlugIn(Test test) {
    std::list<PlugIn>& plugIns = PlugIns();
    const auto found = std::ranges::find_if(plugIns, test);
    return found == plugIns.end() ? nullptr : &*found;
}

std::vector<PlugIn*> started;

} // namespace

bool InstallBrowser() {
    const std::string named = Directory(), directory = named.empty() ? "C:\\NETSCAPE" : named;
    // DosCreateDir makes one level at a time, so the parent comes first. Its result is ignored
    // because a folder that already exists is an error too.
    for (const std::string& folder : {directory, directory + kPlugInFolder}) DosCreateDir(folder.c_str());
    const auto link = platform::HostPath(directory + "\\Netscape.exe");
    const auto program = platform::HostPath(platform::ModulePath(platform::ProgramModule()));
    if (!link || !program) return false;
    // readlink succeeds only for a symbolic link, and one byte is enough to learn that. So an old
    // link is replaced, but a real file of this name stays, and EEXIST below accepts it.
    if (char target[1]; readlink(link->c_str(), target, sizeof target) >= 0) unlink(link->c_str());
    return (symlink(program->c_str(), link->c_str()) == 0 || errno == EEXIST) &&
           PrfWriteProfileString(HINI_USERPROFILE, kApplication, kVersion, directory.c_str());
}

PlugIn* PlugInForType(const std::string& type) {
    // Without the test for an empty type, a plug-in with an empty type resource would match.
    return FindPlugIn([&](const PlugIn& plugIn) { return !type.empty() && plugIn.type == type; });
}

PlugIn* PlugInForName(const std::string& name) {
    const size_t dot = name.rfind('.');
    if (dot == name.npos) return nullptr;
    return FindPlugIn(
        [&](const PlugIn& plugIn) { return strcasecmp(&name[dot + 1], plugIn.extension.c_str()) == 0; });
}

bool Start(PlugIn* plugIn, const NPBrowserFunctions* browser) {
    if (plugIn->isStarted) return true;
    const auto getEntryPoints = Entry<decltype(NP_GetEntryPoints)>(*plugIn, "NP_GetEntryPoints");
    const auto initialize = Entry<decltype(NP_Initialize)>(*plugIn, "NP_Initialize");
    // A result other than zero is an error. The plug-in then stays unstarted, and the next call
    // tries again.
    if (!getEntryPoints || !initialize || getEntryPoints(&plugIn->functions) || initialize(browser))
        return false;
    started.push_back(plugIn);
    return plugIn->isStarted = true;
}

void ShutDownPlugIns() {
    for (PlugIn* plugIn : started)
        if (const auto shutdown = Entry<decltype(NP_Shutdown)>(*plugIn, "NP_Shutdown")) shutdown();
}

std::string HelperForType(const std::string& type) {
    const std::string file = Directory() + "\\netscape.ini";
    // PrfOpenProfile would create a missing file, so its existence is checked first.
    const HINI profile =
        type.find('/') != type.npos && platform::FileExists(file) ? PrfOpenProfile(file.c_str()) : 0;
    if (!profile) return "";
    // A missing entry gives an empty string, which stays empty below because npos + 1 is 0.
    const std::string program = ProfileText(profile, "Viewers", type);
    PrfCloseProfile(profile);
    // If the file is missing, the suite may have been moved. In this case, returns only the file name, by
    // which the viewer is found in this program's folder.
    return platform::FindProgramFile(program).empty() ? program.substr(program.rfind('\\') + 1) : program;
}

} // namespace browser
