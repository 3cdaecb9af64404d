// The pen, which is the shape that lines are stroked with.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"

namespace graphics {

// The pen is a circle with the diameter `lineWidth` in user space, and an ellipse on the device. Its axes are
// at least `thinnest` pixels long.
struct Pen {
    double width, height; // lengths of the ellipse's axes, in pixels
    double angle;         // from the device's x axis to the axis with the length `width`, in radians

    Pen(const Matrix& matrix, double lineWidth, double thinnest);

    bool IsRound() const { return width - height < 1.0 / 64; }
    // Returns whether the axes of the ellipse are parallel to those of the device. If so, sets `across` and
    // `down` to its size.
    bool IsUpright(double* across, double* down) const;
    // Returns the matrix from pen space, where the pen is a circle with the diameter 1, to device space.
    Matrix ToDevice() const;
};

} // namespace graphics
