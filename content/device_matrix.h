// The transformation from user space to the pixels of a port.
#pragma once

#include "graphics/drawlib.h"

// Returns whether a matrix moves points farther than 16.16 numbers reach. At such distances, rounding the
// scale factors would move elements by whole pixels.
inline bool PDIsFar(const DoubleMatrix& m) { return std::max(std::abs(m.h), std::abs(m.v)) >= 32768; }

// Returns the matrix from user space to pixels. Its scale factors are rounded to floats, and its translation
// to multiples of 1/65536. Otherwise tiny errors, which depend on the position of the page in its window,
// could move the edge of an element to another pixel. If the matrix moves points very far (PDIsFar), it is
// not rounded.
inline DoubleMatrix PDDeviceMatrixOf(const DRWPort* port) {
    DoubleMatrix m;
    DRWCurrentDoubleMatrix(port, &m);
    if (PDIsFar(m)) return m;
    return {float(m.a), float(m.b), float(m.c), float(m.d), RoundToFixedStep(m.h), RoundToFixedStep(m.v)};
}

inline int16_t PDToPixel(double coordinate) { return int16_t(std::clamp(coordinate, -32768.0, 32767.0)); }
