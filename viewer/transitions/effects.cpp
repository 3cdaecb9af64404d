/*
 * Each effect cuts the area of the new page into pieces, copies those of one step with
 * Playback::Copy, and then calls FinishStep, which waits until that step's share of the time is
 * over. Loops are not left early: input only makes the remaining waits vanish, so the rest is
 * still copied and the whole new page is shown at the end. Pieces are computed from shared
 * boundaries, so that they meet without gaps. Wipe, split, blinds and box move straight edges,
 * while glitter and dissolve copy a shuffled grid of cells and become a wipe if memory runs out.
 */
#include "viewer/transitions/effects.h"

#include "support/memory.h"
#include "support/wait.h"
#include "viewer/base/drawing_slice.h"
#include "viewer/base/geometry.h"
#include "viewer/base/idle.h"
#include "viewer/view/canvas.h"

#include <bit>
#include <span>

namespace viewer {

// Clamping comes before the conversion to ticks, so -5 seconds become 0 and 3600 become 10.
Playback::Playback(UITransitionPort* source, UITransitionPort* destination, Fixed seconds)
    : source_(source), destination_(destination), start_(RTTicks()),
      ticks_(std::clamp<double>(FixedToDouble(seconds), 0, kLongestSeconds) * kTicksPerSecond) {}

const UIRect32& Playback::Area() const { return source_->rect; }

void Playback::Copy(const UIRect32& piece) const {
    if (!source_->canvas || !destination_->canvas || IsEmpty(piece)) return;
    // `piece` is in source coordinates. If the source area starts at left 0 and the destination
    // area at left 6, columns 8 to 16 are copied to 14 to 22.
    const UIRect32 target = Moved(piece, destination_->rect.left - source_->rect.left,
                                  destination_->rect.top - source_->rect.top);
    UICanvasCopyBits(source_->canvas, &piece, destination_->canvas, &target);
}

void Playback::FinishStep(int32_t step, int32_t steps) {
    // The deadline counts from the start of the effect, not from the previous step, so slow
    // copying is made up for in later steps. With 60 ticks and 4 steps, step 0 ends once more than
    // 15 ticks have passed. With `ticks_` at 0 the loop still waits for the first tick.
    while (RTTicks() - start_ <= uint32_t(ticks_ * (step + 1) / steps)) {
        if (InputIsWaiting()) {
            ticks_ = 0;
            return;
        }
        RTWaitForTick(RTTicks() + 1);
    }
}

namespace {

constexpr int32_t kPixelsPerStep = 8;

// Returns `length` divided by `by`, rounded to the nearest integer, but at least 1.
int32_t Divided(int32_t length, int32_t by) { return std::max((2 * length + by) / (2 * by), 1); }

// A range of coordinates on one axis.
struct Span {
    int32_t from, to;

    int32_t Length() const { return to - from; }
    int32_t At(int32_t index, int32_t count) const {
        // Multiplies in 64 bits, as the length times the index can exceed 32 bits. Rounding
        // happens at the boundaries: 0 to 10 in 4 parts gives 0, 2, 5, 7, 10, so each part ends
        // where the next begins.
        return from + int32_t(int64_t(Length()) * index / count);
    }
    Span Part(int32_t index, int32_t count) const { return {At(index, count), At(index + 1, count)}; }
    Span Part(int32_t index, int32_t count, bool fromTheEnd) const {
        return Part(fromTheEnd ? count - 1 - index : index, count);
    }
};

Span Along(const Playback& playback, Edges axis) {
    const UIRect32& area = playback.Area();
    return axis == Edges::Across ? Span{area.left, area.right} : Span{area.top, area.bottom};
}

void CopyStrip(const Playback& playback, Edges axis, Span span) {
    const UIRect32& area = playback.Area();
    playback.Copy(axis == Edges::Across ? UIRect32{span.from, area.top, span.to, area.bottom}
                                        : UIRect32{area.left, span.from, area.right, span.to});
}

// The two halves of the area along `axis`, and the number of steps in which an effect crosses one half.
struct Halves {
    // `second` is copied from `first`, so `first` must be declared before it. Both are the whole
    // range until the body cuts them.
    Halves(const Playback& playback, Edges axis) : first(Along(playback, axis)), second(first) {
        // An odd pixel goes to the first half: a length of 101 becomes 51 and 50. The step count
        // below uses the halved length, here 6.
        first.to = second.from = first.from + (first.Length() + 1) / 2;
        steps = Divided(first.Length(), kPixelsPerStep);
    }
    Span first, second;
    int32_t steps;
};

} // namespace

void PlayWipe(Playback& playback, Edges axis, bool backwards) {
    const Span whole = Along(playback, axis);
    const int32_t steps = Divided(whole.Length(), kPixelsPerStep);
    for (int32_t i = 0; i < steps; i++) {
        CopyStrip(playback, axis, whole.Part(i, steps, backwards));
        playback.FinishStep(i, steps);
    }
}

void PlaySplit(Playback& playback, Edges axis, bool outwards) {
    const Halves halves(playback, axis);
    for (int32_t i = 0; i < halves.steps; i++) {
        // The halves run in opposite directions. Inwards, both begin at the outer edges; outwards,
        // both begin at the center line.
        CopyStrip(playback, axis, halves.first.Part(i, halves.steps, outwards));
        CopyStrip(playback, axis, halves.second.Part(i, halves.steps, !outwards));
        playback.FinishStep(i, halves.steps);
    }
}

void PlayBlinds(Playback& playback, Edges axis) {
    // All slats advance together, one strip each per step. Across an area 800 pixels wide, 10
    // slats of 80 pixels grow by 5 pixels in each of 16 steps.
    const int32_t slats = axis == Edges::Down ? 8 : 10, steps = axis == Edges::Down ? 10 : 16;
    for (int32_t i = 0; i < steps; i++) {
        for (int32_t slat = 0; slat < slats; slat++)
            CopyStrip(playback, axis, Along(playback, axis).Part(slat, slats).Part(i, steps));
        playback.FinishStep(i, steps);
    }
}

void PlayBox(Playback& playback, bool outwards) {
    const Halves across(playback, Edges::Across), down(playback, Edges::Down);
    // Both axes use the larger count, so that they reach the center together. On the shorter axis
    // some strips can then be empty, which Copy skips.
    const int32_t steps = std::max(across.steps, down.steps);
    // Returns rectangle `k` of a series of nested ones, from the whole area to its center.
    const auto frame = [&](int32_t k) {
        // The second halves are indexed backwards to move the right and bottom edges inwards. For
        // 800 by 600 at the origin there are 50 steps, and frame 25 is {200, 150, 600, 450}. Frame
        // `steps` is empty.
        return UIRect32{across.first.At(k, steps), down.first.At(k, steps),
                        across.second.At(steps - k, steps), down.second.At(steps - k, steps)};
    };
    for (int32_t i = 0; i < steps; i++) {
        const int32_t ring = outwards ? steps - 1 - i : i;
        const UIRect32 outer = frame(ring), inner = frame(ring + 1);
        // The side strips take the full height and the other two only the width between them, so
        // no corner is copied twice.
        playback.Copy({outer.left, outer.top, inner.left, outer.bottom});
        playback.Copy({inner.right, outer.top, outer.right, outer.bottom});
        playback.Copy({inner.left, outer.top, inner.right, inner.top});
        playback.Copy({inner.left, inner.bottom, inner.right, outer.bottom});
        playback.FinishStep(i, steps);
    }
}

namespace {

struct Cell {
    int16_t column, row;
};

// The initial fill goes column by column, which already is the order for Across: with 3 rows,
// index 4 is column 1, row 1. Diagonal sorts by column plus row, and the row breaks ties.
void PutInOrder(std::span<Cell> cells, int32_t rows, Sweep sweep) {
    for (size_t i = 0; i < cells.size(); i++)
        cells[i] = {int16_t(i / size_t(rows)), int16_t(i % size_t(rows))};
    if (sweep == Sweep::Across) return;
    std::ranges::sort(cells, {}, [sweep](Cell cell) {
        return sweep == Sweep::Down ? std::pair<int, int>(cell.row, cell.column)
                                    : std::pair<int, int>(cell.column + cell.row, cell.row);
    });
}

void Shuffle(std::span<Cell> cells, size_t swaps) {
    const auto any = [&]() -> Cell& {
        // The mask keeps a number below the next power of two, and halving brings it into range:
        // for 10 cells, 13 becomes 6. `cells` must not be empty, or the halving would never end.
        size_t index = size_t(RTrand()) & (std::bit_ceil(cells.size()) - 1);
        while (index >= cells.size()) index /= 2;
        return cells[index];
    };
    for (; swaps > 0; swaps--) std::swap(any(), any());
}

// Shows the new page as nearly square cells that appear one after the other, in the order `sweep`. This order
// is disturbed by `swapsPerCell` random swaps for each cell. There are `alongLongerSide` cells along the
// longer side. Returns false if there is not enough memory.
bool PlayCells(Playback& playback, int32_t alongLongerSide, Sweep sweep, double swapsPerCell) {
    const Span across = Along(playback, Edges::Across), down = Along(playback, Edges::Down);
    const bool wide = across.Length() > down.Length();
    // For 800 by 600 with 40 cells along the longer side, the size is 20, which gives 40 columns,
    // 30 rows and 1200 cells.
    const int32_t size = Divided(std::max(across.Length(), down.Length()), alongLongerSide);
    const int32_t columns = wide ? alongLongerSide : Divided(across.Length(), size);
    const int32_t rows = wide ? Divided(down.Length(), size) : alongLongerSide;
    const int32_t count = columns * rows;

    const RTBlock<Cell> block(static_cast<Cell*>(RTcalloc(count, sizeof(Cell))));
    // Nothing has been copied yet, so the caller can still play another effect from its beginning.
    if (!block) return false;
    const std::span cells(block.get(), size_t(count));
    PutInOrder(cells, rows, sweep);
    Shuffle(cells, size_t(count * swapsPerCell));
    for (int32_t i = 0; i < count; i++) {
        const Span x = across.Part(block[i].column, columns), y = down.Part(block[i].row, rows);
        playback.Copy({x.from, y.from, x.to, y.to});
        playback.FinishStep(i, count);
    }
    return true;
}

} // namespace

void PlayGlitter(Playback& playback, Sweep sweep) {
    // At 0.2 swaps per cell the sweep stays visible, with some cells out of turn.
    if (!PlayCells(playback, 40, sweep, 0.2)) PlayWipe(playback, Edges::Across, false);
}

void PlayDissolve(Playback& playback) {
    // The limit of 60 also drops to the longer side in pixels, so a small area is not cut finer
    // than its pixels. The minimum of 1 keeps the grid from being empty.
    const int32_t cells = std::clamp(std::max(Width(playback.Area()), Height(playback.Area())), 1, 60);
    if (!PlayCells(playback, cells, Sweep::Across, 2.0)) PlayWipe(playback, Edges::Down, false);
}

} // namespace viewer
