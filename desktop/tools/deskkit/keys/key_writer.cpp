/*
 * Reads the tags of a saved block and turns their values into escaped keys of a setup string. Long
 * and Text keep a missing value apart from a zero or an empty text, so that the writing methods
 * can omit its key. Key escapes semicolons itself and leaves commas alone, whereas Raw appends its
 * value unchanged. Lists and titles therefore go through Joined or ConvertTitle first, and then to
 * Raw.
 */
#include "desktop/tools/deskkit/keys/key_writer.h"

#include "desktop/tools/deskkit/settings.h"
#include "platform/control/bytes.h"
#include "platform/control/text/code_page.h"

#include <algorithm>

using namespace deskkit;
using platform::ByteReader;

namespace {

constexpr std::string_view kSpecial = ";,\"^";

bool IsAmong(char character, std::string_view set) { return set.find(character) != set.npos; }

// Takes a character with all its bytes, because a later byte can have the same value as a caret.
// The minimum of 1 makes sure that the loops over a text end.
std::string_view TakeCharacter(std::string_view* text) {
    const std::string_view character = text->substr(0, std::max(1, platform::CharLength(*text)));
    text->remove_prefix(character.size());
    return character;
}

// Removes one line break from the start of `text`: "\r", "\n", "\r\n" or "\n\n". Returns false if `text` does
// not begin with a line break. Do not call this with an empty text.
bool TakeBreak(std::string_view* text) {
    if (!IsAmong(text->front(), "\r\n")) return false;
    text->remove_prefix(text->substr(1).starts_with('\n') ? 2 : 1);
    return true;
}

// Whether a caret directly before `rest` would escape the next character. This is also true if `rest` is
// empty, because a separator will follow.
bool WouldBeEscaped(std::string_view rest) { return rest.empty() || IsAmong(rest[0], kSpecial); }

// With ";" as the separator, "a;b^" becomes "a^;b^^". A single caret at the end would escape the
// semicolon that closes the key. The caret in "^x" stays single.
std::string Escaped(std::string_view text, std::string_view separators) {
    std::string written;
    while (!text.empty()) {
        const std::string_view character = TakeCharacter(&text);
        if (IsAmong(character[0], separators) || (character == "^" && WouldBeEscaped(text))) written += '^';
        written += character;
    }
    return written;
}

} // namespace

void ConvertTitle(std::string* output, std::string_view title) {
    title = title.substr(0, title.find('\0'));
    // For a title of blanks alone, find_last_not_of returns npos, and npos + 1 is 0, so nothing is
    // left.
    title = title.substr(0, title.find_last_not_of(" \r\n") + 1);
    while (!title.empty()) {
        // A line break becomes a caret. If a special character or another break follows, a blank
        // keeps this caret from escaping it: "A\n;B" becomes "A^ ^;B".
        if (TakeBreak(&title)) {
            *output += WouldBeEscaped(title) || IsAmong(title[0], "\r\n") ? "^ " : "^";
            continue;
        }
        if (IsAmong(title[0], ";\"^")) *output += '^';
        *output += TakeCharacter(&title);
    }
}

namespace deskkit {

void AppendKey(std::string* setup, std::string_view keyword, std::string_view value) {
    setup->append(keyword).append("=").append(Escaped(value, ";")).append(";");
}

// The result points into `bytes_`, so it must not be used after the record is gone.
std::string_view FixedRecord::From(size_t offset) const {
    return bytes_ && offset < bytes_->size() ? std::string_view(*bytes_).substr(offset) : "";
}

uint32_t FixedRecord::Number(size_t offset, size_t width) const {
    const std::string_view bytes = From(offset).substr(0, width);
    return ByteReader(bytes).Number(bytes.size());
}

const char* WordFor(uint32_t value, std::span<const Word> words, const char* otherwise) {
    const auto found = std::ranges::find(words, value, &Word::value);
    return found == words.end() ? otherwise : found->text;
}

std::string ListItem(std::string_view text) { return Escaped(text, ";,"); }

std::string Joined(const std::vector<std::string>& items) {
    std::string list;
    // The first item is recognized by its address, not by an empty `list`. Thus an empty first
    // item keeps its place: {"", "a"} gives ",a".
    for (const std::string& item : items)
        list.append(&item == items.data() ? "" : ",").append(ListItem(item));
    return list;
}

// "A=1\nB=2,3" becomes "A=1,B=2^,3". A break at the end adds an empty last item.
std::string ConvertEnvString(std::string_view setting) {
    std::vector<std::string> lines(1);
    while (!setting.empty()) {
        if (TakeBreak(&setting))
            lines.emplace_back();
        else
            lines.back() += TakeCharacter(&setting);
    }
    return Joined(lines);
}

std::optional<uint32_t> KeyWriter::Long(uint16_t tag) const {
    const FixedRecord value = Record(tag, 4);
    return value ? std::optional(value.Long(0)) : std::nullopt;
}

std::optional<std::string> KeyWriter::Text(uint16_t tag, size_t size) const {
    const std::optional<std::string> value = GetObjectValue(block_, tag, size);
    return value ? std::optional<std::string>(value->c_str()) : std::nullopt;
}

std::string KeyWriter::Listed(uint16_t tag, int16_t key) const {
    return GetObjectValueSubValue(block_, tag, key).value_or("");
}

void KeyWriter::Raw(std::string_view keyword, std::string_view written) {
    setup_->append(keyword).append("=").append(written).append(";");
}

void KeyWriter::Key(std::string_view keyword, std::string_view value) { AppendKey(setup_, keyword, value); }

void KeyWriter::KeyIfPresent(std::string_view keyword, const std::optional<std::string>& value) {
    if (value) Key(keyword, *value);
}

void KeyWriter::KeyIfNotEmpty(std::string_view keyword, const std::optional<std::string>& value) {
    if (value && !value->empty()) Key(keyword, *value);
}

void KeyWriter::Number(std::string_view keyword, std::optional<uint32_t> value) {
    if (value) Raw(keyword, std::to_string(*value));
}

void KeyWriter::Switch(std::string_view keyword, std::optional<uint32_t> value) {
    if (value) Raw(keyword, *value ? "YES" : "NO");
}

void KeyWriter::Title(std::string_view title) {
    std::string written;
    ConvertTitle(&written, title);
    // Tested after the conversion, because a title of blanks becomes empty only there.
    if (!written.empty()) Raw("TITLE", written);
}

} // namespace deskkit
