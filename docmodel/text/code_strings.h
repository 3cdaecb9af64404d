// The program itself does not use these functions. It decodes the text of pages in content/text.
//
// Converts the text of composite fonts to other encodings, such as those of a printer's fonts or of the
// system's fonts.
//
// A decoder, such as a CMap (fonts/cmap), splits a text into codes, and tells what each code stands for. If
// there is a second decoder, it decodes the result of the first one.
// Internal to docmodel.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"

#include <string>
#include <string_view>

std::string PDEncodeXLateString(const PDCodeDecoder& decoder, const PDCodeDecoder* second,
                                std::string_view text);

// Converts the beginning of a text whose codes can belong to several fonts. Removes it from `text` and writes
// the result to `piece`. Stops before the first code that belongs to another font, or for which `piece` has
// no room in `room` bytes. Returns the number of the font.
int PDEncodeDecodeString(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view* text,
                         size_t room, std::string* piece);

// --- Substitutes for composite fonts -------------------------------------------------------

// Returns whether the font needs a substitute for its Roman letters. It needs none if its encoding is one of
// those in which these letters are half as wide as the other characters.
RTBool PDEncodeNeedsRomanSubstFont(const PDFont* font);
// Returns the name that the font's character collection uses for proportional Roman letters, such as
// atom::Proportional.
RTAtom PDEncodeGetPropRomanKey(const PDFont* font);
// Returns the length of the name of a CMap, such as "Adobe-Japan1-H-Host" if `suffix` is "Host". The name is
// written to `buffer` only if `size` is at least 2 greater than this length.
int32_t PDEncodeGetSubstCMapName(const PDFont* font, const char* suffix, char* buffer, int32_t size);
