// Reads the container format in which the word processor stores its data streams. Each value in a container
// belongs to an object, and has a property and a type. Properties and types are objects with names.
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
    // Reads the table of contents. `file` must exist as long as the Container. Throws Damaged if `file` is
    // not a valid container.
    explicit Container(std::string_view file);

    // Returns the value with the given property and type. If several objects have such a value, returns that
    // of the object with the lowest number.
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
