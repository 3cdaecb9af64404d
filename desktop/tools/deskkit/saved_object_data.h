// The record in which an object keeps its settings, as far as it can be made out.
//
// platform/desktop/saved_data.h shows the layout. The desktop refuses a damaged record; this reader is
// for those who look for damage, so it keeps every block and tag that is whole.
#pragma once

#include "platform/desktop/objects.h"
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
    std::string name;        // of the class that saved it
    uint16_t dataLength = 0; // as the block claims
    std::vector<SavedClassTag> tags;

    const SavedClassTag* Find(uint16_t tag) const; // the first; null if none
};

struct VELX_TYPE SavedObjectData {
    SavedObjectData() = default;
    // A length that is not below the number of bytes counts as that number less 6.
    explicit SavedObjectData(std::string_view bytes);

    std::string className, header;
    std::vector<SavedClassBlock> blocks;
    std::string additional; // what follows the last block
};

// From the profile for an abstract object. For a file it is an attribute, for the top of a drive or
// share a file there; the profile then gives the path. False, without a message, when there is none.
VELX_API bool GetClassInfo(HINI profile, HOBJECT object, SavedObjectData* record);
VELX_API bool fGetObjectClass(HOBJECT object, std::string* className);

// Fills the buffer with the value of a tag, padded with zeros, and returns the tag's type. 0 when the
// tag is missing, or, after a message, too long. The case of the block's name does not matter.
VELX_API uint16_t GetGenObjectValue(const SavedObjectData& record, const char* block, uint16_t tag,
                                    void* buffer, uint16_t size);
// The same for a text in the list that a tag holds. One that is too long is cut, and not terminated.
VELX_API bool GetGenObjectValueSubValue(const SavedObjectData& record, const char* block, uint16_t tag,
                                        int16_t key, char* buffer, uint16_t size);

VELX_API bool GetObjectID(const SavedObjectData& record, std::string* id); // false for an empty one too

namespace deskkit {

// The value of a tag, unless it is missing or, which a message tells, longer than `room`.
VELX_TYPE std::optional<std::string> GetObjectValue(const SavedClassBlock& block, uint16_t tag, size_t room);
// A text in the list that a tag holds.
VELX_TYPE std::optional<std::string> GetObjectValueSubValue(const SavedClassBlock& block, uint16_t tag,
                                                            int16_t key);
VELX_TYPE std::string GetObjectIdValue(const SavedClassBlock& objectBlock); // empty if none

} // namespace deskkit
