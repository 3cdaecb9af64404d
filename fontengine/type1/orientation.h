// From the normalized device space to the true one.
//
// A glyph is hinted and turned into pixels upright, in a space whose y grows upwards. What the
// matrix mirrors or turns by 90 degrees is done to the finished points or pixels, so a letter
// has the same pixels in every orientation.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/run_shape.h"

#include <utility>

struct FEOrientation {
    bool mirrorX = false, mirrorY = false;
    bool swap = false; // x and y, after the mirrors

    FixedPoint operator()(FixedPoint p) const {
        if (mirrorX) p.h = fixed_detail::Sub(0, p.h);
        if (mirrorY) p.v = fixed_detail::Sub(0, p.v);
        if (swap) std::swap(p.h, p.v);
        return p;
    }

    // `from` and `to` may not be the same.
    void operator()(const FEGlyphBitmap& from, FEGlyphBitmap* to) const;
};
