#include "fontengine/type1/scan.h"

#include "fontengine/error.h"
#include "fontengine/flatten.h"

#include <algorithm>

namespace {

constexpr Fixed kFarthest = 16000 * kFixedOne; // pixels from the origin
constexpr int64_t kMostPixels = 1 << 24;
constexpr size_t kMostSegments = 1 << 20;

// How much thinner a stroke is made at its left and at its right side, in pixels, if stems are one pixel
// wide. The index is the slope class of the outline at this side (FECrossings::Crossing::slope). As a result,
// slanted strokes have about one pixel in each row.
constexpr Fixed kThinning[] = {0, 4096, 19195, 23988, 28454, 32768};
// Widths in pixels. The parts of a row that are at least kWide wide are not made thinner. If both sides of a
// part lean in the same direction, like those of a slanted stroke, the limit is kWideSlanted. Without these
// limits, the round dots of lists would become crosses.
constexpr Fixed kWide = 2 * kFixedOne, kWideSlanted = 11 * kFixedOne / 4;

FixedPoint Inside(FixedPoint p) {
    return {std::clamp(p.h, -kFarthest, kFarthest), std::clamp(p.v, -kFarthest, kFarthest)};
}

// Returns the first pixel whose center is at or after a coordinate.
int PixelFrom(Fixed place) { return int((int64_t(place) + 0x7FFF) >> 16); }

} // namespace

void FEScanConverter::Start(const Options& options) {
    options_ = options;
    Fixed factor = std::max(2 * options.darken - kFixedOne, kFixedOne);
    for (size_t i = 0; i < thinning_.size(); i++)
        thinning_[i] = options.thinStrokes ? std::min(FEFixMul(kThinning[i], factor), kFixedOne) : 0;
    segments_.clear();
    contours_.clear();
    low_ = {kFarthest, kFarthest};
    high_ = {-kFarthest, -kFarthest};
}

void FEScanConverter::MoveTo(FixedPoint to) { start_ = current_ = Inside(to); }

void FEScanConverter::LineTo(FixedPoint to) {
    if (segments_.size() == kMostSegments) FERaise(kFEErrorNoRoom, "too many segments");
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
    contours_.push_back(segments_.size());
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

    if (options_.openGaps) gaps_.Start(&rows_, {left, top}, pixels_.width, pixels_.height);
    PaintRows();
    MendColumns();
    if (options_.openGaps) OpenGaps();
    options_.orient(pixels_, &oriented_);
    FEShapeFromBitmap(oriented_, shape);
    FEShapeCut(shape, INT16_MIN, INT16_MAX);
}

void FEScanConverter::FindCrossings(FECrossings* lines, bool rows) const {
    size_t i = 0;
    for (size_t end : contours_) {
        for (; i < end; i++) {
            const auto& [from, to] = segments_[i];
            rows ? lines->Add(from.h, from.v, to.h, to.v) : lines->Add(from.v, from.h, to.v, to.h);
        }
        lines->EndContour();
    }
    lines->Sort();
}

// Returns the pixels between two crossings on a line: all pixels whose centers are between them, or if there
// are none, the pixel in the middle.
FEScanConverter::Pixels FEScanConverter::PixelsOf(const FECrossings::Crossing& from,
                                                  const FECrossings::Crossing& to, bool row) const {
    const bool thin = row && to.at - from.at < (from.leansBack == to.leansBack ? kWideSlanted : kWide);
    const int first = PixelFrom(from.at + (thin ? thinning_[from.slope] : 0)),
              end = PixelFrom(to.at - (thin ? thinning_[to.slope] : 0));
    if (first < end) return {first, end};
    const int middle = FixedFloor(from.at / 2 + to.at / 2);
    return {middle, middle + 1};
}

void FEScanConverter::PaintRows() {
    rows_.Start(Top(), Top() + pixels_.height);
    FindCrossings(&rows_, true);
    for (int row = Top(); row < Top() + pixels_.height; row++) {
        uint8_t* bits = Row(row);
        rows_.ForEachSpan(row, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
            const auto [first, end] = PixelsOf(a, b, true);
            FESetBits(bits, first - Left(), end - Left());
            if (options_.openGaps) options_.openGaps = gaps_.Add(row, {first, end, &a, &b});
        });
    }
}

// Ensures that each part of a column that is inside the outline has at least one pixel.
void FEScanConverter::MendColumns() {
    columns_.Start(Left(), Left() + pixels_.width);
    FindCrossings(&columns_, false);
    for (int column = Left(); column < Left() + pixels_.width; column++) {
        columns_.ForEachSpan(column, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
            int first = std::max(FixedFloor(a.at), Top());
            int last = std::min(FixedFloor(b.at), Top() + pixels_.height - 1);
            for (int row = first; row <= last; row++)
                if (HasPixel({column, row})) return;
            int middle = FixedFloor(a.at / 2 + b.at / 2);
            if (middle < first || middle > last) return;
            FESetBits(Row(middle), column - Left(), column - Left() + 1);
            if (options_.openGaps) options_.openGaps = gaps_.AddPixel({column, middle});
        });
    }
}

// Separates strokes whose pixels touch although there is a gap between their outlines.
void FEScanConverter::OpenGaps() {
    const auto forEachGap = [&](const FECrossings& lines, bool rows, int line, auto separate) {
        const FECrossings::Crossing* before = nullptr;
        int end = 0;
        lines.ForEachSpan(line, [&](const FECrossings::Crossing& a, const FECrossings::Crossing& b) {
            const Pixels pixels = PixelsOf(a, b, rows);
            if (before && pixels.first == end && a.at > before->at && !lines.Meet(a, *before)) separate(end);
            before = &b;
            end = pixels.end;
        });
    };
    for (int column = Left(); column < Left() + pixels_.width; column++)
        forEachGap(columns_, false, column, [=, this](int row) {
            gaps_.Separate({column, row - 1}, {column, row});
        });
    for (int row = Top(); row < Top() + pixels_.height; row++)
        forEachGap(rows_, true, row, [=, this](int column) {
            gaps_.Separate({column - 1, row}, {column, row});
        });

    pixels_.bits.assign(pixels_.bits.size(), 0);
    for (int row = Top(); row < Top() + pixels_.height; row++)
        for (const FEGapPatterns::Run& run : gaps_.Runs(row))
            if (run.first < run.end) FESetBits(Row(row), run.first - Left(), run.end - Left());
}
