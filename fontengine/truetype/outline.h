// A finished glyph: contours of quadratic curves in device space, y upwards.
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/path.h"
#include "fontengine/truetype/element.h"
#include "support/memory.h"

#include <vector>

struct TTSOutline {
    struct Point {
        int32_t x, y; // 26.6
        bool onCurve;
    };
    template <class T> using Vector = std::vector<T, RTAllocator<T>>;

    Vector<Point> points; // no two neighbors at one place
    Vector<int> ends;     // last point of each contour
    int32_t phantoms[kPhantomCount][2];
    int advance, sideBearing; // font units

    // The box of all contours that have more than one point; nothing without any.
    bool hasInk;
    int32_t left, right, bottom, top;

    // What happens where the outline is too thin to cover a pixel center.
    enum Dropout { kVanish, kKeep, kKeepWithoutStubs } dropout;

    void Clear();
    // Adds a contour, at least one point. Of points at one place only the last one stays.
    void AddContour(const TTSPoint* first, const TTSPoint* last);

    // Draws the contours with cubic curves, relative to the glyph's origin, in device space whose
    // y grows downwards.
    void Draw(FEPathProcs& path) const;
};
