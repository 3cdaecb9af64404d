// The pictures of glyphs from which text masks are made. They have 8 bits for each pixel, or 1 bit and
// usually hints.
// Internal to fonts.
#pragma once

#include "fontengine/caches.h"
#include "fonts/glyphs/text_server.h"
#include "fonts/programs/font_program.h"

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
// The glyph's origin is in the pixel (0, 0). The pixel (x, y) of the glyph is at (x + picture->xOrigin, y +
// picture->yOrigin) in the picture. The rows of a gray picture are padded with zeros to a multiple of 8
// bytes.
//
// `phaseX` and `phaseY` tell how far the origin is from the top left corner of its pixel. They are counted in
// samples: `request.sampling` says how many samples a pixel has in each direction.
//
// The picture of a very large glyph can lack the pixels outside `clip`. In `clip`, too, the pixel (0, 0) is
// the one with the glyph's origin.
bool FSGetGlyphPicture(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
                       FEBitmapHandle* picture);
