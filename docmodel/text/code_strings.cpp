// Converts the text of composite fonts to other encodings. The program itself does not use this file.
#include "docmodel/text/code_strings.h"

#include "docmodel/records.h"
#include "support/atom.h"

#include <algorithm>

namespace {

PDCode Decode(const PDCodeDecoder& decoder, std::string_view text) {
    return decoder.Decode(reinterpret_cast<const uint8_t*>(text.data()), int32_t(text.size()));
}

// Returns the bytes for which a code stands, with the high byte first. A character of a character collection
// has two bytes.
std::string ValueOf(const PDCode& code) {
    if (code.kind == PDCode::kText) return code.text ? std::string(code.text, size_t(code.valueLength)) : "";
    std::string bytes;
    // A character such as 301 becomes the bytes 01 2D. The length of a code is held between 0 and
    // 4, so the loop never shifts by more than 24 bits.
    const int length = code.kind == PDCode::kCode ? std::clamp(code.valueLength, 0, 4) : 2;
    for (int i = length; i-- > 0;) bytes += char(code.value >> 8 * i);
    return bytes;
}

struct Converted {
    std::string bytes;
    int font;
    size_t length; // the length of the code in the text
};

// Converts only the first code of `text`. The font comes from the last decoder that ran, but the
// length always comes from the first one, because it counts bytes of `text`.
Converted ConvertFirst(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view text) {
    const PDCode code = Decode(decoder, text);
    std::string bytes = ValueOf(code);
    // A code without a value leaves nothing for the second decoder, so the first decoder's font
    // stands.
    if (!second || bytes.empty()) return {bytes, code.font, size_t(code.length)};
    const PDCode result = Decode(*second, bytes);
    return {ValueOf(result), result.font, size_t(code.length)};
}

} // namespace

std::string PDEncodeXLateString(const PDCodeDecoder& decoder, const PDCodeDecoder* second,
                                std::string_view text) {
    std::string result;
    // The loop relies on the decoder to use at least one byte for each code. Otherwise `text`
    // would never become empty.
    while (!text.empty()) {
        const Converted code = ConvertFirst(decoder, second, text);
        result += code.bytes;
        text.remove_prefix(code.length);
    }
    return result;
}

int PDEncodeDecodeString(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view* text,
                         size_t room, std::string* piece) {
    int font = -1;
    piece->clear();
    while (!text->empty()) {
        const Converted code = ConvertFirst(decoder, second, *text);
        // `font` is still -1 at the first code, which is therefore taken even if it exceeds
        // `room`. Leaving before remove_prefix keeps the rejected code for the next call. With a
        // room of 2, "a" and "b" fit, but "c" would make 3 bytes and waits.
        if (font >= 0 && (code.font != font || piece->size() + code.bytes.size() > room)) break;
        font = code.font;
        *piece += code.bytes;
        text->remove_prefix(code.length);
    }
    return font;
}

// --- Substitutes for composite fonts -------------------------------------------------------

static bool IsOneOf(RTAtom name, std::initializer_list<std::string_view> names) {
    return name != kNoAtom && std::ranges::find(names, RTAtomGetString(name)) != names.end();
}

// An encoding outside this list, such as Identity-H, or one without a name gives true.
RTBool PDEncodeNeedsRomanSubstFont(const PDFont* font) {
    return !IsOneOf(PDFontGetEncodingAtom(font),
                    {"GB-EUC-H",   "GB-EUC-V",    "GBpc-EUC-H",  "ETen-B5-H",   "ETen-B5-V",  "CNS-EUC-H",
                     "CNS-EUC-V",  "90ms-RKSJ-H", "90ms-RKSJ-V", "Add-RKSJ-H",  "Add-RKSJ-V", "Ext-RKSJ-H",
                     "Ext-RKSJ-V", "RKSJ-H",      "RKSJ-V",      "Hojo-EUC-H",  "Hojo-EUC-V", "KSC-EUC-H",
                     "KSC-EUC-V",  "KSCms-UHC-H", "KSCms-UHC-V", "KSC-Johab-H", "KSC-Johab-V"});
}

RTAtom PDEncodeGetPropRomanKey(const PDFont* font) {
    const RTAtom collection = PDFontGetCIDSystemInfo(font);
    if (collection == atom::Japan1) return atom::Proportional;
    return IsOneOf(collection, {"Adobe-Korea1", "Adobe-GB1", "Adobe-CNS1"}) ? atom::Alphabetic
                                                                            : atom::Default;
}

int32_t PDEncodeGetSubstCMapName(const PDFont* font, const char* suffix, char* buffer, int32_t size) {
    const RTAtom collection = PDFontGetCIDSystemInfo(font);
    const std::string name =
        std::string(collection == kNoAtom ? "" : RTAtomGetString(collection)) + "-H-" + suffix;
    // The comparison is strict: the 19 bytes of "Adobe-Japan1-H-Host" are written only if `size`
    // is at least 21. The length is returned either way, so the caller can tell whether the name
    // was written.
    if (std::ssize(name) + 1 < size) PDCopyText(name, buffer, size);
    return int32_t(name.size());
}
