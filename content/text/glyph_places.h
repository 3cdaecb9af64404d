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

// Call this function from a PDWordProc. All glyphs of a TJ array are returned for its first string, and none
// for the others.
VELX_TYPE std::vector<PDGlyphPlace> PDTextGetGlyphPlaces(PDContentMachine* machine, const PDTextChunk& chunk);
