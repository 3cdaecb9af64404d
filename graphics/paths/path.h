// A path in device space: subpaths of lines and cubic curves.
// Internal to graphics.
#pragma once

#include "graphics/paths/coverage.h"

#include <cstdint>
#include <initializer_list>

namespace graphics {

struct Rectangle {
    double left, top, right, bottom;

    // Returns the rectangle rounded to whole pixels, at least one pixel wide and high. Rectangles with a
    // common side neither overlap nor leave a gap, unless one is thinner than a pixel.
    Box Aligned() const;
    // Returns the box of all pixels that the rectangle touches by more than a rounding error.
    Box Touched() const;
};

class Path {
public:
    enum class Step : uint8_t { Move, Line, Curve, Close }; // steps with 1, 1, 3 and 0 points

    explicit Path(const DRWMemObj* memory)
        : steps(Allocator<Step>(memory)), points(Allocator<Point>(memory)) {}

    // Empties the path. If memory ran out while something was added, the path ignores all further points
    // until Clear is called.
    void Clear();
    void Move(Point to);
    void Line(Point to);
    void Curve(Point p1, Point p2, Point to);
    void Close();

    bool HasCurrentPoint() const { return !steps.empty(); }
    Point CurrentPoint() const { return steps.back() == Step::Close ? points[start_] : points.back(); }

    // Returns a box around all points, including the control points of curves.
    Box Bounds() const;

    // Adds all lines of the path to `lines`. Curves are divided into lines, and open subpaths are closed.
    void AddLines(Scanner& lines) const;

    // Returns whether the path is a single rectangle along the axes, and stores it in `rectangle`.
    bool IsRectangle(Rectangle* rectangle) const;

    // Rounds the rectangles in the path to whole pixels, as Rectangle::Aligned does. Does nothing if the path
    // has other parts, or if one rectangle could be a hole in another.
    void AlignRectangles(FillRule rule);

    Vector<Step> steps;
    Vector<Point> points;

private:
    template <class Found> bool EachRectangle(Found&& found) const;
    void Add(Step step, std::initializer_list<Point> more); // if memory runs out, clears the path
    void Continue(); // after Close, begins a new subpath where the closed one began

    size_t start_ = 0; // index of the first point of the current subpath
    bool isLost_ = false;
};

// Divides a curve into short lines, and calls add(point) for the end of each. A parallel curve at the
// distance `reach`, such as the edge of a thick stroke, also looks smooth.
template <class Add> void FlattenCurve(Point p0, Point p1, Point p2, Point p3, double reach, Add&& add) {
    const Point bend1 = p0 - p1 * 2 + p2, bend2 = p1 - p2 * 2 + p3;
    const auto square = [](Point p) { return p.x * p.x + p.y * p.y; };
    double bend = std::sqrt(std::max(square(bend1), square(bend2)));
    if (reach > 0) {
        double length = std::hypot(p1.x - p0.x, p1.y - p0.y) + std::hypot(p2.x - p1.x, p2.y - p1.y) +
                        std::hypot(p3.x - p2.x, p3.y - p2.y);
        bend *= 1 + 3 * reach / std::max(length, 1.0);
    }
    constexpr double kTolerance = 0.1; // pixels
    const int count = int(std::clamp(std::ceil(std::sqrt(0.75 * bend / kTolerance)), 1.0, 2000.0));
    const Point c1 = (p1 - p0) * 3, c2 = bend1 * 3, c3 = p3 - p0 - (p2 - p1) * 3;
    const double step = 1.0 / count;
    for (int i = 1; i < count; ++i) {
        double t = i * step;
        add(p0 + (c1 + (c2 + c3 * t) * t) * t);
    }
    add(p3);
}

} // namespace graphics
