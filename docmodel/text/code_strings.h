// The program itself does not use these functions.
//
// Converts the text of composite fonts to other encodings, such as those of a printer's or the system's
// fonts.
//
// A decoder, such as a CMap (fonts/cmap), splits a text into codes, and tells what each stands for. A second
// decoder decodes the result of the first one.
// Internal to docmodel.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"

#include <string>
#include <string_view>

std::string PDEncodeXLateString(const PDCodeDecoder& decoder, const PDCodeDecoder* second,
                                std::string_view text);

// Removes the codes of one font from the beginning of `text`, and converts them to `piece`. Ends early if
// `piece` would exceed `room` bytes, but converts at least one code. Returns the decoder's number of the
// font.
int PDEncodeDecodeString(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view* text,
                         size_t room, std::string* piece);

// --- Substitutes for composite fonts -------------------------------------------------------

// Returns whether the Roman letters of a composite font need a substitute font of their own, because they may
// not all be half as wide as the other characters.
RTBool PDEncodeNeedsRomanSubstFont(const PDFont* font);
// Returns the name that the font's character collection has for Roman letters with different widths:
// atom::Proportional, atom::Alphabetic or atom::Default.
RTAtom PDEncodeGetPropRomanKey(const PDFont* font);
// Writes the name of the CMap for a substitute of the font to `buffer`: the font's character collection,
// "-H-" and `suffix`, as in "Adobe-Japan1-H-Host". Returns its length. Writes nothing if `size` is not at
// least 2 greater.
int32_t PDEncodeGetSubstCMapName(const PDFont* font, const char* suffix, char* buffer, int32_t size);
