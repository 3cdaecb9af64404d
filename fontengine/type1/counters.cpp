#include "fontengine/type1/counters.h"

#include <algorithm>

namespace {

constexpr Fixed kMostSimilar = 39322; // 0.6 pixel

Fixed Floor(Fixed x) { return x & ~0xFFFF; }
Fixed Round(Fixed x) { return Floor(x + kFixedHalf); }

// The white space between two stems.
struct FECounter {
    int lower, upper; // indices of the stems, which are in ascending order
    Fixed gap;
};

// A counter (the gap between two stems) while PlaceChain places the stems. `links_` has the counters in the
// order from top to bottom.
struct Link {
    const FECounter* counter;
    Fixed least, most; // smallest and largest gap in the cluster of similar counters that it belongs to
    Fixed size;
    int cluster;
};

class CounterPlacer {
public:
    CounterPlacer(std::vector<FECounterStem>& stems, Fixed similar, Fixed expansion)
        : stems_(stems), similar_(std::min(similar, kMostSimilar)), expansion_(expansion) {}

    void Run(const std::vector<FENeighbors>* declared) {
        if (declared)
            for (auto [lower, upper] : *declared) AddCounter(lower, upper);
        else
            FindCounters();
        std::ranges::stable_sort(counters_, {}, &FECounter::lower);
        below_.assign(stems_.size(), nullptr);
        depth_.assign(stems_.size(), 0);
        while (FindLongestChain()) PlaceChain();
    }

private:
    static Fixed Overlap(const FECounterStem& a, const FECounterStem& b) {
        return std::min(a.to, b.to) - std::max(a.from, b.from);
    }

    void AddCounter(int lower, int upper) {
        counters_.push_back({lower, upper, stems_[size_t(upper)].low - stems_[size_t(lower)].high});
    }

    // Finds the counters between all stems that face each other. Two stems face each other if they overlap by
    // at least half the length of the shorter one, and if the stems between them cover no more than half of
    // the overlap.
    void FindCounters() {
        for (int lower = 0; lower < int(stems_.size()); lower++) {
            for (int upper = lower + 1; upper < int(stems_.size()); upper++) {
                const FECounterStem &a = stems_[size_t(lower)], &b = stems_[size_t(upper)];
                Fixed overlap = Overlap(a, b);
                if (b.low < a.high || overlap <= 0 ||
                    2 * int64_t(overlap) < std::min(a.to - a.from, b.to - b.from))
                    continue;
                if (2 * Visible(lower, upper) >= overlap) AddCounter(lower, upper);
            }
        }
    }

    int64_t Visible(int lower, int upper) const {
        const FECounterStem &a = stems_[size_t(lower)], &b = stems_[size_t(upper)];
        std::vector<std::pair<Fixed, Fixed>> parts = {{std::max(a.from, b.from), std::min(a.to, b.to)}}, rest;
        for (int i = lower + 1; i < upper && !parts.empty(); i++) {
            const FECounterStem& between = stems_[size_t(i)];
            rest.clear();
            for (auto [from, to] : parts) {
                if (from < std::min(to, between.from)) rest.push_back({from, std::min(to, between.from)});
                if (std::max(from, between.to) < to) rest.push_back({std::max(from, between.to), to});
            }
            parts.swap(rest);
        }
        int64_t sum = 0;
        for (auto [from, to] : parts) sum += int64_t(to) - from;
        return sum;
    }

    // Finds the longest chain. A chain is a sequence of stems with a counter between each stem and the next
    // lower one. A stem that was placed before can only be the highest or the lowest stem of a chain.
    //
    // Stores the highest stem of the chain in `top_`. For each stem, `below_` receives the first counter of
    // the longest chain that goes down from this stem. Returns false if there is no chain.
    bool FindLongestChain() {
        std::fill(below_.begin(), below_.end(), nullptr);
        std::fill(depth_.begin(), depth_.end(), 0);
        top_ = -1;
        for (const FECounter& counter : counters_) { // in the order of their lower stems
            size_t lower = size_t(counter.lower), upper = size_t(counter.upper);
            if (stems_[lower].placed && stems_[upper].placed) continue;
            int depth = stems_[lower].placed ? 1 : depth_[lower] + 1;
            const FECounter*& link = below_[upper];
            if (depth < depth_[upper]) continue;
            if (depth == depth_[upper] && link) {
                Fixed now = Overlap(stems_[upper], stems_[size_t(link->lower)]);
                Fixed then = Overlap(stems_[upper], stems_[lower]);
                if (then < now || (then == now && counter.gap >= link->gap)) continue;
            }
            link = &counter;
            depth_[upper] = depth;
            if (top_ < 0 || depth > depth_[size_t(top_)]) top_ = counter.upper;
        }
        return top_ >= 0;
    }

    void PlaceChain() {
        // Collect the counters from the top of the chain down to the first stem that has been placed or has
        // nothing below it.
        links_.clear();
        int bottom = top_;
        Fixed black = Width(top_);
        while (below_[size_t(bottom)] && (bottom == top_ || !stems_[size_t(bottom)].placed)) {
            const FECounter* counter = below_[size_t(bottom)];
            links_.push_back({counter, counter->gap, counter->gap, counter->gap, int(links_.size())});
            bottom = counter->lower;
            black += Width(bottom);
        }
        Cluster();

        FECounterStem &top = stems_[size_t(top_)], &low = stems_[size_t(bottom)];
        Fixed start = low.placed ? low.placedLow : low.low, end = top.placed ? top.placedHigh : top.high;
        Fixed span = end - start;
        Fixed freedom = kFixedOne - (low.placed + top.placed) * kFixedHalf;
        Fixed white = Distribute(span, black, FixedMul(FixedMul(span, freedom), expansion_));

        if (!top.placed) {
            Fixed width = Width(top_), excess = black + white - span;
            top.placedHigh = low.placed ? low.placedLow + black + white : Round(top.high + excess / 2);
            top.placedLow = top.placedHigh - width;
            top.placed = true;
        }
        Fixed edge = top.placedLow;
        for (const Link& link : links_) {
            FECounterStem& stem = stems_[size_t(link.counter->lower)];
            if (stem.placed) break;
            Fixed width = Width(link.counter->lower);
            stem.placedHigh = edge - link.size;
            stem.placedLow = edge = stem.placedHigh - width;
            stem.placed = true;
        }
    }

    Fixed Width(int stem) const { return stems_[size_t(stem)].placedHigh - stems_[size_t(stem)].placedLow; }

    // Joins neighboring counters of similar size into clusters. Begins with those that differ the least.
    void Cluster() {
        std::vector<size_t> order;
        for (size_t i = 1; i < links_.size(); i++) order.push_back(i);
        auto difference = [&](size_t i) {
            return std::abs(links_[i].counter->gap - links_[i - 1].counter->gap);
        };
        std::stable_sort(order.begin(), order.end(),
                         [&](size_t a, size_t b) { return difference(a) < difference(b); });
        for (size_t i : order) {
            Fixed least = std::min(links_[i - 1].least, links_[i].least);
            Fixed most = std::max(links_[i - 1].most, links_[i].most);
            if (most - least > similar_) continue;
            int first = links_[i - 1].cluster, second = links_[i].cluster;
            for (Link& link : links_)
                if (link.cluster == first || link.cluster == second)
                    link = {link.counter, least, most, least / 2 + most / 2, second};
        }
    }

    // Gives each gap in `links_` a whole number of pixels, and returns the sum of the gaps. These are the
    // gaps between the stems of one chain. Stems and gaps together should fill the length `span`. `black` is
    // the sum of the stem widths.
    //
    // Gaps with the same Link::cluster have similar sizes. They get the same size if this changes the length
    // by no more than `tolerance`.
    Fixed Distribute(Fixed span, Fixed black, Fixed tolerance) {
        int count = int(links_.size());
        std::vector<Link*> order;
        for (Link& link : links_) order.push_back(&link);
        // The counters with the smallest fractions of a pixel are rounded down first. Counters between half a
        // pixel and one pixel would vanish, so they come last, and the largest of them at the very end.
        auto fraction = [](const Link* link) {
            const bool wouldVanish = link->size >= kFixedHalf && link->size < kFixedOne;
            return wouldVanish ? kFixedOne + link->size : link->size & 0xFFFF;
        };
        std::stable_sort(order.begin(), order.end(), [&](const Link* a, const Link* b) {
            if (fraction(a) != fraction(b)) return fraction(a) < fraction(b);
            return a->cluster < b->cluster;
        });

        int pixels = 0;
        for (Link& link : links_) pixels += FixedFloor(link.size);
        int down = FixedRound(black) + pixels + count - FixedRound(span);
        int grow = 0;
        for (; down < 0; down += count) grow++;
        for (; down > count; down -= count) grow--;

        int spare = FixedRound(tolerance);
        if (spare > 0 && down > 0 && down < count &&
            order[size_t(down) - 1]->cluster == order[size_t(down)]->cluster) {
            int first = down, end = down;
            while (first > 0 && order[size_t(first) - 1]->cluster == order[size_t(down)]->cluster) first--;
            while (end < count && order[size_t(end)]->cluster == order[size_t(down)]->cluster) end++;
            if (spare >= down - first)
                down = first;
            else if (spare >= end - down)
                down = end;
        }
        Fixed white = 0;
        for (int i = 0; i < count; i++) {
            Link& link = *order[size_t(i)];
            link.size = std::max(Floor(link.size) + (grow + (i >= down)) * kFixedOne, 0);
            white += link.size;
        }
        return white;
    }

    std::vector<FECounterStem>& stems_;
    const Fixed similar_, expansion_;
    std::vector<FECounter> counters_;
    std::vector<const FECounter*> below_;
    std::vector<int> depth_;
    int top_ = -1;
    std::vector<Link> links_;
};

} // namespace

void FECounterControl(std::vector<FECounterStem>& stems, Fixed similar, Fixed expansion,
                      const std::vector<FENeighbors>* declared) {
    CounterPlacer(stems, similar, expansion).Run(declared);
}
