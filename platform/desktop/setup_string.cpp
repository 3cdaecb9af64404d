/*
 * Splits setup strings into entries and builds them. Text is read in units, either one character
 * or a caret with the character it escapes, so an escaped separator never splits anything. Entries
 * keep their carets, which are removed only when a value is asked for.
 */
#include "platform/desktop/setup_string.h"

#include "platform/control/text/code_page.h"

#include <algorithm>

namespace {

bool IsSpecial(char c) { return c == ';' || c == ',' || c == '"' || c == '^'; }
bool BeginsEscaped(std::string_view text) { return text.size() > 1 && text[0] == '^' && IsSpecial(text[1]); }

// Removes the first character from `text` and returns it. A caret and the character that it escapes are
// removed together.
std::string_view TakeUnit(std::string_view* text) {
    // Whole characters are taken, so a later byte of a longer character is not mistaken for a
    // caret or separator.
    const std::string_view unit = text->substr(0, BeginsEscaped(*text) ? 2 : platform::CharLength(*text));
    text->remove_prefix(unit.size());
    return unit;
}

// Returns at least one piece: empty text gives one empty piece, and a separator at the end is
// followed by another.
std::vector<std::string> Cut(std::string_view text, std::string_view separator) {
    std::vector<std::string> pieces(1);
    while (!text.empty()) {
        const std::string_view unit = TakeUnit(&text);
        if (unit == separator)
            pieces.emplace_back();
        else
            pieces.back() += unit;
    }
    return pieces;
}

} // namespace

bool platform::desktop::SameWord(std::string_view a, std::string_view b) {
    return std::ranges::equal(a, b,
                              [](unsigned char x, unsigned char y) { return toupper(x) == toupper(y); });
}

bool SetupString::Entry::Is(std::string_view name) const {
    return platform::desktop::SameWord(keyword, name);
}

// "a^,b^c" gives "a,b^c", with `loneCaret` in place of the remaining caret. The pair "^^" gives
// "^" whatever `loneCaret` is.
std::string SetupString::Entry::Value(char loneCaret) const {
    std::string value;
    for (std::string_view rest = written; !rest.empty();) {
        const std::string_view unit = TakeUnit(&rest);
        if (unit == "^")
            value += loneCaret;
        else
            value += unit.substr(BeginsEscaped(unit));
    }
    return value;
}

// Cuts first and removes carets afterwards, so "x^,y,z" gives "x,y" and "z".
std::vector<std::string> SetupString::Entry::List() const {
    std::vector<std::string> values = Cut(written, ",");
    for (std::string& value : values) value = Entry{"", value}.Value();
    return values;
}

SetupString::SetupString(std::string_view text) {
    for (const std::string& piece : Cut(text, ";")) {
        // Only the first equals sign divides, so " TITLE=a=b" gives TITLE and "a=b". Blanks are
        // removed only before the keyword. Pieces without an equals sign, such as the empty one
        // after the last semicolon, are dropped.
        const size_t first = piece.find_first_not_of(" \t\r\n"), equals = piece.find('=');
        if (equals != piece.npos)
            entries_.push_back({piece.substr(first, equals - first), piece.substr(equals + 1)});
    }
}

const SetupString::Entry* SetupString::Find(std::string_view keyword) const {
    const auto found =
        std::find_if(entries_.rbegin(), entries_.rend(), [&](auto& entry) { return entry.Is(keyword); });
    return found == entries_.rend() ? nullptr : &*found;
}

std::optional<std::string> SetupString::Value(std::string_view keyword) const {
    const Entry* entry = Find(keyword);
    return entry ? std::optional(entry->Value()) : std::nullopt;
}

// A missing keyword gives no parts, but "KEYWORD=;" gives one empty part.
std::vector<std::string> SetupString::List(std::string_view keyword) const {
    const Entry* entry = Find(keyword);
    return entry ? entry->List() : std::vector<std::string>();
}

// The value "a;b" is written as "a^;b". A caret is doubled, so that Value does not take it for a
// lone one.
std::string SetupString::Key(std::string_view keyword, std::string_view value) {
    std::string key = std::string(keyword) + '=';
    while (!value.empty()) {
        const std::string_view character = value.substr(0, platform::CharLength(value));
        if (IsSpecial(character[0])) key += '^';
        key += character;
        value.remove_prefix(character.size());
    }
    return key + ';';
}
