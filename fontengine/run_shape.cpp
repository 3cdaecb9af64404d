/*
 * Converts glyph pixels between lists of runs and packed bits, and merges and trims such lists.
 * The rows of a list differ in length, so a row is reached only by passing the ones before it,
 * either with RowReader or by stepping from count to count. Functions that build rows push a count
 * of 0 first and fill it in when the row is complete. Sizes are checked before a result is
 * changed, so a call refused for lack of room leaves it as it was.
 */
#include "fontengine/run_shape.h"

#include "fontengine/error.h"

#include <algorithm>
#include <cstring>

// Masks the first and last bytes and fills those between. For `start` 3 and `end` 13, the masks
// are 0x1F and 0xF8.
void FESetBits(uint8_t* row, int start, int end) {
    uint8_t* first = row + start / 8;
    uint8_t* last = row + (end - 1) / 8;
    uint8_t firstMask = uint8_t(0xFF >> start % 8), lastMask = uint8_t(0xFF00 >> ((end - 1) % 8 + 1));
    // Within one byte, both masks must apply at once. The code below would set pixels outside the
    // run and give memset a length of -1, which is huge as a size_t.
    if (first == last) {
        *first |= firstMask & lastMask;
        return;
    }
    *first |= firstMask;
    std::memset(first + 1, 0xFF, size_t(last - first - 1));
    *last |= lastMask;
}

namespace {

// Keeps a pointer into `shape.runs`, so the shape must outlive the reader and its runs must not
// change meanwhile.
class RowReader {
public:
    explicit RowReader(const FERunShape& shape)
        : next_(shape.runs.data()), row_(shape.ymin), end_(shape.yend) {}

    // Returns the start and end columns of the runs in a row, and the number of runs. Rows must be requested
    // in ascending order, without gaps.
    std::pair<const int16_t*, int> Row(int row) {
        // A row outside the shape consumes nothing, so requests may start before its first row and
        // go on after its last.
        if (row < row_ || row >= end_) return {nullptr, 0};
        row_ = row + 1;
        int count = *next_;
        const int16_t* runs = next_ + 1;
        next_ = runs + 2 * count;
        return {runs, count};
    }

private:
    const int16_t* next_;
    int row_, end_;
};

} // namespace

bool FEGlyphBitmap::LayOut(int32_t xmin, int32_t ymin, int32_t xend, int32_t yend) {
    // Rounds up to 16-bit words: 17 columns take 4 bytes.
    int32_t bytes = (xend - xmin + 15) / 16 * 2;
    int64_t size = int64_t(bytes) * (yend - ymin);
    if (size > kFEMaxBitmapBytes) return false;
    bits.assign(size_t(size), 0);
    width = xend - xmin;
    height = yend - ymin;
    rowBytes = bytes;
    xOrigin = -xmin;
    yOrigin = -ymin;
    return true;
}

int FEShapePaint(const FERunShape& shape, FEGlyphBitmap* bitmap, int grayMode) {
    if (bitmap->rowBytes == 0) {
        int mask = grayMode == 2 || grayMode == 4 ? grayMode - 1 : 0;
        // In mode 4, the columns 5 to 9 become 4 to 12. Clearing the low bits rounds negative
        // coordinates down, too.
        auto up = [=](int x) { return (x + mask) & ~mask; };
        if (!bitmap->LayOut(shape.xmin & ~mask, shape.ymin & ~mask, up(shape.xend), up(shape.yend)))
            return kFENoBitmapRoom;
    }
    bool clipped = false;
    RowReader rows(shape);
    for (int y = shape.ymin; y < shape.yend; y++) {
        // Must come before the test for rows outside the bitmap, because the reader has to pass
        // every row in turn.
        auto [runs, count] = rows.Row(y);
        int row = y + bitmap->yOrigin;
        if (row < 0 || row >= bitmap->height) {
            clipped = clipped || count > 0;
            continue;
        }
        for (int i = 0; i < count; i++) {
            int start = runs[2 * i] + bitmap->xOrigin, end = runs[2 * i + 1] + bitmap->xOrigin;
            int from = std::max(start, 0), to = std::min(end, bitmap->width);
            clipped = clipped || from != start || to != end;
            if (from < to) FESetBits(bitmap->bits.data() + size_t(row) * bitmap->rowBytes, from, to);
        }
    }
    return clipped ? kFEClipped : kFEDone;
}

void FEShapeFromBitmap(const FEGlyphBitmap& bitmap, FERunShape* shape) {
    shape->xmin = int16_t(-bitmap.xOrigin);
    shape->ymin = int16_t(-bitmap.yOrigin);
    shape->xend = int16_t(shape->xmin + bitmap.width);
    shape->yend = int16_t(shape->ymin + bitmap.height);
    shape->runs.clear();
    for (int y = 0; y < bitmap.height; y++) {
        const uint8_t* row = bitmap.bits.data() + size_t(y) * bitmap.rowBytes;
        size_t countAt = shape->runs.size();
        // Holds the place of the count. Its index is kept instead of a pointer, because push_back
        // can move the storage.
        shape->runs.push_back(0);
        bool inside = false;
        for (int x = 0; x < bitmap.width; x++) {
            if (x % 8 == 0 && row[x / 8] == (inside ? 0xFF : 0)) {
                x += 7; // skip a whole byte without a change
                continue;
            }
            bool set = row[x / 8] >> (7 - x % 8) & 1;
            if (set != inside) shape->runs.push_back(int16_t(shape->xmin + x));
            inside = set;
        }
        if (inside) shape->runs.push_back(shape->xend);
        shape->runs[countAt] = int16_t((shape->runs.size() - countAt - 1) / 2);
    }
}

int FEShapeUnion(const FERunShape& a, const FERunShape& b, int dx, int dy, FERunShape* result) {
    if (result == &a || result == &b) return kFEBadPath;
    if (b.Empty()) {
        *result = a;
        return kFEDone;
    }
    int ymin = b.ymin + dy, yend = b.yend + dy;
    int xmin = b.xmin + dx, xend = b.xend + dx;
    if (!a.Empty()) {
        ymin = std::min<int>(ymin, a.ymin);
        yend = std::max<int>(yend, a.yend);
        xmin = std::min<int>(xmin, a.xmin);
        xend = std::max<int>(xend, a.xend);
    }
    if (xmin < INT16_MIN || ymin < INT16_MIN || xend > INT16_MAX || yend > INT16_MAX) return kFENoShapeRoom;
    result->xmin = int16_t(xmin);
    result->xend = int16_t(xend);
    result->ymin = int16_t(ymin);
    result->yend = int16_t(yend);
    result->runs.clear();

    RowReader rowsOfA(a), rowsOfB(b);
    for (int y = ymin; y < yend; y++) {
        auto [runsA, countA] = a.Empty() ? std::pair<const int16_t*, int>{} : rowsOfA.Row(y);
        auto [runsB, countB] = rowsOfB.Row(y - dy);
        size_t countAt = result->runs.size();
        result->runs.push_back(0);
        int i = 0, j = 0;
        while (i < countA || j < countB) {
            bool fromA = j == countB || (i < countA && runsA[2 * i] <= runsB[2 * j] + dx);
            int start = fromA ? runsA[2 * i] : runsB[2 * j] + dx;
            int end = fromA ? runsA[2 * i + 1] : runsB[2 * j + 1] + dx;
            fromA ? i++ : j++;
            // The size shows whether this row already has a run. Without that test, back() could
            // be the count. Touching runs are joined as well: 2 to 5 and 5 to 8 become 2 to 8.
            if (result->runs.size() > countAt + 1 && start <= result->runs.back()) {
                result->runs.back() = std::max(result->runs.back(), int16_t(end));
            } else {
                result->runs.push_back(int16_t(start));
                result->runs.push_back(int16_t(end));
            }
        }
        result->runs[countAt] = int16_t((result->runs.size() - countAt - 1) / 2);
    }
    return kFEDone;
}

// With the runs {0, 1, 2, 5, 1, 1, 9} for the rows 10 to 12, a cut from 10 to 12 keeps the entries
// 1 to 3, so only row 11 with the columns 2 to 5 is left. Empty rows between kept ones stay.
void FEShapeCut(FERunShape* shape, int ymin, int yend) {
    auto& runs = shape->runs;
    FERunShape cut;
    cut.xmin = INT16_MAX;
    cut.xend = INT16_MIN;
    size_t start = 0, end = 0, row = 0;
    for (int y = shape->ymin; y < shape->yend; y++) {
        size_t next = row + 1 + 2 * size_t(runs[row]);
        if (runs[row] > 0 && y >= ymin && y < yend) {
            if (end == 0) {
                start = row;
                cut.ymin = int16_t(y);
            }
            end = next;
            cut.yend = int16_t(y + 1);
            cut.xmin = std::min(cut.xmin, runs[row + 1]);
            cut.xend = std::max(cut.xend, runs[next - 1]);
        }
        row = next;
    }
    if (end == 0) cut.xmin = cut.xend = 0;
    // The tail goes first, because erasing the front would shift `end`.
    runs.resize(end);
    runs.erase(runs.begin(), runs.begin() + long(start));
    cut.runs.swap(runs);
    *shape = std::move(cut);
}
