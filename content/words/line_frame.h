// The directions of lines of text.
#pragma once

#include "support/fixed.h"

#include <cstdint>

// The direction in which a text runs. Each value is a quarter turn counter-clockwise from the one before.
enum PDTurn : uint8_t { kUpright = 0, kUpwards = 1, kUpsideDown = 2, kDownwards = 3 };

// A coordinate system for a line of text. One axis goes along the line, the other one upwards across it.
struct PDLineFrame {
    double dx = 1, dy = 0; // the direction of the line on the page
    PDTurn turn = kUpright;
    bool isSlanted = false; // whether the line has none of the four directions above

    // Returns the coordinate system for lines of text in the direction (dx, dy). This vector must have the
    // length 1.
    static PDLineFrame Along(double dx, double dy);
    PDLineFrame Turned(PDTurn by) const;

    double AlongOf(double x, double y) const { return x * dx + y * dy; }
    double AcrossOf(double x, double y) const { return y * dx - x * dy; }
    bool IsLike(const PDLineFrame& other) const { return dx * other.dx + dy * other.dy > 0.9999; }
    FixedQuad ToPage(double start, double end, double bottom, double top) const;
    // Returns the box around an area of the page, in the coordinates of this frame.
    FixedRect BoxOf(const FixedQuad& area) const;
};
