// From user space to the pixels of a port.
#pragma once

#include "graphics/drawlib.h"

// Whether a matrix moves farther than 16.16 numbers reach. Then every digit of its factors counts.
inline bool PDIsFar(const DoubleMatrix& m) { return std::max(std::abs(m.h), std::abs(m.v)) >= 32768; }

// Near the origin the scale factors are floats and the translation is in steps of 1/65536: a page looks the
// same at each place in a window.
inline DoubleMatrix PDDeviceMatrixOf(const DRWPort* port) {
    DoubleMatrix m;
    DRWCurrentDoubleMatrix(port, &m);
    if (PDIsFar(m)) return m;
    return {float(m.a), float(m.b), float(m.c), float(m.d), RoundToFixedStep(m.h), RoundToFixedStep(m.v)};
}

inline int16_t PDToPixel(double coordinate) { return int16_t(std::clamp(coordinate, -32768.0, 32767.0)); }
