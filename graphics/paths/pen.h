// The shape that a line is drawn with.
// Internal to graphics.
#pragma once

#include "graphics/geometry.h"

namespace graphics {

// A circle of the line's width, as the matrix leaves it on the device: an ellipse. No axis of
// it is shorter than a pixel, so no line vanishes and every pen can be inverted.
struct Pen {
    double width, height; // of the ellipse along its own axes, in pixels
    double angle;         // from the device's x axis to the ellipse's first axis

    Pen(const Matrix& matrix, double lineWidth);

    bool IsRound() const { return width - height < 1.0 / 64; }
    // Whether the axes are the device's, so that `across` and `down` are its extents.
    bool IsUpright(double* across, double* down) const;
    // From a space where the pen is a circle with a diameter of 1.
    Matrix ToDevice() const;
};

} // namespace graphics
