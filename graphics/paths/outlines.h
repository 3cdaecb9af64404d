// The outlines that the stroker produces and the scan converter fills.
// Internal to graphics.
#pragma once

#include "graphics/paths/coverage.h"

namespace graphics {

// A set of closed outlines, which describe a shape according to the non-zero rule.
class Outlines {
public:
    explicit Outlines(const DRWMemObj* memory)
        : points_(Allocator<Point>(memory)), ends_(Allocator<size_t>(memory)) {}

    void Clear() { points_.clear(), ends_.clear(); }
    size_t Size() const { return points_.size(); }
    void Add(Point point) { points_.push_back(point); }
    void End() { ends_.push_back(points_.size()); }
    void AddBox(const Box& box);

    Box Bounds() const;
    void AddLines(Scanner& lines) const;

private:
    Vector<Point> points_;
    Vector<size_t> ends_; // for each outline, the index after its last point
};

} // namespace graphics
