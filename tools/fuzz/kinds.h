// The kinds of input, and the small documents that carry them into the core.
//
//   file    a PDF file as it is
//   font    a font program of any format
//   image   the entries of an image's dictionary, a line with the word "stream", and the data
//   cmap    the text of a CMap, which serves as the encoding of a font and as its ToUnicode map
#pragma once

#include <string>
#include <string_view>

using DocumentMaker = std::string (*)(std::string_view input);

DocumentMaker MakerOfKind(std::string_view kind); // null: there is no such kind
