// The container in which the word processor keeps its streams. Each value belongs to an object, and has
// a property and a type. Those are objects too, which hold their names.
// Internal to desktop/classes/wrdclass/docinfo.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace wrdclass {

class Container {
public:
    // The bytes must outlive it. Throws Damaged if they are not a container.
    explicit Container(std::string_view file);

    // Of the first object that has the property.
    std::optional<std::string> Value(std::string_view property, std::string_view type) const;

private:
    struct Entry {
        uint32_t object, property, type;
        std::vector<std::string_view> segments;
    };

    void ReadTable(std::string_view table, size_t blockSize);
    std::string Join(const Entry& entry) const;
    std::optional<uint32_t> ObjectNamed(uint32_t nameProperty, std::string_view name) const;

    std::string_view file_;
    std::vector<Entry> entries_;
};

} // namespace wrdclass
