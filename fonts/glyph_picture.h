// Glyphs as pictures for masks: 8 bits a pixel, averaged from several samples, or 1 bit.
#pragma once

#include "fontengine/caches.h"
#include "fonts/text_server.h"

// How many rows of samples a pixel is made from. Gray ones take more than the sampling has levels
// for: hints then hardly change how thick thin strokes look.
int FSRowsInPixel(const FSSampling& sampling);

// A glyph of a font at one matrix, which maps ems to these samples.
struct FSGlyphRequest {
    FEMatrixEntry& at;
    FEEngine& engine;
    FEGlyph glyph;
    const FSSampling& sampling;
};

// The picture of a glyph whose origin lies behind the corner of a pixel, by `phaseX` and `phaseY`
// steps of the sampling; from the engine's cache when it is there. A pixel (x, y), counted from
// that corner, is at (x + xOrigin, y + yOrigin). Rows of gray pictures are padded to 8 bytes with
// zeros.
//
// Very large glyphs are not kept, and only what lies within `clip` is made of them; it is
// counted in the same way. False when there is nothing to see.
bool FSGetGlyphPicture(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
                       FEBitmapRef* picture);
