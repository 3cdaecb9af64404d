#include "graphics/clip.h"

namespace graphics {

namespace {
constexpr int32_t kChunk = 256; // number of pixels whose coverage is multiplied at once
uint8_t Multiply(uint32_t a, uint32_t b) { return uint8_t(DivideBy255(a * b)); }
} // namespace

Shape::Shape(const DRWMemObj* memory, const Box& box)
    : box_(box), rows_(Allocator<uint32_t>(memory)), spans_(Allocator<Span>(memory)),
      covers_(Allocator<uint8_t>(memory)) {
    const size_t rows = size_t(box.bottom) - box.top;
    rows_.reserve(rows);
    spans_.reserve(rows * 3); // for the left edge, the inside and the right edge
    covers_.reserve(rows * 16);
}

size_t Shape::RowStart(int64_t row) const {
    return row < 0 ? 0 : row < int64_t(rows_.size()) ? rows_[row] : spans_.size();
}

void Shape::Add(int32_t y, int32_t x, int32_t end, int32_t covers) {
    const size_t row = size_t(int64_t(y) - box_.top);
    while (rows_.size() <= row) rows_.push_back(uint32_t(spans_.size()));
    spans_.push_back({x, end, covers});
}

void Shape::Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) { Add(y, x, x + count, -1 - cover); }

// Stores a row of coverage values. To save memory, long runs of 0 are left out, and long runs of 255 (full
// coverage) are stored as a single value.
void Shape::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    constexpr int32_t kLongRun = 16;
    int32_t begin = 0; // start of the coverage values that must be stored one by one
    auto keep = [&](int32_t end) {
        if (begin == end) return;
        if (covers_.size() + size_t(end - begin) > size_t(INT32_MAX)) throw std::bad_alloc();
        const int32_t start = int32_t(covers_.size());
        covers_.insert(covers_.end(), cover + begin, cover + end);
        Add(y, x + begin, x + end, start);
    };
    for (int32_t i = 0, end; i < count && count >= kLongRun; i = end) {
        for (end = i + 1; end < count && cover[end] == cover[i]; ++end) {
        }
        if (end - i < kLongRun || (cover[i] != 0 && cover[i] != 255)) continue;
        keep(i);
        if (cover[i]) Solid(y, x + i, end - i, 255);
        begin = end;
    }
    keep(count);
}

int Shape::Classify(const Box& box) const {
    bool inside = true, outside = true;
    for (int32_t y = box.top; y < box.bottom && (inside || outside); ++y) {
        int32_t reached = box.left; // everything from the box's left side to here is covered
        for (const Span* span = RowBegin(y); span != RowEnd(y) && span->x < box.right; ++span) {
            if (span->end <= box.left) continue;
            if (span->covers < 0) {
                outside = false;
                if (span->covers == -256 && span->x <= reached) reached = span->end;
                continue;
            }
            const int32_t first = std::max(span->x, box.left), last = std::min(span->end, box.right);
            for (int32_t x = first; x < last; ++x) {
                const uint8_t cover = Covers(*span)[x - span->x];
                if (cover) outside = false;
                if (cover == 255 && x == reached) ++reached;
            }
        }
        if (reached < box.right) inside = false;
    }
    return outside ? -1 : inside ? 1 : 0;
}

// Finds the spans of the shape that overlap `count` pixels of the row `y`, from the column `x` on. Calls
// part(from, to, span) for each of these spans. The overlap begins at the column `from` and ends before the
// column `to`.
template <class Part> void ClippedSpans::EachPart(int32_t y, int32_t x, int32_t count, Part&& part) {
    const Shape::Span *begin = shape_.RowBegin(y), *end = shape_.RowEnd(y);
    if (y != row_) row_ = y, place_ = begin;
    // Spans usually come from left to right, so the search continues at place_, where the last search ended.
    // But pictures that are turned by 90 degrees can send their spans from right to left.
    while (place_ != begin && place_[-1].end > x) --place_;
    const Shape::Span *first = place_, *span = place_;
    while (place_ != end && place_->end <= x) ++place_;
    for (span = place_; span != end && span->x < x + count; ++span)
        part(std::max(x, span->x), std::min(x + count, span->end), *span);
    visited_ += span - first + 1;
}

void ClippedSpans::Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) {
    EachPart(y, x, count, [&](int32_t from, int32_t to, const Shape::Span& span) {
        if (span.covers < 0) {
            if (uint8_t both = Multiply(cover, -1 - span.covers)) next_.Solid(y, from, to - from, both);
            return;
        }
        const uint8_t* clip = shape_.Covers(span) + (from - span.x);
        if (cover == 255) return next_.Cover(y, from, to - from, clip);
        uint8_t both[kChunk];
        for (int32_t done = 0, part; done < to - from; done += part) {
            part = std::min(to - from - done, kChunk);
            for (int32_t i = 0; i < part; ++i) both[i] = Multiply(cover, clip[done + i]);
            next_.Cover(y, from + done, part, both);
        }
    });
}

void ClippedSpans::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    EachPart(y, x, count, [&](int32_t from, int32_t to, const Shape::Span& span) {
        const uint8_t* part = cover + (from - x);
        if (span.covers == -256) return next_.Cover(y, from, to - from, part);
        const uint8_t* clip = span.covers < 0 ? nullptr : shape_.Covers(span) + (from - span.x);
        uint8_t both[kChunk];
        for (int32_t done = 0, size; done < to - from; done += size) {
            size = std::min(to - from - done, kChunk);
            for (int32_t i = 0; i < size; ++i)
                both[i] = Multiply(part[done + i], clip ? clip[done + i] : -1 - span.covers);
            next_.Cover(y, from + done, size, both);
        }
    });
}

template <class Part> void VisibleSpans::EachPart(int32_t y, int32_t x, int32_t count, Part&& part) {
    for (const Box* box = boxes_; box != boxes_ + count_ && box->top <= y; ++box) {
        if (y >= box->bottom) continue;
        const int32_t from = std::max(x, box->left), to = std::min(x + count, box->right);
        if (from < to) part(from, to - from);
    }
}

void VisibleSpans::Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) {
    EachPart(y, x, count, [&](int32_t from, int32_t size) { next_.Solid(y, from, size, cover); });
}

void VisibleSpans::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    EachPart(y, x, count,
             [&](int32_t from, int32_t size) { next_.Cover(y, from, size, cover + (from - x)); });
}

void HardSpans::Solid(int32_t y, int32_t x, int32_t count, uint8_t cover) {
    if (cover >= 128) next_.Solid(y, x, count, 255);
}

void HardSpans::Cover(int32_t y, int32_t x, int32_t count, const uint8_t* cover) {
    for (int32_t i = 0; i < count; ++i) {
        if (cover[i] < 128) continue;
        const int32_t first = i;
        while (i < count && cover[i] >= 128) ++i;
        next_.Solid(y, x + first, i - first, 255);
    }
}

} // namespace graphics
