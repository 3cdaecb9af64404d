// Modules (shared objects) and the resources in them.
//
// A module is loaded by a bare name, found beside the program ("PDCORE.DLL", "dizozer"
// and "pdcore" with any of the usual extensions mean the same file), or by a drive path.
// A resource is a file of the repository that the build links into a module under a type
// and an identifier; see module_resources in cmake/folders.cmake.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

struct Module; // never unloaded while the process runs

VELX_TYPE Module* LoadModule(std::string_view name, std::string* failure = nullptr); // null: not there
VELX_TYPE Module* FindModule(std::string_view name);                                 // only when loaded
VELX_TYPE std::string ModulePath(Module* module);                                    // full drive path
VELX_TYPE void* ModuleEntry(Module* module, const char* name);
VELX_TYPE void* ModuleEntry(Module* module, int ordinal);

struct Resource {
    const void* data = nullptr;
    size_t size = 0;
    explicit operator bool() const { return data != nullptr; }
};

VELX_TYPE Resource FindResource(Module* module, int type, int identifier);

} // namespace platform
