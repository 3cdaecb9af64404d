#include "docmodel/text/host_encoding.h"

#include "docmodel/records.h"
#include "docmodel/text/text_utf8.h"
#include "fonts/encodings.h"
#include "platform/control/files/shown_names.h"
#include "platform/control/text/code_page.h"
#include "platform/control/text/look_alikes.h"

#include <algorithm>
#include <cstring>
#include <string>

// --- Single bytes --------------------------------------------------------------------

static char32_t CharacterOf(uint8_t code) {
    const char* name = PDGetPDFDocEncoding()[code];
    return name ? PDUnicodeOfGlyphName(name) : 0;
}

// Converts a character from PDFDocEncoding to the system's encoding. If the system's encoding lacks the
// character, returns characters that look like it, or a space.
static std::string ToHost(uint8_t code) {
    const int16_t same = PDGetGlobals()->toHost[code];
    if (same >= 0) return {char(same)};
    const std::string plain = platform::LookAlike(CharacterOf(code));
    return plain.empty() ? " " : plain;
}

void PDXlateToHost(const void* in, void* out, int32_t length) {
    auto* from = static_cast<const uint8_t*>(in);
    for (int32_t i = 0; i < length; i++) {
        const std::string text = ToHost(from[i]);
        static_cast<char*>(out)[i] = text.size() == 1 ? text[0] : ' ';
    }
}

void PDXlateToPDFDocEnc(const void* in, void* out, int32_t length) {
    auto* from = static_cast<const uint8_t*>(in);
    for (int32_t i = 0; i < length; i++) {
        const int16_t same = PDGetGlobals()->fromHost[from[i]];
        static_cast<uint8_t*>(out)[i] = same < 0 ? ' ' : uint8_t(same);
    }
}

// --- Texts of both kinds -----------------------------------------------------------------

namespace {

// Returns the UTF-16 units of a text that begins with FE FF, or with FF FE if low bytes come first.
std::u16string ReadUnicode(std::string_view text) {
    const size_t high = text.starts_with('\xFF');
    std::u16string units;
    for (size_t i = 2; i + 1 < text.size(); i += 2)
        units += char16_t(uint8_t(text[i + high]) << 8 | uint8_t(text[i + 1 - high]));
    // Remove the names of languages, such as "deDE". A name is between two ESC characters, and each of its
    // units contains two letters.
    for (size_t start; (start = units.find(0x1B)) != units.npos;) {
        const size_t end = units.find(0x1B, start + 1);
        units.erase(start, end != units.npos && end - start <= 3 ? end - start + 1 : 2);
    }
    return units;
}

std::u32string Characters(const std::u16string& units) {
    const auto isHalf = [](char16_t unit, int first) { return (unit & 0xFC00) == first; };
    std::u32string characters;
    for (size_t i = 0; i < units.size(); i++) {
        char32_t character = units[i];
        if (isHalf(units[i], 0xD800) && i + 1 < units.size() && isHalf(units[i + 1], 0xDC00))
            character = 0x10000 + ((character - 0xD800) << 10) + (units[++i] - 0xDC00);
        else if (isHalf(units[i], 0xD800) || isHalf(units[i], 0xDC00))
            character = 0xFFFD;
        characters += character;
    }
    return characters;
}

// Returns whether a character is visible. This is false for most spaces, for control characters, and for
// characters that only control the layout of others.
bool HasShape(char32_t character) {
    constexpr std::pair<char32_t, char32_t> kWithout[] = {
        {0, 0x1F},        {0x7F, 0x9F},     {0x2000, 0x200F}, {0x2028, 0x202F}, {0x205F, 0x206F},
        {0x3000, 0x3000}, {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFF0, 0xFFFF}};
    return std::ranges::none_of(
        kWithout, [=](const auto& range) { return character >= range.first && character <= range.second; });
}

// Returns whether a character could be a letter. A letter must not be replaced by a similar character,
// because it could lose its accent. Quotation marks, dashes and symbols from U+2000 on may be replaced.
bool MayBeLetter(char32_t character) { return character > 0 && character < 0x2000; }

std::string ShownAs(char32_t character) {
    std::string utf8;
    platform::AppendUtf8(&utf8, character);
    return platform::TextShownAs(utf8);
}

std::string ToHost(const std::u16string& units) {
    std::string text;
    for (const char32_t character : Characters(units)) {
        std::string bytes = platform::FromUnicode(character);
        if (bytes.empty() && !MayBeLetter(character)) bytes = platform::LookAlike(character);
        if (bytes.empty() && HasShape(character)) bytes = ShownAs(character);
        text += bytes.empty() ? " " : bytes;
    }
    return text;
}

std::string FromHost(std::string_view text) {
    std::string bytes = "\xFE\xFF";
    while (!text.empty()) {
        const size_t length = size_t(platform::CharLength(text));
        const char32_t character = platform::ToUnicode(text.substr(0, length));
        bytes += char(character >> 8);
        bytes += char(character);
        text.remove_prefix(std::min(length, text.size()));
    }
    return bytes;
}

bool IsUnicode(std::string_view text) { return text.starts_with("\xFE\xFF") || text.starts_with("\xFF\xFE"); }

} // namespace

std::string PDTextToHost(std::string_view text) {
    if (IsUnicode(text)) return ToHost(ReadUnicode(text));
    std::string host;
    for (const char code : text) {
        const char32_t character = CharacterOf(uint8_t(code));
        const bool isMissing = PDGetGlobals()->toHost[uint8_t(code)] < 0;
        host += isMissing && MayBeLetter(character) ? ShownAs(character) : ToHost(uint8_t(code));
    }
    return host;
}

std::string PDTextToHost(std::string_view text, size_t most) {
    std::string host = PDTextToHost(text);
    // Characters that the code page lacks can have been replaced by aliases (shown_names.h), which must not
    // be cut. So if a text that is too long has such aliases, a single alias replaces the whole text.
    if (host.size() > most) host = platform::TextShownAs(platform::ShownUtf8(host));
    return host.substr(0, most);
}

int32_t PDXlateToHostEx(const void* in, int32_t length, int32_t* encoding, void* out, int32_t size) {
    const std::string_view stored(static_cast<const char*>(in), size_t(length));
    if (encoding) *encoding = IsUnicode(stored) ? PDGetHostEncoding() : 0;
    const std::string text = PDTextToHost(stored);
    if (out && size > 0) memcpy(out, text.data(), std::min(text.size(), size_t(size)));
    return int32_t(text.size());
}

std::string PDUnicodeToUtf8(const std::string& text) {
    if (!IsUnicode(text)) return text;
    std::string utf8;
    for (const char32_t character : Characters(ReadUnicode(text))) platform::AppendUtf8(&utf8, character);
    return utf8;
}

int32_t PDXlateToPDFDocEncEx(int32_t encoding, const void* in, int32_t length, void* out, int32_t size) {
    std::string text;
    if (encoding) {
        text = FromHost({static_cast<const char*>(in), size_t(length)});
    } else {
        text.resize(size_t(length));
        PDXlateToPDFDocEnc(in, text.data(), length);
    }
    const size_t full = text.size();
    text.append(encoding ? 2 : 1, '\0'); // a zero character, which has two bytes in Unicode
    if (size > 0) memcpy(out, text.data(), std::min(text.size(), size_t(size)));
    return int32_t(full);
}

const char* PDGetLanguage(const char* text) { return IsUnicode(text) ? "ucs" : "pdf"; }

// --- The encoding of the system --------------------------------------------------------------

void PDSetHostEncoding(int32_t encoding, const uint8_t* leadBytes) {
    if (!PDGetGlobals()) return;
    PDGetGlobals()->hostEncoding = encoding;
    PDGetGlobals()->leadBytes = leadBytes;
}

int32_t PDGetHostEncoding() { return PDGetGlobals() ? PDGetGlobals()->hostEncoding : 0; }

int32_t PDIsFirstByte(int32_t encoding, const uint8_t* byte) {
    const bool isHost = encoding != 0 && encoding == PDGetHostEncoding();
    return isHost && PDGetGlobals()->leadBytes ? PDGetGlobals()->leadBytes[*byte] : 0;
}

int32_t PDIsHostFirstByte(const uint8_t* byte) { return PDIsFirstByte(PDGetHostEncoding(), byte); }
