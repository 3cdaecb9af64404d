// Internal to desktop/tools/deskkit.
// Helpers for the functions in builders.h, which read the tags of a block and write the keys of a setup
// string.
//
// In a setup string, a caret escapes the semicolon, comma, double quote or caret after it. Texts that the
// user may have typed are escaped. Otherwise, they could end their key early or add another key.
#pragma once

#include "desktop/tools/deskkit/keys/builders.h"

#include <span>

namespace deskkit {

// The value of one tag in an object's record. The methods read numbers at fixed offsets in the value. Bytes
// beyond its end are read as 0.
class FixedRecord {
public:
    FixedRecord(std::optional<std::string> bytes) : bytes_(std::move(bytes)) {}

    explicit operator bool() const { return bytes_.has_value(); }
    uint8_t Byte(size_t offset) const { return uint8_t(Number(offset, 1)); }
    uint16_t Short(size_t offset) const { return uint16_t(Number(offset, 2)); }
    uint32_t Long(size_t offset) const { return Number(offset, 4); }
    std::string_view From(size_t offset) const;

private:
    uint32_t Number(size_t offset, size_t width) const;

    std::optional<std::string> bytes_;
};

struct Word {
    uint32_t value;
    const char* text;
};
const char* WordFor(uint32_t value, std::span<const Word> words, const char* otherwise);

std::string ListItem(std::string_view text); // escapes commas, too, for a value that is a list
std::string Joined(const std::vector<std::string>& items);
std::string ConvertEnvString(std::string_view setting); // replaces each line break by a comma

class KeyWriter {
public:
    KeyWriter(std::string* setup, const SavedClassBlock& block) : setup_(setup), block_(block) {}

    FixedRecord Record(uint16_t tag, size_t size) const { return GetObjectValue(block_, tag, size); }
    std::optional<uint32_t> Long(uint16_t tag) const;
    std::optional<std::string> Text(uint16_t tag, size_t size = 256) const;
    std::string Listed(uint16_t tag, int16_t key) const; // a text from a list; empty if there is none

    void Raw(std::string_view keyword, std::string_view written); // for a value that is escaped already
    void Key(std::string_view keyword, std::string_view value);
    void KeyIfPresent(std::string_view keyword, const std::optional<std::string>& value);
    void KeyIfNotEmpty(std::string_view keyword, const std::optional<std::string>& value);
    void Number(std::string_view keyword, std::optional<uint32_t> value);
    void Switch(std::string_view keyword, std::optional<uint32_t> value); // YES or NO
    void Title(std::string_view title); // appends nothing if the title is empty

private:
    std::string* setup_;
    const SavedClassBlock& block_;
};

} // namespace deskkit
