// An edge that runs down counts as covering everything to its right, in the rows that it crosses. An edge
// that runs up subtracts the same area. So an edge changes only the entries of the pixels that it touches,
// and of those next to them on the right. The coverage of a pixel is the sum of the entries up to it.
#include "fonts/glyphs/coverage.h"

#include "fontengine/error.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr size_t kMostEdges = 100000;
constexpr float kMostPieces = 100;     // limits the number of lines for a curve
constexpr float kFlatness = 1.0f / 24; // the largest distance between these lines and the curve, in pixels
constexpr int kSpare = 2;

// Returns how far three consecutive points of a curve are from being evenly spaced on a straight line.
float Bend(FSPoint a, FSPoint b, FSPoint c) {
    return std::max(std::abs(a.x - 2 * b.x + c.x), std::abs(a.y - 2 * b.y + c.y));
}

// Adds a piece of an edge to `steps`, the entries of one row of pixels in FSCoverage::steps_. The piece is
// inside this row, between the x coordinates `left` and `right`. `height` is its height in pixels, and is
// negative if the edge runs up.
void AddToRow(float* steps, float left, float right, float height) {
    int column = int(left);
    auto add = [&](float from, float to, float part) {
        const float behind = part * ((from + to) / 2 - float(column));
        steps[column] += part - behind;
        steps[column + 1] += behind;
    };
    if (right <= float(column + 1)) return add(left, right, height);
    const float slope = height / (right - left);
    for (; left < right; left = float(++column)) {
        const float end = std::min(right, float(column + 1));
        add(left, end, slope * (end - left));
    }
}

} // namespace

// --- Outlines ----------------------------------------------------------------------

void FSPolygon::Start(const FixedMatrix& matrix, int units) {
    auto scale = [=](Fixed entry) { return float(FixedToDouble(entry) / units / kFixedOne); };
    a_ = scale(matrix.a), b_ = scale(matrix.b), c_ = scale(matrix.c), d_ = scale(matrix.d);
    start_ = current_ = {};
    edges_.clear();
}

FSPoint FSPolygon::Place(FixedPoint point) const {
    const auto x = float(point.h), y = float(point.v);
    return {a_ * x + c_ * y, b_ * x + d_ * y};
}

void FSPolygon::MoveTo(FixedPoint to) {
    Close();
    start_ = current_ = Place(to);
}

void FSPolygon::LineTo(FixedPoint to) { EdgeTo(Place(to)); }

void FSPolygon::CurveTo(FixedPoint, FixedPoint control1, FixedPoint control2, FixedPoint to) {
    const FSPoint a = current_, b = Place(control1), c = Place(control2), d = Place(to);
    const float bend = std::max(Bend(a, b, c), Bend(b, c, d));
    const int pieces = 1 + int(std::min(std::sqrt(bend * (0.75f / kFlatness)), kMostPieces));
    for (int i = 1; i < pieces; i++) {
        const float t = float(i) / float(pieces), s = 1 - t;
        const float ofA = s * s * s, ofB = 3 * s * s * t, ofC = 3 * s * t * t, ofD = t * t * t;
        EdgeTo(
            {ofA * a.x + ofB * b.x + ofC * c.x + ofD * d.x, ofA * a.y + ofB * b.y + ofC * c.y + ofD * d.y});
    }
    EdgeTo(d);
}

void FSPolygon::Close() { EdgeTo(start_); }

void FSPolygon::EdgeTo(FSPoint to) {
    if (edges_.size() == kMostEdges) FERaise(kFEErrorNoRoom, "too many segments");
    if (to.y != current_.y) edges_.push_back({current_, to});
    current_ = to;
}

// --- Pixels --------------------------------------------------------------------------

void FSCoverage::Start(int width, int height) {
    steps_.assign(size_t(width + kSpare) * size_t(height), 0);
    width_ = width;
    height_ = height;
}

// Parts of an edge beyond the left or right side of the box count as if they ran along that side.
void FSCoverage::Add(FSEdge edge) {
    const auto [from, to] = edge;
    for (float side : {0.0f, float(width_)}) {
        if (std::min(from.x, to.x) >= side || std::max(from.x, to.x) <= side) continue;
        const FSPoint crossing = {side, from.y + (to.y - from.y) * ((side - from.x) / (to.x - from.x))};
        Add({from, crossing});
        return Add({crossing, to});
    }
    AddInside(edge);
}

void FSCoverage::AddInside(FSEdge edge) {
    const float direction = edge.from.y < edge.to.y ? 1 : -1;
    const FSPoint upper = direction > 0 ? edge.from : edge.to, lower = direction > 0 ? edge.to : edge.from;
    const float last = std::min(lower.y, float(height_));
    float y = std::max(upper.y, 0.0f);
    if (y >= last) return;
    auto columnAt = [&](float place) {
        const float part = (place - upper.y) / (lower.y - upper.y);
        return std::clamp(upper.x + (lower.x - upper.x) * part, 0.0f, float(width_));
    };
    float x = columnAt(y);
    for (int row = int(y); y < last; row++) {
        const float nextY = std::min(last, float(row + 1)), nextX = columnAt(nextY);
        AddToRow(steps_.data() + size_t(row) * size_t(width_ + kSpare), std::min(x, nextX),
                 std::max(x, nextX), direction * (nextY - y));
        x = nextX, y = nextY;
    }
}

void FSCoverage::Paint(std::span<const uint8_t> levels, uint8_t* rows, int rowBytes) const {
    const auto full = float(levels.size() - 1);
    // With exact rounding to the gray levels, text would look a little too light. So a 64th of a pixel is
    // added to the covered area of each pixel. `rounding` must be less than 1. Otherwise the index for a
    // completely covered pixel would be beyond the end of `levels`.
    const float rounding = std::min(0.5f + full / 64, 0.99f);
    const float* steps = steps_.data();
    for (int row = 0; row < height_; row++, rows += rowBytes, steps += width_ + kSpare) {
        float covered = 0;
        for (int x = 0; x < width_; x++) {
            covered += steps[x];
            rows[x] = levels[size_t(int(std::min(std::abs(covered), 1.0f) * full + rounding))];
        }
    }
}
