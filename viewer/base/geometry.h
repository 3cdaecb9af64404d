// Rectangles in device space, with coordinates of 16 bits (UIRect) and of 32 bits (UIRect32).
#pragma once

#include "viewer/base/types.h"

VELX_API UIRect* UIRectSet(UIRect* rect, int16_t left, int16_t top, int16_t right, int16_t bottom);
VELX_API void UIRectInset(UIRect* rect, int16_t dh, int16_t dv);
VELX_API void UIRectOffset(UIRect* rect, int16_t dh, int16_t dv);
VELX_API void UIRectStraighten(UIRect* rect); // swaps sides that are in the wrong order
VELX_API RTBool UIRectEmpty(const UIRect* rect);
VELX_API RTBool UIRectEqual(const UIRect* a, const UIRect* b);
VELX_API RTBool UIRectOverlap(const UIRect* a, const UIRect* b);
VELX_API RTBool PointInUIRect(int16_t h, int16_t v, const UIRect* rect);

// Stores the smallest rectangle that contains `a` and `b` in `result`, and returns `result`. Empty rectangles
// are not ignored.
VELX_API UIRect* UIRectUnion(const UIRect* a, const UIRect* b, UIRect* result);

// Stores the intersection of `a` and `b` in `result`, which may be null. If they have no pixels in common,
// returns false, and `result` is an empty rectangle inside `b` or on its edge. If `b` has left <= right and
// top <= bottom, so has `result`.
VELX_API RTBool UIRectIntersect(const UIRect* a, const UIRect* b, UIRect* result);

// Converts `quad` to a rectangle. Returns false unless the top and the bottom of `quad` are horizontal, and
// its left and right sides vertical.
VELX_API RTBool QuadToUIRect(const Quad* quad, UIRect* result);
VELX_API UIRect* QuadToEnclosingUIRect(const Quad* quad, UIRect* result);

VELX_API UIRect32* UIRect32Set(UIRect32* rect, int32_t left, int32_t top, int32_t right, int32_t bottom);
VELX_API void UIRect32Inset(UIRect32* rect, int32_t dh, int32_t dv);
VELX_API void UIRect32Offset(UIRect32* rect, int32_t dh, int32_t dv);
VELX_API void UIRect32Straighten(UIRect32* rect);
VELX_API RTBool UIRect32Equal(const UIRect32* a, const UIRect32* b);
VELX_API RTBool PointInUIRect32(int32_t h, int32_t v, const UIRect32* rect);
VELX_API UIRect32* UIRect32Union(const UIRect32* a, const UIRect32* b, UIRect32* result);
VELX_API RTBool UIRect32Intersect(const UIRect32* a, const UIRect32* b, UIRect32* result);

namespace viewer {

template <class Rect> constexpr int32_t Width(const Rect& rect) { return rect.right - rect.left; }
template <class Rect> constexpr int32_t Height(const Rect& rect) { return rect.bottom - rect.top; }
template <class Rect> constexpr bool IsEmpty(const Rect& rect) {
    return rect.left >= rect.right || rect.top >= rect.bottom;
}

constexpr UIRect32 Inset(const UIRect32& rect, int32_t left, int32_t top, int32_t right, int32_t bottom) {
    return {rect.left + left, rect.top + top, rect.right - right, rect.bottom - bottom};
}
constexpr UIRect32 Inset(const UIRect32& rect, int32_t all) { return Inset(rect, all, all, all, all); }
constexpr UIRect32 Moved(const UIRect32& rect, int32_t dh, int32_t dv) {
    return {rect.left + dh, rect.top + dv, rect.right + dh, rect.bottom + dv};
}

// Limits a coordinate to 16 bits. Otherwise a point far outside a window could reappear in the window.
constexpr int16_t Narrow(int64_t value) {
    return int16_t(value < INT16_MIN ? INT16_MIN : value > INT16_MAX ? INT16_MAX : value);
}
constexpr UIRect Narrow(const UIRect32& rect) {
    return {Narrow(rect.left), Narrow(rect.top), Narrow(rect.right), Narrow(rect.bottom)};
}
constexpr UIRect32 Widen(const UIRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }

// ToRect16 and ToUIRect exchange the names of top and bottom, because a Rect16 calls the side with the
// smaller y coordinate its bottom.
constexpr Rect16 ToRect16(const UIRect& rect) { return {rect.left, rect.top, rect.right, rect.bottom}; }
constexpr UIRect ToUIRect(const Rect16& rect) { return {rect.left, rect.bottom, rect.right, rect.top}; }

} // namespace viewer
