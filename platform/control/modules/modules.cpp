/*
 * Finds modules by name, loads them, and gives access to their entries and resources. A name
 * becomes a host file first, then dlopen loads it, and Register keeps one record for each handle.
 * The program itself is registered in the same way, whereas the platform's own resources have a
 * fixed record without a handle. FindModuleFile and ReadResource stop after the search and load
 * nothing. Records are not removed, so pointers to them stay valid.
 */
#include "platform/control/modules/modules.h"

#include "platform/control/files/drives.h"
#include "platform/control/files/host_names.h"
#include "platform/control/modules/load_module.h"
#include "platform/control/modules/module_file.h"
#include "platform/control/modules/platform_module.h"
#include "platform/control/text/code_page.h"

#include <dlfcn.h>
#include <filesystem>
#include <link.h>
#include <map>
#include <mutex>
#include <optional>
#include <sstream>
#include <unistd.h>

extern "C" const platform::ResourceEntry platform_resources[];

namespace platform {

struct Module {
    void* handle = nullptr;
    std::string hostPath;
    const ResourceEntry* resources = nullptr;
    const OrdinalEntry* ordinals = nullptr;
};

namespace {

// This mutex is not recursive. ModuleFile takes it through LibraryPath and has released it before
// Open calls Register.
std::mutex mutex; // protects the library path and the list of modules

const std::filesystem::path& ProgramFile() {
    static const std::filesystem::path file = [] {
        std::error_code error;
        return std::filesystem::read_symlink("/proc/self/exe", error);
    }();
    return file;
}

// The caller must hold the mutex while it uses the reference. The environment is read only on the
// first call, so later changes to the variable have no effect.
std::string& SearchedFolders() {
    static std::string folders = getenv("BEGINLIBPATH") ? FromUtf8(getenv("BEGINLIBPATH")) : "";
    return folders;
}

std::optional<std::string> ModuleFileAt(const std::optional<Place>& place) {
    if (!place) return std::nullopt;
    // For "PDCORE.DLL", the candidates are "libPDCORE.so" and then "PDCORE.DLL" itself. Without a
    // dot, the whole name is used.
    const std::string library = "lib" + place->name.substr(0, place->name.rfind('.')) + ".so";
    for (const std::string& candidate : {library, place->name}) {
        const std::optional<std::string> file = HostName(place->folder, candidate);
        if (!file) continue;
        std::string path = JoinHostPath(place->folder, *file);
        if (access(path.c_str(), R_OK) == 0) return path;
    }
    return std::nullopt;
}

// A name with a colon or slash is looked up only at that place. A bare name is searched in the
// library path first and then in the suite's folders, so the path can replace a module of the
// suite.
std::optional<std::string> ModuleFile(std::string_view name) {
    if (name.find_first_of(":\\/") != name.npos) return ModuleFileAt(FindPlace(name));
    std::istringstream folders(LibraryPath());
    for (std::string folder; std::getline(folders, folder, ';');) {
        // Empty parts, as between two semicolons, are skipped, since they would otherwise become a
        // lone backslash.
        if (folder.empty()) continue;
        if (!folder.ends_with('\\')) folder += '\\';
        if (auto file = ModuleFileAt(FindPlace(folder.append(name)))) return file;
    }
    for (const std::string& folder : SuiteFolders())
        if (auto file = ModuleFileAt(Place{folder, std::string(name)})) return file;
    return std::nullopt;
}

// Returns a table that the module itself exports. dlsym alone would also find the tables of libraries that
// the module depends on.
template <class Entry> const Entry* OwnTable(void* handle, const char* name) {
    void *table = dlsym(handle, name), *owner = nullptr;
    Dl_info info;
    // Compares the link map of the library that contains the table with that of `handle`. If they
    // differ, the table belongs to a dependency and is ignored.
    if (!table || !dladdr1(table, &info, &owner, RTLD_DL_LINKMAP)) return nullptr;
    link_map* self = nullptr;
    dlinfo(handle, RTLD_DI_LINKMAP, &self);
    return owner == self ? static_cast<const Entry*>(table) : nullptr;
}

// dlopen returns the same handle for a library that is already loaded, so a second registration
// finds the first record and keeps its path. A std::map does not move its elements when others are
// added.
Module* Register(void* handle, const std::string& file) {
    static std::map<void*, Module> modules;
    std::lock_guard lock(mutex);
    auto place = modules.find(handle);
    if (place == modules.end()) {
        const Module module = {handle, file, OwnTable<ResourceEntry>(handle, "velx_resources"),
                               OwnTable<OrdinalEntry>(handle, "velx_ordinals")};
        place = modules.emplace(handle, module).first;
    }
    return &place->second;
}

Module* Open(std::string_view name, int flags, std::string* failure) {
    const std::optional<std::string> file = ModuleFile(name);
    // RTLD_NOW resolves all functions at once, so a missing one makes the load fail here and not
    // at a later call.
    void* handle = file ? dlopen(file->c_str(), RTLD_NOW | flags) : nullptr;
    if (!handle) {
        // Without a file, dlopen was not called, so dlerror would have nothing to say about this
        // module.
        const char* reason = file ? dlerror() : nullptr;
        if (failure) *failure = reason ? FromUtf8(reason) : std::string(name) + ": no such module";
        return nullptr;
    }
    return Register(handle, *file);
}

} // namespace

Module* LoadModule(std::string_view name, std::string* failure) { return Open(name, 0, failure); }
Module* FindModule(std::string_view name) { return Open(name, RTLD_NOLOAD, nullptr); }

std::string FindModuleFile(std::string_view name) {
    const std::optional<std::string> file = ModuleFile(name);
    return file ? DrivePath(*file) : "";
}

// For a null name, dlopen returns the handle of the program itself.
Module* ProgramModule() { return Register(dlopen(nullptr, RTLD_LAZY), ProgramFile().string()); }

Module* PlatformModule() {
    // Only the resources are set. The handle and the path stay empty, so this record serves
    // FindResource alone.
    static Module module = {.resources = platform_resources};
    return &module;
}

// Returns the folders of the running program and of this library. The host may know the library only by a
// path that is relative to the current folder. So the full path must be determined before the process changes
// the current folder. `foldersAtStart` does this as soon as the library is loaded.
const std::vector<std::string>& SuiteFolders() {
    static const std::vector<std::string> folders = [] {
        std::error_code error;
        std::vector<std::string> found = {ProgramFile().parent_path()};
        // The address of a function in this library lets the loader tell which file the library
        // came from.
        Dl_info own = {};
        dladdr(reinterpret_cast<void*>(&SuiteFolders), &own);
        const auto library =
            std::filesystem::absolute(own.dli_fname ? own.dli_fname : "", error).parent_path();
        // Compares the folders themselves and not their names, so one folder reached by two paths
        // is listed once.
        if (!error && !std::filesystem::equivalent(library, found[0], error)) found.push_back(library);
        return found;
    }();
    return folders;
}
[[maybe_unused]] static const std::vector<std::string>& foldersAtStart = SuiteFolders();

std::string LibraryPath() {
    std::lock_guard lock(mutex);
    return SearchedFolders();
}

// This affects later searches only. Modules that are already loaded keep their files.
void SetLibraryPath(std::string folders) {
    std::lock_guard lock(mutex);
    SearchedFolders() = std::move(folders);
}

std::string ModulePath(Module* module) { return DrivePath(module->hostPath); }

void* ModuleEntry(Module* module, const char* name) { return dlsym(module->handle, name); }

void* ModuleEntry(Module* module, int ordinal) {
    // The walk ends at the number or at the last row, whose entry is null. Both cases, and a
    // missing table, are covered by the return below.
    const OrdinalEntry* entry = module->ordinals;
    while (entry && entry->entry && entry->number != ordinal) entry++;
    return entry ? entry->entry : nullptr;
}

Resource FindResource(Module* module, int type, int identifier) {
    return module->resources ? FindResource(module->resources, type, identifier) : Resource();
}

// Reads the resource from the file, so no code of the module runs. A module that is not found
// gives the same empty text as a missing resource.
std::string ReadResource(std::string_view module, int type, int identifier, size_t most) {
    const std::optional<std::string> file = ModuleFile(module);
    return file ? ResourceInFile(*file, type, identifier, most) : "";
}

Resource FindResource(const ResourceEntry* table, int type, int identifier) {
    // A distance counts from the start of its own row: a row at address 1000 with distance 64 has
    // its data at 1064. So a row must be used in place, not copied. Distance 0 ends the table.
    for (; table->distance; table++) {
        if (table->type == type && table->identifier == identifier)
            return {reinterpret_cast<const char*>(table) + table->distance, table->size};
    }
    return {};
}

} // namespace platform

APIRET DosLoadModule(std::string* failed, const char* name, platform::Module** module) {
    // The assignment also sets `*module` to null if the load fails.
    if ((*module = platform::LoadModule(name, failed))) return NO_ERROR;
    // The second search only tells the two errors apart. If a file exists, `failed` keeps the
    // message that LoadModule stored.
    if (platform::ModuleFile(name)) return ERROR_BAD_FORMAT;
    *failed = name;
    return ERROR_FILE_NOT_FOUND;
}
