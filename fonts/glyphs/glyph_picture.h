// Glyphs as pictures for masks: 8 bits a pixel from the area that they cover, or 1 bit with hints.
// Internal to fonts.
#pragma once

#include "fontengine/caches.h"
#include "fonts/glyphs/text_server.h"
#include "fonts/programs/font_program.h"

// The estimated nanoseconds for running a glyph's program once. Ordinary programs take less than a tenth of
// this, but those of a hostile font take up to five times as long.
inline constexpr int64_t kFSProgramWork = 300'000;

// A glyph of a program at one size.
struct FSGlyphRequest {
    const FSFontProgram& program;
    int glyph;
    const FixedMatrix& matrix; // from ems to pixels
    const FSSampling& sampling;
    FEMatrixEntry& at; // the cache's entry for these
    int64_t& work;     // grows by the nanoseconds, about, that making pictures takes
};

// The picture of a glyph whose origin is offset from the corner of a pixel, by `phaseX` and `phaseY`
// steps of the sampling; from the engine's cache when it is there. A pixel (x, y), counted from
// that corner, is at (x + xOrigin, y + yOrigin). Rows of gray pictures are padded to 8 bytes with
// zeros.
//
// Very large glyphs are not kept, and only what lies within `clip` is made of them; it is
// counted in the same way. False when there is nothing to see.
bool FSGetGlyphPicture(const FSGlyphRequest& request, int phaseX, int phaseY, const Rect16& clip,
                       FEBitmapHandle* picture);
