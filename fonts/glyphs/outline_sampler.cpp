/*
 * Turns an outline into runs of covered samples, one row at a time, with the nonzero winding rule.
 * The path calls collect edges that cross the middle of at least one row, and widen the box around
 * them. Row then sweeps down the outline, taking up edges as it reaches them and dropping those it
 * has passed. The edges are sorted only once, so the outline must be complete before the first
 * call of Row.
 */
#include "fonts/glyphs/outline_sampler.h"

#include "fontengine/error.h"
#include "fontengine/flatten.h"

#include <algorithm>

namespace {

constexpr size_t kMostEdges = 100000;

// The first sample whose middle is not before a place.
int SampleAt(int64_t place) { return int((place + kFixedHalf - 1) >> 16); }

} // namespace

void FSOutlineSampler::MoveTo(FixedPoint to) {
    Close();
    start_ = current_ = to;
}

void FSOutlineSampler::LineTo(FixedPoint to) {
    Add(current_, to);
    current_ = to;
    open_ = true;
}

void FSOutlineSampler::CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) {
    FECurveFlatten(from, control1, control2, to, kFixedOne / 4, *this);
}

void FSOutlineSampler::Close() {
    // An outline without lines since the last Close adds nothing, so closing twice does no harm.
    if (open_) Add(current_, start_);
    open_ = false;
}

void FSOutlineSampler::Add(FixedPoint from, FixedPoint to) {
    const bool up = from.v < to.v;
    const Edge edge = {up ? from : to, up ? to : from, up ? 1 : -1};
    const int first = SampleAt(edge.low.v), end = SampleAt(edge.high.v);
    // For example, an edge from 0.6 to 1.4 gives 1 for both. Horizontal edges end here too, so Row
    // never divides by a height of zero.
    if (first >= end) return; // between the middles of two rows
    if (edges_.size() == kMostEdges) FERaise(kFEErrorNoRoom, "too many segments");
    edges_.push_back(edge);
    top = std::min(top, first);
    bottom = std::max(bottom, end);
    left = std::min(left, SampleAt(std::min(from.h, to.h)));
    right = std::max(right, SampleAt(std::max(from.h, to.h)));
}

const std::vector<FSOutlineSampler::Run>& FSOutlineSampler::Row(int row) {
    if (!sorted_)
        std::sort(edges_.begin(), edges_.end(),
                  [](const Edge& a, const Edge& b) { return a.low.v < b.low.v; });
    sorted_ = true;
    const int64_t middle = (int64_t(row) << 16) + kFixedHalf;
    // An edge counts from its low end up to, but not including, its high end. Where two edges meet
    // exactly on a middle, only one of them is crossed. `next_` never goes back, which is why rows
    // must rise.
    for (; next_ < edges_.size() && edges_[next_].low.v <= middle; next_++) active_.push_back(edges_[next_]);
    std::erase_if(active_, [=](const Edge& edge) { return edge.high.v <= middle; });

    crossings_.clear();
    for (const Edge& edge : active_) {
        const int64_t dx = int64_t(edge.high.h) - edge.low.h, dy = int64_t(edge.high.v) - edge.low.v;
        // Both factors can need more than 32 bits, so their product may not fit into 64.
        crossings_.emplace_back(SampleAt(edge.low.h + int64_t(__int128(middle - edge.low.v) * dx / dy)),
                                edge.direction);
    }
    std::sort(crossings_.begin(), crossings_.end());
    runs_.clear();
    int winding = 0;
    // Crossings at 2, 4, 6 and 8 with directions 1, -1, 1, -1 give the runs 2 to 4 and 6 to 8.
    // With 1, 1, -1, -1 they give three adjoining runs, which are not merged.
    for (size_t i = 0; i + 1 < crossings_.size(); i++) {
        winding += crossings_[i].second;
        const Run run = {crossings_[i].first, crossings_[i + 1].first};
        if (winding != 0 && run.from < run.to) runs_.push_back(run);
    }
    return runs_;
}
