// Not used by the program itself, which decodes the text of pages in content/text.
//
// Converts texts of composite fonts to other encodings: those of a printer's or of the system's own fonts.
//
// What a code stands for is recognized by a decoder, such as a CMap (fonts/cmap). With a second one the
// result of the first is taken for a code once more.
// Internal to docmodel.
#pragma once

#include "fonts/cmap/code_decoder.h"
#include "fonts/pdfont.h"

#include <string>
#include <string_view>

std::string PDEncodeXLateString(const PDCodeDecoder& decoder, const PDCodeDecoder* second,
                                std::string_view text);

// The same piece by piece, where the codes belong to several fonts: takes those that belong to one
// off the text, as long as they fit into `room` bytes. Returns the number of the font.
int PDEncodeDecodeString(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view* text,
                         size_t room, std::string* piece);

// --- Substitutes for composite fonts -------------------------------------------------------

// False for the encodings whose Roman letters are half as wide as the other characters.
RTBool PDEncodeNeedsRomanSubstFont(const PDFont* font);
// What its character collection calls the Roman letters that have widths of their own.
RTAtom PDEncodeGetPropRomanKey(const PDFont* font);
// Such as "Adobe-Japan1-H-Host" for the suffix "Host". Returns its length, and writes it only when the
// buffer has more than a byte to spare.
int32_t PDEncodeGetSubstCMapName(const PDFont* font, const char* suffix, char* buffer, int32_t size);
