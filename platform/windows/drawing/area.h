// A set of pixels, stored as rectangles. Coordinates grow downwards, except in the regions of programs.
// Internal to platform/windows.
#pragma once

#include "platform/windows/drawing/surface.h"

#include <pixman.h>

#include <span>
#include <utility>

namespace platform {

// Wraps a pixman region in a value type, so that areas can be copied, moved and combined with
// operators, and adds helpers for single boxes. Constructors initialize the region and the
// destructor releases it; the operators in between change it in place or work on a copy. Boxes are
// half-open: the right and bottom edges lie outside. Box and pixman's box type must keep the same
// layout, because arrays of them are cast to each other.
struct Point {
    int32_t x, y;
    friend bool operator==(const Point&, const Point&) = default;
};

class Area {
public:
    Area() { pixman_region32_init(&region_); }
    Area(const Box& box) { // an empty box is an empty area
        if (box.left < box.right && box.top < box.bottom)
            pixman_region32_init_rect(&region_, box.left, box.top, unsigned(box.right - box.left),
                                      unsigned(box.bottom - box.top));
        else
            pixman_region32_init(&region_);
    }
    explicit Area(std::span<const Box> boxes) { // boxes may overlap; empty ones are ignored
        pixman_region32_init_rects(&region_, reinterpret_cast<const pixman_box32_t*>(boxes.data()),
                                   int(boxes.size()));
    }
    // The delegated constructor comes first because pixman copies only into a region that is
    // already initialized.
    Area(const Area& other) : Area() { pixman_region32_copy(&region_, Raw(other)); }
    // The swap leaves `other` as a valid empty area, which its destructor can still release.
    Area(Area&& other) noexcept : Area() { std::swap(region_, other.region_); }
    Area& operator=(Area other) noexcept {
        std::swap(region_, other.region_);
        return *this;
    }
    ~Area() { pixman_region32_fini(&region_); }

    bool Empty() const { return !pixman_region32_not_empty(Raw(*this)); }
    Box Bounds() const {
        const pixman_box32_t* box = pixman_region32_extents(Raw(*this));
        return {box->x1, box->y1, box->x2, box->y2};
    }
    // The span points into the region, and for a single rectangle into this object itself. It must
    // not be used after the area is changed, moved or destroyed.
    std::span<const Box> Boxes() const { // from top to bottom, then left to right
        int count = 0;
        const pixman_box32_t* boxes = pixman_region32_rectangles(Raw(*this), &count);
        return {reinterpret_cast<const Box*>(boxes), size_t(count)};
    }

    Area& operator|=(const Area& other) {
        pixman_region32_union(&region_, &region_, Raw(other));
        return *this;
    }
    Area& operator&=(const Area& other) {
        pixman_region32_intersect(&region_, &region_, Raw(other));
        return *this;
    }
    Area& operator-=(const Area& other) {
        pixman_region32_subtract(&region_, &region_, Raw(other));
        return *this;
    }
    // `a |= b` is a reference, so without std::move the result would be copied.
    friend Area operator|(Area a, const Area& b) { return std::move(a |= b); }
    friend Area operator&(Area a, const Area& b) { return std::move(a &= b); }
    friend Area operator-(Area a, const Area& b) { return std::move(a -= b); }

    Area& Move(int32_t dx, int32_t dy) {
        pixman_region32_translate(&region_, dx, dy);
        return *this;
    }
    Area Moved(int32_t dx, int32_t dy) const { return std::move(Area(*this).Move(dx, dy)); }

private:
    // pixman's functions take a pointer without const even if they only read the region.
    static pixman_region32_t* Raw(const Area& area) { return const_cast<pixman_region32_t*>(&area.region_); }
    static_assert(sizeof(Box) == sizeof(pixman_box32_t));

    pixman_region32_t region_;
};

// Boxes that share just an edge do not meet: with {0, 0, 10, 10} and {10, 0, 20, 10}, the test 10
// < 10 fails.
inline bool Meet(const Box& a, const Box& b) {
    return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
// If the boxes are apart, the result is inverted, such as {20, 0, 10, 10}. Check it with Empty
// before using its width or height.
inline Box Common(const Box& a, const Box& b) {
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right),
            std::min(a.bottom, b.bottom)};
}
inline bool Empty(const Box& box) { return box.left >= box.right || box.top >= box.bottom; }
inline Box Moved(const Box& box, int32_t dx, int32_t dy) {
    return {box.left + dx, box.top + dy, box.right + dx, box.bottom + dy};
}

} // namespace platform
