/*
 * Finds the host file for a module's name, loads it with the host's loader, and looks up entries
 * and resources in it. LoadModule and FindModule both go through Open, which keeps one record for
 * each loaded library, with the tables that the library exports. The lookups by number then only
 * walk these tables, which end with an empty row. Nothing closes a handle, so the returned
 * pointers stay valid while the process runs.
 */
#include "platform/control/modules.h"

#include "platform/control/code_page.h"
#include "platform/control/drives.h"
#include "platform/control/host_names.h"

#include <dlfcn.h>
#include <filesystem>
#include <link.h>
#include <map>
#include <mutex>
#include <optional>
#include <unistd.h>

namespace platform {

// The two tables are null if the module does not export them, and the lookups allow for this.
struct Module {
    void* handle;
    std::string hostPath;
    const ResourceEntry* resources;
    const OrdinalEntry* ordinals;
};

namespace {

// If the link cannot be read, the error is ignored and the folder is an empty text.
const std::string& ProgramFolder() {
    static const std::string folder = [] {
        std::error_code error;
        return std::filesystem::read_symlink("/proc/self/exe", error).parent_path().string();
    }();
    return folder;
}

// The host file that a module's name stands for; nothing when there is none.
std::optional<std::string> ModuleFile(std::string_view name) {
    // A name without a colon or slash is searched only beside the program. Others are resolved as
    // paths.
    const bool bare = name.find_first_of(":\\/") == name.npos;
    const std::optional<Place> place = bare ? Place{ProgramFolder(), std::string(name)} : FindPlace(name);
    if (!place) return std::nullopt;
    // "PDCORE.DLL" becomes "libPDCORE.so". A name without a dot is kept whole, because substr
    // accepts npos as a length.
    const std::string library = "lib" + place->name.substr(0, place->name.rfind('.')) + ".so";
    for (const std::string& candidate : {library, place->name}) {
        const std::optional<std::string> file = HostName(place->folder, candidate);
        if (!file) continue;
        std::string path = JoinHostPath(place->folder, *file);
        if (access(path.c_str(), R_OK) == 0) return path;
    }
    return std::nullopt;
}

// A table that the module itself exports: the host also finds those of modules under it.
template <class Entry> const Entry* OwnTable(void* handle, const char* name) {
    // dladdr1 gives the link map of the library that contains the table. It must be the one that
    // belongs to `handle`, otherwise the table comes from a dependency.
    void *table = dlsym(handle, name), *owner = nullptr;
    Dl_info info;
    if (!table || !dladdr1(table, &info, &owner, RTLD_DL_LINKMAP)) return nullptr;
    link_map* self = nullptr;
    dlinfo(handle, RTLD_DI_LINKMAP, &self);
    return owner == self ? static_cast<const Entry*>(table) : nullptr;
}

Module* Open(std::string_view name, int flags, std::string* failure) {
    const std::optional<std::string> file = ModuleFile(name);
    void* handle = file ? dlopen(file->c_str(), RTLD_NOW | flags) : nullptr;
    if (!handle) {
        // dlerror is asked only if dlopen was tried, since otherwise its message would not concern
        // this module.
        const char* reason = file ? dlerror() : nullptr;
        if (failure) *failure = reason ? FromUtf8(reason) : std::string(name) + ": no such module";
        return nullptr;
    }
    static std::mutex mutex;
    // dlopen returns the same handle for a library that is already loaded, so the handle
    // identifies the module. Inserting into a std::map does not move its elements, so pointers
    // given out earlier stay valid.
    static std::map<void*, Module> modules;
    std::lock_guard lock(mutex);
    auto place = modules.find(handle);
    if (place == modules.end()) {
        const Module module = {handle, *file, OwnTable<ResourceEntry>(handle, "velx_resources"),
                               OwnTable<OrdinalEntry>(handle, "velx_ordinals")};
        place = modules.emplace(handle, module).first;
    }
    return &place->second;
}

} // namespace

Module* LoadModule(std::string_view name, std::string* failure) { return Open(name, 0, failure); }
// With RTLD_NOLOAD, dlopen returns a handle only if the library is already in the process.
Module* FindModule(std::string_view name) { return Open(name, RTLD_NOLOAD, nullptr); }

std::string ModulePath(Module* module) { return DrivePath(module->hostPath); }

void* ModuleEntry(Module* module, const char* name) { return dlsym(module->handle, name); }

void* ModuleEntry(Module* module, int ordinal) {
    // The last row has a null entry, so an unknown number gives null without a further check.
    const OrdinalEntry* entry = module->ordinals;
    while (entry && entry->entry && entry->number != ordinal) entry++;
    return entry ? entry->entry : nullptr;
}

Resource FindResource(Module* module, int type, int identifier) {
    return module->resources ? FindResource(module->resources, type, identifier) : Resource();
}

Resource FindResource(const ResourceEntry* table, int type, int identifier) {
    // A row with null data ends the table.
    for (; table->data; table++) {
        if (table->type == type && table->identifier == identifier) return {table->data, table->size};
    }
    return {};
}

} // namespace platform
