/*
 * Gives the codes of a composite font a form that the printer can show, in one of two ways. When
 * glyphs are sent, NumberGlyphs gives each shown code a place in a simple font, and DownloadParts
 * sends these simple fonts. When the printer has Japanese fonts of its own, ToShiftJIS finds the
 * codes there, and WriteCompositeFont defines those fonts under the names that pages select. Both
 * ways describe a place as a PrinterCode, whose part number PartName turns into a font name.
 */
#include "fonts/cmap/cmap.h"
#include "fonts/printer/printer_fonts.h"
#include "print/fonts/fonts.h"

#include <algorithm>
#include <vector>

namespace print {
namespace {

// The length is part of a code, so that codes with the same number but different lengths stay
// apart: the byte 20 becomes 0x100000020, and the bytes 00 20 become 0x200000020. Only the first
// equals kSpace.
constexpr int kLengthShift = 32;
constexpr Code kSpace = Code(1) << kLengthShift | ' '; // the only code that word spacing widens

// --- The printer's Japanese fonts ------------------------------------------------------------

constexpr int kExtendedPart = 3;

// One row per supported encoding: the CMap of the document's font, and the two Shift-JIS CMaps
// that replace it. Horizontal encodings lead to horizontal CMaps and vertical ones to vertical
// CMaps.
struct JapaneseCMaps {
    RTAtom ofDocument, plain, extended;
};
constexpr JapaneseCMaps kJapaneseCMaps[] = {
    {atom::Identity_H, atom::pv83_RKSJ_H, atom::Ext_RKSJ_H},
    {atom::ms90_RKSJ_H, atom::pv83_RKSJ_H, atom::Ext_RKSJ_H},
    {atom::Identity_V, atom::RKSJ_V, atom::Ext_RKSJ_V},
    {atom::ms90_RKSJ_V, atom::RKSJ_V, atom::Ext_RKSJ_V},
};

// Returns null for a font that is not Japan1 or whose encoding has no row in the table.
// NeedsShiftJIS and WriteCompositeFont use this result to choose the way a font is handled.
const JapaneseCMaps* JapaneseCMapsOf(PDFont* font) {
    if (PDFontGetCIDSystemInfo(font) != atom::Japan1) return nullptr;
    const auto* found =
        std::ranges::find(kJapaneseCMaps, PDFontGetEncodingAtom(font), &JapaneseCMaps::ofDocument);
    return found == std::end(kJapaneseCMaps) ? nullptr : found;
}

// Adds the characters of the CMap `name`, with their codes, to `byCharacter`. Characters that are already
// there keep their codes.
void AddCodesOf(RTAtom name, uint16_t part, std::unordered_map<uint32_t, PrinterCode>* byCharacter) {
    const std::shared_ptr<const PDCMap> cmap = PDAcquireCMapByName(name);
    // Tries the values up to 0xFF as one byte and the others as two. Because `insert` keeps an
    // existing entry, the lowest code wins if several codes give the same character.
    for (uint32_t value = 0; value <= 0xFFFF; value++) {
        const uint8_t bytes[] = {uint8_t(value >> 8), uint8_t(value)};
        const int length = value > 0xFF ? 2 : 1;
        const PDCode code = cmap->Decode(bytes + 2 - length, length);
        // The length check rejects a pair of bytes whose first byte is already a complete code,
        // which would otherwise be noted as a two-byte code.
        if (code.kind == PDCode::kCID && code.length == length)
            byCharacter->insert({code.value, {part, uint16_t(value)}});
    }
}

// For object 5 with the font X this writes, for example, "/N5 (X-83pv-RKSJ-H) /83pv-RKSJ-H [ (X) ]
// [ /Serif ] TZzero". The two arrays have one entry for each descendant font, and are left out if
// there is none.
void WriteDefinition(RTStm* stm, PDFont* font, int part, const char* cmap, bool ignoreAlias) {
    const int32_t count = PDFontGetDescCnt(font);
    const PDFont* first = count > 0 ? PDFontGetDescendant(font, 0) : font;
    const std::string name = PartName(font, part), composite = PrinterNameOf(first, ignoreAlias) + "-" + cmap;
    PSPrintf(stm, "%%PDF_BeginEncoding: %s ", name.c_str());
    WriteCommentString(stm, composite);
    PSPrintf(stm, "\n/%s %S ", name.c_str(), composite.c_str());
    WriteName(stm, cmap);
    if (count > 0) {
        PSWriteCString(stm, " [ ");
        for (int32_t i = 0; i < count; i++)
            PSPrintf(stm, "%S ", PrinterNameOf(PDFontGetDescendant(font, i), ignoreAlias).c_str());
        PSWriteCString(stm, "] [ ");
        for (int32_t i = 0; i < count; i++)
            PSWriteCString(stm, PDFontGetFlags(first) ? "/Serif " : "/SansSerif ");
        PSPutChar(stm, ']');
    }
    PSPrintf(stm, " TZzero\n");
}

} // namespace

// The bytes 01 41, read as one code, give 0x200000141.
Code TakeCode(const PDCodeDecoder& decoder, const uint8_t** text, int* length) {
    const int32_t bytes = decoder.CodeLength(*text, *length);
    Code code = 0;
    for (int32_t i = 0; i < bytes; i++) code = code << 8 | *(*text)++;
    *length -= bytes;
    return Code(bytes) << kLengthShift | code;
}

// Reverses TakeCode, with the highest byte first. The stored length brings back leading zeros:
// 0x200000020 gives the bytes 00 20.
std::string BytesOf(Code code) {
    std::string bytes;
    for (int i = int(code >> kLengthShift); i-- > 0;) bytes += char(code >> 8 * i);
    return bytes;
}

// For object 5, part 0 is "N5" and part 3 is "N5QJ3".
std::string PartName(PDFont* font, int part) {
    return NameOf(PDFontGetLumObj(font)) + (part == 0 ? "" : "QJ" + std::to_string(part));
}

// Divides the glyphs of a composite font into parts, which are simple fonts, and gives each glyph a code in
// its part. A part has up to 255 glyphs with the codes 33 to 255, and then 0 to 31. The code 32 is only for
// the space character, because word spacing applies to this code.
PrinterCodes NumberGlyphs(const Codes& shown) {
    constexpr int kGlyphsInPart = 255;
    PrinterCodes codes;
    int count = 0;
    for (const Code code : shown) {
        // The space goes to part 0 and is not counted, so it takes no place from another glyph.
        // For the others, count 0 gives code 33, count 223 wraps around to code 0, count 254 gives
        // code 31, and count 255 starts part 1 at code 33.
        codes[code] = code == kSpace ? PrinterCode{0, ' '}
                                     : PrinterCode{uint16_t(count / kGlyphsInPart),
                                                   uint8_t(' ' + 1 + count % kGlyphsInPart)};
        count += code != kSpace;
    }
    return codes;
}

void DownloadParts(RTStm* stm, PDFont* font, const PrinterCodes& codes) {
    std::vector<FSCodeTable> parts;
    for (const auto& [code, place] : codes) {
        // The map has no order, so a high part can come first, and the vector grows as needed
        // without ever shrinking.
        parts.resize(std::max(parts.size(), size_t(place.part) + 1));
        parts[place.part][place.value] = BytesOf(code);
    }
    for (size_t part = 0; part < parts.size(); part++)
        FSDownloadGlyphs(font, parts[part], PartName(font, int(part)).c_str(), stm);
}

bool NeedsShiftJIS(PDFont* font) { return JapaneseCMapsOf(font) != nullptr; }

// The geta mark, the Japanese sign for a missing character, replaces characters that neither of the printer's
// two fonts has.
PrinterCodes ToShiftJIS(PDFont* font, const Codes& shown) {
    // Requires that NeedsShiftJIS is true for the font, because the table row is used without a
    // check.
    constexpr PrinterCode kGetaMark = {0, 0x81AC};
    const JapaneseCMaps& cmaps = *JapaneseCMapsOf(font);
    std::unordered_map<uint32_t, PrinterCode> byCharacter;
    // The plain font goes first, so a character that both fonts have is taken from part 0, and the
    // extended font serves only the rest.
    AddCodesOf(cmaps.plain, 0, &byCharacter);
    AddCodesOf(cmaps.extended, kExtendedPart, &byCharacter);
    PrinterCodes codes;
    for (const Code code : shown) {
        const std::string bytes = BytesOf(code);
        const PDCode decoded = PDFontGetEncoding(font).decoder->Decode(
            reinterpret_cast<const uint8_t*>(bytes.data()), int32_t(bytes.size()));
        const auto found = byCharacter.find(decoded.value);
        codes[code] = found == byCharacter.end() ? kGetaMark : found->second;
    }
    return codes;
}

void WriteCompositeFont(RTStm* stm, PDFont* font, bool ignoreAlias) {
    if (const JapaneseCMaps* cmaps = JapaneseCMapsOf(font)) {
        WriteDefinition(stm, font, 0, RTAtomGetString(cmaps->plain), ignoreAlias);
        WriteDefinition(stm, font, kExtendedPart, RTAtomGetString(cmaps->extended), ignoreAlias);
    } else {
        const char* cmap = PDFontGetEncodingName(font);
        WriteDefinition(stm, font, 0, cmap ? cmap : "Identity-H", ignoreAlias);
    }
}

} // namespace print
