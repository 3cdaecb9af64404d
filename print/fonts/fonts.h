// Defines the fonts of a document on the printer. Pages select a font by the name of its object.
//
// A simple font is a copy of a font that the printer has or was sent, with the encoding of the document. A
// Type 3 font is made of its glyph procedures. A composite font that the printer lacks is split into simple
// fonts, its parts, with the glyphs that the job shows.
// Internal to print.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"
#include "print/output.h"

#include <set>
#include <unordered_map>

namespace print {

// A character code of one to four bytes. The lower 32 bits contain these bytes, and the upper 32 bits their
// number.
using Code = uint64_t;
using Codes = std::set<Code>;
// Returns the first code of the text, and moves `text` and `length` past it.
Code TakeCode(const PDCodeDecoder& decoder, const uint8_t** text, int* length);
std::string BytesOf(Code code);

// Returns the name that a font has on the printer: its BaseFont, or its alias if there is one and
// `ignoreAlias` is not set.
std::string PrinterNameOf(const PDFont* font, bool ignoreAlias = false);

// --- Simple fonts (simple_fonts.cpp) -----------------------------------------------------------

// Writes PostScript that defines a copy of the printer's font, with the encoding of the document's font.
void WriteReencoding(RTStm* stm, PDFont* font, PDPrintClient* client);
// Writes PostScript that sets the widths of a font to those in the document. If the document gives no widths,
// this changes only codes without a glyph, which get the width 0. Call WriteReencoding for this font first.
void WriteWidths(RTStm* stm, PDFont* font);

// Defines a Type 3 font. The definition has only the glyphs that the current page shows. In the setup of the
// document, it has every glyph that at least one of the printed pages shows. Writes nothing if there are no
// such glyphs.
void DefineType3Font(const PageJob& job, PDFont* font);

// --- Composite fonts (composite_fonts.cpp) -------------------------------------------------------

// Where the printer has a glyph of a composite font: the part of the font, and the code in this part.
struct PrinterCode {
    uint16_t part;
    uint16_t value; // of one or two bytes
};
using PrinterCodes = std::unordered_map<Code, PrinterCode>;

std::string PartName(PDFont* font, int part);

// NumberGlyphs divides a composite font into simple fonts, its parts, and returns the new codes of its
// glyphs. `shown` has the codes that the job shows. DownloadParts sends the parts.
PrinterCodes NumberGlyphs(const Codes& shown);
void DownloadParts(RTStm* stm, PDFont* font, const PrinterCodes& codes);

// Whether the text of a composite font has to be converted to Shift-JIS if the job does not send the font.
// This is so for Japanese fonts with certain encodings, such as Identity-H. The printer then uses a Japanese
// font of its own, whose encoding is Shift-JIS.
bool NeedsShiftJIS(PDFont* font);
// Converts the codes in `shown` to Shift-JIS, for one of the printer's own Japanese fonts. Such a font has a
// plain version, and an extended version with additional characters. PrinterCode::part tells which of the two
// versions has the character.
PrinterCodes ToShiftJIS(PDFont* font, const Codes& shown);
// Writes PostScript that makes a composite font of the printer available under another name, such as "N5".
// Pages select the font by this name, which comes from the font's object in the document.
void WriteCompositeFont(RTStm* stm, PDFont* font, bool ignoreAlias);

} // namespace print
