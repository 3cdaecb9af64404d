// Encodings by name, and the Unicode values of glyph names.
#pragma once

#include "fonts/pdfont.h"
#include "support/resources.h"

#include <array>

// 256 glyph names, null for codes without one.
using PDGlyphNames = std::array<const char*, 256>;

// One of the library's own encodings, by its resource: resource::WinAnsiEncoding and so on.
const PDGlyphNames& PDEncodeLoadEnc(int32_t resource);
VELX_API const char* const* PDGetPDFDocEncoding();

// The resource of an encoding that font dictionaries name; -1 for other names.
int32_t PDEncodingByName(RTAtom name);

// The encodings above are read when they are first needed and kept until the shutdown. At the
// start: whether their data is there.
RTBool PDFontEncodingsInit();
void PDFontEncodingsShutdown();

// Tables between PDFDocEncoding and the encoding of the system, 256 codes each; -1 if it has no
// such character.
RTBool PDFontHostTablesInit(int16_t* toHost, int16_t* fromHost);

// The Unicode value that a glyph name stands for, 0 for none. Knows names such as "uni20AC",
// "u1F600" and "A.swash" too; of a ligature's parts ("f_i") only the first.
uint32_t PDUnicodeOfGlyphName(const char* name);
// A name for a Unicode value, or null.
const char* PDGlyphNameOfUnicode(uint32_t unicode);
