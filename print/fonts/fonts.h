// The fonts of a document under the names by which its pages select them: those of their objects.
//
// A simple font is a copy of a font that the printer has or was sent, with another encoding. A Type 3 font
// is made of its glyph procedures. A composite font becomes as many simple fonts as the glyphs that the job
// shows need, its parts, so that any printer can take it; or it is one of the printer's own.
// Internal to print.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"
#include "print/output.h"

#include <set>
#include <unordered_map>

namespace print {

// A code of one to four bytes: their number, above the bytes themselves.
using Code = uint64_t;
using Codes = std::set<Code>;
Code TakeCode(const PDCodeDecoder& decoder, const uint8_t** text, int* length);
std::string BytesOf(Code code);

// Its alias, or its BaseFont if it has none.
std::string PrinterNameOf(const PDFont* font, bool ignoreAlias = false);

// --- Simple fonts (simple_fonts.cpp) -----------------------------------------------------------

void WriteReencoding(RTStm* stm, PDFont* font, PDPrintClient* client);
// For a font of the printer's, after the above.
void WriteWidths(RTStm* stm, PDFont* font);

// With the glyphs that the page shows, or in the setup of the document all pages; without any, nothing.
void DefineType3Font(const PageJob& job, PDFont* font);

// --- Composite fonts (composite_fonts.cpp) -------------------------------------------------------

struct PrinterCode {
    uint16_t part;
    uint16_t value; // one byte, or two
};
using PrinterCodes = std::unordered_map<Code, PrinterCode>;

std::string PartName(PDFont* font, int part);

// For a font that the job sends.
PrinterCodes NumberGlyphs(const Codes& shown);
void DownloadParts(RTStm* stm, PDFont* font, const PrinterCodes& codes);

// For one that the printer has. Japanese printers have two fonts in Shift-JIS for the characters of the
// collection; all others take the codes of the document.
bool NeedsShiftJIS(PDFont* font);
PrinterCodes ToShiftJIS(PDFont* font, const Codes& shown);
void WriteCompositeFont(RTStm* stm, PDFont* font, bool ignoreAlias);

} // namespace print
