// Typesets a guide for the Help menu as a PDF file. The source is a text file. The first word of a line says
// what the line is:
//
//     title TEXT               title of the document, which is also at the bottom of each page
//     chapter TEXT             a heading with a bookmark
//     text TEXT                a paragraph
//     icon NAME TEXT           a paragraph beside a picture
//     key KEYS | TEXT          a row of a table
//     figure NAME SCALE        a picture in the middle of the page
//     space, page              leaves some room; begins a new page
//     include FILE             the lines of a file in the same folder
//
// In a TEXT, *these words* are bold, and [A Chapter] is a link to the chapter of this name. Texts are ASCII.
#pragma once

#include "tools/artwork/picture.h"

namespace artwork {

// Writes the guide `source` to the PDF file `target`. The widths of the characters come from the font files
// in `fontFolder`. Throws std::runtime_error if a file cannot be read or written, or contains an error.
void WriteGuide(const Gallery& gallery, const std::string& fontFolder, const std::string& source,
                const std::string& target);

} // namespace artwork
