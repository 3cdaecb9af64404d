// The pen, which is the shape that lines are stroked with.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"

namespace graphics {

// The pen is a circle with the diameter `lineWidth` in user space, and an ellipse on the device. The axes of
// the ellipse are at least a pixel long, so that no line vanishes and ToDevice always has an inverse.
struct Pen {
    double width, height; // lengths of the ellipse's axes, in pixels
    double angle;         // from the device's x axis to the axis with the length `width`, in radians

    Pen(const Matrix& matrix, double lineWidth);

    bool IsRound() const { return width - height < 1.0 / 64; }
    // Returns whether the axes of the ellipse are parallel to those of the device. If so, sets `across` and
    // `down` to its width and height on the device.
    bool IsUpright(double* across, double* down) const;
    // Returns the matrix that converts pen space to device space. In pen space, the pen is a circle with the
    // diameter 1.
    Matrix ToDevice() const;
};

} // namespace graphics
