#include "fontengine/type1/scan.h"

#include "fontengine/error.h"
#include "fontengine/flatten.h"

#include <algorithm>
#include <utility>

namespace {

constexpr Fixed kFarthest = 16000 * kFixedOne; // pixels from the origin
constexpr Fixed kNarrowestGap = 0x5000;        // about a third of a pixel
constexpr Fixed kWidestEnd = 5 * kFixedHalf;
constexpr int64_t kMostPixels = 1 << 24;

// How much a span loses at an end, by the slope of the outline there, so that a stroke one
// pixel thick crosses a row in about one pixel.
constexpr Fixed kThinning[] = {0, 4096, 19195, 23988, 28454, 32768};

FixedPoint Inside(FixedPoint p) {
    return {std::clamp(p.h, -kFarthest, kFarthest), std::clamp(p.v, -kFarthest, kFarthest)};
}

// The first pixel whose centre lies at or after a place.
int PixelFrom(Fixed place) { return int((int64_t(place) + 0x7FFF) >> 16); }

} // namespace

void FEScanConverter::Start(const Options& options) {
    options_ = options;
    Fixed factor = std::max(2 * options.darken - kFixedOne, kFixedOne);
    for (size_t i = 0; i < thinning_.size(); i++)
        thinning_[i] = options.thinStrokes ? std::min(FEFixMul(kThinning[i], factor), kFixedOne) : 0;
    segments_.clear();
    ends_.clear();
    contour_ = 0;
    low_ = {kFarthest, kFarthest};
    high_ = {-kFarthest, -kFarthest};
}

void FEScanConverter::MoveTo(FixedPoint to) { start_ = current_ = Inside(to); }

void FEScanConverter::LineTo(FixedPoint to) {
    to = Inside(to);
    low_ = {std::min({low_.h, current_.h, to.h}), std::min({low_.v, current_.v, to.v})};
    high_ = {std::max({high_.h, current_.h, to.h}), std::max({high_.v, current_.v, to.v})};
    segments_.push_back({current_, to});
    current_ = to;
}

void FEScanConverter::CurveTo(FixedPoint from, FixedPoint control1, FixedPoint control2, FixedPoint to) {
    FECurveFlatten(from, control1, control2, to, options_.flatness, *this);
}

void FEScanConverter::Close() {
    if (current_ != start_) LineTo(start_);
    if (options_.openGaps) FindStrokeEnds(contour_);
    contour_ = segments_.size();
}

void FEScanConverter::Finish(FERunShape* shape) {
    *shape = {};
    if (segments_.empty()) return;
    int left = FixedFloor(low_.h), right = FixedFloor(high_.h) + 1;
    int top = FixedFloor(low_.v), bottom = FixedFloor(high_.v) + 1;
    if (int64_t(right - left) * (bottom - top) > kMostPixels) FERaise(kFEErrorNoRoom, "glyph too large");
    pixels_.width = right - left;
    pixels_.height = bottom - top;
    pixels_.rowBytes = (pixels_.width + 7) / 8;
    pixels_.xOrigin = -left;
    pixels_.yOrigin = -top;
    pixels_.bits.assign(size_t(pixels_.rowBytes) * size_t(pixels_.height), 0);

    PaintRows();
    MendColumns();
    if (options_.openGaps) OpenGaps();
    options_.orient(pixels_, &oriented_);
    FEShapeFromBitmap(oriented_, shape);
    FEShapeCut(shape, INT16_MIN, INT16_MAX);
}

void FEScanConverter::PaintRows() {
    rows_.Start(Top(), Top() + pixels_.height);
    for (const Segment& s : segments_) rows_.Add(s.from.h, s.from.v, s.to.h, s.to.v);
    for (int row = Top(); row < Top() + pixels_.height; row++) {
        uint8_t* bits = Row(row);
        rows_.ForEachSpan(row, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
            bool stroke = b.at - a.at < 2 * kFixedOne;
            Fixed from = a.at + (stroke ? thinning_[a.slope] : 0),
                  to = b.at - (stroke ? thinning_[b.slope] : 0);
            int first = PixelFrom(from), end = PixelFrom(to);
            if (first >= end) {
                first = FixedFloor(a.at / 2 + b.at / 2);
                end = first + 1;
            }
            FESetBits(bits, first - Left(), end - Left());
        });
    }
}

// Sees to it that the outline has a pixel in every column that it covers.
void FEScanConverter::MendColumns() {
    columns_.Start(Left(), Left() + pixels_.width);
    for (const Segment& s : segments_) columns_.Add(s.from.v, s.from.h, s.to.v, s.to.h);
    for (int column = Left(); column < Left() + pixels_.width; column++) {
        columns_.ForEachSpan(column, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
            int first = std::max(FixedFloor(a.at), Top());
            int last = std::min(FixedFloor(b.at), Top() + pixels_.height - 1);
            for (int row = first; row <= last; row++)
                if (HasPixel({column, row})) return;
            int middle = FixedFloor(a.at / 2 + b.at / 2);
            if (middle >= first && middle <= last)
                FESetBits(Row(middle), column - Left(), column - Left() + 1);
        });
    }
}

// A stroke that ends in a short level edge, going there and back on the same side.
void FEScanConverter::FindStrokeEnds(size_t first) {
    auto rise = [](const Segment& s) { return int64_t(s.to.v) - s.from.v; };
    size_t count = segments_.size() - first;
    for (size_t i = 0; i < count; i++) {
        const Segment& before = segments_[first + (i + count - 1) % count];
        const Segment &edge = segments_[first + i], &after = segments_[first + (i + 1) % count];
        if (edge.from.v != edge.to.v || std::abs(edge.to.h - edge.from.h) > kWidestEnd) continue;
        if ((rise(before) > 0) == (rise(after) < 0) && rise(before) != 0 && rise(after) != 0)
            ends_.push_back(
                {std::min(edge.from.h, edge.to.h), std::max(edge.from.h, edge.to.h), edge.from.v});
    }
}

// Such an end may come so near to another stroke that both have pixels side by side, as in a
// small e. It then loses one, so that the gap stays visible.
void FEScanConverter::OpenGaps() {
    for (const StrokeEnd& end : ends_) {
        int last = std::min(PixelFrom(end.right), Left() + pixels_.width);
        for (int column = std::max(PixelFrom(end.left), Left()); column < last; column++) {
            const FECrossings::Crossing* before = nullptr;
            columns_.ForEachSpan(column, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
                const FECrossings::Crossing* low = std::exchange(before, &b);
                if (!low || a.at - low->at < kNarrowestGap) return;
                // The pixels on both sides, by their centres.
                int first = PixelFrom(low->at) - 1, second = PixelFrom(a.at);
                if (first + 1 != second || !HasPixel({column, first}) || !HasPixel({column, second})) return;
                if (std::abs(low->at - end.at) <= 1)
                    ClearPixel({column, first});
                else if (std::abs(a.at - end.at) <= 1)
                    ClearPixel({column, second});
            });
        }
    }
}
