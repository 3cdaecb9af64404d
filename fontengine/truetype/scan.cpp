#include "fontengine/truetype/scan.h"

#include "fontengine/truetype/font.h"
#include "fontengine/work.h"

namespace {

constexpr int32_t kCenter = kPixel / 2;

// FirstFrom returns the first pixel whose center is at or beyond a position, and FirstBehind the first one
// whose center is beyond it.
constexpr int FirstFrom(int32_t place) { return Add(place, kCenter - 1) >> 6; }
constexpr int FirstBehind(int32_t place) { return Add(place, kCenter) >> 6; }

// The coordinates of a point, named so that the same code can handle rows and columns of pixels. For rows,
// `along` is x and `across` is y. For columns, `along` is y and `across` is x.
struct Step {
    int32_t across, along;
};

// Adds the crossings of the segment from `a` to `b` with rows or columns of pixels. A segment crosses a row
// or column at its center line, which goes through the centers of the pixels. If an end of the segment is
// exactly on a center line, this crossing is left out, because CrossAt handles it. `isStart` says whether the
// inside of the outline starts or ends at this segment.
void CrossBetween(TTSCrossings* lines, Step a, Step b, bool isStart) {
    if (a.across > b.across) std::swap(a, b);
    int line = FirstBehind(a.across), end = FirstFrom(b.across);
    FEWork::done += FEWork::kLine + FEWork::kCrossing * std::max(end - line, 0);
    if (line >= end) return;
    if (a.along == b.along) {
        int pixel = isStart ? FirstFrom(a.along) : FirstBehind(a.along);
        for (; line < end; line++) lines->Add(line, isStart, pixel);
        return;
    }
    // On each line, the segment is at the position pixel + rest / whole. The position n is the center of
    // pixel n.
    int64_t length = b.across - a.across, slope = b.along - a.along, whole = length * kPixel;
    int64_t place = (int64_t(line) * kPixel + kCenter - a.across) * slope + (a.along - kCenter) * length;
    auto floorDivide = [](int64_t x, int64_t y) { return x / y - (x % y < 0); };
    int64_t pixel = floorDivide(place, whole), rest = place - pixel * whole;
    int64_t pixelStep = floorDivide(slope, length), restStep = (slope - pixelStep * length) * kPixel;
    for (; line < end; line++) {
        lines->Add(line, isStart, int(pixel + (!isStart || rest > 0)));
        pixel += pixelStep;
        rest += restStep;
        if (rest >= whole) {
            rest -= whole;
            pixel++;
        }
    }
}

// Adds the crossings for a corner of the outline that is exactly on the center line of a row or column of
// pixels. `at` is this corner, and `before` and `next` are the neighboring corners. `clockwise` says whether
// the outline turns clockwise at the corner.
//
// The outline can run along the center line before or after this corner. The pixels on such a segment must be
// set. So the segment is treated as if it were moved slightly outwards. Seen in the direction of the segment,
// this is to the left, because the inside of a glyph is to the right of its outline.
//
// `side` is 1 for a row and -1 for a column. It says how a segment is moved that runs towards higher
// coordinates. In a row, such a segment runs to the right and is moved up, to higher coordinates. In a
// column, it runs up and is moved to the left, to lower coordinates.
//
// `forwardIsStart` is whether the inside of the glyph starts where the outline crosses the center line
// towards higher coordinates. This is true for a row, whose inside starts where the outline goes up. It is
// false for a column, whose inside starts where the outline goes to the left.
void CrossAt(TTSCrossings* lines, Step before, Step at, Step next, int side, bool clockwise,
             bool forwardIsStart) {
    auto sideOf = [=](Step from, Step to, int forward) {
        if (from.across != to.across) return from.across < to.across ? forward : -forward;
        return from.along < to.along ? side : -side;
    };
    int from = sideOf(before, at, -1), to = sideOf(at, next, 1);
    int line = at.across >> 6;
    if (from != to) {
        bool isStart = (to > from) == forwardIsStart;
        lines->Add(line, isStart, isStart ? FirstFrom(at.along) : FirstBehind(at.along));
    } else if (clockwise) { // only the tip touches the line
        lines->Add(line, true, FirstFrom(at.along));
        lines->Add(line, false, FirstBehind(at.along));
    }
}

} // namespace

bool TTSScanConverter::BoxOf(const TTSOutline& outline, Box* box) {
    if (!outline.hasInk) return false;
    // Calculate with 64 bits, because positions can be near the end of the 32-bit range.
    auto from = [](int64_t place) { return int((place + kCenter - 1) >> 6); };
    auto behind = [](int64_t place) { return int((place + kCenter) >> 6); };
    *box = {from(outline.left), behind(outline.right), from(outline.bottom), behind(outline.top), false};
    if (box->xmin <= INT16_MIN || box->ymin <= INT16_MIN || box->xend > INT16_MAX || box->yend > INT16_MAX)
        FERaise(kTTSOutOfRange, "fsc: too large");
    if (box->xmin == 0 && box->xend == 0 && box->ymin == 0 && box->yend == 0) return false;
    box->flat = box->xmin == box->xend || box->ymin == box->yend;
    if (box->xmin == box->xend) box->xend++;
    if (box->ymin == box->yend) box->ymin--;
    return true;
}

void TTSScanConverter::Paint(const TTSOutline& outline, const Box& box, FEGlyphBitmap* bitmap) {
    box_ = box;
    bitmap_ = bitmap;
    columnsToo_ = outline.dropout != TTSOutline::kVanish;
    if (box.flat && !columnsToo_) return FillBox();
    rows_.Begin(box.ymin, box.yend);
    if (columnsToo_) columns_.Begin(box.xmin, box.xend);
    int start = 0;
    for (int end : outline.ends) {
        if (end > start) AddContour(&outline.points[size_t(start)], end - start + 1);
        start = end + 1;
    }
    rows_.Sort();
    Fill();
    if (!columnsToo_) return;
    columns_.Sort();
    KeepThinParts(outline.dropout == TTSOutline::kKeepWithoutStubs);
    // A tiny part can still be missing, for example a dot that lies between the centers of neighboring pixels
    // in x and in y. If nothing has been painted, paint the whole box. It is only one pixel wide or high.
    const auto isClear = [](uint8_t bits) { return bits == 0; };
    if (box.flat && std::ranges::all_of(bitmap->bits, isClear)) FillBox();
}

void TTSScanConverter::FillBox() {
    for (int row = 0; row < box_.yend - box_.ymin; row++)
        FESetBits(bitmap_->bits.data() + size_t(row) * size_t(bitmap_->rowBytes), 0, box_.xend - box_.xmin);
}

// --- Outline to lines ------------------------------------------------------------

void TTSScanConverter::AddContour(const TTSOutline::Point* first, int count) {
    auto at = [=](int i) { return Place{first[i % count].x, first[i % count].y}; };
    auto middle = [=](int i, int j) {
        return Place{Add(Add(at(i).x, at(j).x), 1) >> 1, Add(Add(at(i).y, at(j).y), 1) >> 1};
    };
    bool firstOn = first[0].onCurve, lastOn = first[count - 1].onCurve;
    const Place start = firstOn ? at(0) : lastOn ? at(count - 1) : middle(0, count - 1);
    current_ = first_ = start;
    lineCount_ = 0;
    for (int i = firstOn; i < count; i++) {
        if (first[i].onCurve) {
            AddLine(at(i));
        } else if (first[(i + 1) % count].onCurve) {
            AddCurve(at(i), at(i + 1));
            i++;
        } else {
            AddCurve(at(i), middle(i, i + 1));
        }
    }
    AddLine(start);
    if (lineCount_ > 0) CrossLines(before_, start, second_);
}

void TTSScanConverter::AddCurve(Place control, Place to) {
    auto bend = [](int32_t a, int32_t b, int32_t c) { return std::llabs(int64_t(a) - 2 * int64_t(b) + c); };
    int64_t x = bend(current_.x, control.x, to.x), y = bend(current_.y, control.y, to.y);
    int level = 1;
    for (int64_t measure = 2 * std::max(x, y) + std::min(x, y); measure > 128 && level < 8; measure /= 4)
        level++;
    AddFlatCurve(control, to, level);
}

// Adds a curve as 2^`level` straight lines.
void TTSScanConverter::AddFlatCurve(Place control, Place to, int level) {
    const Place from = current_;
    if (level > 5) {
        auto middle = [](int32_t a, int32_t b) { return int32_t((int64_t(a) + b + 1) >> 1); };
        auto top = [](int32_t a, int32_t b, int32_t c) {
            return int32_t((int64_t(a) + 2 * int64_t(b) + c + 2) >> 2);
        };
        AddFlatCurve({middle(from.x, control.x), middle(from.y, control.y)},
                     {top(from.x, control.x, to.x), top(from.y, control.y, to.y)}, level - 1);
        AddFlatCurve({middle(control.x, to.x), middle(control.y, to.y)}, to, level - 1);
        return;
    }
    int64_t count = int64_t(1) << level;
    auto on = [=](int64_t i, int32_t a, int32_t b, int32_t c) {
        int64_t place =
            a * count * count + 2 * i * count * (int64_t(b) - a) + i * i * (int64_t(a) - 2 * int64_t(b) + c);
        return int32_t((place + count * count / 2) >> (2 * level));
    };
    for (int64_t i = 1; i <= count; i++)
        AddLine({on(i, from.x, control.x, to.x), on(i, from.y, control.y, to.y)});
}

// Adds a straight line. The crossings at a corner depend on the lines on both sides, so the first line of a
// contour is handled last.
void TTSScanConverter::AddLine(Place to) {
    if (to == current_) return;
    if (lineCount_++ == 0)
        second_ = to;
    else
        CrossLines(before_, current_, to);
    before_ = current_;
    current_ = to;
}

void TTSScanConverter::CrossLines(Place before, Place from, Place to) {
    int64_t turn = (int64_t(from.x) - before.x) * (int64_t(to.y) - from.y) -
                   (int64_t(from.y) - before.y) * (int64_t(to.x) - from.x);
    auto onCenter = [](int32_t place) { return (place & (kPixel - 1)) == kCenter; };
    // In a row, the inside starts where the outline goes up, and in a column where it goes left.
    CrossBetween(&rows_, {from.y, from.x}, {to.y, to.x}, from.y < to.y);
    if (onCenter(from.y))
        CrossAt(&rows_, {before.y, before.x}, {from.y, from.x}, {to.y, to.x}, 1, turn < 0, true);
    if (!columnsToo_) return;
    CrossBetween(&columns_, {from.x, from.y}, {to.x, to.y}, from.x > to.x);
    if (onCenter(from.x))
        CrossAt(&columns_, {before.x, before.y}, {from.x, from.y}, {to.x, to.y}, -1, turn < 0, false);
}

// --- Lines to pixels -------------------------------------------------------------

void TTSScanConverter::Fill() {
    for (int y = box_.ymin; y < box_.yend; y++) {
        uint8_t* row = bitmap_->bits.data() + size_t(box_.yend - 1 - y) * size_t(bitmap_->rowBytes);
        std::span<const int16_t> starts = rows_.Starts(y), ends = rows_.Ends(y);
        int winding = 0, from = 0;
        for (size_t i = 0, j = 0; i < starts.size() || j < ends.size();) {
            bool isStart = j == ends.size() || (i < starts.size() && starts[i] <= ends[j]);
            int pixel = isStart ? starts[i++] : ends[j++];
            if (winding == 0) from = pixel;
            winding += isStart ? 1 : -1;
            if (winding == 0 && from < pixel) FESetBits(row, from - box_.xmin, pixel - box_.xmin);
        }
    }
}

bool TTSScanConverter::IsSet(int x, int y) const {
    if (x < box_.xmin || x >= box_.xend || y < box_.ymin || y >= box_.yend) return false;
    const uint8_t* row = bitmap_->bits.data() + size_t(box_.yend - 1 - y) * size_t(bitmap_->rowBytes);
    return row[(x - box_.xmin) / 8] >> (7 - (x - box_.xmin) % 8) & 1;
}

void TTSScanConverter::Set(int x, int y) {
    x = std::clamp(x, box_.xmin, box_.xend - 1);
    y = std::clamp(y, box_.ymin, box_.yend - 1);
    uint8_t* row = bitmap_->bits.data() + size_t(box_.yend - 1 - y) * size_t(bitmap_->rowBytes);
    FESetBits(row, x - box_.xmin, x - box_.xmin + 1);
}

// Sets pixels where the outline is too thin to contain the center of a pixel. There, the inside lies between
// the centers of two neighboring pixels of a row or column. If neither of them is set yet, one of them is
// set. With `withoutStubs`, this is done only if the thin part continues on both sides of the row or column.
void TTSScanConverter::KeepThinParts(bool withoutStubs) {
    auto goesOn = [](const TTSCrossings& lines, const TTSCrossings& others, int line, int pixel) {
        auto crossings = [&](int nextLine, int between) {
            int count = lines.Has(nextLine, pixel);
            if (count < 2) count += others.Has(pixel - 1, between);
            if (count < 2) count += others.Has(pixel, between);
            return count;
        };
        return crossings(line + 1, line + 1) >= 2 && crossings(line - 1, line) >= 2;
    };
    auto forEachGap = [&](const TTSCrossings& lines, const TTSCrossings& others, int first, int end,
                          auto keep) {
        for (int line = first; line < end; line++) {
            std::span<const int16_t> ends = lines.Ends(line);
            for (int pixel : lines.Starts(line))
                if (std::ranges::binary_search(ends, pixel) &&
                    (!withoutStubs || goesOn(lines, others, line, pixel)))
                    keep(line, pixel);
        }
    };
    forEachGap(rows_, columns_, box_.ymin, box_.yend, [&](int y, int x) {
        if (!IsSet(x - 1, y) && !IsSet(x, y)) Set(x - 1, y);
    });
    forEachGap(columns_, rows_, box_.xmin, box_.xend, [&](int x, int y) {
        if (!IsSet(x, y - 1) && !IsSet(x, y)) Set(x, y - 1);
    });
}
