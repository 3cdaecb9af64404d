// Functions for object handles: they tell files from other objects, and find the path of a file or folder.
//
// The upper half of a handle is the kind of the object, and the lower half is a number. For files and
// folders, the handle table in the system profile (platform/desktop/handle_table.h) translates the number to
// a path. The root folder of a drive has the path "C:", without a backslash.
#pragma once

#include "platform/desktop/object_handle.h"
#include "platform/profile/profile.h"

#include <string>
#include <string_view>
#include <vector>

VELX_API HOBJECT MakeDiskHandle(uint16_t number);
VELX_API HOBJECT MakeAbstractHandle(uint16_t number);
VELX_API bool IsObjectDisk(HOBJECT object);
VELX_API bool IsObjectAbstract(HOBJECT object);
VELX_API const char* GetBaseClassString(HOBJECT object); // valid until SetInis or DeskKitInitTerm is called

// Gets the name of the application (a section of the profile) with the current handle table. Always returns
// true.
VELX_API bool GetActiveHandles(HINI profile, std::string* application);
// Reads a handle table from the keys BLOCK1, BLOCK2 and so on of `application`, up to the first missing one.
// Returns false if the application has no keys or a block cannot be read.
VELX_API bool fReadAllBlocks(HINI profile, const char* application, std::string* table);

// Gets the path of a file or folder, and the number of the folder that contains it. For the root folder of a
// drive, this number is 0. Returns false if `object` is not a file or folder, or if it or a folder above it
// is missing from the handle table.
//
// `inUse` has a byte for each of the 65,536 numbers. The bytes of the file and of all folders above it are
// set to 1.
//
// The handle table is read from the profile at the first call, and then kept in memory. It is read again
// after a call of ResetBlockBuffer, and when another section of the profile has become the current handle
// table (see GetActiveHandles).
VELX_API bool PathFromObject(HINI profile, HOBJECT object, std::string* path, uint16_t* parent = nullptr,
                             uint8_t* inUse = nullptr);
// Removes the handle tables from memory, so that they are read again. Returns false if there were none.
VELX_API bool ResetBlockBuffer();

// Gets the whole path of the file or folder with this `number`, in the same way as PathFromObject, but from
// the handle table in `table`. The first 4 bytes of `table` are skipped. For more than a few paths,
// HandleIndex is much faster.
VELX_API bool GetPartName(std::string_view table, uint16_t number, std::string* path,
                          uint16_t* parent = nullptr, uint8_t* inUse = nullptr);

namespace deskkit {

// The files and folders of a handle table, sorted by number, so that paths are found quickly. Reading ends at
// the first incomplete or unknown record. If two records have the same number, the first one is used.
class VELX_TYPE HandleIndex {
public:
    explicit HandleIndex(std::string_view table);

    bool Path(uint16_t number, std::string* path, uint16_t* parent = nullptr, uint8_t* inUse = nullptr) const;
    std::vector<uint16_t> Numbers() const; // ascending

private:
    struct Node {
        uint16_t number, parent;
        std::string name;
    };
    const Node* Find(uint16_t number) const;

    std::vector<Node> nodes_; // sorted by number
};

} // namespace deskkit
