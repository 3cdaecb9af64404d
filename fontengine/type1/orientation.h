// Converts points and pixels from the normalized device space to the real one.
//
// Glyphs are hinted upright, in a space whose y axis points upwards. If the matrix mirrors them or turns them
// by 90 degrees, this is done to the finished points or pixels.
// Internal to fontengine/type1.
#pragma once

#include "fontengine/run_shape.h"

#include <utility>

struct FEOrientation {
    bool mirrorX = false, mirrorY = false;
    bool swap = false; // exchange x and y, after mirroring

    FixedPoint operator()(FixedPoint p) const {
        if (mirrorX) p.h = fixed_detail::Sub(0, p.h);
        if (mirrorY) p.v = fixed_detail::Sub(0, p.v);
        if (swap) std::swap(p.h, p.v);
        return p;
    }

    // Mirrors and turns the pixels of a bitmap. `from` and `to` must be different bitmaps.
    void operator()(const FEGlyphBitmap& from, FEGlyphBitmap* to) const;
};
