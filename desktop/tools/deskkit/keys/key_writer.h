// Internal to desktop/tools/deskkit.
// What the builders have in common: reading the tags of a block, and writing keys.
//
// A caret takes the meaning from a semicolon, comma, double quote or caret after it. Whatever the user
// could have typed gets those carets, so that no text can end its key early or add another.
#pragma once

#include "desktop/tools/deskkit/keys/builders.h"

#include <span>

namespace deskkit {

// A tag that is a row of numbers at fixed offsets. What lies past its end reads as zero.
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

std::string ListItem(std::string_view text); // for a value that is cut at its commas
std::string Joined(const std::vector<std::string>& items);
std::string ConvertEnvString(std::string_view setting); // a line break becomes a comma

class KeyWriter {
public:
    KeyWriter(std::string* setup, const SavedClassBlock& block) : setup_(setup), block_(block) {}

    FixedRecord Record(uint16_t tag, size_t size) const { return GetObjectValue(block_, tag, size); }
    std::optional<uint32_t> Long(uint16_t tag) const;
    std::optional<std::string> Text(uint16_t tag, size_t size = 256) const;
    std::string Listed(uint16_t tag, int16_t key) const; // a text of a list; empty if none

    void Raw(std::string_view keyword, std::string_view written); // the value has its carets already
    void Key(std::string_view keyword, std::string_view value);
    void KeyIfPresent(std::string_view keyword, const std::optional<std::string>& value);
    void KeyIfNotEmpty(std::string_view keyword, const std::optional<std::string>& value);
    void Number(std::string_view keyword, std::optional<uint32_t> value);
    void Switch(std::string_view keyword, std::optional<uint32_t> value); // YES or NO
    void Title(std::string_view title);                                   // unless it is empty

private:
    std::string* setup_;
    const SavedClassBlock& block_;
};

} // namespace deskkit
