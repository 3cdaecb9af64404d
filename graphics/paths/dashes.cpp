// Cuts lines into dashes, whose lengths are measured in user space.
#include "graphics/paths/stroke.h"

#include <algorithm>
#include <utility>

namespace graphics {

// pattern_ stays 0 when there are no dashes or the matrix cannot be inverted; the negated
// comparison also catches a determinant that is not a number. The translation is left out, because
// differences between points do not depend on it.
void Stroker::PrepareDashes(const Matrix& matrix) {
    pattern_ = 0;
    const Matrix linear = {matrix.a, matrix.b, matrix.c, matrix.d, 0, 0};
    if (style_.dashCount == 0 || !(std::abs(linear.Determinant()) > 1e-12)) return;
    toUser_ = toDevice_.Then(linear.Inverse());
    for (int i = 0; i < style_.dashCount; ++i) pattern_ += style_.dashes[i];
    // With an odd number of lengths, dashes and gaps change places in the second round: {3, 2, 5}
    // repeats after 20, not after 10.
    if (style_.dashCount & 1) pattern_ *= 2;
}

void Stroker::NextDash() {
    dash_ = (dash_ + 1) % (2 * style_.dashCount);
    remaining_ = style_.dashes[dash_ % style_.dashCount];
}

// Whole patterns would leave dash_ and remaining_ unchanged, so only the rest is walked. A length
// of 0 skips nothing, which keeps a first dash of length 0. With {10, 10} and a length of 30, 10
// is left, and the line begins with a full gap.
void Stroker::SkipDashes(double length) {
    if (length >= pattern_) length = std::fmod(length, pattern_);
    while (length > 0 && length >= remaining_) {
        length -= remaining_;
        NextDash();
    }
    remaining_ -= length;
}

void Stroker::Extend(Point p) {
    if (piece_.empty() || Length(p - piece_.back()) > kSamePoint * radius_) piece_.push_back(p);
}

void Stroker::EndDash() {
    // Extend merges points that almost coincide, so a dash without length arrives here as one
    // point, and only direction_ tells which way it runs.
    if (piece_.size() == 1)
        Dot(piece_[0], direction_);
    else if (!piece_.empty())
        Solid(piece_, false);
    piece_.clear();
}

void Stroker::SkipUnseen(double length) {
    EndDash();
    keepFirst_ = false;
    SkipDashes(length);
}

// Clips the segment against visible_ and returns the seen part as fractions of the segment. An
// unseen segment becomes {1, 1}, so that DashSegment skips its whole length in one step.
Stroker::Part Stroker::SeenPart(Point from, Point along) const {
    Part seen = {0, 1};
    const Point start = round_ ? from : toDevice_(from), way = round_ ? along : toDevice_(along);
    const auto limit = [&seen](double at, double by, double low, double high) {
        if (by == 0) {
            if (at < low || at > high) seen.last = -1;
            return;
        }
        const auto [enter, leave] = std::minmax({(low - at) / by, (high - at) / by});
        seen.first = std::max(seen.first, enter);
        seen.last = std::min(seen.last, leave);
    };
    limit(start.x, way.x, visible_.left, visible_.right);
    limit(start.y, way.y, visible_.top, visible_.bottom);
    return seen.first < seen.last ? seen : Part{1, 1};
}

// Returns whether the dashes are too short to be seen, too many, or too far from the start of the line for
// the precision of a double. A solid line is drawn instead of such dashes.
bool Stroker::IsTooFine(Point along, double length, Part seen) const {
    constexpr double kMostDashes = 10000, kFinest = 0.5; // kFinest is the shortest pattern, in pixels
    constexpr double kMostPatterns = 1e12;               // in the whole line, most of which is not visible
    constexpr size_t kMostPoints = 1 << 21;
    const Point way = round_ ? along : toDevice_(along);
    const double part = seen.last - seen.first;
    // If 100 pixels are visible, more than 200 patterns are too fine.
    return part * length / pattern_ > std::min(kMostDashes, part * Length(way) / kFinest) ||
           length / pattern_ > kMostPatterns || outlines_.Size() > kMostPoints;
}

void Stroker::DashSegment(Point from, Point along, double length, Part seen) {
    if (seen.first > 0) SkipUnseen(seen.first * length);
    double at = seen.first * length;
    const double end = seen.last * length;
    if (IsDash() && piece_.empty() && at < end) Extend(from + along * seen.first);
    // A dash that ends exactly at `end` stays open with nothing remaining, and the next segment
    // finishes it.
    while (at + remaining_ < end) {
        at += remaining_;
        const Point p = from + along * (at / length);
        if (IsDash()) {
            Extend(p);
            // If a closed line starts within a dash, that piece is put aside, and Dashed attaches
            // it to the last one.
            if (std::exchange(keepFirst_, false))
                firstPiece_.swap(piece_);
            else
                EndDash();
        }
        NextDash();
        if (IsDash()) Extend(p);
    }
    remaining_ -= end - at;
    if (IsDash() && !piece_.empty()) Extend(from + along * seen.last);
    if (seen.last < 1) SkipUnseen((1 - seen.last) * length);
}

void Stroker::Dashed(const Vector<Point>& line, bool closed) {
    dash_ = 0;
    remaining_ = style_.dashes[0];
    // A phase of -5 with a pattern of 20 becomes 15.
    SkipDashes(style_.dashPhase < 0 ? pattern_ - std::fmod(-style_.dashPhase, pattern_) : style_.dashPhase);
    direction_ = {1, 0};
    keepFirst_ = closed && IsDash();
    piece_.clear();
    firstPiece_.clear();

    for (size_t i = 0; i < line.size() - !closed; ++i) {
        const Point from = line[i], along = line[i + 1 < line.size() ? i + 1 : 0] - from;
        const double length = Length(toUser_.Delta(along));
        const Part seen = SeenPart(from, along);
        if (IsTooFine(along, length, seen)) return Solid(line, closed);
        direction_ = along * (1 / Length(along));
        DashSegment(from, along, length, seen);
    }
    if (keepFirst_) return Solid(line, true); // a single dash covers the whole line
    if (!firstPiece_.empty()) {
        if (!piece_.empty()) piece_.pop_back(); // firstPiece_ begins with the same point
        piece_.insert(piece_.end(), firstPiece_.begin(), firstPiece_.end());
    }
    EndDash();
}

} // namespace graphics
