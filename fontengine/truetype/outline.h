// The outline of a finished glyph: quadratic curves in device space, where the y axis points upwards.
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

    Vector<Point> points; // neighboring points are never at the same position
    Vector<int> ends;     // index of the last point of each contour
    int32_t phantoms[kPhantomCount][2];
    int advance, sideBearing; // font units

    // The bounding box of all contours that have more than one point. `hasInk` is false if there are none.
    bool hasInk;
    int32_t left, right, bottom, top;

    // What happens where the outline is too thin to contain the center of a pixel.
    enum Dropout { kVanish, kKeep, kKeepWithoutStubs } dropout;

    void Clear();
    // Adds a contour with the points from `first` to `last`. Merges neighboring points at the same position.
    void AddContour(const TTSPoint* first, const TTSPoint* last);

    // Sends the contours that have at least three points to `path` as cubic curves, relative to the glyph's
    // origin, with a y axis that points downwards.
    void Draw(FEPathProcs& path) const;
};
