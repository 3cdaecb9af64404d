#include "fontengine/path_sweep.h"

#include "fontengine/error.h"
#include "fontengine/flatten.h"
#include "fontengine/work.h"

#include <algorithm>

namespace {
constexpr size_t kMostSegments = 100000;
constexpr size_t kMostRunWords = 1 << 22;
constexpr size_t kMostSpans = 1 << 24; // each segment has a span in each row that it touches

int FloorOf(Fixed x) { return x >> 16; }
int CeilingOf(Fixed x) { return int((int64_t(x) + 0xFFFF) >> 16); }
} // namespace

void FEPathSweep::MoveTo(FixedPoint to) {
    Close();
    start_ = current_ = to;
}

void FEPathSweep::LineTo(FixedPoint to) {
    Add(current_, to);
    current_ = to;
    open_ = true;
}

void FEPathSweep::CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) {
    FECurveFlatten(from, control1, control2, to, flatness_, *this);
}

void FEPathSweep::Close() {
    if (open_) Add(current_, start_);
    open_ = false;
}

void FEPathSweep::Add(FixedPoint from, FixedPoint to) {
    if (segments_.size() == kMostSegments) FERaise(kFEErrorNoRoom, "too many segments");
    if (from.v == to.v && (from.v & 0xFFFF) == 0) return; // runs along a row boundary
    bool up = from.v < to.v;
    segments_.push_back({up ? from : to, up ? to : from, up ? 1 : -1});
}

FEPathSweep::Span FEPathSweep::SpanIn(const FEScanSeg& s, int row) {
    Fixed floor = IntToFixed(row);
    int64_t ceiling = int64_t(floor) + kFixedOne;
    bool fromBelow = s.bottom.v <= floor, toAbove = s.top.v >= ceiling;

    auto xAt = [&](int64_t y) {
        int64_t dx = int64_t(s.top.h) - s.bottom.h, dy = int64_t(s.top.v) - s.bottom.v;
        return Fixed(s.bottom.h + int64_t(__int128(y - s.bottom.v) * dx / dy));
    };
    Fixed x0 = s.bottom.v < floor ? xAt(floor) : s.bottom.h;
    Fixed x1 = s.top.v > ceiling ? xAt(ceiling) : s.top.h;
    if (x0 > x1) std::swap(x0, x1);

    Span span = {FloorOf(x0), CeilingOf(x1) - 1, FloorOf(x0), s.direction * (fromBelow + toAbove)};
    // A vertical segment on the boundary between two columns touches neither of them. Treat it as if it
    // touched the left one, so that a run of pixels can end there.
    if (x0 == x1 && (x0 & 0xFFFF) == 0) span.first = span.last;
    return span;
}

int FEPathSweep::Sweep(FERunShape* shape, FixedRect* bounds) {
    Close();
    *shape = {};
    *bounds = {};
    if (segments_.empty()) return kFEDone;
    std::sort(segments_.begin(), segments_.end(),
              [](const FEScanSeg& a, const FEScanSeg& b) { return a.bottom.v < b.bottom.v; });
    int firstRow = FloorOf(segments_[0].bottom.v), row = firstRow;
    int xmin = INT32_MAX, xend = INT32_MIN;
    auto& runs = shape->runs;

    std::vector<FEScanSeg> active;
    std::vector<Span> spans;
    size_t spanCount = 0;
    for (size_t next = 0; next < segments_.size() || !active.empty(); row++) {
        while (next < segments_.size() && FloorOf(segments_[next].bottom.v) == row)
            active.push_back(segments_[next++]);
        spanCount += active.size();
        if (spanCount > kMostSpans) return kFENoShapeRoom;
        spans.clear();
        for (const FEScanSeg& segment : active) spans.push_back(SpanIn(segment, row));
        FEWork::done += FEWork::kCrossing * int64_t(spans.size());
        std::sort(spans.begin(), spans.end(), [](const Span& a, const Span& b) { return a.first < b.first; });

        // A run of pixels begins with the columns that one segment touches in this row. The next segment
        // belongs to the same run in each of these cases:
        // - It touches a column that is already in the run.
        // - The inside of the outline has not ended yet, because the segments so far have not crossed the row
        //   as often upwards as downwards.
        size_t countAt = runs.size();
        runs.push_back(0);
        for (size_t i = 0; i < spans.size();) {
            int start = spans[i].start, last = spans[i].last, winding = 0;
            do {
                start = std::min(start, spans[i].start);
                last = std::max(last, spans[i].last);
                winding += spans[i].crossing;
                i++;
            } while (i < spans.size() && (winding != 0 || spans[i].first <= last));
            if (winding != 0) return kFEBadPath;
            int end = last + 1;
            if (start >= end) continue;
            if (start < INT16_MIN || end > INT16_MAX || runs.size() > kMostRunWords) return kFENoShapeRoom;
            if (runs.size() > countAt + 1 && start <= runs.back()) {
                runs.back() = std::max(runs.back(), int16_t(end));
            } else {
                runs.push_back(int16_t(start));
                runs.push_back(int16_t(end));
            }
            xmin = std::min(xmin, start);
            xend = std::max(xend, end);
        }
        runs[countAt] = int16_t((runs.size() - countAt - 1) / 2);
        std::erase_if(active, [&](const FEScanSeg& s) { return CeilingOf(s.top.v) <= row + 1; });
    }
    if (xmin > xend || row > INT16_MAX) {
        *shape = {};
        return xmin > xend ? kFEDone : kFENoShapeRoom;
    }
    shape->xmin = int16_t(xmin);
    shape->xend = int16_t(xend);
    shape->ymin = int16_t(firstRow);
    shape->yend = int16_t(row);
    *bounds = {IntToFixed(xmin), IntToFixed(firstRow), IntToFixed(xend), IntToFixed(row)};
    return kFEDone;
}
