#include "plugins/forms/base/text.h"

#include "docmodel/text/host_encoding.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"
#include "plugins/forms/base/entries.h"
#include "plugins/web/support/resources.h"
#include "support/extensions/support_tables.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <vector>

namespace forms {
namespace {

constexpr int kStringYes = 19, kStringNo = 20;

constexpr std::string_view kUnicodeMark = "\xFE\xFF";
// The escape character in a name. After it, there are four hexadecimal digits, which are the code of a
// character in Unicode. PDFDocEncoding does not use the code of the escape character itself.
constexpr char kEscape = '\x7F';
constexpr size_t kDigits = 4, kEscapeLength = 1 + kDigits;

// Consecutive codes whose characters in PDFDocEncoding differ from the first 256 characters of Unicode.
struct Run {
    int firstCode;
    std::u16string_view characters;
};
constexpr Run kSpecialRuns[] = {
    {24, u"˘ˇˆ˙˝˛˚˜"},
    {128, u"•†‡…—–ƒ⁄‹›−‰„“”‘’‚™ﬁﬂŁŒŠŸŽıłœšž"},
    {160, u"€"},
};

char16_t CharacterOf(uint8_t code) {
    for (const Run& run : kSpecialRuns) {
        const size_t index = size_t(code - run.firstCode);
        if (index < run.characters.size()) return run.characters[index];
    }
    return code;
}

std::optional<char> DocEncodingCode(char16_t character) {
    constexpr char16_t kNoBreakSpace = 0xA0, kSoftHyphen = 0xAD;
    if (character == kNoBreakSpace) return ' ';
    if (character == kSoftHyphen) return '-';
    if (character < 24 || (character >= ' ' && character < 0x7F) || (character > 0xA0 && character <= 0xFF))
        return char(character);
    for (const Run& run : kSpecialRuns) {
        const size_t index = run.characters.find(character);
        if (index != run.characters.npos) return char(run.firstCode + index);
    }
    return {};
}

bool HasExactly(std::optional<char> code, char16_t character) {
    return code && CharacterOf(*code) == character;
}

char Similar(char16_t character) {
    const std::string plain = platform::LookAlike(character);
    return plain.size() == 1 ? plain[0] : '?';
}

std::string Escape(uint16_t code, int digits) {
    char escape[8];
    std::snprintf(escape, sizeof escape, "#%0*X", digits, code);
    return escape;
}

std::u16string FromDocEncoding(std::string_view text) {
    std::u16string characters;
    for (uint8_t code : text) characters += CharacterOf(code);
    return characters;
}

std::u16string Characters(std::string_view bytes) {
    if (!bytes.starts_with(kUnicodeMark)) return FromDocEncoding(bytes);
    std::u16string characters;
    for (size_t i = kUnicodeMark.size(); i + 1 < bytes.size(); i += 2)
        characters += char16_t(uint8_t(bytes[i]) << 8 | uint8_t(bytes[i + 1]));
    return characters;
}

// Returns the bytes for a string object with these characters. The bytes are in Unicode if PDFDocEncoding
// lacks one of the characters, or if the bytes in PDFDocEncoding would be taken for Unicode.
std::string Encode(std::u16string_view characters) {
    std::string text, unicode(kUnicodeMark);
    for (char16_t character : characters) {
        const std::optional<char> code = DocEncodingCode(character);
        if (HasExactly(code, character)) text += *code;
        unicode += {char(character >> 8), char(character)};
    }
    return text.size() == characters.size() && !text.starts_with(kUnicodeMark) ? text : unicode;
}

// Converts the bytes of a string object to PDFDocEncoding. `missing` returns the replacement for a character
// that has no code.
template <class Missing> std::string Decode(const std::string& bytes, Missing missing) {
    if (!bytes.starts_with(kUnicodeMark)) return bytes;
    std::string text;
    for (char16_t character : Characters(bytes)) {
        if (const std::optional<char> code = DocEncodingCode(character))
            text += *code;
        else
            text += missing(character);
    }
    return text;
}

} // namespace

std::string StringBytes(LumObj string) {
    if (!IsString(string)) return {};
    int32_t length;
    const uint8_t* bytes = LumStringValue(string, &length);
    return {reinterpret_cast<const char*>(bytes), size_t(length)};
}

std::string StringText(LumObj string) { return Decode(StringBytes(string), Similar); }

std::string StringAsName(LumObj string) {
    const std::string bytes = StringBytes(string);
    if (!IsUnicode(bytes)) return bytes;
    std::string name;
    for (char16_t character : Characters(bytes)) {
        const std::optional<char> code = DocEncodingCode(character);
        if (HasExactly(code, character))
            name += *code;
        else
            name += kEscape + Escape(character, kDigits).substr(1);
    }
    return name;
}

std::string NameAsString(std::string_view name) {
    if (name.find(kEscape) == name.npos) return std::string(name);
    std::u16string characters;
    while (!name.empty()) {
        const char* const digits = name.data() + 1;
        uint16_t escaped = 0;
        const bool isEscaped = name[0] == kEscape && name.size() >= kEscapeLength &&
                               std::from_chars(digits, digits + kDigits, escaped, 16).ptr == digits + kDigits;
        characters += isEscaped ? char16_t(escaped) : CharacterOf(name[0]);
        name.remove_prefix(isEscaped ? kEscapeLength : 1);
    }
    return Encode(characters);
}

std::string NameFromOldData(std::string name) {
    for (size_t at = name.find('#'); at != name.npos; at = name.find('#', at + 1)) {
        const size_t end = std::min(name.find_first_not_of("0123456789ABCDEF", at + 1), name.size());
        if (end >= at + kEscapeLength) name[at] = kEscape;
    }
    return name;
}

size_t NameLength(std::string_view name) {
    const auto escaped = size_t(std::ranges::count(name, kEscape));
    return name.size() < escaped * kEscapeLength ? name.size() : name.size() - escaped * kDigits;
}

std::string ShownName(std::string_view name) {
    std::string utf8;
    for (const char16_t character : Characters(NameAsString(name))) platform::AppendUtf8(&utf8, character);
    return platform::TextShownAs(utf8);
}

bool FitsDocEncoding(LumObj string) {
    bool fits = true;
    Decode(StringBytes(string), [&](char16_t) {
        fits = false;
        return '?';
    });
    return fits;
}

bool IsUnicode(std::string_view bytes) { return bytes.starts_with(kUnicodeMark); }

LumObj NewString(LumDoc* doc, std::string_view text) {
    return LumNewString(doc, false, text.data(), int32_t(text.size()));
}

// Converts a text with `translate`, which returns blanks for some characters that the target encoding lacks.
// These are replaced by what `missing` returns. Line ends and tabs are kept.
template <class Missing>
static std::string Translate(const std::string& text, void (*translate)(const void*, void*, int32_t),
                             Missing missing) {
    std::string same(text.size(), ' '), result;
    translate(text.data(), same.data(), int32_t(text.size()));
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\r' || text[i] == '\n' || text[i] == '\t')
            result += text[i];
        else if (same[i] == ' ' && text[i] != ' ')
            result += missing(text[i]);
        else
            result += same[i];
    }
    return result;
}

std::string ToHost(std::string text) {
    return Translate(text, PDXlateToHost, [](uint8_t code) {
        const std::string plain = platform::LookAlike(CharacterOf(code)); // several letters for a ligature
        return plain.empty() ? "?" : plain;
    });
}

std::string FromHost(std::string text) {
    return Translate(text, PDXlateToPDFDocEnc, [](char code) {
        const char16_t character = char16_t(platform::ToUnicode({&code, 1}));
        return DocEncodingCode(character).value_or(Similar(character));
    });
}

// Returns `text` as the bytes of a string object, but takes unchanged characters from `string`, the old
// bytes. The editor's encoding lacks some characters, so `text` may have only similar ones in their place.
//
// To find the unchanged characters, the function compares both texts from the beginning, and then from the
// end. It skips line ends, because an editor changes them.
std::string EditedString(const std::string& string, const std::string& text, size_t changedAt) {
    const auto isLineEnd = [](char16_t character) { return character == '\r' || character == '\n'; };
    std::u16string edited = FromDocEncoding(text), old = Characters(string);
    std::vector<std::u16string> shown; // what the editor shows for each old character
    for (const char code : Decode(string, Similar))
        shown.push_back(FromDocEncoding(FromHost(ToHost(std::string(1, code)))));
    size_t oldDone = 0, editedDone = 0; // the characters that were matched in the first pass
    for (int pass = 0; pass < 2; pass++) {
        size_t i = 0, j = 0;
        size_t end = pass == 0 ? std::min(changedAt, edited.size()) : edited.size() - editedDone;
        while (i + oldDone < old.size() && j < end) {
            const size_t length = shown[i].size();
            if (isLineEnd(shown[i][0]))
                i++;
            else if (isLineEnd(edited[j]))
                j++;
            else if (j + length <= end && edited.compare(j, length, shown[i]) == 0) {
                edited.replace(j++, length, 1, old[i++]);
                end -= length - 1;
            } else
                break;
        }
        oldDone = i, editedDone = j;
        for (std::u16string* characters : {&edited, &old}) std::ranges::reverse(*characters);
        std::ranges::reverse(shown);
        for (std::u16string& characters : shown) std::ranges::reverse(characters);
    }
    return Encode(edited);
}

std::string WithoutSoftBreaks(const std::string& text) {
    std::string result;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] != '\n' || i == 0 || (text[i - 1] != ' ' && text[i - 1] != '\r')) result += text[i];
    }
    return result;
}

std::string_view WithoutBlankEnd(std::string_view text) {
    return text.substr(0, text.find_last_not_of(" \t\r\n") + 1);
}

std::string NumberText(Fixed number, int16_t decimals) {
    char buffer[32];
    RTHFTClientFixedToCString(number, buffer, sizeof buffer, decimals);
    return buffer;
}

std::string NameToken(RTAtom name) {
    std::string token = "/";
    for (uint8_t byte : std::string_view(RTAtomGetString(name))) {
        const bool plain = byte > ' ' && byte < 0x7F && !std::strchr("#%()/<>[]{}", byte);
        token += plain ? std::string(1, char(byte)) : Escape(byte, 2);
    }
    return token;
}

std::string LoadText(int id) { return PlugSupLoadString(id); }

std::string FormsValueToText(LumObj value) {
    switch (LumObjGetType(value)) {
    case kLumInteger: return std::to_string(LumIntegerValue(value));
    case kLumFixed: return NumberText(LumFixedValue(value), 9);
    case kLumBoolean: return FromHost(LoadText(LumBooleanValue(value) ? kStringYes : kStringNo));
    case kLumName: return RTAtomGetString(LumNameValue(value));
    default: return StringText(value);
    }
}

} // namespace forms
