// The table of look-alikes.
#include "platform/control/text/look_alikes.h"

#include "platform/control/text/code_page.h"

#include <cstdint>

namespace platform {

namespace {

// Each plain text with the characters that it stands for, in UTF-8.
constexpr struct {
    std::string_view plain, characters;
} kLookAlikes[] = {
    {"A", "ĀĂĄ"},
    {"a", "āăą"},
    {"C", "ĆĈĊČ"},
    {"c", "ćĉċč"},
    {"D", "ĎĐ"},
    {"d", "ďđ"},
    {"E", "ĒĔĖĘĚ"},
    {"e", "ēĕėęě"},
    {"G", "ĜĞĠĢ"},
    {"g", "ĝğġģ"},
    {"H", "ĤĦ"},
    {"h", "ĥħ"},
    {"I", "ĨĪĬĮİ"},
    {"i", "ĩīĭįı"},
    {"J", "Ĵ"},
    {"j", "ĵ"},
    {"K", "Ķ"},
    {"k", "ķ"},
    {"L", "ĹĻĽĿŁ"},
    {"l", "ĺļľŀł"},
    {"N", "ŃŅŇ"},
    {"n", "ńņň"},
    {"O", "ŌŎŐ"},
    {"o", "ōŏő"},
    {"R", "ŔŖŘ"},
    {"r", "ŕŗř"},
    {"S", "ŚŜŞŠȘ"},
    {"s", "śŝşšș"},
    {"T", "ŢŤŦȚ"},
    {"t", "ţťŧț"},
    {"U", "ŨŪŬŮŰŲ"},
    {"u", "ũūŭůűų"},
    {"W", "Ŵ"},
    {"w", "ŵ"},
    {"Y", "ŶŸ"},
    {"y", "ŷ"},
    {"Z", "ŹŻŽ"},
    {"z", "źżž"},
    {"IJ", "Ĳ"},
    {"ij", "ĳ"},
    {"OE", "Œ"},
    {"oe", "œ"},
    {"ff", "ﬀ"},
    {"fi", "ﬁ"},
    {"fl", "ﬂ"},
    {"'", "‘’‚′"},
    {"\"", "“”„″"},
    {"-", "‐‑‒–—―−"},
    // Other signs.
    {"<", "‹"},
    {">", "›"},
    {"/", "⁄"},
    {"*", "•"},
    {"...", "…"},
    {"TM", "™"},
    {"o/oo", "‰"},
    {" ", "\u2002\u2003\u2009\u202F"},
};

std::string LookAlikeOf(std::string_view character) {
    for (const auto& [plain, characters] : kLookAlikes) {
        if (characters.find(character) != characters.npos) return std::string(plain);
    }
    return "";
}

// The first character of a text, which is not empty.
std::string_view FirstOf(std::string_view utf8) {
    size_t length = 1;
    while (uint8_t(utf8[0]) >= 0xC0 && length < utf8.size() && (uint8_t(utf8[length]) & 0xC0) == 0x80)
        length++;
    return utf8.substr(0, length);
}

} // namespace

std::string LookAlike(char32_t character) {
    std::string utf8;
    AppendUtf8(&utf8, character);
    return LookAlikeOf(utf8);
}

std::string FromUtf8Loosely(std::string_view utf8, bool* complete) {
    std::string text;
    if (complete) *complete = true;
    while (!utf8.empty()) {
        const std::string_view character = FirstOf(utf8);
        utf8.remove_prefix(character.size());
        bool exact = false;
        const std::string own = FromUtf8(character, &exact);
        const std::string plain = exact || character.size() == 1 ? "" : LookAlikeOf(character);
        text += plain.empty() ? own : plain;
        if (complete && plain.empty() && !exact) *complete = false;
    }
    return text;
}

} // namespace platform
