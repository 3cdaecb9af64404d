// A stroked line consists of a rectangle for each segment, a wedge on the outer side of each corner, and the
// caps. The edges between these parts cancel each other. So the outline only has to go along one side of the
// line, around its end, and back along the other side. It is calculated in pen space, where the pen is a
// circle.
#include "graphics/paths/stroke.h"

#include "graphics/paths/adjust.h"

namespace graphics {

namespace {
double Cross(Point p, Point q) { return p.x * q.y - p.y * q.x; }
double Product(Point p, Point q) { return p.x * q.x + p.y * q.y; }
Point Turned(Point p) { return {-p.y, p.x}; } // rotated by 90 degrees

constexpr double kTolerance = 0.1; // pixels

// The widest reasonable pen, in pixels. A wider one comes from a damaged matrix. Its curves and round joins
// are drawn with only a few points, because they would need thousands.
constexpr double kWidestPen = 1 << 18;

// Returns a point close to `end`, which is an end of a curve, in the exact direction of the curve there.
// `next` is the point after `end` on the lines that replace the curve. `near` and `far` are the control
// points of the curve. If `near` is almost in the same place as `end`, `far` determines the direction.
//
// Returns `end` if the direction is very different from that to `next`. The curve then has a bend that is too
// small to be seen, often because of rounded coordinates. The stroke would get a spike there.
Point Beside(Point end, Point next, Point near, Point far) {
    const Point line = next - end;
    const double distance = Length(line);
    const Point along = (Length(near - end) > distance / 10 ? near : far) - end;
    const double length = Length(along);
    constexpr double kSimilar = 0.9; // the least cosine of the angle between the two directions
    if (Product(along, line) <= kSimilar * length * distance) return end;
    return end + along * (distance / 100 / length);
}
} // namespace

Stroker::Stroker(const DRWMemObj* memory)
    : outlines_(memory), flat_(Allocator<Point>(memory)), line_(Allocator<Point>(memory)),
      segments_(Allocator<Segment>(memory)), piece_(Allocator<Point>(memory)),
      firstPiece_(Allocator<Point>(memory)) {}

const Outlines& Stroker::Stroke(Path& path, const Matrix& matrix, const LineStyle& style, double thinnest,
                                const Box& visible) {
    outlines_.Clear();
    style_ = style;
    Pen pen(matrix, style.width, thinnest);
    if (style.adjust && pen.height >= 1) { // a thinner line cannot cover whole pixels
        if (style.cap == Cap::Butt && style.dashCount == 0 && StrokeRules(path, pen, outlines_))
            return outlines_;
        AdjustLines(path, pen);
    }
    Prepare(matrix, pen, visible);

    // The length of a miter depends on the exact direction in which a curve ends. So the first and the last
    // of the lines that replace the curve are very short. This is not necessary for thin strokes, whose
    // miters are hardly visible.
    const bool exactEnds = style.join == Join::Miter && deviceRadius_ > 1;

    flat_.clear();
    auto finish = [&](bool closed) {
        if (!flat_.empty()) Subpath(closed);
        flat_.clear();
    };
    const Point* next = path.points.data();
    for (Path::Step step : path.steps) {
        cancel.Count(kStep);
        switch (step) {
        case Path::Step::Move:
            finish(false);
            flat_.push_back(*next++);
            break;
        case Path::Step::Line: flat_.push_back(*next++); break;
        case Path::Step::Curve:
            if (pen.width > kWidestPen) {
                flat_.insert(flat_.end(), next, next + 3);
            } else {
                const size_t start = flat_.size() - 1;
                FlattenCurve(flat_[start], next[0], next[1], next[2], deviceRadius_, [&](Point p) {
                    cancel.Count(kStep);
                    flat_.push_back(p);
                });
                if (exactEnds) {
                    const Point first = Beside(flat_[start], flat_[start + 1], next[0], next[1]);
                    const Point last = Beside(next[2], flat_.end()[-2], next[1], next[0]);
                    flat_.insert(flat_.end() - 1, last);
                    flat_.insert(flat_.begin() + ptrdiff_t(start) + 1, first);
                }
            }
            next += 3;
            break;
        case Path::Step::Close: finish(true); break;
        }
    }
    finish(false);
    return outlines_;
}

void Stroker::Prepare(const Matrix& matrix, const Pen& pen, const Box& visible) {
    round_ = pen.IsRound();
    toDevice_ = round_ ? Matrix() : pen.ToDevice();
    fromDevice_ = toDevice_.Inverse();
    radius_ = round_ ? pen.width / 2 : 0.5;
    deviceRadius_ = pen.width / 2;
    arcStep_ =
        pen.width > kWidestPen ? 1 : 2 * std::acos(1 - std::clamp(kTolerance / deviceRadius_, 1e-5, 0.3));

    const double reach =
        deviceRadius_ * std::max(style_.join == Join::Miter ? style_.miterLimit : 1, 1.5) + 2;
    visible_ = {ToPixel(visible.left - reach), ToPixel(visible.top - reach), ToPixel(visible.right + reach),
                ToPixel(visible.bottom + reach)};
    PrepareDashes(matrix);
}

// Removes points that have no effect on the visible part of the line. Of successive points beyond the same
// side of visible_, only the first and the last are kept.
void Stroker::ShortenUnseenRuns() {
    enum : uint8_t { kLeft = 1, kRight = 2, kAbove = 4, kBelow = 8 };
    auto sides = [this](const Point& p) {
        return (p.x < visible_.left ? kLeft : 0) | (p.x > visible_.right ? kRight : 0) |
               (p.y < visible_.top ? kAbove : 0) | (p.y > visible_.bottom ? kBelow : 0);
    };
    size_t kept = 1;
    // Each bit stands for a side of visible_. It is set if the last kept point, and all points removed after
    // it, lie beyond this side. The next point is removed if it and the point after it also lie beyond a side
    // whose bit is set.
    int common = sides(flat_[0]);
    for (size_t i = 1; i + 1 < flat_.size(); ++i) {
        const int here = sides(flat_[i]);
        if (common & here & sides(flat_[i + 1])) {
            common &= here;
        } else {
            flat_[kept++] = flat_[i];
            common = here;
        }
    }
    if (flat_.size() > 1) flat_[kept++] = flat_.back();
    flat_.resize(kept);
}

void Stroker::Subpath(bool closed) {
    Point low = flat_[0], high = flat_[0];
    for (const Point& p : flat_) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    if (high.x < visible_.left || low.x > visible_.right || high.y < visible_.top || low.y > visible_.bottom)
        return;
    if (pattern_ == 0) ShortenUnseenRuns(); // the positions of dashes depend on all points

    line_.clear();
    for (const Point& device : flat_) {
        cancel.Count(kStep);
        const Point p = round_ ? device : fromDevice_(device);
        if (line_.empty() || Length(p - line_.back()) > kSamePoint * radius_) line_.push_back(p);
    }
    if (closed && line_.size() > 1 && Length(line_.front() - line_.back()) <= kSamePoint * radius_)
        line_.pop_back();

    if (line_.size() == 1) {
        // Only round caps are drawn for a line without length, because it has no direction, which square caps
        // would need.
        if ((flat_.size() > 1 || closed) && style_.cap == Cap::Round) Dot(line_[0], {1, 0});
    } else if (pattern_ > 0) {
        Dashed(line_, closed);
    } else {
        Solid(line_, closed);
    }
}

// Draws the two caps of a line without length.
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
        cancel.Count(kStep);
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
        if (count == 2) return; // the other side of a line to a point and back has the same outline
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

// Adds the points at the corner between two segments to the outline, but only those on one side of the line.
// This is the side in the direction Turned(in.direction).
void Stroker::Corner(Point at, const Segment& in, const Segment& out) {
    cancel.Count(kStep);
    const double cosine = Product(in.direction, out.direction), sine = Cross(in.direction, out.direction);
    const Point from = Turned(in.direction) * radius_, to = Turned(out.direction) * radius_;
    // The point where the sides of the two segments meet, relative to `at`.
    const Point meeting = (from + to) * (1 / std::max(1 + cosine, 1e-9));

    // If the line turns back, both sides of the corner are outer sides. Because of rounding errors, `sine`
    // may be slightly more than 0 then.
    const bool turnsBack = 1 + cosine < 1e-9;
    if (sine > 0 && !turnsBack) { // the inner side of the corner
        const double needed = radius_ * sine / std::max(1 + cosine, 1e-9);
        if (2 * needed <= std::min(in.length, out.length)) return Emit(at + meeting);
        Emit(at + from);
        Emit(at);
        return Emit(at + to);
    }
    const double miter = std::sqrt(2 / std::max(1 + cosine, 1e-9)); // miter length / line width
    const bool flat = (miter - 1) * deviceRadius_ < kTolerance / 2 && miter < 1.1;
    if (flat || (style_.join == Join::Miter && miter <= style_.miterLimit)) return Emit(at + meeting);
    Emit(at + from);
    if (style_.join == Join::Round) Arc(at, from, to);
    Emit(at + to);
}

// Adds the points of a cap, except for the two points where the cap meets the sides of the line.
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

// Adds the points between `from` and `to` on an arc around `at`.
void Stroker::Arc(Point at, Point from, Point to) {
    const double angle = std::atan2(std::abs(Cross(from, to)), Product(from, to));
    const int steps = int(std::ceil(angle / arcStep_));
    if (steps < 2) return;
    const double cosine = std::cos(angle / steps), sine = -std::sin(angle / steps);
    for (int i = 1; i < steps; ++i) {
        from = {from.x * cosine - from.y * sine, from.x * sine + from.y * cosine};
        Emit(at + from);
    }
}

} // namespace graphics
