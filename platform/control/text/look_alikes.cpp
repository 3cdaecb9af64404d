// Replaces characters by similar ASCII characters, which are in a table.
#include "platform/control/text/look_alikes.h"

#include "platform/control/text/accents.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/utf8.h"

#include <cstdint>

namespace platform {

namespace {

// Each row has an ASCII text, and the characters that it can replace, in UTF-8.
constexpr struct {
    // `plain` can be longer than the character it replaces, so a text can grow in characters.
    std::string_view plain, characters;
} kLookAlikes[] = {
    {"SS", "ẞ"}, // typed with Caps Lock on a German keyboard
    {"A", "ĀĂĄ"},   {"a", "āăą"},   {"C", "ĆĈĊČ"},   {"c", "ćĉċč"},
    {"D", "ĎĐ"},    {"d", "ďđ"},    {"E", "ĒĔĖĘĚ"},  {"e", "ēĕėęě"},
    {"G", "ĜĞĠĢ"},  {"g", "ĝğġģ"},  {"H", "ĤĦ"},     {"h", "ĥħ"},
    {"I", "ĨĪĬĮİ"}, {"i", "ĩīĭįı"}, {"J", "Ĵ"},      {"j", "ĵ"},
    {"K", "Ķ"},     {"k", "ķ"},     {"L", "ĹĻĽĿŁ"},  {"l", "ĺļľŀł"},
    {"N", "ŃŅŇ"},   {"n", "ńņň"},   {"O", "ŌŎŐ"},    {"o", "ōŏő"},
    {"R", "ŔŖŘ"},   {"r", "ŕŗř"},   {"S", "ŚŜŞŠȘ"},  {"s", "śŝşšș"},
    {"T", "ŢŤŦȚ"},  {"t", "ţťŧț"},  {"U", "ŨŪŬŮŰŲ"}, {"u", "ũūŭůűų"},
    {"W", "Ŵ"},     {"w", "ŵ"},     {"Y", "ŶŸ"},     {"y", "ŷ"},
    {"Z", "ŹŻŽ"},   {"z", "źżž"},   {"IJ", "Ĳ"},     {"ij", "ĳ"},
    {"OE", "Œ"},    {"oe", "œ"},    {"ff", "ﬀ"},     {"fi", "ﬁ"},
    {"fl", "ﬂ"},    {"'", "‘’‚′"},  {"\"", "“”„″"},  {"-", "‐‑‒–—―−"},
    {"<", "‹"},     {">", "›"},     {"/", "⁄"},      {"*", "•"},
    {"...", "…"},   {"TM", "™"},    {"o/oo", "‰"},   {" ", "\u2002\u2003\u2009\u202F"},
};

// A search for bytes is enough, because in UTF-8 a whole character cannot match in the middle of
// another one.
std::string LookAlikeOf(std::string_view character) {
    for (const auto& [plain, characters] : kLookAlikes) {
        if (characters.find(character) != characters.npos) return std::string(plain);
    }
    return "";
}

// The character's own code has priority. The quotation mark “ keeps its code in page 1252, but
// becomes a plain one in 850, which lacks it.
std::string OwnOrLookAlike(char32_t character) {
    const std::string own = FromUnicode(character);
    return own.empty() ? LookAlike(character) : own;
}

} // namespace

std::string LookAlike(char32_t character) {
    std::string utf8;
    AppendUtf8(&utf8, character);
    return LookAlikeOf(utf8);
}

// Handles a letter together with all the accents after it, so that the group gives one '?' at
// most.
std::string FromUtf8Loosely(std::string_view utf8, bool* complete) {
    std::string text;
    if (complete) *complete = true;
    const std::u32string characters = Utf8ToUnicode(utf8);
    for (size_t i = 0; i < characters.size();) {
        char32_t character = characters[i++];
        std::string own = OwnOrLookAlike(character);
        for (; i < characters.size(); i++) { // combining accents after the letter
            const char32_t whole = WithAccent(character, characters[i]);
            // This character neither combines nor is an accent, so it begins the next group. An
            // accent that does not combine is skipped.
            if (!whole && !IsAccent(characters[i])) break;
            const std::string accented = whole ? OwnOrLookAlike(whole) : "";
            // A combination is kept if it can be written, or if nothing could be written so far.
            // For e, U+0323, U+0302 in page 850, ẹ has no code and no look-alike, so e stays; then
            // ê is found as 0x88. Korean parts have no code there, but must still be joined to
            // become one '?'.
            if (whole && (own.empty() || !accented.empty())) character = whole, own = accented;
        }
        text += own.empty() ? "?" : own;
        if (complete && own.empty()) *complete = false;
    }
    return text;
}

} // namespace platform
