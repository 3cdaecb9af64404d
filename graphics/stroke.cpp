// A stroked line is the sum of a rectangle for each segment, a wedge on the outer side of
// each corner and the caps, all turning the same way; what is inside any of them is inside
// the line. Inner edges of that sum cancel, so it is enough to walk along one side of the
// line, around its end and back along the other side. Everything is computed in a space where
// the pen is a circle.
#include "graphics/stroke.h"

#include "graphics/adjust.h"
#include "graphics/pen.h"

namespace graphics {

Box Outlines::Bounds() const {
    if (points_.empty()) return {};
    Point low = points_[0], high = points_[0];
    for (const Point& p : points_) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {ToPixel(std::floor(low.x)), ToPixel(std::floor(low.y)), ToPixel(std::ceil(high.x)),
            ToPixel(std::ceil(high.y))};
}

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

namespace {

double Cross(Point p, Point q) { return p.x * q.y - p.y * q.x; }
double Dot(Point p, Point q) { return p.x * q.x + p.y * q.y; }
double Length(Point p) { return std::hypot(p.x, p.y); }
Point Turned(Point p) { return {-p.y, p.x}; } // by a quarter

constexpr double kTolerance = 0.1;  // pixels
constexpr double kSamePoint = 1e-4; // of the pen's radius: too near to have a direction

class Stroker {
public:
    Stroker(const Matrix& matrix, const Pen& pen, const LineStyle& style, const Box& visible,
            const DRWMemObj* memory, Outlines& outlines);

    void Subpath(const Point* points, size_t count, bool closed);

private:
    struct Segment {
        Point direction;
        double length;
    };

    void Measure(const Vector<Point>& line, bool closed);
    void Solid(const Vector<Point>& line, bool closed);
    void Corner(Point at, const Segment& in, const Segment& out);
    void End(Point at, Point direction);
    void Dot(Point at, Point direction);
    void Arc(Point at, Point from, Point to);
    void Dashed(const Vector<Point>& line, bool closed);
    void SkipDashes(double length);
    void Emit(Point p) { outlines_.Add(round_ ? p : toDevice_(p)); }

    const LineStyle& style_;
    Outlines& outlines_;
    const bool round_; // the pen is a circle on the device, no mapping is needed
    Matrix toDevice_, fromDevice_;
    double radius_;       // of the pen
    double deviceRadius_; // the same in pixels
    double arcStep_;      // angle between two points of an arc
    Box visible_;         // on the device, with room for the pen around it
    Vector<Point> line_;
    Vector<Segment> segments_;

    // Dashes
    Matrix toUser_;      // lengths in pen space to those of the dashes
    double pattern_ = 0; // length of the whole pattern; 0: no dashes
    int dash_ = 0;       // the present dash or gap
    double left_ = 0;    // what is left of it
    Vector<Point> piece_, firstPiece_;
};

Stroker::Stroker(const Matrix& matrix, const Pen& pen, const LineStyle& style, const Box& visible,
                 const DRWMemObj* memory, Outlines& outlines)
    : style_(style), outlines_(outlines), round_(pen.IsRound()), line_(Allocator<Point>(memory)),
      segments_(Allocator<Segment>(memory)), piece_(Allocator<Point>(memory)),
      firstPiece_(Allocator<Point>(memory)) {
    if (!round_) {
        toDevice_ = pen.ToDevice();
        fromDevice_ = toDevice_.Inverse();
    }
    radius_ = round_ ? pen.width / 2 : 0.5;
    deviceRadius_ = pen.width / 2;
    arcStep_ = 2 * std::acos(1 - std::clamp(kTolerance / deviceRadius_, 1e-5, 0.3));

    const double reach = deviceRadius_ * std::max(style.join == Join::Miter ? style.miterLimit : 1, 1.5) + 2;
    visible_ = {ToPixel(visible.left - reach), ToPixel(visible.top - reach), ToPixel(visible.right + reach),
                ToPixel(visible.bottom + reach)};

    if (style.dashCount == 0) return;
    Matrix linear = {matrix.a, matrix.b, matrix.c, matrix.d, 0, 0};
    if (!(std::abs(linear.Determinant()) > 1e-12)) return; // the line has no lengths
    toUser_ = toDevice_.Then(linear.Inverse());
    for (int i = 0; i < style.dashCount; ++i) pattern_ += style.dashes[i];
    if (style.dashCount & 1) pattern_ *= 2;
}

void Stroker::Subpath(const Point* points, size_t count, bool closed) {
    // Nothing of it can be seen?
    Point low = points[0], high = points[0];
    for (size_t i = 1; i < count; ++i) {
        low = {std::min(low.x, points[i].x), std::min(low.y, points[i].y)};
        high = {std::max(high.x, points[i].x), std::max(high.y, points[i].y)};
    }
    if (high.x < visible_.left || low.x > visible_.right || high.y < visible_.top || low.y > visible_.bottom)
        return;

    line_.clear();
    for (size_t i = 0; i < count; ++i) {
        const Point p = round_ ? points[i] : fromDevice_(points[i]);
        if (line_.empty() || Length(p - line_.back()) > kSamePoint * radius_) line_.push_back(p);
    }
    if (closed && line_.size() > 1 && Length(line_.front() - line_.back()) <= kSamePoint * radius_)
        line_.pop_back();

    if (line_.size() == 1) {
        if (count > 1 || closed) Dot(line_[0], {1, 0});
    } else if (pattern_ > 0) {
        Dashed(line_, closed);
    } else {
        Solid(line_, closed && line_.size() > 2);
    }
}

// A line without a length: what its caps make of it.
void Stroker::Dot(Point at, Point direction) {
    if (style_.cap == Cap::Butt) return;
    Emit(at + Turned(direction) * radius_);
    End(at, direction);
    Emit(at - Turned(direction) * radius_);
    End(at, direction * -1);
    outlines_.End();
}

void Stroker::Measure(const Vector<Point>& line, bool closed) {
    segments_.clear();
    const size_t count = line.size() - !closed;
    for (size_t i = 0; i < count; ++i) {
        const Point along = line[i + 1 < line.size() ? i + 1 : 0] - line[i];
        const double length = Length(along);
        segments_.push_back({along * (1 / length), length});
    }
}

void Stroker::Solid(const Vector<Point>& line, bool closed) {
    Measure(line, closed);
    const size_t count = segments_.size();
    auto back = [&](size_t i) { return Segment{segments_[i].direction * -1, segments_[i].length}; };
    if (closed) {
        for (size_t i = 0; i < count; ++i) Corner(line[i], segments_[i ? i - 1 : count - 1], segments_[i]);
        outlines_.End();
        for (size_t i = count; i-- > 0;) Corner(line[i], back(i), back(i ? i - 1 : count - 1));
        outlines_.End();
        return;
    }
    auto end = [&](Point at, Point direction) {
        Emit(at + Turned(direction) * radius_);
        End(at, direction);
        Emit(at - Turned(direction) * radius_);
    };
    for (size_t i = 1; i < count; ++i) Corner(line[i], segments_[i - 1], segments_[i]);
    end(line[count], segments_[count - 1].direction);
    for (size_t i = count; --i > 0;) Corner(line[i], back(i), back(i - 1));
    end(line[0], segments_[0].direction * -1);
    outlines_.End();
}

// The points of one side where a segment meets the next.
void Stroker::Corner(Point at, const Segment& in, const Segment& out) {
    const double cosine = graphics::Dot(in.direction, out.direction),
                 sine = Cross(in.direction, out.direction);
    const Point from = Turned(in.direction) * radius_, to = Turned(out.direction) * radius_;
    const Point meeting = (from + to) * (1 / std::max(1 + cosine, 1e-9)); // of the two sides

    if (sine > 0) { // the inner side
        const double needed = radius_ * sine / std::max(1 + cosine, 1e-9);
        if (2 * needed <= std::min(in.length, out.length)) return Emit(at + meeting);
        Emit(at + from);
        Emit(at);
        return Emit(at + to);
    }
    const double miter = std::sqrt(2 / std::max(1 + cosine, 1e-9)); // its length, by the line's width
    const bool flat = (miter - 1) * deviceRadius_ < kTolerance / 2 && miter < 1.1;
    if (flat || (style_.join == Join::Miter && miter <= style_.miterLimit)) return Emit(at + meeting);
    Emit(at + from);
    if (style_.join == Join::Round) Arc(at, from, to);
    Emit(at + to);
}

// What lies between the two sides at the end of a line.
void Stroker::End(Point at, Point direction) {
    const Point side = Turned(direction) * radius_, ahead = direction * radius_;
    if (style_.cap == Cap::Square) {
        Emit(at + side + ahead);
        Emit(at - side + ahead);
    } else if (style_.cap == Cap::Round) {
        Arc(at, side, ahead);
        Emit(at + ahead);
        Arc(at, ahead, side * -1);
    }
}

// Points between two others on the pen's edge, the way against Turned.
void Stroker::Arc(Point at, Point from, Point to) {
    const double angle = std::atan2(std::abs(Cross(from, to)), graphics::Dot(from, to));
    const int steps = int(std::ceil(angle / arcStep_));
    if (steps < 2) return;
    const double cosine = std::cos(angle / steps), sine = -std::sin(angle / steps);
    for (int i = 1; i < steps; ++i) {
        from = {from.x * cosine - from.y * sine, from.x * sine + from.y * cosine};
        Emit(at + from);
    }
}

void Stroker::SkipDashes(double length) {
    if (length >= pattern_) length = std::fmod(length, pattern_);
    while (length > 0 && length >= left_) {
        length -= left_;
        dash_ = (dash_ + 1) % (2 * style_.dashCount);
        left_ = style_.dashes[dash_ % style_.dashCount];
    }
    left_ -= length;
}

void Stroker::Dashed(const Vector<Point>& line, bool closed) {
    dash_ = 0;
    left_ = style_.dashes[0];
    SkipDashes(style_.dashPhase < 0 ? pattern_ - std::fmod(-style_.dashPhase, pattern_) : style_.dashPhase);

    auto drawing = [&] { return dash_ % 2 == 0; };
    Point direction = {1, 0};
    auto extend = [&](Point p) {
        if (piece_.empty() || Length(p - piece_.back()) > kSamePoint * radius_) piece_.push_back(p);
    };
    auto finish = [&] {
        if (piece_.size() == 1)
            Dot(piece_[0], direction);
        else if (!piece_.empty())
            Solid(piece_, false);
        piece_.clear();
    };
    // On a closed line a dash that goes on over the beginning is one dash.
    bool keepFirst = closed && drawing();
    piece_.clear();
    firstPiece_.clear();

    for (size_t i = 0; i < line.size() - !closed; ++i) {
        const Point from = line[i], along = line[i + 1 < line.size() ? i + 1 : 0] - from;
        const double length = Length(toUser_.Delta(along));

        direction = along * (1 / Length(along));

        // The part of the segment that can be seen, as fractions of it.
        double first = 0, last = 1;
        const Point start = round_ ? from : toDevice_(from), way = round_ ? along : toDevice_(along);
        auto limit = [&](double at, double by, double low, double high) {
            if (by == 0) {
                if (at < low || at > high) last = -1;
                return;
            }
            auto [enter, leave] = std::minmax({(low - at) / by, (high - at) / by});
            first = std::max(first, enter);
            last = std::min(last, leave);
        };
        limit(start.x, way.x, visible_.left, visible_.right);
        limit(start.y, way.y, visible_.top, visible_.bottom);
        if (first >= last) first = last = 1;
        // Dashes too fine to be seen, or very many beside a wide pen, are a solid line.
        constexpr double kMostDashes = 10000, kFinest = 0.5; // pixels
        const double seen = last - first;
        if (seen * length / pattern_ > std::min(kMostDashes, seen * Length(way) / kFinest))
            return Solid(line, closed && line.size() > 2);

        if (first > 0) {
            finish();
            keepFirst = false;
            SkipDashes(first * length);
        }
        double at = first * length;
        const double end = last * length;
        if (drawing() && piece_.empty() && at < end) extend(from + along * first);
        while (at + left_ < end) {
            at += left_;
            const Point p = from + along * (at / length);
            if (drawing()) {
                extend(p);
                if (keepFirst) {
                    firstPiece_.swap(piece_);
                    keepFirst = false;
                } else {
                    finish();
                }
            }
            dash_ = (dash_ + 1) % (2 * style_.dashCount);
            left_ = style_.dashes[dash_ % style_.dashCount];
            if (drawing()) extend(p);
        }
        left_ -= end - at;
        if (drawing() && !piece_.empty()) extend(from + along * last);
        if (last < 1) {
            finish();
            keepFirst = false;
            SkipDashes((1 - last) * length);
        }
    }
    if (keepFirst) return Solid(line, line.size() > 2); // one dash goes all the way round
    if (!firstPiece_.empty()) {
        if (!piece_.empty()) piece_.pop_back(); // the beginning is there already
        piece_.insert(piece_.end(), firstPiece_.begin(), firstPiece_.end());
    }
    finish();
}

} // namespace

void StrokePath(Path& path, const Matrix& matrix, const LineStyle& style, const Box& visible,
                const DRWMemObj* memory, Outlines& outlines) {
    Pen pen(matrix, style.width);
    if (style.adjust) {
        if (style.cap == Cap::Butt && style.dashCount == 0 && StrokeRules(path, pen, outlines)) return;
        AdjustLines(path, pen);
    }
    Stroker stroker(matrix, pen, style, visible, memory, outlines);
    Vector<Point> line{Allocator<Point>(memory)};
    auto finish = [&](bool closed) {
        if (!line.empty()) stroker.Subpath(line.data(), line.size(), closed);
        line.clear();
    };
    const Point* next = path.points.data();
    for (Path::Step step : path.steps) {
        switch (step) {
        case Path::Step::Move:
            finish(false);
            line.push_back(*next++);
            break;
        case Path::Step::Line: line.push_back(*next++); break;
        case Path::Step::Curve:
            FlattenCurve(line.back(), next[0], next[1], next[2], pen.width / 2,
                         [&](Point p) { line.push_back(p); });
            next += 3;
            break;
        case Path::Step::Close: finish(true); break;
        }
    }
    finish(false);
}

} // namespace graphics
