// The layout of an INI file.
//
// All numbers are little-endian, all offsets count from the start of the file:
//
//   header, 20 bytes       0xFFFFFFFF; first application; file size; check value; 0
//   application, 20 bytes  next application, 0 at the last; first key, 0 for none; 0;
//                          length of the name with its zero byte, 16 bits, twice; name
//   key, 24 bytes          next key, 0 at the last; 0; length of the name with its zero
//                          byte, 16 bits, twice; name; length of the value, 16 bits,
//                          twice; value
//
// In this table, "name" and "value" are offsets of the plain bytes, which can be anywhere in the file. The
// check value is the CRC of the whole file, with zeros in the place of the check value. It is 0 in files that
// were not written by IniFile.
// Internal to platform/profile.
#pragma once

#include "platform/profile/named_list.h"

#include <cstdint>
#include <optional>

namespace platform {

class IniFile {
public:
    static constexpr size_t kMaxName = 65534, kMaxValue = 65535; // bytes

    struct Key {
        std::string name, value;
    };
    struct Application {
        std::string name;
        NamedList<Key> keys;
    };

    // Reads the intact part of a file. Returns false if it is not an INI file at all.
    bool Decode(std::string_view bytes);
    std::string Encode();

    // Whether the file is damaged. Encode would lose the damaged parts.
    bool Damaged() const { return damage_.has_value(); }
    std::optional<size_t> Damage() const { return damage_; } // the offset of the first damage

    // Returns the check value, a CRC, of the file that was last decoded or encoded. Returns 0 if the file has
    // none, because it was not written by this class.
    uint32_t Check() const { return check_; }

    const NamedList<Application>& Applications() const { return applications_; }
    const Application* Find(std::string_view application) const { return applications_.Find(application); }
    const std::string* Find(std::string_view application, std::string_view key) const;

    // These functions return whether anything has changed.
    bool Set(std::string_view application, std::string_view key, std::string_view value);
    bool Remove(std::string_view application, std::string_view key);
    bool Remove(std::string_view application);

    // TakeChanges returns all changes since its last call as bytes. Redo makes these changes again, for
    // example in another process. It returns false if the bytes were not made by TakeChanges.
    std::string TakeChanges() { return std::exchange(changes_, {}); }
    bool Redo(std::string_view changes);

private:
    void Note(char operation, std::string_view application, std::string_view key = "",
              std::string_view value = "");

    NamedList<Application> applications_;
    std::optional<size_t> damage_;
    uint32_t check_ = 0;
    std::string changes_;
};

} // namespace platform
