// The kinds of input for the fuzzer, and the small documents that contain an input.
//
//     file    a PDF file, which is used unchanged
//     font    a font program of any format
//     image   the entries of an image's dictionary, a line with the word "stream", and the data
//     cmap    the text of a CMap, which serves as the encoding of a font and as the ToUnicode map of others
//     fdf     form data, for the fields of FormDocument
//     desktop data for the readers of DESKKIT and DESKLOAD: each input is read as an object's record, as a
//             table of handles, as an extended attribute, as the file of a tray and as a backup. No document
//             is needed
//     link    a shared block of the link between a browser and the viewer
//     textora a document of the word processor, or one of its streams
//     glyphs  a font program, which the font engine reads directly: a hundred times as fast as `font`
//     codec   a line that names a filter and its parameters, and the data for it (use_codec.cpp)
#pragma once

#include <functional>
#include <string>
#include <string_view>

using DocumentMaker = std::string (*)(std::string_view input);

std::string FormDocument(); // has every kind of field; testdata/values.fdf has their names

DocumentMaker MakerOfKind(std::string_view kind); // null if a document cannot contain this kind

using InputUser = std::function<void(std::string_view input)>;

InputUser UserOfKind(std::string_view kind); // empty if there is no such kind
