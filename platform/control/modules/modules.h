// Loads modules (shared libraries), and finds the resources in them.
//
// A module is loaded by a drive path, or by a name without a folder, which is looked for in the folders of
// LibraryPath and then beside the program. "PDCORE.DLL" and "pdcore" mean the same file. A resource is a file
// that the build links into a module under a type and an identifier; see module_resources in
// cmake/folders.cmake.
#pragma once

#include "platform/control/api.h"

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

struct Module; // remains loaded until the process ends

// Loads a module, or returns null and stores the reason in `failure`.
VELX_TYPE Module* LoadModule(std::string_view name, std::string* failure = nullptr);
// Returns a module that is already loaded, otherwise null.
VELX_TYPE Module* FindModule(std::string_view name);
// Returns the drive path of the file that LoadModule loads for `name`, or an empty text if there is none.
VELX_TYPE std::string FindModuleFile(std::string_view name);
VELX_TYPE Module* ProgramModule();                // the program itself
VELX_TYPE std::string ModulePath(Module* module); // full drive path
VELX_TYPE void* ModuleEntry(Module* module, const char* name);
VELX_TYPE void* ModuleEntry(Module* module, int ordinal);

// LibraryPath returns the folders in which modules without a folder in their names are looked for first, as
// drive paths separated by semicolons. Initially, they come from the environment variable BEGINLIBPATH.
VELX_TYPE std::string LibraryPath();
VELX_TYPE void SetLibraryPath(std::string folders);

struct Resource {
    const void* data = nullptr;
    size_t size = 0;
    explicit operator bool() const { return data != nullptr; }
};

VELX_TYPE Resource FindResource(Module* module, int type, int identifier);
// Returns the contents of a resource in a module's file, without loading the module and running its code.
// Returns an empty text if the file is not a module, or the resource is missing or longer than `most` bytes.
VELX_TYPE std::string ReadResource(std::string_view module, int type, int identifier, size_t most);

// The build writes all resources of a module into one table. The module's own code, also in a test that links
// to it, can use this table directly:
//
//     extern "C" const platform::ResourceEntry pdcore_resources[];
//     ... FindResource(pdcore_resources, 9, 4102)
//
// The table has distances instead of addresses, so it is the same in memory and in the file.
struct ResourceEntry {
    int64_t distance; // from this entry to the data; 0 marks the end of the table
    uint64_t size;
    int32_t type, identifier;
};
VELX_TYPE Resource FindResource(const ResourceEntry* table, int type, int identifier);

// The entry of a table of functions that a module exports by number. The module defines the table like this:
//
//     VELX_ORDINALS = {{2, (void*)FirstFunction}, {1660, (void*)OtherFunction}, {}};
struct OrdinalEntry {
    int number;
    void* entry; // null marks the end of the table
};
// The table has a hidden name for the module itself. Otherwise the module would write its entries into the
// table of a module that was loaded earlier.
#define VELX_ORDINALS                                                                                        \
    extern "C" __attribute__((visibility("hidden"))) const platform::OrdinalEntry velx_own_ordinals[];       \
    asm(".globl velx_ordinals\n.set velx_ordinals, velx_own_ordinals");                                      \
    __attribute__((used)) const platform::OrdinalEntry velx_own_ordinals[]

} // namespace platform
