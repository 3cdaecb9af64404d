// Cuts lines into dashes. Lengths are measured in user space, the pieces are stroked as lines of
// their own.
#include "graphics/paths/stroke.h"

namespace graphics {

void Stroker::PrepareDashes(const Matrix& matrix) {
    pattern_ = 0;
    const Matrix linear = {matrix.a, matrix.b, matrix.c, matrix.d, 0, 0};
    if (style_.dashCount == 0 || !(std::abs(linear.Determinant()) > 1e-12)) return;
    toUser_ = toDevice_.Then(linear.Inverse());
    for (int i = 0; i < style_.dashCount; ++i) pattern_ += style_.dashes[i];
    if (style_.dashCount & 1) pattern_ *= 2;
}

void Stroker::NextDash() {
    dash_ = (dash_ + 1) % (2 * style_.dashCount);
    left_ = style_.dashes[dash_ % style_.dashCount];
}

void Stroker::SkipDashes(double length) {
    if (length >= pattern_) length = std::fmod(length, pattern_);
    while (length > 0 && length >= left_) {
        length -= left_;
        NextDash();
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
    // On a closed line a dash that continues past the beginning is one dash.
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
        // Dashes too fine to be seen are a solid line, and so are more than any page has.
        constexpr double kMostDashes = 10000, kFinest = 0.5; // pixels
        constexpr size_t kMostPoints = 1 << 21;
        const double seen = last - first;
        if (seen * length / pattern_ > std::min(kMostDashes, seen * Length(way) / kFinest) ||
            outlines_.Size() > kMostPoints)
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
            NextDash();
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

} // namespace graphics
