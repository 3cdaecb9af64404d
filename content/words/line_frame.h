// The directions in which lines of text run.
#pragma once

#include "support/fixed.h"

#include <cstdint>

// The direction in which a text runs, in quarter turns counter-clockwise.
enum PDTurn : uint8_t { kUpright = 0, kUpwards = 1, kUpsideDown = 2, kDownwards = 3 };

// Measures along a line and across it, upwards. Text that is almost straight counts as straight.
struct PDLineFrame {
    double dx = 1, dy = 0; // of the page, along the line
    PDTurn turn = kUpright;
    bool isSlanted = false; // none of the four turns

    static PDLineFrame Along(double dx, double dy); // of length 1
    PDLineFrame Turned(PDTurn by) const;

    double AlongOf(double x, double y) const { return x * dx + y * dy; }
    double AcrossOf(double x, double y) const { return y * dx - x * dy; }
    bool IsLike(const PDLineFrame& other) const { return dx * other.dx + dy * other.dy > 0.9999; }
    FixedQuad ToPage(double start, double end, double bottom, double top) const;
    FixedRect BoxOf(const FixedQuad& area) const; // around an area of the page
};
