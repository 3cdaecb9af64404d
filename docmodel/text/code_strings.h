// Converts the text of composite fonts to other encodings, such as those of a printer's or the system's
// fonts. The program itself does not use these functions.
//
// A decoder, such as a CMap (fonts/cmap), splits a text into codes, and tells what each stands for. A second
// decoder decodes the result of the first one.
// Internal to docmodel.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"

#include <string>
#include <string_view>

// Converts the codes in `text` to the bytes for which they stand, such as CIDs or the codes of another
// encoding. `decoder` defines these bytes. If `second` is not null, it converts the result of `decoder`
// again.
std::string PDEncodeXLateString(const PDCodeDecoder& decoder, const PDCodeDecoder* second,
                                std::string_view text);

// Converts codes from the start of `text` to the bytes for which they stand, stores these bytes in `piece`,
// and removes the codes from `text`. `decoder` and `second` have the same meaning as for PDEncodeXLateString.
//
// Ends before a code of another font, or before `piece` would exceed `room` bytes, but converts at least one
// code. Returns the number of the font (PDCode::font), or -1 if `text` is empty.
int PDEncodeDecodeString(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view* text,
                         size_t room, std::string* piece);

// --- Substitutes for composite fonts -------------------------------------------------------

// Returns whether the Roman letters of a composite font need a substitute font of their own, because they may
// not all be half as wide as the other characters.
RTBool PDEncodeNeedsRomanSubstFont(const PDFont* font);
// Returns the name of the group of proportional Roman letters in the font's character collection:
// atom::Proportional, atom::Alphabetic or atom::Default.
RTAtom PDEncodeGetPropRomanKey(const PDFont* font);
// Writes the name of the CMap for a substitute of the font to `buffer`: the font's character collection,
// "-H-" and `suffix`, as in "Adobe-Japan1-H-Host". Returns the length of the name. Writes nothing if `size`
// is less than this length plus 2.
int32_t PDEncodeGetSubstCMapName(const PDFont* font, const char* suffix, char* buffer, int32_t size);
