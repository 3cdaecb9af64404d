// The points of a glyph, as the font's programs see and move them.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/arith26.h"

#include <cstdint>

enum TTSAxis { kX, kY };

struct TTSPoint {
    int32_t now[2];      // 26.6, as moved by the programs
    int32_t scaled[2];   // 26.6, before the programs have run
    int32_t unscaled[2]; // font units
    bool onCurve;
    // The bits 1 << kX and 1 << kY say on which axes an instruction has placed the point. Interpolation (IUP)
    // moves only the other points.
    uint8_t touched;
};

// The phantom points, which follow a glyph's own points: the origin, the end of the advance, the origin
// again, and the left end of the glyph's box. A program can change the advance by moving the first two.
enum TTSPhantom { kOrigin, kAdvance, kSecondOrigin, kLeftEnd, kPhantomCount };

// The points and contours of a glyph or component, or the "twilight" points of a font, which belong to no
// glyph. This does not own the points.
struct TTSElement {
    TTSPoint* points = nullptr;
    int pointCount = 0;             // including the phantom points
    const uint16_t* ends = nullptr; // last point of each contour
    int contourCount = 0;

    int Start(int contour) const { return contour ? ends[contour - 1] + 1 : 0; }
    int OutlineCount() const { return contourCount ? ends[contourCount - 1] + 1 : 0; }
};
