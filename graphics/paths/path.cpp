/*
 * Stores a path as a list of steps and a separate list of points, and passes it to the scan
 * converter as closed outlines of straight lines. The two lists must agree, because AddLines and
 * EachRectangle find the points of a step only by counting. A failed addition therefore empties
 * the path, which then ignores new points until Clear. The rectangle functions recognize subpaths
 * along the axes, and AlignRectangles overwrites their points in place without changing their
 * number.
 */
#include "graphics/paths/path.h"

namespace graphics {

void Path::Clear() {
    steps.clear();
    points.clear();
    start_ = 0;
    isLost_ = false;
}

void Path::Add(Step step, std::initializer_list<Point> more) {
    try {
        if (steps.size() == steps.capacity()) steps.reserve(steps.size() * 2 + 8);
        points.insert(points.end(), more);
        steps.push_back(step);
    } catch (...) {
        // Clear also resets isLost_, so the flag must be set after it.
        Clear();
        isLost_ = true;
        throw;
    }
}

void Path::Move(Point to) {
    if (isLost_) return;
    if (!steps.empty() && steps.back() == Step::Move) { // only the last of several moves counts
        points.back() = to;
        return;
    }
    Add(Step::Move, {to});
    start_ = points.size() - 1;
}

void Path::Continue() {
    if (steps.back() != Step::Close) return;
    const Point begin = points[start_];
    Move(begin);
}

void Path::Line(Point to) {
    if (isLost_) return;
    if (!HasCurrentPoint()) return Move(to);
    Continue();
    Add(Step::Line, {to});
}

void Path::Curve(Point p1, Point p2, Point to) {
    if (isLost_) return;
    if (!HasCurrentPoint()) Move(p1);
    Continue();
    Add(Step::Curve, {p1, p2, to});
}

void Path::Close() {
    if (!HasCurrentPoint() || steps.back() == Step::Close) return;
    // The last line is removed if closing the subpath adds the same line.
    if (steps.back() == Step::Line && points.size() > start_ + 2 && points.back() == points[start_]) {
        // Move a, Line b, Line a, Close is stored as Move a, Line b, Close. Move a, Line a has
        // only two points and keeps its line.
        steps.pop_back();
        points.pop_back();
    }
    Add(Step::Close, {});
}

Box Path::Bounds() const { return PixelsAround(points); }

void Path::AddLines(Scanner& lines) const {
    const double top = lines.Top(), bottom = lines.Bottom(), right = lines.Right();
    const Point* next = points.data();
    Point begin = {}, at = {};
    auto lineTo = [&](Point to) {
        lines.Line(at, to);
        at = to;
    };
    for (Step step : steps) {
        switch (step) {
        case Step::Move:
            // The scanner needs closed outlines, so an open subpath gets its last side before the
            // next one begins. After Close, `at` equals `begin`, and nothing is added.
            if (at != begin) lineTo(begin);
            begin = at = *next++;
            break;
        case Step::Line: lineTo(*next++); break;
        case Step::Curve: {
            const Point p1 = next[0], p2 = next[1], to = next[2];
            next += 3;
            // A curve stays within the bounds of its four points, so these are enough for the
            // decision. y grows downward, which makes `highest` the smallest y.
            auto [highest, lowest] = std::minmax({at.y, p1.y, p2.y, to.y});
            bool unseen = lowest <= top || highest >= bottom || std::min({at.x, p1.x, p2.x, to.x}) >= right;
            if (unseen)
                // The curve is completely above, below or to the right of the band, so a straight line has
                // the same effect.
                lineTo(to);
            else
                FlattenCurve(at, p1, p2, to, 0, lineTo);
            break;
        }
        case Step::Close:
            if (at != begin) lineTo(begin);
            break;
        }
    }
    if (at != begin) lineTo(begin);
}

namespace {
bool Near(double a, double b) { return std::abs(a - b) < 1.0 / 256; }

// Rounds two opposite sides of a rectangle to whole pixels, at least one pixel apart.
void AlignSides(double low, double high, int32_t* first, int32_t* last) {
    *first = ToPixel(std::floor(low + 0.5));
    *last = ToPixel(std::floor(high + 0.5));
    // 7.6 and 7.61 both round to 8. Their middle, 7.605, then selects the pixel from 7 to 8.
    if (*first == *last) {
        *first = ToPixel(std::floor((low + high) / 2));
        *last = *first + 1;
    }
}
} // namespace

Box Rectangle::Aligned() const {
    Box box;
    AlignSides(left, right, &box.left, &box.right);
    AlignSides(top, bottom, &box.top, &box.bottom);
    return box;
}

Box Rectangle::Touched() const {
    // A side may reach this far into a pixel without touching it: 10.99 to 20.01 gives the pixels
    // from 11 to 20.
    constexpr double kRounding = 1.0 / 64;
    return {ToPixel(std::floor(left + kRounding)), ToPixel(std::floor(top + kRounding)),
            ToPixel(std::ceil(right - kRounding)), ToPixel(std::ceil(bottom - kRounding))};
}

// Calls found(index of the first point, number of points, rectangle, whether it is clockwise) for each
// subpath. Returns false if a subpath is not a rectangle along the axes.
template <class Found> bool Path::EachRectangle(Found&& found) const {
    size_t point = 0;
    for (size_t step = 0; step < steps.size();) {
        size_t count = 1;
        while (++step < steps.size() && steps[step] == Step::Line) ++count;
        if (step < steps.size() && steps[step] == Step::Close) ++step;
        if (step < steps.size() && steps[step] != Step::Move) return false;
        const Point* p = &points[point];
        // Four points are enough, because filling adds the last side. A fifth must repeat the
        // first one exactly.
        if (count != 4 && !(count == 5 && p[4] == p[0])) return false;
        bool across =
            Near(p[0].y, p[1].y) && Near(p[1].x, p[2].x) && Near(p[2].y, p[3].y) && Near(p[3].x, p[0].x);
        bool down =
            Near(p[0].x, p[1].x) && Near(p[1].y, p[2].y) && Near(p[2].x, p[3].x) && Near(p[3].y, p[0].y);
        if (!across && !down) return false;
        // p[2] is opposite p[0]. Going right and then down gives true == true, which is clockwise;
        // down and then right gives true == false.
        bool clockwise = ((p[2].x >= p[0].x) == (p[2].y >= p[0].y)) == across;
        found(point, count,
              Rectangle{std::min(p[0].x, p[2].x), std::min(p[0].y, p[2].y), std::max(p[0].x, p[2].x),
                        std::max(p[0].y, p[2].y)},
              clockwise);
        point += count;
    }
    return true;
}

bool Path::IsRectangle(Rectangle* rectangle) const {
    // A Move, four lines and a Close make 6 steps. `rectangle` may be overwritten even if the
    // result is false.
    if (steps.size() > 6) return false;
    int count = 0;
    return EachRectangle(
               [&](size_t, size_t, const Rectangle& found, bool) { *rectangle = found, ++count; }) &&
           count == 1;
}

void Path::AlignRectangles(FillRule rule) {
    // The first pass only counts directions, because EachRectangle can report some rectangles and
    // still fail at a later subpath. Points are changed in the second pass.
    int directions[2] = {0, 0};
    if (!EachRectangle([&](size_t, size_t, const Rectangle&, bool clockwise) { ++directions[clockwise]; }))
        return;
    if (rule == FillRule::EvenOdd || (directions[0] && directions[1])) return;
    EachRectangle([&](size_t point, size_t count, const Rectangle& rectangle, bool clockwise) {
        const Box box = rectangle.Aligned();
        const double x[] = {double(box.left), double(box.right)}, y[] = {double(box.top), double(box.bottom)};
        // The new corners begin at the top left, whichever corner was first before, but the
        // direction is kept: clockwise continues at {x[1], y[0]}, the other way at {x[0], y[1]}.
        Point corners[] = {{x[0], y[0]},
                           {x[clockwise], y[!clockwise]},
                           {x[1], y[1]},
                           {x[!clockwise], y[clockwise]},
                           {x[0], y[0]}};
        std::copy(corners, corners + count, &points[point]);
    });
}

} // namespace graphics
