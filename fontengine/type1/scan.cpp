#include "fontengine/type1/scan.h"

#include "fontengine/flatten.h"

#include <algorithm>

namespace {

constexpr Fixed kFarthest = 16000 * kFixedOne; // pixels from the origin
constexpr int64_t kMostPixels = 1 << 24;

// How much a span loses at an end, by the slope of the outline there, so that a stroke one
// pixel thick crosses a row in about one pixel.
constexpr Fixed kThinning[] = {0, 4096, 19195, 23988, 28454, 32768};

FixedPoint Inside(FixedPoint p) {
    return {std::clamp(p.h, -kFarthest, kFarthest), std::clamp(p.v, -kFarthest, kFarthest)};
}

// The first pixel whose centre lies at or after a place.
int PixelFrom(Fixed place) { return int((int64_t(place) + 0x7FFF) >> 16); }

// Leaves out empty rows and columns at the sides.
void Trim(FERunShape* shape) {
    auto& runs = shape->runs;
    auto first = std::find_if(runs.begin(), runs.end(), [](int16_t count) { return count != 0; });
    if (first == runs.end()) {
        *shape = {};
        return;
    }
    shape->ymin = int16_t(shape->ymin + (first - runs.begin()));
    runs.erase(runs.begin(), first);
    shape->xmin = INT16_MAX;
    shape->xend = INT16_MIN;
    size_t row = 0, end = 0;
    for (int y = shape->ymin; y < shape->yend; y++) {
        size_t count = size_t(runs[row]);
        size_t next = row + 1 + 2 * count;
        if (count > 0) {
            shape->xmin = std::min(shape->xmin, runs[row + 1]);
            shape->xend = std::max(shape->xend, runs[next - 1]);
            end = next;
        }
        row = next;
    }
    shape->yend = int16_t(shape->yend - (runs.size() - end)); // an empty row takes one word
    runs.resize(end);
}

} // namespace

void FEScanConverter::Start(const Options& options) {
    options_ = options;
    Fixed factor = std::max(2 * options.darken - kFixedOne, kFixedOne);
    for (size_t i = 0; i < thinning_.size(); i++)
        thinning_[i] = options.thinStrokes ? std::min(FEFixMul(kThinning[i], factor), kFixedOne) : 0;
    segments_.clear();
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
}

void FEScanConverter::Finish(FERunShape* shape) {
    *shape = {};
    if (segments_.empty()) return;
    int left = FixedFloor(low_.h), right = FixedFloor(high_.h) + 1;
    int top = std::max<int>(FixedFloor(low_.v), options_.clip.ymin);
    int bottom = std::min<int>(FixedFloor(high_.v) + 1, options_.clip.yend);
    if (top >= bottom) return;
    if (int64_t(right - left) * (bottom - top) > kMostPixels) FERaise(kFEErrorNoRoom, "glyph too large");
    pixels_.width = right - left;
    pixels_.height = bottom - top;
    pixels_.rowBytes = (pixels_.width + 7) / 8;
    pixels_.xOrigin = -left;
    pixels_.yOrigin = -top;
    pixels_.bits.assign(size_t(pixels_.rowBytes) * size_t(pixels_.height), 0);

    PaintRows();
    MendColumns();
    FEShapeFromBitmap(pixels_, shape);
    Trim(shape);
}

void FEScanConverter::PaintRows() {
    const int top = -pixels_.yOrigin, left = -pixels_.xOrigin;
    crossings_.Start(top, top + pixels_.height);
    for (const Segment& s : segments_) crossings_.Add(s.from.h, s.from.v, s.to.h, s.to.v);
    for (int row = top; row < top + pixels_.height; row++) {
        uint8_t* bits = Row(row);
        crossings_.ForEachSpan(row, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
            Fixed from = a.at + thinning_[a.slope], to = b.at - thinning_[b.slope];
            int first = PixelFrom(from), end = PixelFrom(to);
            if (first >= end) {
                first = FixedFloor(a.at / 2 + b.at / 2);
                end = first + 1;
            }
            FESetBits(bits, first - left, end - left);
        });
    }
}

// Sees to it that the outline has a pixel in every column that it covers.
void FEScanConverter::MendColumns() {
    const int top = -pixels_.yOrigin, left = -pixels_.xOrigin;
    crossings_.Start(left, left + pixels_.width);
    for (const Segment& s : segments_) crossings_.Add(s.from.v, s.from.h, s.to.v, s.to.h);
    for (int column = left; column < left + pixels_.width; column++) {
        uint8_t mask = uint8_t(0x80 >> (column - left) % 8);
        int byte = (column - left) / 8;
        crossings_.ForEachSpan(column, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
            int first = std::max(FixedFloor(a.at), top),
                last = std::min(FixedFloor(b.at), top + pixels_.height - 1);
            for (int row = first; row <= last; row++)
                if (Row(row)[byte] & mask) return;
            int middle = FixedFloor(a.at / 2 + b.at / 2);
            if (middle >= first && middle <= last) Row(middle)[byte] |= mask;
        });
    }
}
