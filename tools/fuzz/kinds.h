// The kinds of input, and the small documents that carry them into the core.
//
//   file    a PDF file as it is
//   font    a font program of any format
//   image   the entries of an image's dictionary, a line with the word "stream", and the data
//   cmap    the text of a CMap, which serves as the encoding of a font and as its ToUnicode map
//   fdf     form data, for the fields of FormDocument
//   desktop what DESKKIT and DESKLOAD read: it is taken for a record of an object, a table of handles, an
//           extended attribute, the file of a tray and a backup. No document carries it
//   link    a shared block of the link between a browser and the viewer, as it is
//   textora a document of the word processor, or one of its streams
//   glyphs  a font program, straight to the font engine: a hundred times as fast as `font`
//   codec   a line that names a filter and its parameters, and the data for it (use_codec.cpp)
#pragma once

#include <functional>
#include <string>
#include <string_view>

using DocumentMaker = std::string (*)(std::string_view input);

std::string FormDocument(); // has every kind of field; testdata/values.fdf has their names

DocumentMaker MakerOfKind(std::string_view kind); // null if no document carries such a kind

using InputUser = std::function<void(std::string_view input)>;

InputUser UserOfKind(std::string_view kind); // empty if there is no such kind
