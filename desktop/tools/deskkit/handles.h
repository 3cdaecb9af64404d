// Handles: their kinds, and the paths that those of files stand for.
//
// platform/desktop/handle_table.h shows the layout of the table of files. The top of a drive has the
// path "C:", without a backslash.
#pragma once

#include "platform/desktop/objects.h"
#include "platform/profile/profile.h"

#include <string>
#include <string_view>
#include <vector>

VELX_API HOBJECT MakeDiskHandle(uint16_t number);
VELX_API HOBJECT MakeAbstractHandle(uint16_t number);
VELX_API bool IsObjectDisk(HOBJECT object);
VELX_API bool IsObjectAbstract(HOBJECT object);
VELX_API const char* GetBaseClassString(HOBJECT object); // valid until SetInis

// The application that holds the table now. Always true.
VELX_API bool GetActiveHandles(HINI profile, std::string* application);
// Its blocks joined, up to the first that is missing. False if it has no keys.
VELX_API bool fReadAllBlocks(HINI profile, const char* application, std::string* table);

// The path of a file or folder, and the number of the folder above it (0 at the top of a drive). False when
// the object is not a file, or when it or a folder above it is missing from the table. `inUse` has a byte for
// each of the 65,536 numbers; those of the file and of the folders above it are set to 1.
//
// The table is read once, and again when another application holds it or after ResetBlockBuffer.
VELX_API bool PathFromObject(HINI profile, HOBJECT object, std::string* path, uint16_t* parent = nullptr,
                             uint8_t* inUse = nullptr);
VELX_API bool ResetBlockBuffer(); // false if nothing was kept

// The same in a table of the caller's, whose first 4 bytes are skipped. For more than a few
// paths, HandleIndex is much quicker.
VELX_API bool GetPartName(std::string_view table, uint16_t number, std::string* path,
                          uint16_t* parent = nullptr, uint8_t* inUse = nullptr);

namespace deskkit {

// The nodes of a table by their numbers, up to the first record that is cut or unknown. Of two with
// one number the first counts.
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
