// From user space to the pixels of a port, in floating point: zoomed pages reach beyond 16.16.
#pragma once

#include "graphics/drawlib.h"

#include <algorithm>
#include <cmath>

struct PDDeviceMatrix {
    double a, b, c, d, h, v;

    explicit PDDeviceMatrix(const FixedMatrix& m)
        : a(FixedToDouble(m.a)), b(FixedToDouble(m.b)), c(FixedToDouble(m.c)), d(FixedToDouble(m.d)),
          h(FixedToDouble(m.h)), v(FixedToDouble(m.v)) {}
    static PDDeviceMatrix Of(const DRWPort* port) {
        FixedMatrix fixed;
        FloatMatrix floats;
        PDDeviceMatrix matrix(kIdentity);
        const int32_t form = DRWCurrentMatrix(port, &fixed, &floats);
        if (!form) return matrix;
        matrix.a = floats.a, matrix.b = floats.b, matrix.c = floats.c;
        matrix.d = floats.d, matrix.h = floats.h, matrix.v = floats.v;
        // Floats are rounded by their size: a page would look different at each place in a window.
        if (form == 1) matrix.h = FixedToDouble(fixed.h), matrix.v = FixedToDouble(fixed.v);
        return matrix;
    }

    bool IsUpright() const { return (b == 0 && c == 0) || (a == 0 && d == 0); }

    // The upright box around a transformed one.
    struct Box {
        double left, bottom, right, top;
    };
    Box Around(double left, double bottom, double right, double top) const {
        const auto [minH, maxH] = std::minmax({a * left, a * right});
        const auto [minV, maxV] = std::minmax({b * left, b * right});
        const auto [moreH, mostH] = std::minmax({c * bottom, c * top});
        const auto [moreV, mostV] = std::minmax({d * bottom, d * top});
        return {minH + moreH + h, minV + moreV + v, maxH + mostH + h, maxV + mostV + v};
    }
};

inline int16_t PDToPixel(double coordinate) { return int16_t(std::clamp(coordinate, -32768.0, 32767.0)); }
