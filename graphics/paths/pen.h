// The pen, which is the shape that lines are stroked with.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"

namespace graphics {

// A pen is a circle with the diameter `lineWidth` in user space. On the device, the matrix can make it an
// ellipse. The axes of the ellipse are at least a pixel long, so that no line vanishes and ToDevice always
// has an inverse.
struct Pen {
    double width, height; // lengths of the ellipse's axes, in pixels
    double angle;         // from the device's x axis to the axis with the length `width`, in radians

    Pen(const Matrix& matrix, double lineWidth);

    bool IsRound() const { return width - height < 1.0 / 64; }
    // Returns whether the axes of the ellipse are parallel to those of the device, which is always true for a
    // circle. If so, stores the size of the ellipse along the device's x axis in `across`, and along the y
    // axis in `down`.
    bool IsUpright(double* across, double* down) const;
    // Returns the matrix that converts pen space to device space. In pen space, the pen is a circle with the
    // diameter 1.
    Matrix ToDevice() const;
};

} // namespace graphics
