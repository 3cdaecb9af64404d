// Points, boxes and matrices in user space, with coordinates of type double. User space is larger than the
// range of 16.16 numbers: the last pages of a long document can be millions of points away from the origin.
//
// Content is placed in steps of 1/65536, rounded as in 16.16 arithmetic. So it looks the same near the origin
// and far away from it.
#pragma once

#include "support/fixed.h"

struct DoublePoint {
    double h = 0, v = 0;

    DoublePoint() = default;
    constexpr DoublePoint(double x, double y) : h(x), v(y) {}
    constexpr DoublePoint(const FixedPoint& p) : h(FixedToDouble(p.h)), v(FixedToDouble(p.v)) {}

    friend constexpr bool operator==(const DoublePoint&, const DoublePoint&) = default;
    friend constexpr DoublePoint operator+(DoublePoint p, DoublePoint q) { return {p.h + q.h, p.v + q.v}; }
};

struct DoubleBox {
    double left, bottom, right, top;

    static DoubleBox From(const FixedRect& r) {
        return {FixedToDouble(r.left), FixedToDouble(r.bottom), FixedToDouble(r.right), FixedToDouble(r.top)};
    }
    static DoubleBox Around(DoublePoint p, DoublePoint q) {
        return {std::min(p.h, q.h), std::min(p.v, q.v), std::max(p.h, q.h), std::max(p.v, q.v)};
    }
    DoubleBox Grown(double by) const { return {left - by, bottom - by, right + by, top + by}; }
};

inline double RoundToFixedStep(double x) { return std::round(x * kFixedOne) / kFixedOne; }

// Returns the nearest Fixed. A number that is out of range is saturated.
inline Fixed NearestFixed(double x) {
    return Fixed(std::clamp(std::round(x * kFixedOne), double(kFixedMin), double(kFixedMax)));
}

// The matrix maps the point (x, y) to (a x + c y + h, b x + d y + v).
struct DoubleMatrix {
    double a = 1, b = 0, c = 0, d = 1, h = 0, v = 0;

    static constexpr DoubleMatrix From(const FixedMatrix& m) {
        return {FixedToDouble(m.a), FixedToDouble(m.b), FixedToDouble(m.c),
                FixedToDouble(m.d), FixedToDouble(m.h), FixedToDouble(m.v)};
    }
    FixedMatrix ToFixed() const {
        return {NearestFixed(a), NearestFixed(b), NearestFixed(c),
                NearestFixed(d), NearestFixed(h), NearestFixed(v)};
    }
    friend constexpr bool operator==(const DoubleMatrix&, const DoubleMatrix&) = default;

    // Transforms a vector instead of a point, so `h` and `v` are not added. Each product is rounded to a
    // multiple of 1/65536.
    DoublePoint Delta(DoublePoint p) const {
        return {RoundToFixedStep(a * p.h) + RoundToFixedStep(c * p.v),
                RoundToFixedStep(b * p.h) + RoundToFixedStep(d * p.v)};
    }
    DoublePoint operator()(DoublePoint p) const { return Delta(p) + DoublePoint(h, v); }

    // Changes the matrix so that it first moves a point by `by`, and then maps it as before.
    void Translate(DoublePoint by) {
        const DoublePoint moved = (*this)(by);
        h = moved.h, v = moved.v;
    }

    // Returns a matrix that maps a point first by `inner` and then by this matrix.
    DoubleMatrix After(const DoubleMatrix& inner) const {
        return {inner.a * a + inner.b * c, inner.a * b + inner.b * d,     inner.c * a + inner.d * c,
                inner.c * b + inner.d * d, inner.h * a + inner.v * c + h, inner.h * b + inner.v * d + v};
    }

    bool IsUpright() const { return (b == 0 && c == 0) || (a == 0 && d == 0); }

    // Transforms the corners of a box and returns the smallest upright box around them.
    DoubleBox Around(const DoubleBox& box) const {
        const auto [minH, maxH] = std::minmax({a * box.left, a * box.right});
        const auto [minV, maxV] = std::minmax({b * box.left, b * box.right});
        const auto [moreH, mostH] = std::minmax({c * box.bottom, c * box.top});
        const auto [moreV, mostV] = std::minmax({d * box.bottom, d * box.top});
        return {minH + moreH + h, minV + moreV + v, maxH + mostH + h, maxV + mostV + v};
    }
};
