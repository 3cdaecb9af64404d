#include "plugins/forms/base/text.h"

#include "docmodel/text/host_encoding.h"
#include "plugins/forms/base/entries.h"
#include "plugins/web/support/resources.h"
#include "support/extensions/support_tables.h"

#include <cstdio>
#include <cstring>

namespace forms {
namespace {

constexpr int kStringYes = 19, kStringNo = 20;

constexpr std::string_view kUnicodeMark = "\xFE\xFF";

// Where PDFDocEncoding differs from the first 256 characters of Unicode.
struct Run {
    int firstCode;
    std::u16string_view characters;
};
constexpr Run kSpecialRuns[] = {
    {24, u"˘ˇˆ˙˝˛˚˜"},
    {128, u"•†‡…—–ƒ⁄‹›−‰„“”‘’‚™ﬁﬂŁŒŠŸŽıłœšž"},
    {160, u"€"},
};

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

std::string Escape(uint16_t code, int digits) {
    char escape[8];
    std::snprintf(escape, sizeof escape, "#%0*X", digits, code);
    return escape;
}

// `missing` returns what stands for a character without a code.
template <class Missing> std::string Decode(LumObj string, Missing missing) {
    std::string bytes = StringBytes(string);
    if (!bytes.starts_with(kUnicodeMark)) return bytes;
    std::string text;
    for (size_t i = kUnicodeMark.size(); i + 1 < bytes.size(); i += 2) {
        const char16_t character = char16_t(uint8_t(bytes[i]) << 8 | uint8_t(bytes[i + 1]));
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

std::string StringText(LumObj string) {
    return Decode(string, [](char16_t) { return '?'; });
}

std::string StringAsName(LumObj string) {
    return Decode(string, [](char16_t character) { return Escape(character, 4); });
}

bool FitsDocEncoding(LumObj string) {
    bool fits = true;
    Decode(string, [&](char16_t) {
        fits = false;
        return '?';
    });
    return fits;
}

LumObj NewString(LumDoc* doc, std::string_view text) {
    return LumNewString(doc, false, text.data(), int32_t(text.size()));
}

// Line ends and other control characters have no glyphs, and so no translation; they stay as they are.
static std::string Translate(std::string text, void (*translate)(const void*, void*, int32_t)) {
    std::string result(text.size(), ' ');
    translate(text.data(), result.data(), int32_t(text.size()));
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] == '\r' || text[i] == '\n' || text[i] == '\t') result[i] = text[i];
    }
    return result;
}

std::string ToHost(std::string text) { return Translate(std::move(text), PDXlateToHost); }
std::string FromHost(std::string text) { return Translate(std::move(text), PDXlateToPDFDocEnc); }

std::string WithoutSoftBreaks(const std::string& text) {
    std::string result;
    for (size_t i = 0; i < text.size(); i++) {
        if (text[i] != '\n' || i == 0 || (text[i - 1] != ' ' && text[i - 1] != '\r')) result += text[i];
    }
    return result;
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
