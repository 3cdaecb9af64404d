// The pictures of glyphs from which text masks are made. They have 8 bits for each pixel, calculated from the
// area that the outline covers, or 1 bit, usually with hints.
// Internal to fonts.
#pragma once

#include "fontengine/caches.h"
#include "fonts/glyphs/text_server.h"
#include "fonts/programs/font_program.h"

// What FSGetGlyphPicture needs to know about a glyph.
struct FSGlyphRequest {
    const FSFontProgram& program;
    int glyph;
    const FixedMatrix& matrix; // maps ems to pixels
    const FSSampling& sampling;
    FEMatrixEntry& at; // the cache's entry for this program, matrix and sampling
};

// Stores the picture of a glyph in `picture`, from the engine's cache if possible. Returns false if nothing
// of the glyph can be seen.
//
// The glyph's origin is in the pixel (0, 0). `phaseX` and `phaseY` tell how far it is from the top left
// corner of that pixel, in samples. Pixel (x, y) of the glyph is at (x + xOrigin, y + yOrigin) in the
// picture. The rows of a gray picture are padded with zeros to a multiple of 8 bytes.
//
// A very large glyph is not cached, and its picture can lack the pixels outside `clip`. The coordinates of
// `clip` are relative to the pixel with the glyph's origin.
bool FSGetGlyphPicture(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
                       FEBitmapHandle* picture);
