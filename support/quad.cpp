#include "support/quad.h"

namespace {

// A point with whole coordinates. They have 64 bits, so that the product of two coordinates cannot overflow.
struct Whole {
    int64_t x, y;
};

Whole Rounded(const FixedPoint& point) { return {FixedRound(point.h), FixedRound(point.v)}; }

enum class Crossing { None, Point, Collinear };

bool RangesOverlap(int64_t a, int64_t b, int64_t c, int64_t d) {
    return std::min(a, b) <= std::max(c, d) && std::min(c, d) <= std::max(a, b);
}

// Returns a / b, rounded to the nearest integer, halves away from zero.
int64_t DivideRounded(int64_t a, int64_t b) {
    int64_t half = std::llabs(b) / 2;
    return (a < 0 ? a - half : a + half) / b;
}

// Finds out whether the line segments p1-p2 and p3-p4 meet. If they do and are not parallel, stores the point
// where they meet in `place`.
Crossing Cross(Whole p1, Whole p2, Whole p3, Whole p4, Whole* place) {
    if (!RangesOverlap(p1.x, p2.x, p3.x, p4.x) || !RangesOverlap(p1.y, p2.y, p3.y, p4.y))
        return Crossing::None;
    Whole a = {p2.x - p1.x, p2.y - p1.y}, b = {p3.x - p4.x, p3.y - p4.y}, c = {p1.x - p3.x, p1.y - p3.y};
    int64_t t = a.y * b.x - a.x * b.y;
    int64_t alpha = b.y * c.x - b.x * c.y; // the position on p1-p2 is alpha / t
    int64_t beta = a.x * c.y - a.y * c.x;  // the position on p3-p4 is beta / t
    auto inside = [t](int64_t part) { return t > 0 ? 0 <= part && part <= t : t <= part && part <= 0; };
    if (!inside(alpha) || !inside(beta)) return Crossing::None;
    if (t == 0) return Crossing::Collinear;
    *place = {p1.x + DivideRounded(a.x * alpha, t), p1.y + DivideRounded(a.y * alpha, t)};
    return Crossing::Point;
}

struct Side {
    FixedPoint from, to;
    bool upright; // true for the left and the right side
};

struct Sides {
    Side sides[4];
    explicit Sides(const FixedQuad& q)
        : sides{{q.bottomLeft, q.topLeft, true},
                {q.bottomLeft, q.bottomRight, false},
                {q.bottomRight, q.topRight, true},
                {q.topLeft, q.topRight, false}} {}
    const Side* begin() const { return sides; }
    const Side* end() const { return sides + 4; }
};

bool StrictlyBetween(Fixed x, Fixed a, Fixed b) { return std::min(a, b) < x && x < std::max(a, b); }

} // namespace

void QuadOffset(Quad* quad, int16_t dh, int16_t dv) {
    for (Point16* corner : {&quad->topLeft, &quad->topRight, &quad->bottomLeft, &quad->bottomRight})
        *corner = {int16_t(corner->h + dh), int16_t(corner->v + dv)};
}

void QuadToFixedQuad(const Quad* quad, FixedQuad* result) {
    auto widen = [](Point16 p) { return FixedPoint{IntToFixed(p.h), IntToFixed(p.v)}; };
    *result = {widen(quad->topLeft), widen(quad->topRight), widen(quad->bottomLeft),
               widen(quad->bottomRight)};
}

void FixedQuadRoundToQuad(const FixedQuad* quad, Quad* result) {
    auto round = [](FixedPoint p) { return Point16{int16_t(FixedRound(p.h)), int16_t(FixedRound(p.v))}; };
    *result = {round(quad->topLeft), round(quad->topRight), round(quad->bottomLeft),
               round(quad->bottomRight)};
}

void FixedQuadRoundToEncQuad(const FixedQuad* quad, Quad* result) {
    auto low = [](Fixed x) { return int16_t(FixedFloor(x)); };
    auto high = [](Fixed x) { return int16_t(FixedCeil(x)); };
    *result = {{low(quad->topLeft.h), low(quad->topLeft.v)},
               {high(quad->topRight.h), low(quad->topRight.v)},
               {low(quad->bottomLeft.h), high(quad->bottomLeft.v)},
               {high(quad->bottomRight.h), high(quad->bottomRight.v)}};
}

bool LineIntersectQuad(const FixedPoint* p1, const FixedPoint* p2, const FixedQuad* quad) {
    Whole from = Rounded(*p1), to = Rounded(*p2), place;
    for (const Side& side : Sides(*quad))
        if (Cross(from, to, Rounded(side.from), Rounded(side.to), &place) != Crossing::None) return true;
    return false;
}

// Counts where a horizontal line through the point crosses the sides of the quadrilateral. The point is
// inside if there are crossings both to its left and to its right, and if at least one of these two numbers
// is odd.
bool FixedPointInFixedQuad(const FixedPoint* point, const FixedQuad* quad) {
    FixedRect box;
    FixedQuadToEnclosingRect(quad, &box);
    int64_t y = FixedRound(point->v);
    Whole from = {FixedRound(box.left) - 10, y}, to = {FixedRound(box.right) + 10, y}, place;

    int left = 0, right = 0;
    for (const Side& side : Sides(*quad)) {
        switch (Cross(from, to, Rounded(side.from), Rounded(side.to), &place)) {
        case Crossing::None: break;
        case Crossing::Point: (place.x * kFixedOne < point->h ? left : right)++; break;
        case Crossing::Collinear:
            if (side.upright ? StrictlyBetween(point->v, side.from.v, side.to.v)
                             : StrictlyBetween(point->h, side.from.h, side.to.h))
                return true;
        }
    }
    return left > 0 && right > 0 && (left % 2 || right % 2);
}

bool FixedQuadOverlap(const FixedQuad* a, const FixedQuad* b) {
    for (const Side& side : Sides(*a))
        if (LineIntersectQuad(&side.from, &side.to, b)) return true;
    auto cornerInside = [](const FixedQuad& q, const FixedQuad* other) {
        for (const FixedPoint& corner : {q.topLeft, q.topRight, q.bottomRight, q.bottomLeft})
            if (FixedPointInFixedQuad(&corner, other)) return true;
        return false;
    };
    return cornerInside(*a, b) || cornerInside(*b, a);
}
