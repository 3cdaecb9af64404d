// Instructions that make exceptions for single sizes.
//
// DELTAP and DELTAC pop pairs of numbers: an argument, and a point or control value. The lower four bits of
// the argument say how far the point or value is moved, and the others at which size, relative to a base
// size. The pairs are sorted by size.
#include "fontengine/truetype/local_state.h"

namespace {

using State = FETTLocalState;

struct Pair {
    int32_t argument, target;
    int32_t Size() const { return argument & ~15; }
};

// Returns the distance that is encoded in the lower four bits of Pair::argument. They stand for -8 to 8
// steps, without 0.
int32_t Distance(const State& s, int32_t argument) {
    int steps = argument & 15;
    return (steps < 8 ? steps - 8 : steps - 7) * kPixel >> std::clamp<int>(s.params.deltaShift, 0, 31);
}

template <class Apply> void ForThisSize(State& s, int offset, Apply apply) {
    int32_t count = s.Pop();
    if (count < 0) s.Panic();
    count = std::min(count, int32_t(s.top - s.stackStart) / 2);
    s.top -= 2 * count;
    int size = s.PixelsPerEm() - s.params.deltaBase - offset;
    if (size < 0 || size > 15) return;

    const int32_t* entries = s.top;
    auto pair = [=](int at) { return Pair{entries[at], entries[at + 1]}; };
    int at = 0;
    for (int step = count & ~1; step > 2; step = step / 2 & ~1)
        if (pair(at + step).Size() < size * 16) at += step;
    for (; at < 2 * count && pair(at).Size() <= size * 16; at += 2)
        if (pair(at).Size() == size * 16) apply(pair(at).target, Distance(s, pair(at).argument));
}

void DeltaPoints(State& s, int offset) {
    ForThisSize(s, offset, [&](int32_t index, int32_t distance) {
        if (TTSPoint* point = s.FindPoint(s.zp0, index)) s.move(s, *point, distance);
    });
}

void DeltaControlValues(State& s, int offset) {
    ForThisSize(s, offset, [&](int32_t index, int32_t distance) {
        if (int32_t* value = s.FindControlValue(index)) *value = Add(*value, distance);
    });
}

constexpr FETTInstruction kInstructions[] = {
    // DELTAP1 to 3, DELTAC1 to 3
    {0x5D, 0x5D, 1, 0, [](State& s) { DeltaPoints(s, 0); }},
    {0x71, 0x71, 1, 0, [](State& s) { DeltaPoints(s, 16); }},
    {0x72, 0x72, 1, 0, [](State& s) { DeltaPoints(s, 32); }},
    {0x73, 0x75, 1, 0, [](State& s) { DeltaControlValues(s, (s.opcode - 0x73) * 16); }},
};

} // namespace

constinit const std::span<const FETTInstruction> kFETTDeltaInstructions = kInstructions;
