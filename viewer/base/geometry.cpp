// The operations on rectangles.
#include "viewer/base/geometry.h"

#include <algorithm>

namespace {

// Positive amounts shrink the rectangle and negative ones enlarge it. Nothing is clamped:
// insetting the span 0 to 10 by 6 gives left 6 and right 4, which IsEmpty counts as empty.
template <class Rect> void InsetRect(Rect* rect, int32_t dh, int32_t dv) {
    rect->left += dh;
    rect->right -= dh;
    rect->top += dv;
    rect->bottom -= dv;
}

template <class Rect> void OffsetRect(Rect* rect, int32_t dh, int32_t dv) {
    rect->left += dh;
    rect->right += dh;
    rect->top += dv;
    rect->bottom += dv;
}

// Each axis is handled by itself, so {10, 0, 0, 5} becomes {0, 0, 10, 5}. Sides that are equal
// stay as they are.
template <class Rect> void Straighten(Rect* rect) {
    if (rect->right < rect->left) std::swap(rect->left, rect->right);
    if (rect->bottom < rect->top) std::swap(rect->top, rect->bottom);
}

// The left and top sides belong to the rectangle, but the right and bottom sides do not, so
// neighbors that share an edge never both contain a point. An empty rectangle contains no point.
template <class Rect> bool Contains(const Rect& rect, int32_t h, int32_t v) {
    return rect.left <= h && h < rect.right && rect.top <= v && v < rect.bottom;
}

// An empty rectangle still pulls the result towards it: {0, 0, 0, 0} and {5, 5, 10, 10} give {0,
// 0, 10, 10}. The result is a new value, so callers may store it over `a` or `b`.
template <class Rect> Rect Union(const Rect& a, const Rect& b) {
    return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right),
            std::max(a.bottom, b.bottom)};
}

// Implements UIRectIntersect and UIRect32Intersect, which geometry.h describes.
template <class Rect> bool Intersect(const Rect& a, Rect b, Rect* result) {
    // `b` is a copy that is cut down to the result. The near sides move first, but not beyond the
    // far sides of `b`. The far sides then stop at the new near sides, so the order of these steps
    // matters. With a = {0, 0, 10, 10} and b = {20, 20, 30, 30}, top and left stay 20, and bottom
    // and right become max(10, 20) = 20.
    if (a.top > b.top) b.top = std::min(a.top, b.bottom);
    if (a.left > b.left) b.left = std::min(a.left, b.right);
    if (a.bottom < b.bottom) b.bottom = std::max(a.bottom, b.top);
    if (a.right < b.right) b.right = std::max(a.right, b.left);
    if (result) *result = b;
    // Tests `b` and not `result`, which may be null.
    return !viewer::IsEmpty(b);
}

} // namespace

UIRect* UIRectSet(UIRect* rect, int16_t left, int16_t top, int16_t right, int16_t bottom) {
    *rect = {left, top, right, bottom};
    return rect;
}

void UIRectInset(UIRect* rect, int16_t dh, int16_t dv) { InsetRect(rect, dh, dv); }
void UIRectOffset(UIRect* rect, int16_t dh, int16_t dv) { OffsetRect(rect, dh, dv); }
void UIRectStraighten(UIRect* rect) { Straighten(rect); }
RTBool UIRectEmpty(const UIRect* rect) { return viewer::IsEmpty(*rect); }
RTBool UIRectEqual(const UIRect* a, const UIRect* b) { return *a == *b; }
RTBool PointInUIRect(int16_t h, int16_t v, const UIRect* rect) { return Contains(*rect, h, v); }
UIRect* UIRectUnion(const UIRect* a, const UIRect* b, UIRect* result) { return &(*result = Union(*a, *b)); }
RTBool UIRectIntersect(const UIRect* a, const UIRect* b, UIRect* result) { return Intersect(*a, *b, result); }

// For rectangles that are not empty, this gives the same answer as UIRectIntersect without
// computing the common part. The comparisons are strict, so rectangles that only share an edge do
// not overlap.
RTBool UIRectOverlap(const UIRect* a, const UIRect* b) {
    return a->left < b->right && b->left < a->right && b->top < a->bottom && a->top < b->bottom;
}

RTBool QuadToUIRect(const Quad* quad, UIRect* result) {
    // The names are bound in the order of the members of Quad, which has both top corners before
    // the bottom ones.
    const auto& [topLeft, topRight, bottomLeft, bottomRight] = *quad;
    // Coordinates must match exactly. Each side is stored as soon as its check has passed, so
    // after a return of false `result` may be partly overwritten.
    if (bottomLeft.h != topLeft.h) return false;
    result->left = topLeft.h;
    if (topRight.v != topLeft.v) return false;
    result->top = topLeft.v;
    if (bottomRight.h != topRight.h) return false;
    result->right = topRight.h;
    if (bottomRight.v != bottomLeft.v) return false;
    result->bottom = bottomLeft.v;
    return true;
}

UIRect* QuadToEnclosingUIRect(const Quad* quad, UIRect* result) {
    const auto& [a, b, c, d] = *quad;
    // The corners may come in any order. This form of std::minmax takes a list and returns values,
    // while the form with two arguments would return references.
    const auto [left, right] = std::minmax({a.h, b.h, c.h, d.h});
    const auto [top, bottom] = std::minmax({a.v, b.v, c.v, d.v});
    return UIRectSet(result, left, top, right, bottom);
}

UIRect32* UIRect32Set(UIRect32* rect, int32_t left, int32_t top, int32_t right, int32_t bottom) {
    *rect = {left, top, right, bottom};
    return rect;
}

void UIRect32Inset(UIRect32* rect, int32_t dh, int32_t dv) { InsetRect(rect, dh, dv); }
void UIRect32Offset(UIRect32* rect, int32_t dh, int32_t dv) { OffsetRect(rect, dh, dv); }
void UIRect32Straighten(UIRect32* rect) { Straighten(rect); }
RTBool UIRect32Equal(const UIRect32* a, const UIRect32* b) { return *a == *b; }
RTBool PointInUIRect32(int32_t h, int32_t v, const UIRect32* rect) { return Contains(*rect, h, v); }

UIRect32* UIRect32Union(const UIRect32* a, const UIRect32* b, UIRect32* result) {
    return &(*result = Union(*a, *b));
}

RTBool UIRect32Intersect(const UIRect32* a, const UIRect32* b, UIRect32* result) {
    return Intersect(*a, *b, result);
}
