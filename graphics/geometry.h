// Points, matrices and boxes in device space.
//
// Calculations use doubles, so that they don't overflow. The elements of a matrix are limited to
// Matrix::kLimit, so that repeated scaling never leads to infinity.
// Internal to graphics.
#pragma once

#include "platform/windows/drawing/surface.h"
#include "support/fixed.h"

#include <algorithm>
#include <cmath>

namespace graphics {

struct Point {
    double x, y;
    friend bool operator==(const Point&, const Point&) = default;
};
inline Point operator+(Point p, Point q) { return {p.x + q.x, p.y + q.y}; }
inline Point operator-(Point p, Point q) { return {p.x - q.x, p.y - q.y}; }
inline Point operator*(Point p, double factor) { return {p.x * factor, p.y * factor}; }

// A matrix that maps the point (x, y) to (a x + c y + h, b x + d y + v).
struct Matrix {
    double a = 1, b = 0, c = 0, d = 1, h = 0, v = 0;

    friend bool operator==(const Matrix&, const Matrix&) = default;

    static constexpr double kLimit = 1e12;

    static Matrix From(const FixedMatrix& m) {
        return {FixedToDouble(m.a), FixedToDouble(m.b), FixedToDouble(m.c),
                FixedToDouble(m.d), FixedToDouble(m.h), FixedToDouble(m.v)};
    }
    // Elements that are NaN become 0.
    static Matrix From(const FloatMatrix& m) { return Matrix{m.a, m.b, m.c, m.d, m.h, m.v}.Limited(); }

    Point operator()(Point p) const { return {a * p.x + c * p.y + h, b * p.x + d * p.y + v}; }
    Point Delta(Point p) const { return {a * p.x + c * p.y, b * p.x + d * p.y}; }

    // Returns a matrix that has the effect of this matrix, followed by `m`.
    Matrix Then(const Matrix& m) const {
        return Matrix{a * m.a + b * m.c, a * m.b + b * m.d,       c * m.a + d * m.c,
                      c * m.b + d * m.d, h * m.a + v * m.c + m.h, h * m.b + v * m.d + m.v}
            .Limited();
    }
    double Determinant() const { return a * d - b * c; }
    // The determinant must not be 0.
    Matrix Inverse() const {
        double det = Determinant();
        Matrix m = {d / det, -b / det, -c / det, a / det, 0, 0};
        m.h = -(h * m.a + v * m.c);
        m.v = -(h * m.b + v * m.d);
        return m;
    }
    Matrix Limited() const {
        auto limit = [](double x) { return x == x ? std::clamp(x, -kLimit, kLimit) : 0; };
        return {limit(a), limit(b), limit(c), limit(d), limit(h), limit(v)};
    }
};

using platform::Box;

inline bool Empty(const Box& box) { return box.left >= box.right || box.top >= box.bottom; }
inline Box Intersect(const Box& a, const Box& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}
inline Box Union(const Box& a, const Box& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

// Converts a device box of a client. Its `top` may be smaller or larger than its `bottom`.
inline Box ToBox(const Rect16& r) {
    return {std::min(r.left, r.right), std::min(r.bottom, r.top), std::max(r.left, r.right),
            std::max(r.bottom, r.top)};
}
// Converts `box` to 16-bit coordinates, and clamps those that do not fit.
inline Rect16 ToRect16(const Box& box) {
    auto narrow = [](int32_t x) { return int16_t(std::clamp<int32_t>(x, INT16_MIN, INT16_MAX)); };
    return {narrow(box.left), narrow(box.top), narrow(box.right), narrow(box.bottom)};
}

// The largest coordinate in pixels. Larger devices are refused, and larger coordinates clamped.
inline constexpr int32_t kFarAway = 1 << 24;
inline constexpr Box kEverywhere = {-kFarAway, -kFarAway, kFarAway, kFarAway};

inline int32_t ToPixel(double x) { return int32_t(std::clamp<double>(x, -kFarAway, kFarAway)); }

} // namespace graphics
