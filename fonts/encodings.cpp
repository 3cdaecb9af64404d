#include "fonts/encodings.h"

#include "support/atom.h"
#include "support/util.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <memory>
#include <string_view>
#include <unordered_map>

namespace {

struct FreeResource {
    void operator()(char* data) const { RTFreeResourceData(data); }
};
using ResourceText = std::unique_ptr<char, FreeResource>;

ResourceText LoadText(int32_t resource) {
    int32_t size = 0;
    return ResourceText(static_cast<char*>(RTLoadOwnResourceData(resource, &size)));
}

// Reads an encoding from a text with decimal codes and glyph names. A name without a code has the next code.
// The result points into `text`.
PDGlyphNames ReadEncoding(char* text) {
    PDGlyphNames names = {};
    int code = -1;
    char* rest = nullptr;
    for (char* word = strtok_r(text, "/ \t\r\n", &rest); word; word = strtok_r(nullptr, "/ \t\r\n", &rest)) {
        if (RTisdigit(*word))
            code = std::atoi(word) - 1;
        else if (++code >= 0 && code < 256)
            names[size_t(code)] = word;
    }
    return names;
}

struct Encoding {
    ResourceText text;
    PDGlyphNames names = {};
};
std::unique_ptr<Encoding> encodings[resource::ExpertEncoding + 1];

// The list of glyph names. An empty line divides it into two parts: the usual names, and the rare ones in the
// order of their bytes. Hashing the rare names would take longer than reading a small document.
struct GlyphList {
    ResourceText text; // the names below point to this text
    std::unordered_map<std::string_view, uint32_t> unicodes;
    std::unordered_map<uint32_t, const char*> names;
    std::string_view rare; // lines with a name and its hexadecimal Unicode value
};

const GlyphList& Glyphs() {
    static const GlyphList list = [] {
        GlyphList glyphs = {LoadText(resource::GlyphNames), {}, {}, {}};
        char* usual = glyphs.text.get();
        if (char* end = usual ? std::strstr(usual, "\n\n") : nullptr) {
            *end = 0;
            glyphs.rare = end + 2;
        }
        char* rest = nullptr;
        for (char* name = usual ? strtok_r(usual, " \n", &rest) : nullptr; name;
             name = strtok_r(nullptr, " \n", &rest)) {
            const char* value = strtok_r(nullptr, " \n", &rest);
            if (!value) break;
            const auto unicode = uint32_t(std::strtoul(value, nullptr, 16));
            glyphs.unicodes.emplace(name, unicode);
            glyphs.names.emplace(unicode, name);
        }
        return glyphs;
    }();
    return list;
}

// Returns the Unicode value of a name in the list, or 0 if the list does not have this name.
uint32_t FindInList(std::string_view name) {
    const GlyphList& glyphs = Glyphs();
    if (auto found = glyphs.unicodes.find(name); found != glyphs.unicodes.end()) return found->second;
    for (std::string_view lines = glyphs.rare; !lines.empty();) {
        const size_t start = lines.rfind('\n', lines.size() / 2) + 1; // 0 in the first line
        const size_t end = lines.find('\n', start), space = lines.find(' ', start);
        const int order = name.compare(lines.substr(start, space - start));
        if (order == 0) return uint32_t(std::strtoul(lines.data() + space, nullptr, 16));
        lines = order < 0 ? lines.substr(0, start) : lines.substr(end + 1);
    }
    return 0;
}

// Returns the hexadecimal number that follows the prefix of a glyph name, for example 0x20AC for "uni20AC".
// `prefix` is the length of the prefix. Reads up to `most` characters after the prefix. Returns 0 if the name
// has fewer than `fewest` characters there, or if one of the characters read is not 0 to 9 or A to F.
uint32_t HexName(std::string_view name, size_t prefix, size_t fewest, size_t most) {
    const std::string_view digits = name.substr(prefix);
    if (digits.size() < fewest) return 0;
    uint32_t value = 0;
    for (char c : digits.substr(0, most)) {
        if (!RTisdigit(c) && !(c >= 'A' && c <= 'F')) return 0;
        value = value << 4 | uint32_t(RTisdigit(c) ? c - '0' : c - 'A' + 10);
    }
    return value;
}

} // namespace

const PDGlyphNames& PDEncodeLoadEnc(int32_t resource) {
    std::unique_ptr<Encoding>& encoding = encodings[resource];
    if (!encoding) {
        encoding = std::make_unique<Encoding>();
        encoding->text = LoadText(resource);
        if (encoding->text) encoding->names = ReadEncoding(encoding->text.get());
    }
    return encoding->names;
}

const char* const* PDGetPDFDocEncoding() { return PDEncodeLoadEnc(resource::PDFDocEncoding).data(); }

int32_t PDEncodingByName(RTAtom name) {
    if (name == atom::MacRomanEncoding) return resource::MacRomanEncoding;
    if (name == atom::MacExpertEncoding) return resource::MacExpertEncoding;
    if (name == atom::WinAnsiEncoding) return resource::WinAnsiEncoding;
    if (name == atom::PDFDocEncoding) return resource::PDFDocEncoding;
    return std::string_view(RTAtomGetString(name)) == "StandardEncoding" ? int32_t(resource::StandardEncoding)
                                                                         : -1;
}

RTBool PDFontEncodingsInit() {
    for (int32_t resource : {resource::PDFDocEncoding, resource::MacRomanEncoding, resource::WinAnsiEncoding,
                             resource::StandardEncoding})
        if (!PDEncodeLoadEnc(resource)['A']) return false;
    return true;
}

void PDFontEncodingsShutdown() {
    for (auto& encoding : encodings) encoding.reset();
}

RTBool PDFontHostTablesInit(int16_t* toHost, int16_t* fromHost) {
    const PDGlyphNames& document = PDEncodeLoadEnc(resource::PDFDocEncoding);
    const PDGlyphNames& host = PDEncodeLoadEnc(resource::HostEncoding);
    auto fill = [](const PDGlyphNames& from, const PDGlyphNames& to, int16_t* table) {
        std::unordered_map<std::string_view, int16_t> codes;
        for (size_t code = 0; code < 256; code++)
            if (to[code]) codes.emplace(to[code], code);
        for (size_t code = 0; code < 256; code++) {
            table[code] = -1;
            if (code < ' ') table[code] = int16_t(code); // control characters such as line ends and tabs
            if (!from[code]) continue;
            if (auto same = codes.find(from[code]); same != codes.end()) table[code] = same->second;
        }
    };
    fill(document, host, toHost);
    fill(host, document, fromHost);
    return document['A'] && host['A'];
}

uint32_t PDUnicodeOfGlyphName(const char* name) {
    std::string_view text = name;
    if (const uint32_t found = FindInList(text)) return found;
    if (size_t end = text.find_first_of("._"); end != text.npos && end > 0) {
        text = text.substr(0, end);
        if (const uint32_t found = FindInList(text)) return found;
    }
    if (text.starts_with("uni")) return HexName(text, 3, 4, 4);
    if (text.starts_with("u")) return HexName(text, 1, 4, 6);
    return 0;
}

const char* PDGlyphNameOfUnicode(uint32_t unicode) {
    const GlyphList& glyphs = Glyphs();
    auto found = glyphs.names.find(unicode);
    return found == glyphs.names.end() ? nullptr : found->second;
}
