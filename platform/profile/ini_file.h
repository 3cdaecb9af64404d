// The layout of an INI file.
//
// All numbers are little-endian, all offsets count from the start of the file:
//
//   header, 20 bytes       0xFFFFFFFF; first application; file size; 0; 0
//   application, 20 bytes  next application, 0 at the last; first key, 0 for none; 0;
//                          length of the name with its zero byte, 16 bits, twice; name
//   key, 24 bytes          next key, 0 at the last; 0; length of the name with its zero
//                          byte, 16 bits, twice; name; length of the value, 16 bits,
//                          twice; value
//
// Names and values lie anywhere, as they are.
// Internal to platform/profile.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace platform {

class IniFile {
public:
    static constexpr size_t kMaxName = 65534, kMaxValue = 65535; // bytes

    struct Key {
        std::string name, value;
    };
    struct Application {
        std::string name;
        std::vector<Key> keys;
    };

    IniFile() = default;

    // Reads the intact part of a file that may be damaged. False if it is not an INI file at all.
    bool Decode(std::string_view bytes);
    std::string Encode() const;

    // Whether something could not be read. Encode would lose it.
    bool Damaged() const { return damage_.has_value(); }
    std::optional<size_t> Damage() const { return damage_; } // the offset of the first such record

    const std::vector<Application>& Applications() const { return applications_; }
    const Application* Find(std::string_view application) const;
    const std::string* Find(std::string_view application, std::string_view key) const;

    // These return whether anything changed.
    bool Set(std::string_view application, std::string_view key, std::string_view value);
    bool Remove(std::string_view application, std::string_view key);
    bool Remove(std::string_view application);

private:
    struct Place {
        size_t application, key;
    };
    void Index();

    std::vector<Application> applications_;
    std::unordered_map<std::string, Place> places_; // by application, zero byte, key
    std::optional<size_t> damage_;
};

} // namespace platform
