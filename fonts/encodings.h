// Encodings by name, and the Unicode values of glyph names.
#pragma once

#include "fonts/pdfont.h"
#include "support/resources.h"

#include <array>

// The glyph names of the 256 codes of an encoding. The name of a code can be null.
using PDGlyphNames = std::array<const char*, 256>;

// Returns the encoding in a resource, such as resource::WinAnsiEncoding.
const PDGlyphNames& PDEncodeLoadEnc(int32_t resource);
VELX_API const char* const* PDGetPDFDocEncoding();

// Returns the number of the resource with the encoding `name`, such as resource::WinAnsiEncoding. Returns -1
// if there is no such encoding.
int32_t PDEncodingByName(RTAtom name);

// PDFontEncodingsInit reads the most important encodings, and returns whether that succeeded. Other encodings
// are read when needed. All stay in memory until PDFontEncodingsShutdown is called.
RTBool PDFontEncodingsInit();
void PDFontEncodingsShutdown();

// Fills two tables of 256 codes, which translate from PDFDocEncoding to the system's encoding and back.
// A character that the other encoding does not have gets -1. If its code is below 32, it keeps this code
// instead, because it can be a line end or a tab. Returns false if an encoding could not be read.
RTBool PDFontHostTablesInit(int16_t* toHost, int16_t* fromHost);

// Returns the Unicode value of a glyph name, or 0 if it is unknown. Names such as "uni20AC", "u1F600" and
// "A.swash" are known, too. Of a ligature such as "f_i", only the first part counts.
uint32_t PDUnicodeOfGlyphName(const char* name);
// Returns the usual glyph name of a Unicode value. Returns null if the character has only a rare name or
// none.
const char* PDGlyphNameOfUnicode(uint32_t unicode);
