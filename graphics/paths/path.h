// A path in device space: subpaths of lines and cubic curves.
// Internal to graphics.
#pragma once

#include "graphics/paths/coverage.h"

#include <cstdint>
#include <initializer_list>

namespace graphics {

struct Rectangle {
    double left, top, right, bottom;

    // Rounded to whole pixels, but never to an empty rectangle: rectangles with a common side
    // neither overlap nor leave a gap.
    Box Aligned() const;
    // The pixels that it touches; what only rounding has brought there does not count.
    Box Touched() const;
};

class Path {
public:
    enum class Step : uint8_t { Move, Line, Curve, Close }; // with 1, 1, 3 and 0 points

    explicit Path(const DRWMemObj* memory)
        : steps(Allocator<Step>(memory)), points(Allocator<Point>(memory)) {}

    // When memory runs out the path is lost, and what would continue it is ignored until the next Clear:
    // trying again for each point takes long.
    void Clear();
    void Move(Point to);
    void Line(Point to);
    void Curve(Point p1, Point p2, Point to);
    void Close();

    bool HasCurrentPoint() const { return !steps.empty(); }
    Point CurrentPoint() const { return steps.back() == Step::Close ? points[start_] : points.back(); }

    // The pixels that the path can reach, by its control points.
    Box Bounds() const;

    // Adds the outlines, closed, for the scan converter.
    void AddLines(Scanner& lines) const;

    // Whether the path is one rectangle along the axes.
    bool IsRectangle(Rectangle* rectangle) const;

    // Moves the sides of rectangles to whole pixels, as Rectangle::Aligned does, when the path
    // consists of nothing else and none can be a hole in another.
    void AlignRectangles(FillRule rule);

    Vector<Step> steps;
    Vector<Point> points;

private:
    template <class Found> bool EachRectangle(Found&& found) const;
    void Add(Step step, std::initializer_list<Point> more); // all of it or nothing
    void Continue(); // a line after a close begins where the closed subpath began

    size_t start_ = 0; // point that the present subpath began with
    bool isLost_ = false;
};

// Points along a curve, the first one left out, close enough to it that neither the curve nor
// a line drawn along it at the distance `reach` shows corners.
template <class Add> void FlattenCurve(Point p0, Point p1, Point p2, Point p3, double reach, Add&& add) {
    const Point bend1 = p0 - p1 * 2 + p2, bend2 = p1 - p2 * 2 + p3;
    double bend = std::max(std::hypot(bend1.x, bend1.y), std::hypot(bend2.x, bend2.y));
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
