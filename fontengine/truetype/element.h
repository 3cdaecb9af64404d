// The points of a glyph, as programs see and move them.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/arith26.h"

#include <cstdint>

enum TTSAxis { kX, kY };

struct TTSPoint {
    int32_t now[2];      // 26.6, where the programs have put it
    int32_t scaled[2];   // 26.6, before any program
    int32_t unscaled[2]; // font units
    bool onCurve;
    uint8_t touched; // the bits 1 << kX and 1 << kY
};

// After a glyph's own points: its origin and the end of its advance, which programs may move,
// the origin once more, and the left end of its box.
enum TTSPhantom { kOrigin, kAdvance, kSecondOrigin, kLeftEnd, kPhantomCount };

// A glyph, a component of one, or the font's "twilight" points, which belong to no glyph.
// The points lie elsewhere.
struct TTSElement {
    TTSPoint* points = nullptr;
    int pointCount = 0;             // with the phantom points
    const uint16_t* ends = nullptr; // last point of each contour
    int contourCount = 0;

    int Start(int contour) const { return contour ? ends[contour - 1] + 1 : 0; }
    int OutlineCount() const { return contourCount ? ends[contourCount - 1] + 1 : 0; }
};
