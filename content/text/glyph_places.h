// Returns the position of each glyph of a text, for tools that examine single glyphs.
#pragma once

#include "content/content_api.h"

#include <vector>

struct PDFont;

struct PDGlyphPlace {
    PDFont* font;
    uint8_t code[4];
    int32_t length; // the number of bytes in `code`
    double x, y;    // the glyph's origin in the space of the page
    Fixed width;    // in ems, from the font's dictionary
};

// Returns the position of each glyph of a shown text. Call this function from a word procedure (PDWordProc)
// with its argument `chunk`. For a TJ array, the word procedure is called once for each string. The call for
// the first string then returns the glyphs of all strings, and the other calls return none.
VELX_TYPE std::vector<PDGlyphPlace> PDTextGetGlyphPlaces(PDContentMachine* machine, const PDTextChunk& chunk);
