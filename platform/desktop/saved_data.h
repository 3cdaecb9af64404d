// The record in which an object keeps its settings.
//
//   record   length, 32 bits; class name; 16 bytes; blocks up to the length; 6 bytes
//   block    16 bits; length of its tags, 16 bits; name of the class that saved it; tags
//   tag      type, number and length, 16 bits each; value
//
// Numbers are little-endian and names terminated. A list, the value of some tags, is pairs of a
// 16-bit key and a text, ended by the key -1.
#pragma once

#include "platform/control/api.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform::desktop {

class VELX_TYPE SavedData {
public:
    enum Type : uint16_t { kNumber = 2, kText = 3, kBytes = 4 };

    static std::optional<SavedData> Decode(std::string_view bytes); // nothing for a damaged record
    std::optional<std::string> Encode() const;                      // nothing when a block is too long

    bool HasBlock(std::string_view block) const;
    void AddBlock(std::string_view block); // unless it is there

    const std::string* Find(std::string_view block, uint16_t tag) const; // null if none
    void Set(std::string_view block, uint16_t tag, Type type, std::string value);
    void Remove(std::string_view block, uint16_t tag);

    using List = std::map<int16_t, std::string>;
    List FindList(std::string_view block, uint16_t tag) const;
    void SetList(std::string_view block, uint16_t tag, const List& list);

    std::string className;

private:
    struct Tag {
        uint16_t type, number;
        std::string value;
    };
    struct Block {
        std::string name;
        std::vector<Tag> tags;
    };
    size_t IndexOf(std::string_view block) const; // the number of blocks if there is none

    std::vector<Block> blocks_;
};

} // namespace platform::desktop
