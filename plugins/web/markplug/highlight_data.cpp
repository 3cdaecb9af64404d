/*
 * Turns the text of highlight data into a list of hits and the settings of its body. `Words` cuts
 * the text into words, and ReadHighlightData goes through them once, from front to back. At an
 * opening word it passes the same `Words` object to ReadBody or ReadLocation, which use up the
 * attributes through ReadAttributes, so that the loop continues behind the element. An unreadable
 * value falls back to a default or drops a single hit, but a wrong first word or a missing end of
 * the body drops everything.
 */
#include "plugins/web/markplug/highlight_data.h"

#include "plugins/web/support/texts.h"
#include "viewer/base/system.h"

#include <algorithm>
#include <charconv>

namespace markplug {
namespace {

// --- Words -------------------------------------------------------------------------

bool IsWordCharacter(char character) {
    constexpr std::pair<uint8_t, uint8_t> kRanges[] = {{'0', '9'},   {'A', 'Z'},   {'a', 'z'},   {0x14, 0x15},
                                                       {0x80, 0xA5}, {0xB5, 0xB8}, {0xBD, 0xBE}, {0xC6, 0xC7},
                                                       {0xCF, 0xD8}, {0xE0, 0xED}};
    // A plain char can be signed. Without the cast, bytes from 0x80 would be negative and miss the
    // upper ranges.
    const auto byte = uint8_t(character);
    // The equals sign is not listed, so "pg=0" gives the two words "pg" and "0". Angle brackets
    // are listed, so "len=2>" gives "len" and "2>", and callers must look for the bracket at the
    // end of a word.
    return std::ranges::any_of(kRanges,
                               [=](auto range) { return byte >= range.first && byte <= range.second; }) ||
           std::string_view("\"#&'()*-./<>_`{}").find(character) != std::string_view::npos;
}

// Splits a text into words from front to back. The words are views into the text, not copies, so
// the text must outlive them.
class Words {
public:
    explicit Words(std::string_view text) : rest_(text.substr(0, text.find('\0'))) {}

    // Returns the next word, or an empty text at the end of the data.
    std::string_view Next() {
        SkipToWord();
        // A word that is longer than the limit is cut there, and its remainder comes back as the
        // next word.
        const std::string_view room = rest_.substr(0, kLongestWord);
        // A quoted part already ends before a separator or at the end of `room`, so the loop below
        // extends only words that do not begin with one.
        size_t length = QuotedLength(room);
        while (length < room.size() && IsWordCharacter(room[length])) length++;
        rest_.remove_prefix(length);
        return room.substr(0, length);
    }

private:
    static constexpr size_t kLongestWord = 250;

    // Skips the separators before the next word. A full stop is usually a part of the word that it begins.
    // But after "?" or "!", full stops are skipped, too.
    void SkipToWord() {
        while (!rest_.empty() && !IsWordCharacter(rest_[0])) {
            const bool endsSentence = rest_[0] == '?' || rest_[0] == '!';
            // At the end of the data, find_first_not_of returns npos, which remove_prefix must not
            // get; the minimum turns it into the remaining size.
            rest_.remove_prefix(endsSentence ? std::min(rest_.find_first_not_of(".?! \t"), rest_.size()) : 1);
        }
    }

    // Returns the length of the quoted part at the beginning of a word, or 0. A quoted part can contain any
    // characters. It ends at a closing quote or parenthesis before a separator, or at the end of `text`.
    static size_t QuotedLength(std::string_view text) {
        if (text.empty() || (text[0] != '"' && text[0] != '\'' && text[0] != '(')) return 0;
        const char closing = text[0] == '(' ? ')' : text[0];
        // Starts at 2 so that the opening quote is not taken for the closing one. In "pg=3 a"b"
        // with its outer quotes, the quote before b is followed by a word character, so the part
        // goes on to the quote after b.
        for (size_t end = 2; end < text.size(); end++)
            if (text[end - 1] == closing && !IsWordCharacter(text[end])) return end;
        return text.size();
    }

    std::string_view rest_;
};

bool IsOneOf(std::string_view word, std::initializer_list<std::string_view> keywords) {
    return std::ranges::any_of(keywords,
                               [=](auto keyword) { return PlugSupEqualsIgnoringCase(word, keyword); });
}

// --- Values ------------------------------------------------------------------------

std::optional<int32_t> Number(std::string_view word) {
    int32_t number = 0;
    // Reads as far as the digits go, so "12abc" gives 12. A quote in front, or a number that does
    // not fit into 32 bits, gives nothing.
    if (std::from_chars(word.data(), word.data() + word.size(), number).ec != std::errc()) return {};
    return number;
}

std::optional<PDColorSpec> Color(std::string_view word) {
    if (word.starts_with('#')) word.remove_prefix(1);
    if (IsOneOf(word.substr(0, 2), {"0x"})) word.remove_prefix(2);
    // "#0X80ff00" arrives here as "80ff00". Digits after the sixth are accepted but not used.
    // Since all characters are known to be digits from here on, the conversions below cannot fail.
    if (word.size() < 6 || word.find_first_not_of("0123456789abcdefABCDEF") != word.npos) return {};
    PDColorSpec color = {kSpaceRGB, {}};
    for (int i = 0; i < 3; i++) {
        int32_t level = 0;
        std::from_chars(word.data() + 2 * i, word.data() + 2 * i + 2, level, 16);
        color.value[i] = FixedDivInt32(level, 255);
    }
    return color;
}

// --- Elements ----------------------------------------------------------------------

// Calls take(name, value) for each attribute of the element that begins with the word `opening`, such as
// "<loc".
template <class Take> void ReadAttributes(Words& words, std::string_view opening, Take take) {
    // A word such as "<loc>" is already closed and has no attributes. Reading on would swallow the
    // words after it.
    for (bool open = !opening.ends_with('>'); open;) {
        const std::string_view name = words.Next();
        // A bracket that stands alone, as in "page = 2 >", arrives as a name. So does the next tag
        // if the bracket is missing: in "<loc pg=1 pos=1 </Body>", the end of the body is used up
        // here and ReadHighlightData does not see it.
        if (name.empty() || name.ends_with('>')) return;
        std::string_view value = words.Next();
        open = !value.ends_with('>');
        if (!open) value.remove_suffix(1);
        take(name, value);
    }
}

void ReadBody(Words& words, std::string_view opening, HighlightData& data) {
    ReadAttributes(words, opening, [&](std::string_view name, std::string_view value) {
        // Quotes are part of the value, so "characters" in quotes does not match and gives words.
        if (IsOneOf(name, {"units"}))
            data.units = IsOneOf(value, {"characters"}) ? kHLSCharacters : kHLSWords;
        if (IsOneOf(name, {"color"})) data.color = Color(value);
        if (IsOneOf(name, {"mode"})) data.active = IsOneOf(value, {"active"});
        // An unreadable version becomes 0 instead of staying empty, so it still counts as a given
        // version.
        if (IsOneOf(name, {"version"})) data.version = Number(value).value_or(0);
    });
}

void ReadLocation(Words& words, std::string_view opening, int32_t pageCount, VelxHLSList& list) {
    // The value -1 marks a page or position as missing or unreadable, and the check below rejects
    // it. A missing length is no reason to drop the hit.
    int32_t page = -1, position = -1, length = 0;
    ReadAttributes(words, opening, [&](std::string_view name, std::string_view value) {
        if (IsOneOf(name, {"page", "pg"})) page = Number(value).value_or(-1);
        if (IsOneOf(name, {"position", "pos"})) position = Number(value).value_or(-1);
        if (IsOneOf(name, {"length", "len"})) length = Number(value).value_or(0);
    });
    if (page < 0 || page >= pageCount || position < 0 || position > UINT16_MAX) return;
    // The list takes signed 16-bit positions and casts them back to unsigned: 40000 is passed as
    // -25536 and stored as 40000. Lengths are limited to 0 to 32767.
    VelxHLSAddEntry(&list, page, int16_t(position), int16_t(std::clamp(length, 0, INT16_MAX)));
}

} // namespace

std::optional<HighlightData> ReadHighlightData(std::string_view text, int32_t pageCount) {
    Words words(text);
    if (!IsOneOf(words.Next(), {"<XML>"})) return {};
    HighlightData data;
    bool inList = false;
    // The data is complete at the first "</Body>" that follows a hit, and later words are not
    // read. If "</XML>" or the end of the text comes first, the hits found so far are dropped.
    for (std::string_view word = words.Next(); !word.empty() && !IsOneOf(word, {"</XML>"});
         word = words.Next()) {
        if (IsOneOf(word, {"<Body>", "<Body"}))
            ReadBody(words, word, data);
        else if (IsOneOf(word, {"<highlights>", "<highlight>"}))
            inList = true;
        else if (IsOneOf(word, {"</highlights>", "</highlight>"}))
            inList = false;
        else if (inList && IsOneOf(word, {"<location>", "<location", "<loc>", "<loc"}))
            ReadLocation(words, word, pageCount, data.list);
        else if (IsOneOf(word, {"</Body>"}) && data.list.count > 0)
            return data;
    }
    return {};
}

} // namespace markplug
