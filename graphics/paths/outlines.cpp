/*
 * Collects closed outlines as one run of points with an end index for each, and replays them as
 * lines into the scan converter. An outline needs a point before End, because AddLines reads its
 * last one.
 */
#include "graphics/paths/outlines.h"

namespace graphics {

Box Outlines::Bounds() const { return PixelsAround(points_); }

void Outlines::AddBox(const Box& box) {
    const double left = box.left, top = box.top, right = box.right, bottom = box.bottom;
    for (Point corner : {Point{left, top}, {right, top}, {right, bottom}, {left, bottom}}) Add(corner);
    End();
}

void Outlines::AddLines(Scanner& lines) const {
    size_t first = 0;
    for (size_t end : ends_) {
        for (size_t i = first; i + 1 < end; ++i) lines.Line(points_[i], points_[i + 1]);
        lines.Line(points_[end - 1], points_[first]);
        first = end;
    }
}

} // namespace graphics
