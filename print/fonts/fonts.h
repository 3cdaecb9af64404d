// Defines the fonts of a document on the printer. The pages select a font by the name of its object.
//
// A simple font is a copy of a font that the printer has or was sent, with the encoding of the document. A
// Type 3 font is made of its glyph procedures. A composite font that the printer does not have is split into
// simple fonts, its parts, with the glyphs that the job shows. Any printer can use these.
// Internal to print.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"
#include "print/output.h"

#include <set>
#include <unordered_map>

namespace print {

// A character code of one to four bytes. The lower 32 bits contain the bytes, and the bits above them the
// number of bytes.
using Code = uint64_t;
using Codes = std::set<Code>;
// Returns the first code of the text, and moves `text` and `length` past it.
Code TakeCode(const PDCodeDecoder& decoder, const uint8_t** text, int* length);
std::string BytesOf(Code code);

// Returns the name that a font has on the printer: its alias, or its BaseFont if there is no alias or
// `ignoreAlias` is set.
std::string PrinterNameOf(const PDFont* font, bool ignoreAlias = false);

// --- Simple fonts (simple_fonts.cpp) -----------------------------------------------------------

// Defines a copy of the printer's font that has the encoding of the document's font.
void WriteReencoding(RTStm* stm, PDFont* font, PDPrintClient* client);
// Sets the widths of the copy that WriteReencoding has defined to those of the document's font. Fonts that
// the job sends already have the right widths.
void WriteWidths(RTStm* stm, PDFont* font);

// Defines a Type 3 font with the glyphs that the current page shows. In the setup of the document, these are
// the glyphs that any printed page shows. If there are none, writes nothing.
void DefineType3Font(const PageJob& job, PDFont* font);

// --- Composite fonts (composite_fonts.cpp) -------------------------------------------------------

// Where the printer has a glyph of a composite font: the part of the font, and the code in this part.
struct PrinterCode {
    uint16_t part;
    uint16_t value; // of one or two bytes
};
using PrinterCodes = std::unordered_map<Code, PrinterCode>;

std::string PartName(PDFont* font, int part);

// Divides a composite font into simple fonts, which are called its parts, and returns the new codes of its
// glyphs. `shown` has the old codes of the glyphs that the job shows. DownloadParts then sends the parts.
PrinterCodes NumberGlyphs(const Codes& shown);
void DownloadParts(RTStm* stm, PDFont* font, const PrinterCodes& codes);

// These functions are for composite fonts that the printer has, mostly with the codes of the document. For
// some Japanese fonts, it has two fonts with codes in Shift-JIS instead.
bool NeedsShiftJIS(PDFont* font);
PrinterCodes ToShiftJIS(PDFont* font, const Codes& shown);
void WriteCompositeFont(RTStm* stm, PDFont* font, bool ignoreAlias);

} // namespace print
