#include "graphics/paths/adjust.h"

#include <numeric>

namespace graphics {

namespace {
// AdjustLines changes a path only if one of its lines is at least this long, in pixels. Shorter ones are
// probably steps of a curve.
constexpr double kShortLine = 5;

double WholeWidth(double width) { return std::max(1.0, std::floor(width + 0.5)); }

// Moves the middle of a line as little as possible, so that the line covers whole pixels. Returns the new
// middle. `width` is the width of the line, which must be a whole number of pixels.
double AlignMiddle(double middle, double width) {
    return std::fmod(width, 2) == 1 ? std::floor(middle) + 0.5 : std::floor(middle + 0.5);
}

bool IsAcross(Point p, Point q) { return std::abs(p.y - q.y) < 1.0 / 64; }
bool IsDown(Point p, Point q) { return std::abs(p.x - q.x) < 1.0 / 64; }

// Calls line(from, to) with the indexes of the end points of each straight line in the path.
template <class Line> void EachLine(const Path& path, Line&& line) {
    size_t begin = 0, next = 0;
    for (Path::Step step : path.steps) {
        switch (step) {
        case Path::Step::Move: begin = next++; break;
        case Path::Step::Line:
            line(next - 1, next);
            ++next;
            break;
        case Path::Step::Curve: next += 3; break;
        case Path::Step::Close: line(next - 1, begin); break;
        }
    }
}
} // namespace

bool StrokeRules(const Path& path, const Pen& pen, Outlines& outlines) {
    double across, down;
    if (!pen.IsUpright(&across, &down) || path.steps.size() % 2 != 0) return false;
    for (size_t i = 0; i < path.steps.size(); i += 2) {
        if (path.steps[i] != Path::Step::Move || path.steps[i + 1] != Path::Step::Line) return false;
        const Point p = path.points[i], q = path.points[i + 1];
        if (p == q || !(IsAcross(p, q) || IsDown(p, q))) return false;
    }
    auto sides = [](double middle, double width, double* low, double* high) {
        constexpr double kThick = 4;
        if (width < kThick) {
            width = WholeWidth(width);
            middle = AlignMiddle(middle, width);
        }
        *low = middle - width / 2;
        *high = middle + width / 2;
    };
    for (size_t i = 0; i < path.points.size(); i += 2) {
        const Point p = path.points[i], q = path.points[i + 1];
        Rectangle rule = {std::min(p.x, q.x), std::min(p.y, q.y), std::max(p.x, q.x), std::max(p.y, q.y)};
        if (IsAcross(p, q))
            sides(p.y, down, &rule.top, &rule.bottom);
        else
            sides(p.x, across, &rule.left, &rule.right);
        outlines.AddBox(rule.Aligned());
    }
    return true;
}

void AdjustLines(Path& path, Pen& pen) {
    double across, down;
    if (!pen.IsUpright(&across, &down)) return;
    bool upright = true;
    double longest = 0;
    Vector<Point>& points = path.points;
    EachLine(path, [&](size_t from, size_t to) {
        const Point along = points[to] - points[from];
        longest = std::max({longest, std::abs(along.x), std::abs(along.y)});
        upright = upright && (IsAcross(points[from], points[to]) || IsDown(points[from], points[to]));
    });
    if (!upright || longest < kShortLine) return;

    pen.width = WholeWidth(pen.width);
    pen.height = WholeWidth(pen.height);
    pen.IsUpright(&across, &down);
    const Vector<Point> before = points;
    // A line without length repeats a point. All copies of the point must move together, or else the lines
    // before and after them would become slanted. So only the first copy is moved, and the others are set to
    // its position at the end.
    Vector<size_t> first(points.size(), 0, points.get_allocator());
    std::iota(first.begin(), first.end(), 0);
    const auto firstOf = [&](size_t point) { return first[first[point]]; };
    EachLine(path, [&](size_t from, size_t to) {
        if (before[from] == before[to]) first[first[std::max(from, to)]] = first[std::min(from, to)];
    });
    EachLine(path, [&](size_t from, size_t to) {
        const Point p = before[from], q = before[to];
        Point &start = points[firstOf(from)], &end = points[firstOf(to)];
        if (p == q) return;
        if (IsAcross(p, q))
            start.y = end.y = AlignMiddle(p.y, down);
        else
            start.x = end.x = AlignMiddle(p.x, across);
    });
    for (size_t i = 0; i < points.size(); ++i) points[i] = points[firstOf(i)];
    size_t next = 0;
    for (Path::Step step : path.steps) {
        if (step == Path::Step::Close) continue;
        if (step == Path::Step::Curve) {
            points[next] = points[next] + (points[next - 1] - before[next - 1]);
            points[next + 1] = points[next + 1] + (points[next + 2] - before[next + 2]);
            next += 2;
        }
        ++next;
    }
}

} // namespace graphics
