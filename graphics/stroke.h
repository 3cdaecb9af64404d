// Lines with a width: joins, caps, dashes and adjustment to whole pixels.
#pragma once

#include "graphics/path.h"

namespace graphics {

enum class Join : uint8_t { Miter, Round, Bevel };
enum class Cap : uint8_t { Butt, Round, Square };

struct LineStyle {
    static constexpr int kMaxDashes = 32;

    double width = 1; // user space, as the dashes
    Join join = Join::Miter;
    Cap cap = Cap::Butt;
    bool adjust = true;
    double miterLimit = 10;
    double dashPhase = 0;
    int dashCount = 0; // 0: a solid line
    float dashes[kMaxDashes] = {};
};

// Closed outlines whose union is what they enclose, by the non-zero rule.
class Outlines {
public:
    explicit Outlines(const DRWMemObj* memory)
        : points_(Allocator<Point>(memory)), ends_(Allocator<size_t>(memory)) {}

    void Clear() { points_.clear(), ends_.clear(); }
    void Add(Point point) { points_.push_back(point); }
    void End() { ends_.push_back(points_.size()); }
    void AddBox(const Box& box);

    Box Bounds() const;
    void AddLines(Scanner& lines) const;

private:
    Vector<Point> points_;
    Vector<size_t> ends_; // point behind each outline
};

// Appends the outlines of the stroked path. `matrix` is the one from user space; it decides
// about the pen. Parts that can't be seen in the box may be left out. The path's points are
// moved when lines are adjusted.
void StrokePath(Path& path, const Matrix& matrix, const LineStyle& style, const Box& visible,
                const DRWMemObj* memory, Outlines& outlines);

} // namespace graphics
