// The record in which an object keeps its settings.
//
//   record   length, 32 bits; class name; 16 bytes; blocks up to the length; 6 bytes
//   block    16 bits; length of its tags, 16 bits; name of the class that saved it; tags
//   tag      type, number and length, 16 bits each; value
//
// Numbers are little-endian, and names end with a zero byte. The value of some tags is a list. It consists of
// pairs of a 16-bit key and a text, and ends with the key -1.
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

    static std::optional<SavedData> Decode(std::string_view bytes); // nothing if the record is damaged
    std::optional<std::string> Encode() const;                      // nothing if a block is too long

    bool HasBlock(std::string_view block) const;
    void AddBlock(std::string_view block); // does nothing if the block exists

    const std::string* Find(std::string_view block, uint16_t tag) const; // null if there is no such tag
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
    size_t IndexOf(std::string_view block) const; // the number of blocks if there is no such block

    std::vector<Block> blocks_;
};

} // namespace platform::desktop
