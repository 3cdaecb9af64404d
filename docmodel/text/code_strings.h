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

// Converts the codes at the beginning of `text` that belong to the same font. Removes these codes from
// `text`, and writes the result to `piece`. Ends early if `piece` would exceed `room` bytes, but converts at
// least one code. Returns the number of the font, which the decoder has given to the codes.
int PDEncodeDecodeString(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view* text,
                         size_t room, std::string* piece);

// --- Substitutes for composite fonts -------------------------------------------------------

// Returns whether the Roman letters of a composite font need a substitute font of their own, because they can
// have different widths. Returns false if the font's encoding has only Roman letters that are half as wide as
// its other characters.
RTBool PDEncodeNeedsRomanSubstFont(const PDFont* font);
// Returns the name that the font's character collection has for its Roman letters with different widths:
// atom::Proportional, atom::Alphabetic or atom::Default.
RTAtom PDEncodeGetPropRomanKey(const PDFont* font);
// Writes the name of the CMap for a substitute of the font to `buffer`. It consists of the name of the font's
// character collection, "-H-" and `suffix`, as in "Adobe-Japan1-H-Host". Returns the length of this name.
// Writes nothing if `size` is not at least 2 greater than the length.
int32_t PDEncodeGetSubstCMapName(const PDFont* font, const char* suffix, char* buffer, int32_t size);
