// Texts of composite fonts in other codes: those of a printer's or of the system's own fonts.
//
// What a code stands for is told by a decoder, such as a CMap (content/cmap). With a second one the
// result of the first is taken for a code once more.
#pragma once

#include "content/cmap/code_decoder.h"

#include <string>
#include <string_view>

std::string PDEncodeXLateString(const PDCodeDecoder& decoder, const PDCodeDecoder* second,
                                std::string_view text);

// The same piece by piece, where the codes belong to several fonts: takes those that belong to one
// off the text, as long as they fit into `room` bytes. Answers the number of the font.
int PDEncodeDecodeString(const PDCodeDecoder& decoder, const PDCodeDecoder* second, std::string_view* text,
                         size_t room, std::string* piece);
