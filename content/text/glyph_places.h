// Where the glyphs of a text stand, for tools that look at a page glyph by glyph.
#pragma once

#include "content/content_api.h"

#include <vector>

struct PDFont;

struct PDGlyphPlace {
    PDFont* font;
    uint8_t code[4];
    int32_t length; // of the code
    double x, y;    // of its origin, in the space of the page
    Fixed width;    // in ems, as the font's dictionary has it
};

// To be called from a PDWordProc. All glyphs of an array come with its first string.
VELX_TYPE std::vector<PDGlyphPlace> PDTextGetGlyphPlaces(PDContentMachine* machine, const PDTextChunk& chunk);
