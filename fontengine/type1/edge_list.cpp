/*
 * Turns pairs of stem edges into a piecewise linear mapping from outline coordinates to hinted
 * ones. Insert keeps the pairs ordered by their middles in the outline and refuses a stem whose
 * placed middle would break that order, since Separate and Build work on adjacent entries. Map
 * reads only the segments that Build has made, so changes by Insert or Separate take effect at the
 * next Build.
 */
#include "fontengine/type1/edge_list.h"

#include <algorithm>

namespace {

constexpr Fixed kSteepest = 175636; // about 2.68; no part of the outline is stretched more than this

// Whether `old`, a stem in the edge list, is kept if the new stem `added` would get the same position.
bool Stays(const FEEdgePair& old, const FEEdgePair& added) {
    if (old.anchored && !added.anchored) return true;
    // If both or neither are anchored, the stem with the higher middle wins.
    return (old.anchored || !added.anchored) && old.Middle() >= added.Middle();
}

} // namespace

void FEEdgeList::Insert(const FEEdgePair& pair) {
    if (count_ == kMostPairs) return;
    Fixed middle = pair.Middle(), placed = pair.PlacedMiddle();
    int at = 0;
    while (at < count_ && pairs_[at].Middle() < middle) at++;
    if (at < count_ && pairs_[at].Middle() == middle) return;
    for (int neighbor : {at, at - 1}) {
        if (neighbor < 0 || neighbor >= count_) continue;
        Fixed other = pairs_[neighbor].PlacedMiddle();
        if (other == placed) {
            // The list stays in order, because the new middle lies between the same neighbors and
            // the placed middle is unchanged.
            if (!Stays(pairs_[neighbor], pair)) pairs_[neighbor] = pair;
            return;
        }
        if ((other < placed) == (neighbor == at)) return;
    }
    std::copy_backward(pairs_.begin() + at, pairs_.begin() + count_, pairs_.begin() + count_ + 1);
    pairs_[at] = pair;
    count_++;
}

void FEEdgeList::Separate(Fixed pixel) {
    // Whether a stem cannot be moved toward its neighbor `next`, because they are too close.
    auto isHemmedIn = [&](int stem, int next) {
        // The limit is 1.5 pixels plus the one pixel of a move, so a moved stem stays more than
        // 1.5 pixels from this neighbor.
        return next >= 0 && next < count_ &&
               std::abs(pairs_[next].PlacedMiddle() - pairs_[stem].PlacedMiddle()) <= 5 * int64_t(pixel) / 2;
    };
    auto move = [&](int stem, Fixed by) {
        pairs_[stem].placedLow += by;
        pairs_[stem].placedHigh += by;
    };
    for (int i = 0; i + 1 < count_; i++) {
        const FEEdgePair &lower = pairs_[i], &upper = pairs_[i + 1];
        if (lower.IsSingle() || upper.IsSingle()) continue;
        if (upper.PlacedMiddle() - lower.PlacedMiddle() >= 3 * int64_t(pixel) / 2) continue;
        if (!upper.anchored && !isHemmedIn(i + 1, i + 2))
            move(i + 1, pixel);
        else if (!lower.anchored && !isHemmedIn(i, i - 1))
            move(i, -pixel);
    }
}

void FEEdgeList::Build() {
    struct Knot {
        Fixed x, placed;
    };
    std::array<Knot, 2 * kMostPairs> knots;
    int n = 0;
    for (const FEEdgePair& pair : Pairs()) {
        knots[n++] = {pair.low, pair.placedLow};
        knots[n++] = {pair.high, pair.placedHigh};
    }

    // Coordinates outside all stems move by the same distance as the nearest edge.
    segments_[0] = {kFixedMin, kFixedOne, n ? knots[0].placed - knots[0].x : 0};
    segmentCount_ = 1;
    for (int i = 0; i < n; i++) {
        Knot& from = knots[i];
        if (i == n - 1) {
            segments_[segmentCount_++] = {from.x, kFixedOne, from.placed - from.x};
            break;
        }
        Knot& to = knots[i + 1];
        Fixed span = to.x - from.x;
        if (span <= 0) { // overlapping stems meet in the middle
            // For example, edges at 100 and 80, placed at 100 and 84, both go to 90, with
            // positions 90 and 94.
            from.x = to.x = from.x + span / 2;
            from.placed += span / 2;
            to.placed -= span / 2;
        }
        if (to.placed <= from.placed || span <= 0) {
            // The raised position is the start of the next segment, which therefore does not begin
            // below this flat one.
            to.placed = std::max(to.placed, from.placed);
            segments_[segmentCount_++] = {from.x, 0, from.placed};
            continue;
        }
        // If the limit applies, the segment ends short of `to.placed`, and the mapping jumps at
        // the next edge.
        Fixed scale = std::min(FEFixDiv(to.placed - from.placed, span), kSteepest);
        segments_[segmentCount_++] = {from.x, scale, from.placed - FEFixMul(from.x, scale)};
    }
    // An index from an earlier, longer list could be past the new last segment.
    current_ = 0;
    built_ = true;
}

// The search starts at the segment of the previous call, so nearby coordinates need few steps.
Fixed FEEdgeList::Map(Fixed x) {
    while (current_ > 0 && x < segments_[current_].from) current_--;
    while (current_ + 1 < segmentCount_ && x >= segments_[current_ + 1].from) current_++;
    const Segment& segment = segments_[current_];
    return fixed_detail::Add(FEFixMul(x, segment.scale), segment.offset);
}
