#include "shell/plug_in_files.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/files.h"
#include "shell/language.h"
#include "shell/servers/events.h"
#include "shell/servers/servers.h"
#include "shell/utilities.h"
#include "viewer/base/strings.h"

#include <map>

namespace shell {

namespace {

// The loaded plug-in files by their paths. They are never unloaded.
std::map<std::string, UILPlugInFile> plugInFiles;

RTBool LoadPlugInFile(RTExtensionHandler*, RTWord record, RTSetupProc* setup, int32_t* version) {
    const auto* file = AddressOf<const UILPlugInFile>(record);
    const UILPlugInPlatformData data = {FullScreenFrame(), file->module};
    return !file->entry || file->entry(kHandshakeVersion, version, setup, &data);
}

int32_t GetPlugInFileName(RTExtensionHandler*, RTWord record, char* buffer, int32_t size) {
    const std::string& path = AddressOf<const UILPlugInFile>(record)->path;
    const std::string name = path.empty() ? "???" : path.substr(FolderOf(path).size());
    viewer::CopyText(name, buffer, size);
    return int32_t(name.size());
}

std::string PlugInFolder() {
    if (const char* other = getenv("VELLIXA_PLUG_INS"); other && *other)
        return platform::DrivePath(other) + "\\";
    return FolderOf(platform::ModulePath(LanguageModule())) + "plug_ins\\";
}

UILPlugInFile* Open(const std::string& path) {
    platform::Module* module = platform::LoadModule(path);
    void* entry = module ? platform::ModuleEntry(module, "PlugInMain") : nullptr;
    if (!entry) return nullptr;
    return &(plugInFiles[path] = {path, reinterpret_cast<decltype(UILPlugInFile::entry)>(entry), module});
}

} // namespace
} // namespace shell

using namespace shell;

RTExtensionHandler* WIN_GetPlugInFileHandler() {
    static RTExtensionHandler handler = {.load = LoadPlugInFile, .getName = GetPlugInFileName};
    return &handler;
}

RTWord WIN_EnumPlugInFiles(UIPlugInFileEnumProc procedure, RTWord clientData) {
    const std::string folder = PlugInFolder();
    for (const std::string& name : platform::FindFiles(folder + "*.api")) {
        UILPlugInFile* file = Open(folder + name);
        bool goOn = true;
        if (file) RTIgnoreErrors([&] { goOn = procedure(WordOf(file), clientData); });
        if (!goOn) return WordOf(file);
    }
    return 0;
}
