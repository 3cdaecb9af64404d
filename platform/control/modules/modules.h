// Modules (shared objects) and the resources in them.
//
// A module is loaded by a bare name, found beside the program ("PDCORE.DLL", "dizozer"
// and "pdcore" with any of the usual extensions mean the same file), or by a drive path.
// A resource is a file that the build links into a module under a type and an identifier;
// see module_resources in cmake/folders.cmake.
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
// The drive path of the file that LoadModule loads for a name. Empty if there is none.
VELX_TYPE std::string FindModuleFile(std::string_view name);
VELX_TYPE Module* ProgramModule();                // the program itself
VELX_TYPE std::string ModulePath(Module* module); // full drive path
VELX_TYPE void* ModuleEntry(Module* module, const char* name);
VELX_TYPE void* ModuleEntry(Module* module, int ordinal);

// The folders that are searched for a bare name before the program's own: drive paths with ";"
// between them. Initially it is the environment variable BEGINLIBPATH.
VELX_TYPE std::string LibraryPath();
VELX_TYPE void SetLibraryPath(std::string folders);

struct Resource {
    const void* data = nullptr;
    size_t size = 0;
    explicit operator bool() const { return data != nullptr; }
};

VELX_TYPE Resource FindResource(Module* module, int type, int identifier);
// The same from the file of a module without loading it, because that would run its code. Empty if the file
// is not a module, or has no such resource of at most so many bytes.
VELX_TYPE std::string ReadResource(std::string_view module, int type, int identifier, size_t most);

// The build writes all resources of a module into one table, so that its own code need not
// look the module up and finds them also where a test links that code directly:
//
//     extern "C" const platform::ResourceEntry pdcore_resources[];
//     ... FindResource(pdcore_resources, 9, 4102)
//
// The places are relative, so that the table is the same in memory and in the file.
struct ResourceEntry {
    int64_t distance; // from the entry to the data; 0: the end of the table
    uint64_t size;
    int32_t type, identifier;
};
VELX_TYPE Resource FindResource(const ResourceEntry* table, int type, int identifier);

// A module that exports by number has one table of what it exports:
//
//     VELX_ORDINALS = {{2, (void*)FirstFunction}, {1660, (void*)OtherFunction}, {}};
struct OrdinalEntry {
    int number;
    void* entry; // null: the end of the table
};
// The module's own code refers to the table by a hidden name; otherwise it would bind to the table of a
// module that was loaded earlier.
#define VELX_ORDINALS                                                                                        \
    extern "C" __attribute__((visibility("hidden"))) const platform::OrdinalEntry velx_own_ordinals[];       \
    asm(".globl velx_ordinals\n.set velx_ordinals, velx_own_ordinals");                                      \
    __attribute__((used)) const platform::OrdinalEntry velx_own_ordinals[]

} // namespace platform
