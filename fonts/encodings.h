// Encodings by name, and the Unicode values of glyph names.
#pragma once

#include "fonts/pdfont.h"
#include "support/resources.h"

#include <array>

// The glyph names of the 256 codes of an encoding. The entry of a code without a glyph is null.
using PDGlyphNames = std::array<const char*, 256>;

// Returns one of the encodings in the library's resources. `resource` is resource::WinAnsiEncoding, for
// example.
const PDGlyphNames& PDEncodeLoadEnc(int32_t resource);
VELX_API const char* const* PDGetPDFDocEncoding();

// Returns the resource with the encoding that a font dictionary calls `name`, or -1 if the name is unknown.
int32_t PDEncodingByName(RTAtom name);

// These functions begin and end the use of the encodings. PDFontEncodingsInit reads the most important ones,
// and returns whether that succeeded. All others are read when they are first needed, and stay in memory
// until PDFontEncodingsShutdown is called.
RTBool PDFontEncodingsInit();
void PDFontEncodingsShutdown();

// Fills two tables of 256 codes, which translate from PDFDocEncoding to the system's encoding and back. The
// entry of a character that the other encoding does not have is -1, but a code below 32 is then kept, because
// it can be a line end or a tab. Returns false if an encoding could not be read.
RTBool PDFontHostTablesInit(int16_t* toHost, int16_t* fromHost);

// Returns the Unicode value of a glyph name, or 0 if it is unknown. Names such as "uni20AC", "u1F600" and
// "A.swash" are known, too. If the name lists the parts of a ligature ("f_i"), only the first part counts.
uint32_t PDUnicodeOfGlyphName(const char* name);
// Returns the glyph name of a Unicode value, or null if there is none.
const char* PDGlyphNameOfUnicode(uint32_t unicode);
