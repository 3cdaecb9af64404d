// Writes the encodings and widths of simple fonts, and sends embedded font programs.
#include "fonts/printer/printer_fonts.h"
#include "print/fonts/fonts.h"

namespace print {
namespace {

// The last operand of the PostScript procedure TZ, which defines a font with a new encoding.
enum Reencoding { kTranslate = -2, kDifferences = -1, kMacRomanVector = 0, kWinAnsiVector = 1 };

void WriteDifferences(RTStm* stm, PDFont* font, const char* const* names) {
    constexpr int kNamesInLine = 6;
    int written = 0;
    for (int code = 0; code < 256; code++) {
        if (!names[code]) continue;
        if (code == 0 || !names[code - 1]) PSPrintf(stm, " %d ", code);
        WriteName(stm, PDFontIsEmbedded(font) ? names[code] : FSNameOnPrinter(font, names[code]));
        if (++written % kNamesInLine == 0) PSWriteCRLF(stm);
    }
    if (written % kNamesInLine != 0) PSWriteCRLF(stm);
}

void WriteTable(RTStm* stm, const int16_t* numbers, int count) {
    constexpr int kNumbersInLine = 18;
    for (int i = 1; i <= count; i++) {
        PSWriteIntSpace(stm, numbers[i - 1]);
        if (i % kNumbersInLine == 0 || i == count) PSWriteCRLF(stm);
    }
}

// Writes the codes or glyph names that describe the new encoding of a font. They are the list operand of the
// PostScript procedure TZ (procsets/pdftext.ps), and can be empty. Returns the last operand of TZ.
Reencoding WriteList(RTStm* stm, PDFont* font, int32_t kind) {
    if (kind == kEncodingTranslated && PDFontGetXlateTable(font)) {
        WriteTable(stm, PDFontGetXlateTable(font), 256);
        return kTranslate;
    }
    if (kind != kEncodingByNames) return kDifferences;
    const int16_t index = PDFontGetEncodingIndex(font);
    if (index == kFontMacRoman) return kMacRomanVector;
    if (index == kFontWinAnsi) return kWinAnsiVector;
    const char* const* names = PDFontGetGlyphNames(font);
    if (names && index != kFontStandard && index != kFontNoEncoding) WriteDifferences(stm, font, names);
    return kDifferences;
}

int32_t EncodingKind(PDFont* font, PDPrintClient* client) {
    if (PDFontGetSubtype(font) == atom::Type3) return kEncodingKept;
    if (client->encodingKind) return client->encodingKind(font, client);
    return PDFontGetEncodingIndex(font) == kFontNoEncoding ? kEncodingKept : kEncodingByNames;
}

} // namespace

std::string PrinterNameOf(const PDFont* font, bool ignoreAlias) {
    char name[100];
    if (ignoreAlias || PDFontGetAlias(font, name, sizeof name) == 0) PDFontGetName(font, name, sizeof name);
    return name;
}

void WriteReencoding(RTStm* stm, PDFont* font, PDPrintClient* client) {
    const int32_t kind = EncodingKind(font, client);
    PSPutChar(stm, '[');
    const Reencoding how = WriteList(stm, font, kind);
    std::string made = NameOf(PDFontGetLumObj(font)),
                base = PrinterNameOf(font, client->params->useFontNames);
    if (PDFontGetSubtype(font) == atom::Type3) std::swap(made, base);
    WriteName(stm, made);
    WriteName(stm, base);
    PSPrintf(stm, " %d TZ\n", how);
}

void WriteWidths(RTStm* stm, PDFont* font) {
    const LumObj dict = PDFontGetLumObj(font);
    int16_t widths[256];
    PSPrintf(stm, "/%s 0 [", NameOf(dict).c_str());
    if (LumDictKnown(dict, atom::Widths) && PDFontGetWidths(font, widths)) WriteTable(stm, widths, 256);
    PSPrintf(stm, "] TW\n");
}

} // namespace print

RTBool PDPrintCanEmitEmbeddedType1Font(PDFont* font, PDPrintClient*) {
    return PDFontGetSubtype(font) == atom::Type1 && PDFontIsEmbedded(font);
}

// Copies the font program, except for the zeros at its end. These are often incomplete in documents, so new
// ones are written.
RTBool PDPrintEmitEmbeddedType1Font(RTStm* stm, PDFont* font, PDPrintClient* client) {
    if (!PDPrintCanEmitEmbeddedType1Font(font, client)) return false;
    struct Output {
        RTStm* stm;
        bool binary, written;
    } output = {stm, client->params->binaryData != 0, false};
    const auto writeSection = [](int32_t kind, const uint8_t* bytes, int32_t length, RTWord data) {
        constexpr int32_t kBytesInLine = 32;
        Output& to = *reinterpret_cast<Output*>(data);
        if (kind != kFontClearText && kind != kFontEncrypted) return;
        to.written = true;
        if (kind == kFontClearText || to.binary) return PSWriteBytes(to.stm, bytes, length);
        for (int32_t at = 0; at < length; at += kBytesInLine) {
            PSWriteHexBytes(to.stm, bytes + at, std::min(kBytesInLine, length - at));
            PSPutCR(to.stm);
        }
    };
    PDFontExtractEmbeddedFont(font, 0, writeSection, reinterpret_cast<RTWord>(&output));
    if (!output.written) return false;
    PSWriteCRLF(stm);
    for (int line = 0; line < 8; line++) PSPrintf(stm, "%s\n", std::string(64, '0').c_str());
    PSPrintf(stm, "cleartomark\n");
    return true;
}
