// Coordinates are in units of 1/256 pixel. Each pixel has a cell, which holds a number. The coverage of a
// pixel is the sum of all cells of the row up to its own. Where a line goes down through a pixel, the area to
// its right is added to the cell of this pixel, and the area to its left to the next cell. Where a line goes
// up, both are subtracted.
#include "graphics/paths/coverage.h"

#include <cstring>
#include <utility>

namespace graphics {

Box PixelsAround(std::span<const Point> points) {
    if (points.empty()) return {};
    Point low = points[0], high = points[0];
    for (const Point& p : points) {
        low = {std::min(low.x, p.x), std::min(low.y, p.y)};
        high = {std::max(high.x, p.x), std::max(high.y, p.y)};
    }
    return {ToPixel(std::floor(low.x)), ToPixel(std::floor(low.y)), ToPixel(std::ceil(high.x)),
            ToPixel(std::ceil(high.y))};
}

namespace {
constexpr int32_t kBandCells = 1 << 19; // 2 MB, which fit into a processor's cache
constexpr int32_t kGroup = 4;           // number of cells for each bit of touched_
constexpr int32_t kFull = 2 * 256 * 256;

// Estimated nanoseconds for a line without effect on the band, for any other line, for each pixel that it
// crosses, and for a row of pixels.
constexpr int64_t kUnseenLine = 2, kLine = 10, kCrossing = 10, kRow = 4;

int32_t ToUnits(double x) { return int32_t(x * 256 + 0.5); } // x must not be negative
} // namespace

void Scanner::BeginBand(const Box& box, int32_t top) {
    left_ = box.left;
    top_ = top;
    width_ = box.right - box.left;
    // A row has two more cells than pixels, because a line at the right side of the band also changes the two
    // cells behind the last pixel.
    stride_ = (width_ + 2 + kGroup - 1) / kGroup * kGroup;
    words_ = (stride_ / kGroup + 63) / 64;
    height_ = std::min(box.bottom - top, std::max(1, kBandCells / stride_));
    cancel.Count((kRow + words_) * height_);
    if (!clean_) { // an exception has interrupted the last shape
        std::fill(cells_.begin(), cells_.end(), 0);
        std::fill(touched_.begin(), touched_.end(), 0);
        clean_ = true;
    }
    if (cells_.size() < size_t(stride_) * height_) cells_.resize(size_t(stride_) * height_);
    if (touched_.size() < size_t(words_) * height_) touched_.resize(size_t(words_) * height_);
    clean_ = false;
}

void Scanner::Line(Point from, Point to) {
    from = {from.x - left_, from.y - top_};
    to = {to.x - left_, to.y - top_};
    double highest = std::max(from.y, to.y), lowest = std::min(from.y, to.y);
    if (highest <= 0 || lowest >= height_ || std::min(from.x, to.x) >= width_)
        return cancel.Count(kUnseenLine);
    if (lowest >= 0 && highest <= height_ && std::min(from.x, to.x) >= 0 && std::max(from.x, to.x) <= width_)
        InnerLine(ToUnits(from.x), ToUnits(from.y), ToUnits(to.x), ToUnits(to.y));
    else
        ClippedLine(from, to);
}

// Adds a line without its parts above, below and to the right of the band. A part to the left is moved to the
// left side, because it affects all pixels to its right.
void Scanner::ClippedLine(Point from, Point to) {
    auto cutAt = [&](double y) {
        return Point{from.x + (to.x - from.x) * ((y - from.y) / (to.y - from.y)), y};
    };
    auto inside = [&](Point p) { return p.y < 0 ? cutAt(0) : p.y > height_ ? cutAt(height_) : p; };
    const Point first = inside(from), last = inside(to);

    auto add = [&](Point p, Point q) {
        if (std::min(p.x, q.x) >= width_) return;
        auto x = [&](double value) { return ToUnits(std::clamp<double>(value, 0, width_)); };
        InnerLine(x(p.x), ToUnits(p.y), x(q.x), ToUnits(q.y));
    };
    double sides[] = {0, double(width_)};
    if (first.x > last.x) std::swap(sides[0], sides[1]);
    Point reached = first;
    for (double side : sides) {
        if ((first.x < side) == (last.x < side)) continue;
        double y = first.y + (last.y - first.y) * ((side - first.x) / (last.x - first.x));
        Point cut = {side, std::clamp(y, std::min(reached.y, last.y), std::max(reached.y, last.y))};
        add(reached, cut);
        reached = cut;
    }
    add(reached, last);
}

// Adds a line that lies inside the current band of pixel rows. A line that goes up is calculated like the
// same line downwards, and then subtracted. So two lines with the same ends but opposite directions cancel
// each other exactly, without rounding errors.
void Scanner::InnerLine(int32_t x0, int32_t y0, int32_t x1, int32_t y1) {
    cancel.Count(kLine + kCrossing * ((std::abs(y1 - y0) + std::abs(x1 - x0)) >> 8));
    if (y0 == y1) return;
    int32_t sign = 1;
    if (y0 > y1) {
        std::swap(x0, x1);
        std::swap(y0, y1);
        sign = -1;
    }
    int32_t row = y0 >> 8, lastRow = (y1 - 1) >> 8;
    if (row == lastRow) return RowLine(row, x0, x1, sign * (y1 - y0));

    const double slope = double(x1 - x0) / (y1 - y0);
    double exact = x0 + slope * (256 - (y0 & 255));
    int32_t x = int32_t(exact + 0.5);
    RowLine(row, x0, x, sign * (256 - (y0 & 255)));
    while (++row < lastRow) {
        exact += slope * 256;
        // Rounding errors add up to less than 1/256 pixel. But they must not move a point beyond the ends of
        // the line, because there may be no cell for it in the band.
        int32_t next = std::clamp(int32_t(exact + 0.5), std::min(x0, x1), std::max(x0, x1));
        RowLine(row, x, next, sign * 256);
        x = next;
    }
    RowLine(row, x, x1, sign * (y1 - (row << 8)));
}

void Scanner::Touch(int32_t row, int32_t first, int32_t last) {
    uint64_t* words = &touched_[size_t(row) * words_];
    int32_t group = first / kGroup, end = last / kGroup;
    if (group / 64 == end / 64) {
        words[group / 64] |= (~uint64_t(0) >> (63 - (end - group))) << (group % 64);
    } else {
        for (; group <= end; ++group) words[group / 64] |= uint64_t(1) << (group % 64);
    }
}

// Adds a line to the cells of a row of pixels. The line must not leave this row. `dy` is the height of the
// line, and is negative if the line goes up.
void Scanner::RowLine(int32_t row, int32_t x0, int32_t x1, int32_t dy) {
    int32_t* cells = &cells_[size_t(row) * stride_];
    // The sums overflow if many thousands of outlines lie on top of each other. Then the picture is wrong,
    // but nothing else happens.
    auto add = [&](int32_t cell, int32_t part, int32_t distances) {
        int32_t right = part * distances;
        cells[cell] = int32_t(uint32_t(cells[cell]) + uint32_t(part * 512 - right));
        cells[cell + 1] = int32_t(uint32_t(cells[cell + 1]) + uint32_t(right));
    };
    if (x0 > x1) std::swap(x0, x1);
    int32_t cell = x0 >> 8, lastCell = x1 >> 8;
    Touch(row, cell, lastCell + 1);
    if (cell == lastCell) return add(cell, dy, (x0 & 255) + (x1 & 255));

    const double slope = double(dy) / (x1 - x0);
    double exact = slope * (256 - (x0 & 255));
    int32_t done = int32_t(exact);
    add(cell, done, (x0 & 255) + 256);
    while (++cell < lastCell) {
        exact += slope * 256;
        int32_t next = int32_t(exact);
        add(cell, next - done, 256);
        done = next;
    }
    add(cell, dy - done, x1 & 255);
}

namespace {
template <FillRule rule> uint8_t ToCover(int32_t sum) {
    if constexpr (rule == FillRule::EvenOdd) {
        sum &= 2 * kFull - 1;
        sum = std::min(sum, 2 * kFull - sum);
    } else {
        sum = std::min(sum ^ (sum >> 31), kFull); // the absolute value, or one less
    }
    return uint8_t((uint32_t(sum) * 255 + kFull / 2) / kFull);
}

// Sends the coverage of a row of pixels to `sink`, and sets the row's cells to 0.
template <FillRule rule>
void SweepRow(int32_t* cells, uint64_t* words, int32_t wordCount, int32_t width, Vector<uint8_t>& covers,
              int32_t y, int32_t left, SpanSink& sink) {
    int32_t sum = 0;
    int32_t begin = 0, end = 0; // the range of `covers` that was not sent yet
    auto flush = [&](int32_t upTo) {
        end = std::min(end, width);
        if (end > begin) sink.Cover(y, left + begin, end - begin, &covers[begin]);
        if (upTo > end)
            if (uint8_t cover = ToCover<rule>(sum)) sink.Solid(y, left + end, upTo - end, cover);
    };
    for (int32_t index = 0; index < wordCount; ++index) {
        if (!words[index]) continue;
        for (uint64_t word = std::exchange(words[index], 0); word; word &= word - 1) {
            int32_t group = (index * 64 + __builtin_ctzll(word)) * kGroup;
            if (group != end) {
                flush(std::min(group, width));
                begin = group;
            }
            int32_t sums[kGroup];
            for (int32_t i = 0; i < kGroup; ++i)
                sums[i] = sum = int32_t(uint32_t(sum) + uint32_t(cells[group + i]));
            for (int32_t i = 0; i < kGroup; ++i) covers[group + i] = ToCover<rule>(sums[i]);
            std::memset(&cells[group], 0, kGroup * sizeof(*cells));
            end = group + kGroup;
        }
    }
    flush(width);
}
} // namespace

void Scanner::Sweep(FillRule rule, SpanSink& sink) {
    const auto sweepRow =
        rule == FillRule::EvenOdd ? SweepRow<FillRule::EvenOdd> : SweepRow<FillRule::NonZero>;
    if (covers_.size() < size_t(stride_)) covers_.resize(stride_);
    for (int32_t row = 0; row < height_; ++row)
        sweepRow(&cells_[size_t(row) * stride_], &touched_[size_t(row) * words_], words_, width_, covers_,
                 top_ + row, left_, sink);
    clean_ = true;
}

} // namespace graphics
