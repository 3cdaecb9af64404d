// Arithmetic with 16.16 fixed-point numbers, and geometry with such coordinates.
//
// FixedMul and FixedDiv calculate in 64 bits, round to the nearest number (halves away from zero), and
// saturate at kFixedMin and kFixedMax. Sums of coordinates wrap around when they overflow.
//
// The y axis points upwards. A rectangle is upright if left <= right and bottom <= top.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>

using Fixed = int32_t;

inline constexpr Fixed kFixedOne = 0x10000;
inline constexpr Fixed kFixedHalf = 0x8000;
inline constexpr Fixed kFixedMax = INT32_MAX; // acts as plus infinity
inline constexpr Fixed kFixedMin = INT32_MIN; // acts as minus infinity

struct FixedPoint {
    Fixed h, v;
    friend bool operator==(const FixedPoint&, const FixedPoint&) = default;
};
struct FixedRect {
    Fixed left, top, right, bottom;
    friend bool operator==(const FixedRect&, const FixedRect&) = default;
};
// The matrix maps the point (x, y) to (a x + c y + h, b x + d y + v).
struct FixedMatrix {
    Fixed a, b, c, d, h, v;
    friend bool operator==(const FixedMatrix&, const FixedMatrix&) = default;
};
struct FloatMatrix {
    float a, b, c, d, h, v;
};
struct FixedQuad {
    FixedPoint topLeft, topRight, bottomLeft, bottomRight;
    friend bool operator==(const FixedQuad&, const FixedQuad&) = default;
};
struct Point16 {
    int16_t h, v;
    friend bool operator==(const Point16&, const Point16&) = default;
};
struct Quad {
    Point16 topLeft, topRight, bottomLeft, bottomRight;
    friend bool operator==(const Quad&, const Quad&) = default;
};
struct Rect16 {
    int16_t left, bottom, right, top;
    friend bool operator==(const Rect16&, const Rect16&) = default;
};

// The initial value for the union of several rectangles. Its opposite sides are exchanged, so that it does
// not enlarge the union.
inline constexpr FixedRect emptyFixedRect = {2147483646, -2147483647, -2147483647, 2147483646};
inline constexpr FixedMatrix kIdentity = {kFixedOne, 0, 0, kFixedOne, 0, 0};

// --- Numbers ---------------------------------------------------------------

namespace fixed_detail {
constexpr Fixed Saturate(int64_t x) {
    return x >= kFixedMax ? kFixedMax : x <= kFixedMin ? kFixedMin : Fixed(x);
}
// These operations wrap around when they overflow.
constexpr Fixed Add(Fixed a, Fixed b) { return Fixed(uint32_t(a) + uint32_t(b)); }
constexpr Fixed Sub(Fixed a, Fixed b) { return Fixed(uint32_t(a) - uint32_t(b)); }
constexpr Fixed Mul(Fixed a, Fixed b) { return Fixed(uint32_t(a) * uint32_t(b)); }
constexpr uint64_t Magnitude(int64_t x) { return x < 0 ? 0 - uint64_t(x) : uint64_t(x); }
} // namespace fixed_detail

// Returns x / 2^bits, rounded to the nearest integer, halves away from zero.
constexpr int64_t RoundShift(int64_t x, int bits) {
    int64_t half = int64_t(1) << (bits - 1);
    return x < 0 ? -((-x + half) >> bits) : (x + half) >> bits;
}

constexpr Fixed FixedMul(Fixed a, Fixed b) { return fixed_detail::Saturate(RoundShift(int64_t(a) * b, 16)); }

constexpr Fixed FixedDiv(Fixed a, Fixed b) {
    if (b == 0) return a < 0 ? kFixedMin : kFixedMax;
    uint64_t divisor = fixed_detail::Magnitude(b);
    uint64_t quotient = ((fixed_detail::Magnitude(a) << 17) / divisor + 1) >> 1;
    return fixed_detail::Saturate((a < 0) != (b < 0) ? -int64_t(quotient) : int64_t(quotient));
}

constexpr Fixed FixedDivInt32(int32_t a, int32_t b) { return FixedDiv(a, b); }
constexpr Fixed FixedDivInt16(int16_t a, int16_t b) {
    return b ? Fixed(int64_t(a) * 65536 / b) : FixedDiv(a, 0);
}

constexpr Fixed FixedAdd(Fixed a, Fixed b) {
    if (a == kFixedMax || b == kFixedMax) return kFixedMax;
    if (a == kFixedMin || b == kFixedMin) return kFixedMin;
    return fixed_detail::Saturate(int64_t(a) + b);
}

// Returns a * b + c * d. If both products have a common factor, the other factors are added first, so that
// there is only one multiplication to round.
constexpr Fixed FixedSumProducts(Fixed a, Fixed b, Fixed c, Fixed d) {
    if (a == c) return FixedMul(a, FixedAdd(b, d));
    if (a == d) return FixedMul(a, FixedAdd(b, c));
    if (b == c) return FixedMul(b, FixedAdd(a, d));
    if (b == d) return FixedMul(b, FixedAdd(a, c));
    return FixedAdd(FixedMul(a, b), FixedMul(c, d));
}

constexpr Fixed IntToFixed(int32_t x) { return Fixed(uint32_t(x) << 16); }
constexpr int32_t FixedFloor(Fixed x) { return x >> 16; }
constexpr int32_t FixedRound(Fixed x) { return int32_t((int64_t(x) + 0x8000) >> 16); } // rounds halves up
constexpr int32_t FixedCeil(Fixed x) { return int32_t((int64_t(x) + 0xFFFF) >> 16); }

constexpr float FixedToFloat(Fixed x) { return float(x) * (1.0f / 65536); }
constexpr double FixedToDouble(Fixed x) { return x / 65536.0; }

// These functions round toward zero. A number that is out of range is saturated, and NaN becomes 0.
constexpr Fixed DoubleToFixed(double x) {
    if (x >= 32768.0) return kFixedMax;
    if (x <= -32768.0) return kFixedMin;
    return x == x ? Fixed(x * 65536.0) : 0;
}
constexpr Fixed FloatToFixed(float x) { return DoubleToFixed(x); }

inline Fixed FixedSqrt(Fixed a) {
    double root = std::sqrt(double(fixed_detail::Magnitude(a)) * 65536.0);
    return Fixed(root); // fits, because the root is at most 181.02
}

inline Fixed FixedHypot(Fixed a, Fixed b) {
    if (a == 0) return fixed_detail::Saturate(std::llabs(b));
    if (b == 0) return fixed_detail::Saturate(std::llabs(a));
    Fixed sum = FixedAdd(FixedMul(a, a), FixedMul(b, b));
    if (sum != kFixedMax) return FixedSqrt(sum);
    double x = FixedToDouble(a), y = FixedToDouble(b);
    return DoubleToFixed(std::sqrt(x * x + y * y));
}

// --- Points and rectangles -------------------------------------------------

inline void FixedPointSet(FixedPoint* point, Fixed h, Fixed v) { *point = {h, v}; }
inline bool FixedPointEqual(const FixedPoint* a, const FixedPoint* b) { return *a == *b; }
inline void FixedPointAdd(FixedPoint* result, const FixedPoint* a, const FixedPoint* b) {
    *result = {fixed_detail::Add(a->h, b->h), fixed_detail::Add(a->v, b->v)};
}
inline void FixedPointSubtract(FixedPoint* result, const FixedPoint* a, const FixedPoint* b) {
    *result = {fixed_detail::Sub(a->h, b->h), fixed_detail::Sub(a->v, b->v)};
}
inline void FixedPointNegate(FixedPoint* result, const FixedPoint* point) {
    *result = {fixed_detail::Sub(0, point->h), fixed_detail::Sub(0, point->v)};
}

// Returns the distance between two points. This is large * sqrt(1 + (small / large)^2), where `large` and
// `small` are the two coordinate differences. The quotient and the root have 30 bits of fraction, so that all
// products fit into 64 bits.
inline Fixed FixedPointDistance(const FixedPoint* p1, const FixedPoint* p2) {
    using fixed_detail::Saturate;
    auto magnitude = [](Fixed a, Fixed b) { return Saturate(std::llabs(int64_t(a) - b)); };
    Fixed dx = magnitude(p2->h, p1->h), dy = magnitude(p2->v, p1->v);
    if (dx == 0) return dy;
    if (dy == 0) return dx;
    Fixed small = std::min(dx, dy), large = std::max(dx, dy);
    int64_t factor = 0x5A82799A; // the square root of 2, with 30 bits of fraction
    if (small != large) {
        int64_t ratio = (int64_t(small) << 30) / large;
        int64_t square = RoundShift(ratio * ratio, 30);
        factor = int64_t(std::floor(std::sqrt(double(square + 0x40000000) / 0x40000000) * 0x40000000 + 0.5));
    }
    return Saturate(RoundShift(large * factor, 30));
}

inline void FixedRectSet(FixedRect* rect, Fixed left, Fixed top, Fixed right, Fixed bottom) {
    *rect = {left, top, right, bottom};
}
inline bool FixedRectEqual(const FixedRect* a, const FixedRect* b) { return *a == *b; }
inline void FixedRectInset(FixedRect* rect, Fixed dx, Fixed dy) {
    using namespace fixed_detail;
    *rect = {Add(rect->left, dx), Sub(rect->top, dy), Sub(rect->right, dx), Add(rect->bottom, dy)};
}
inline void FixedRectOffset(FixedRect* rect, Fixed dx, Fixed dy) {
    using namespace fixed_detail;
    *rect = {Add(rect->left, dx), Add(rect->top, dy), Add(rect->right, dx), Add(rect->bottom, dy)};
}
inline void FixedRectUnion(FixedRect* result, const FixedRect* a, const FixedRect* b) {
    *result = {std::min(a->left, b->left), std::max(a->top, b->top), std::max(a->right, b->right),
               std::min(a->bottom, b->bottom)};
}
inline void FixedPointFixedRectUnion(FixedRect* result, const FixedPoint* point, const FixedRect* rect) {
    *result = {std::min(point->h, rect->left), std::max(point->v, rect->top), std::max(point->h, rect->right),
               std::min(point->v, rect->bottom)};
}
inline bool FixedRectEmpty(const FixedRect* rect) {
    return !(rect->left < rect->right && rect->bottom < rect->top);
}
inline bool FixedRectIntersect(FixedRect* result, const FixedRect* a, const FixedRect* b) {
    *result = {std::max(a->left, b->left), std::min(a->top, b->top), std::min(a->right, b->right),
               std::max(a->bottom, b->bottom)};
    return !FixedRectEmpty(result);
}
inline bool FixedRectOverlap(const FixedRect* a, const FixedRect* b) { // true even if only the sides touch
    return b->right >= a->left && a->right >= b->left && b->top >= a->bottom && a->top >= b->bottom;
}
inline void FixedRectAlign(FixedRect* rect) { // rounds the sides outwards to whole numbers
    using fixed_detail::Add;
    *rect = {Fixed(rect->left & ~0xFFFF), Fixed(Add(rect->top, 0xFFFF) & ~0xFFFF),
             Fixed(Add(rect->right, 0xFFFF) & ~0xFFFF), Fixed(rect->bottom & ~0xFFFF)};
}
inline void FixedRectUpright(FixedRect* rect) {
    if (rect->right < rect->left) std::swap(rect->left, rect->right);
    if (rect->top < rect->bottom) std::swap(rect->top, rect->bottom);
}
inline bool FixedPointInFixedRect(FixedPoint point, const FixedRect* rect) {
    return rect->left <= point.h && point.h <= rect->right && rect->bottom <= point.v && point.v <= rect->top;
}
inline bool FixedRectInFixedRect(const FixedRect* inner, const FixedRect* outer) {
    return inner->left >= outer->left && inner->right <= outer->right && inner->bottom >= outer->bottom &&
           inner->top <= outer->top;
}
inline bool FixedRectStrictlyInFixedRect(const FixedRect* inner, const FixedRect* outer) {
    return inner->left > outer->left && inner->right < outer->right && inner->bottom > outer->bottom &&
           inner->top < outer->top;
}

// --- Matrices --------------------------------------------------------------

// Returns a * b, like FixedMul, but is faster if a factor is a whole number. A product that is out of range
// may wrap around.
inline Fixed FixedFastMul(Fixed a, Fixed b) {
    using namespace fixed_detail;
    if (a == kFixedOne) return b;
    if (b == kFixedOne) return a;
    if (a == -kFixedOne) return Sub(0, b);
    if (b == -kFixedOne) return Sub(0, a);
    if (a == 0 || b == 0) return 0;
    bool wholeA = (a & 0xFFFF) == 0, wholeB = (b & 0xFFFF) == 0;
    if (wholeA && wholeB) return IntToFixed(std::clamp((a >> 16) * (b >> 16), -32768, 32767));
    if (wholeA) return Mul(a >> 16, b);
    if (wholeB) return Mul(a, b >> 16);
    return FixedMul(a, b);
}

inline void FixedMatrixSet(FixedMatrix* m, Fixed a, Fixed b, Fixed c, Fixed d, Fixed h, Fixed v) {
    *m = {a, b, c, d, h, v};
}
inline void FixedMatrixIdentity(FixedMatrix* m) { *m = kIdentity; }
inline bool FixedMatrixEqual(const FixedMatrix* a, const FixedMatrix* b) { return *a == *b; }
inline bool FixedMatrixIsIdentity(const FixedMatrix* m) { return *m == kIdentity; }
inline bool FixedMatrixIsTranslation(const FixedMatrix* m) {
    return m->a == kFixedOne && m->b == 0 && m->c == 0 && m->d == kFixedOne;
}

// Combines two matrices: `result` maps a point first by `inner` and then by `outer`. `result` may also be
// `inner` or `outer`.
inline void FixedMatrixConcat(FixedMatrix* result, const FixedMatrix* outer, const FixedMatrix* inner) {
    const FixedMatrix m = *outer, n = *inner;
    auto sum = [](Fixed a, Fixed b, Fixed c, Fixed d) {
        return fixed_detail::Add(FixedFastMul(a, b), FixedFastMul(c, d));
    };
    *result = {sum(n.a, m.a, n.b, m.c),
               sum(n.a, m.b, n.b, m.d),
               sum(n.c, m.a, n.d, m.c),
               sum(n.c, m.b, n.d, m.d),
               fixed_detail::Add(sum(n.h, m.a, n.v, m.c), m.h),
               fixed_detail::Add(sum(n.h, m.b, n.v, m.d), m.v)};
}

inline void FixedMatrixDeltaTransform(FixedPoint* result, const FixedMatrix* m, const FixedPoint* vector) {
    const FixedPoint p = *vector;
    *result = {fixed_detail::Add(FixedFastMul(m->a, p.h), FixedFastMul(m->c, p.v)),
               fixed_detail::Add(FixedFastMul(m->b, p.h), FixedFastMul(m->d, p.v))};
}
inline void FixedMatrixTransform(FixedPoint* result, const FixedMatrix* m, const FixedPoint* point) {
    FixedMatrixDeltaTransform(result, m, point);
    *result = {fixed_detail::Add(result->h, m->h), fixed_detail::Add(result->v, m->v)};
}

// These functions change `m` so that it first moves or scales a point, and then maps it as before.
inline void FixedMatrixTranslate(FixedMatrix* m, Fixed tx, Fixed ty) {
    const FixedPoint by = {tx, ty};
    FixedPoint moved;
    FixedMatrixTransform(&moved, m, &by);
    m->h = moved.h;
    m->v = moved.v;
}
inline void FixedMatrixScale(FixedMatrix* m, Fixed sx, Fixed sy) {
    *m = {FixedFastMul(m->a, sx),
          FixedFastMul(m->b, sx),
          FixedFastMul(m->c, sy),
          FixedFastMul(m->d, sy),
          m->h,
          m->v};
}
// Changes `m` so that it first rotates a point counterclockwise by `angle` degrees, and then maps it as
// before.
inline void FixedMatrixRotate(FixedMatrix* m, Fixed angle) {
    const double radians = FixedToDouble(angle) * 0.017453292519943295;
    const double cosine = std::cos(radians), sine = std::sin(radians);
    const auto sum = [](double x, Fixed a, double y, Fixed b) {
        return fixed_detail::Saturate(std::llround(x * a + y * b));
    };
    *m = {sum(cosine, m->a, sine, m->c),
          sum(cosine, m->b, sine, m->d),
          sum(cosine, m->c, -sine, m->a),
          sum(cosine, m->d, -sine, m->b),
          m->h,
          m->v};
}
// These functions change `m` so that it maps a point as before, and then moves or scales the result.
inline void FixedMatrixPostTranslate(FixedMatrix* m, Fixed tx, Fixed ty) {
    m->h = fixed_detail::Add(m->h, tx);
    m->v = fixed_detail::Add(m->v, ty);
}
inline void FixedMatrixPostScale(FixedMatrix* m, Fixed sx, Fixed sy) {
    *m = {FixedFastMul(m->a, sx), FixedFastMul(m->b, sy), FixedFastMul(m->c, sx),
          FixedFastMul(m->d, sy), FixedFastMul(m->h, sx), FixedFastMul(m->v, sy)};
}

inline void FixedMatrixTransformQuad(FixedQuad* result, const FixedMatrix* m, const FixedQuad* quad) {
    const FixedQuad q = *quad;
    FixedMatrixTransform(&result->topLeft, m, &q.topLeft);
    FixedMatrixTransform(&result->topRight, m, &q.topRight);
    FixedMatrixTransform(&result->bottomLeft, m, &q.bottomLeft);
    FixedMatrixTransform(&result->bottomRight, m, &q.bottomRight);
}
inline void FixedRectToFixedQuad(const FixedRect* r, FixedQuad* result) {
    *result = {{r->left, r->top}, {r->right, r->top}, {r->left, r->bottom}, {r->right, r->bottom}};
}
inline void FixedQuadToEnclosingRect(const FixedQuad* q, FixedRect* result) {
    auto [lowH, highH] = std::minmax({q->topLeft.h, q->topRight.h, q->bottomLeft.h, q->bottomRight.h});
    auto [lowV, highV] = std::minmax({q->topLeft.v, q->topRight.v, q->bottomLeft.v, q->bottomRight.v});
    *result = {lowH, highV, highH, lowV};
}
// Transforms the corners of a rectangle and stores the smallest upright rectangle around them. `result` may
// also be `rect`.
inline void FixedMatrixTransformRect(FixedRect* result, const FixedMatrix* m, const FixedRect* rect) {
    FixedQuad quad;
    FixedRectToFixedQuad(rect, &quad);
    FixedMatrixTransformQuad(&quad, m, &quad);
    FixedQuadToEnclosingRect(&quad, result);
}

inline void FloatMatrixSet(FloatMatrix* m, float a, float b, float c, float d, float h, float v) {
    *m = {a, b, c, d, h, v};
}
inline void FloatMatrixIdentity(FloatMatrix* m) { *m = {1, 0, 0, 1, 0, 0}; }
inline void FixedMatrixToFloatMatrix(FloatMatrix* result, const FixedMatrix* m) {
    *result = {FixedToFloat(m->a), FixedToFloat(m->b), FixedToFloat(m->c),
               FixedToFloat(m->d), FixedToFloat(m->h), FixedToFloat(m->v)};
}
inline void FloatMatrixToFixedMatrix(FixedMatrix* result, const FloatMatrix* m) {
    *result = {FloatToFixed(m->a), FloatToFixed(m->b), FloatToFixed(m->c),
               FloatToFixed(m->d), FloatToFixed(m->h), FloatToFixed(m->v)};
}
// Inverts a matrix. The result is the identity if the matrix can't be inverted.
inline void FloatMatrixInvert(FloatMatrix* result, const FloatMatrix* matrix) {
    const FloatMatrix m = *matrix;
    float det = m.b * m.c - m.a * m.d;
    if (det == 0) return FloatMatrixIdentity(result);
    FloatMatrix inverse = {-m.d / det, m.b / det, m.c / det, -m.a / det, 0, 0};
    inverse.h = -(m.h * inverse.a + m.v * inverse.c);
    inverse.v = -(m.h * inverse.b + m.v * inverse.d);
    *result = inverse;
}
inline void FixedMatrixInvert(FixedMatrix* result, const FixedMatrix* matrix) {
    FloatMatrix m;
    FixedMatrixToFloatMatrix(&m, matrix);
    FloatMatrixInvert(&m, &m);
    FloatMatrixToFixedMatrix(result, &m);
}

// --- 16-bit rectangles and quads -------------------------------------------

inline void Rect16Set(Rect16* rect, int16_t left, int16_t top, int16_t right, int16_t bottom) {
    *rect = {left, bottom, right, top};
}
inline bool Rect16Empty(const Rect16* rect) {
    return !(rect->left < rect->right && rect->bottom < rect->top);
}
inline bool Rect16Equal(const Rect16* a, const Rect16* b) { return *a == *b; }
inline bool Rect16Intersect(const Rect16* a, const Rect16* b, Rect16* result) {
    *result = {std::max(a->left, b->left), std::max(a->bottom, b->bottom), std::min(a->right, b->right),
               std::min(a->top, b->top)};
    return !Rect16Empty(result);
}
inline void Rect16Union(const Rect16* a, const Rect16* b, Rect16* result) {
    *result = {std::min(a->left, b->left), std::min(a->bottom, b->bottom), std::max(a->right, b->right),
               std::max(a->top, b->top)};
}
inline bool PointInRect16(int16_t h, int16_t v, const Rect16* rect) {
    return rect->left <= h && h <= rect->right && rect->bottom <= v && v <= rect->top;
}
inline void Rect16ToFixedRect(const Rect16* rect, FixedRect* result) {
    *result = {IntToFixed(rect->left), IntToFixed(rect->top), IntToFixed(rect->right),
               IntToFixed(rect->bottom)};
}
inline void FixedRectToEncRect16(const FixedRect* rect, Rect16* result) { // rounds the sides outwards
    *result = {int16_t(FixedFloor(rect->left)), int16_t(FixedFloor(rect->bottom)),
               int16_t(FixedCeil(rect->right)), int16_t(FixedCeil(rect->top))};
}
inline void FixedRectRoundToRect16(const FixedRect* rect, Rect16* result) {
    *result = {int16_t(FixedRound(rect->left)), int16_t(FixedRound(rect->bottom)),
               int16_t(FixedRound(rect->right)), int16_t(FixedRound(rect->top))};
}
