// Sets a guide, a text with one paragraph a line, as a PDF file. The first word says what a line is:
//
//   title TEXT               of the document; it is not shown
//   chapter TEXT             a heading with a bookmark
//   text TEXT                a paragraph
//   icon NAME TEXT           a paragraph beside a picture
//   key KEYS | TEXT          a row of a table
//   figure NAME SCALE        a picture in the middle of the page
//   space, page              leaves some room; begins a new page
//   include FILE             the lines of a file in the same folder
//
// In a TEXT, *these words* are bold, and [A Chapter] is a link to it. Texts are ASCII.
#pragma once

#include "tools/artwork/picture.h"

namespace artwork {

// Throws std::runtime_error for a fault.
void WriteGuide(const Gallery& gallery, const std::string& fontFolder, const std::string& source,
                const std::string& target);

} // namespace artwork
