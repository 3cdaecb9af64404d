#include "fontengine/type1/crossings.h"

#include "fontengine/error.h"
#include "fontengine/work.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace {

constexpr size_t kMostCrossings = 100000;

// The limits of the slope classes: the tangents of 7.5, 52.5, 67.5 and 82.5 degrees.
constexpr int64_t kSlopes[] = {8628, 85408, 158218, 497794};

uint8_t SlopeOf(int64_t along, int64_t across) {
    uint8_t slope = 1;
    for (int64_t limit : kSlopes) slope += std::llabs(along) * kFixedOne >= limit * std::llabs(across);
    return slope;
}

// Returns the number of the first center line whose coordinate is not less than `across`. Line n is the
// center line of row or column n of pixels, so its coordinate is n + 0.5.
int LineFrom(Fixed across) { return int((int64_t(across) + 0x7FFF) >> 16); }

} // namespace

void FECrossings::Start(int firstLine, int endLine) {
    first_ = firstLine;
    heads_.assign(size_t(std::max(endLine - firstLine, 0)), -1);
    crossings_.clear();
    start_ = last_ = -1;
}

void FECrossings::EndContour() {
    if (last_ >= 0) crossings_[size_t(last_)].following = start_;
    start_ = last_ = -1;
}

void FECrossings::Sort() {
    std::vector<int32_t> line;
    for (int32_t& head : heads_) {
        line.clear();
        for (int32_t i = head; i >= 0; i = crossings_[size_t(i)].next) line.push_back(i);
        // If several crossings are at the same position, the one that was added last comes first.
        std::ranges::sort(line, {}, [this](int32_t i) { return std::pair(crossings_[size_t(i)].at, -i); });
        int32_t* link = &head;
        for (int32_t i : line) {
            *link = i;
            link = &crossings_[size_t(i)].next;
        }
        *link = -1;
    }
}

bool FECrossings::Meet(const Crossing& a, const Crossing& b) const {
    auto leadsTo = [this](const Crossing* from, const Crossing* to) {
        for (int i = 0; i < 3 && from != to; i++) from = &crossings_[size_t(from->following)];
        return from == to;
    };
    return leadsTo(&a, &b) || leadsTo(&b, &a);
}

void FECrossings::Add(Fixed along0, Fixed across0, Fixed along1, Fixed across1) {
    int8_t winding = 1;
    if (across0 > across1) {
        std::swap(along0, along1);
        std::swap(across0, across1);
        winding = -1;
    }
    int line = std::max(LineFrom(across0), first_);
    int end = std::min(LineFrom(across1), first_ + int(heads_.size()));
    FEWork::done += FEWork::kLine + FEWork::kCrossing * std::max(end - line, 0);
    if (line >= end) return;
    if (crossings_.size() + size_t(end - line) > kMostCrossings)
        FERaise(kFEErrorNoRoom, "too many crossings");

    auto entry = int32_t(crossings_.size()), exit = entry + end - line - 1;
    if (winding < 0) std::swap(entry, exit);
    int64_t along = int64_t(along1) - along0, across = int64_t(across1) - across0;
    uint8_t slope = SlopeOf(along, across);
    // The positions have 24 additional binary places, because rounding errors would add up from line to line.
    int64_t step = along * (1 << 24) / across;
    int64_t at = int64_t(along0) * (1 << 24) + (IntToFixed(line) + kFixedHalf - across0) * step;
    while (true) {
        Fixed place = Fixed(at >> 24);
        const auto index = int32_t(crossings_.size());
        const int32_t next = std::exchange(heads_[size_t(line - first_)], index);
        crossings_.push_back({place, next, winding, slope, along < 0, index + winding});
        if (++line == end) break;
        at += step * kFixedOne;
    }
    if (last_ >= 0) crossings_[size_t(last_)].following = entry;
    if (start_ < 0) start_ = entry;
    last_ = exit;
}
