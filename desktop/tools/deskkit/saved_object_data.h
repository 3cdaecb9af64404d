// Reads the record in which an object stores its settings, even if the record is damaged.
//
// platform/desktop/saved_data.h describes its layout. The desktop itself refuses a damaged record, but this
// reader returns every block and tag that is complete.
#pragma once

#include "platform/desktop/object_handle.h"
#include "platform/profile/profile.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

struct SavedClassTag {
    enum Type : uint16_t { kLong = 2, kText = 3, kBlock = 4 };
    uint16_t type, number;
    std::string value;
};

struct VELX_TYPE SavedClassBlock {
    std::string name;        // the class that has saved the block
    uint16_t dataLength = 0; // the stored length, which may be wrong
    std::vector<SavedClassTag> tags;

    const SavedClassTag* Find(uint16_t tag) const; // the first tag with this number, or null
};

struct VELX_TYPE SavedObjectData {
    SavedObjectData() = default;
    // Reads a record. It begins with the offset at which its blocks end, and 6 bytes follow the blocks. If
    // this offset is not inside the record, the blocks are assumed to end 6 bytes before its end.
    explicit SavedObjectData(std::string_view bytes);

    std::string className, header;
    std::vector<SavedClassBlock> blocks;
    std::string additional; // what follows the last block
};

// Reads the record of an object, or returns false if there is none. The record of an abstract object is in
// `profile`. For a file or folder, `profile` only contains the path, and the record is an extended attribute.
// The record of the root folder of a drive or share is usually in a file instead.
VELX_API bool GetClassInfo(HINI profile, HOBJECT object, SavedObjectData* record);
VELX_API bool fGetObjectClass(HOBJECT object, std::string* className);

// Copies the value of a tag to `buffer`, pads it with zeros, and returns the type of the tag. Returns 0 if
// the tag is missing. If the value does not fit into `buffer`, shows a message and returns 0.
VELX_API uint16_t GetGenObjectValue(const SavedObjectData& record, const char* block, uint16_t tag,
                                    void* buffer, uint16_t size);
// The value of a tag can be a list of texts, each with a key. Copies the text with the given `key` to
// `buffer`. Copies at most `size` bytes, so a text of `size` or more bytes has no terminating zero. Returns
// false if there is no such text.
VELX_API bool GetGenObjectValueSubValue(const SavedObjectData& record, const char* block, uint16_t tag,
                                        int16_t key, char* buffer, uint16_t size);

VELX_API bool GetObjectID(const SavedObjectData& record, std::string* id); // false if it is missing or empty

namespace deskkit {

// Returns the value of a tag, or nullopt if the tag is missing. If the value is longer than `room`, shows a
// message and returns nullopt.
VELX_TYPE std::optional<std::string> GetObjectValue(const SavedClassBlock& block, uint16_t tag, size_t room);
// Returns the text with the given `key` from a tag whose value is a list of texts, or nullopt if there is
// none.
VELX_TYPE std::optional<std::string> GetObjectValueSubValue(const SavedClassBlock& block, uint16_t tag,
                                                            int16_t key);
VELX_TYPE std::string GetObjectIdValue(const SavedClassBlock& objectBlock); // empty if there is none

} // namespace deskkit
