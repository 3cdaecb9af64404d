// Instructions that move several points together: shifts, the interpolation of untouched points, and the
// adjustment of whole stems.
#include "fontengine/truetype/local_state.h"

namespace {

using State = FETTLocalState;

// --- Shifts ----------------------------------------------------------------

// How far a reference point has been moved by earlier instructions. The low bit of the opcode selects the
// reference point: rp1 in zp0, or rp2 in zp1.
struct Displacement {
    const TTSPoint* reference;
    State::Offset by;
};
Displacement DisplacementOf(const State& s) {
    const TTSPoint& point = s.opcode & 1 ? s.Point(s.zp0, s.rp1) : s.Point(s.zp1, s.rp2);
    return {&point, s.AlongFreedom(s.Project(point.now, point.scaled))};
}

void ShiftPoints(State& s) {
    Displacement move = DisplacementOf(s);
    s.ForEachPoint(s.zp2, [&](TTSPoint& point) { s.Shift(point, move.by, true); });
}

void ShiftContour(State& s) {
    int32_t contour = s.Pop();
    Displacement move = DisplacementOf(s);
    if (uint32_t(contour) >= uint32_t(s.zp2->contourCount)) return;
    int start = s.zp2->Start(contour), end = s.zp2->ends[contour];
    s.Spend((end - start) / 4);
    for (int i = start; i <= end; i++) {
        TTSPoint& point = s.zp2->points[i];
        if (&point != move.reference) s.Shift(point, move.by, true);
    }
}

// Shifts all points of the outline in a zone, except for the reference point. The points are not marked as
// touched.
void ShiftZone(State& s) {
    uint32_t number = uint32_t(s.Pop());
    if (number > 1) s.Panic();
    const TTSElement& zone = s.zones[number];
    Displacement move = DisplacementOf(s);
    s.Spend(zone.OutlineCount() / 4);
    for (int i = 0; i < zone.OutlineCount(); i++)
        if (&zone.points[i] != move.reference) s.Shift(zone.points[i], move.by, false);
}

void ShiftByPixels(State& s) {
    int32_t distance = s.Pop();
    const State::Offset by = {TTSMulFrac14(distance, s.freedom.x), TTSMulFrac14(distance, s.freedom.y)};
    s.ForEachPoint(s.zp2, [&](TTSPoint& point) { s.Shift(point, by, true); });
}

// --- Interpolation ------------------------------------------------------------

// Moves the untouched points from `first` to `last`, which lie between the touched points `a` and `b` on the
// contour. Points whose original position is between `a` and `b` are interpolated. The other points move with
// the nearer one of `a` and `b`.
void Interpolate(TTSPoint* first, TTSPoint* last, const TTSPoint& a, const TTSPoint& b, TTSAxis axis) {
    bool inOrder = a.unscaled[axis] < b.unscaled[axis];
    const TTSPoint &low = inOrder ? a : b, &high = inOrder ? b : a;
    int32_t lowShift = Sub(low.now[axis], low.scaled[axis]),
            highShift = Sub(high.now[axis], high.scaled[axis]);
    int32_t unscaledRange = Sub(high.unscaled[axis], low.unscaled[axis]);
    int32_t range = Sub(high.now[axis], low.now[axis]);
    bool isSmall = unscaledRange < 0x8000 && range < 0x8000;
    Fixed ratio = isSmall ? 0 : FEFixDiv(range, unscaledRange);

    for (TTSPoint* point = first; point <= last; point++) {
        int32_t& now = point->now[axis];
        int32_t scaled = point->scaled[axis];
        if (unscaledRange == 0) {
            now = Add(now, lowShift);
        } else if (scaled <= low.scaled[axis]) {
            now = Add(scaled, lowShift);
        } else if (scaled >= high.scaled[axis]) {
            now = Add(scaled, highShift);
        } else {
            int32_t unscaled = Sub(point->unscaled[axis], low.unscaled[axis]);
            int32_t way = isSmall ? int32_t((int64_t(unscaled) * range + unscaledRange / 2) / unscaledRange)
                                  : FEFixMul(unscaled, ratio);
            now = Add(low.now[axis], way);
        }
    }
}

void InterpolateUntouched(State& s) {
    const TTSElement& zone = *s.zp2;
    TTSAxis axis = s.opcode & 1 ? kX : kY;
    s.Spend(zone.OutlineCount() / 4);
    for (int contour = 0; contour < zone.contourCount; contour++) {
        TTSPoint *start = zone.points + zone.Start(contour), *end = zone.points + zone.ends[contour];
        auto nextTouched = [=](TTSPoint* point) {
            while (point <= end && !(point->touched >> axis & 1)) point++;
            return point;
        };
        TTSPoint* first = nextTouched(start);
        if (first > end) continue;
        TTSPoint* last = first;
        for (TTSPoint* next; (next = nextTouched(last + 1)) <= end; last = next)
            Interpolate(last + 1, next - 1, *last, *next, axis);
        // The contour is closed. So the points behind the last touched point and the points before the first
        // touched point lie between these two.
        Interpolate(last + 1, end, *last, *first, axis);
        Interpolate(start, first - 1, *last, *first, axis);
    }
}

// --- Stems -----------------------------------------------------------------

// These functions return the next pixel center at or below a position, or at or above it.
constexpr int32_t CenterBelow(int32_t place) { return Add(FloorToPixel(Sub(place, kPixel / 2)), kPixel / 2); }
constexpr int32_t CenterAbove(int32_t place) {
    return Add(FloorToPixel(Add(place, kPixel / 2 - 1)), kPixel / 2);
}

// Moves a point of zp0 to the coordinate `to`. Its neighbors on the contour move there, too, up to the first
// one that is not between the old and the new position.
void MoveEdge(State& s, TTSPoint* moved, int32_t to, TTSAxis axis) {
    const TTSElement& zone = *s.zp0;
    int index = int(moved - zone.points), contour = 0;
    while (contour < zone.contourCount && zone.ends[contour] < index) contour++;
    if (contour == zone.contourCount) s.Panic();
    TTSPoint *start = zone.points + zone.Start(contour), *end = zone.points + zone.ends[contour];
    auto [low, high] = std::minmax(moved->now[axis], to);
    auto take = [&, low = low, high = high](TTSPoint* point) {
        if (point->now[axis] < low || point->now[axis] > high) return false;
        point->now[axis] = to;
        point->touched |= 1 << axis;
        return true;
    };
    int steps = int(end - start);
    s.Spend(steps / 4);
    TTSPoint* point = moved;
    for (int i = 0; i <= steps && take(point); i++) point = point == end ? start : point + 1;
    point = moved;
    for (int i = 0; i < steps; i++) {
        point = point == start ? end : point - 1;
        if (!take(point)) break;
    }
}

// Pops pairs of points, which are the two edges of a stem. If a stem covers more or fewer pixel centers than
// the control value says, moves one of its edges so that it covers one center less or more.
void SnapStems(State& s) {
    int32_t pixels = std::max(Add(s.ReadControlValue(s.Pop()), kPixel / 2) >> 6, 1);
    TTSAxis axis = s.freedom.x != 0 ? kX : kY;
    s.Need(2 * int64_t(s.loop));
    for (; s.loop > 0; s.loop--) {
        TTSPoint* a = &s.Point(s.zp0, s.Pop());
        TTSPoint* b = &s.Point(s.zp0, s.Pop());
        bool inOrder = a->now[axis] <= b->now[axis];
        TTSPoint *low = inOrder ? a : b, *high = inOrder ? b : a;
        int32_t lowEdge = low->now[axis], highEdge = high->now[axis];
        int32_t first = CenterAbove(lowEdge), last = CenterBelow(highEdge);
        int32_t covered = Add(Sub(last, first), kPixel) >> 6;
        if (covered == pixels) continue;
        bool tooWide = covered > pixels;
        int32_t newLow = tooWide ? Add(first, 1) : Sub(first, kPixel);
        int32_t newHigh = tooWide ? Sub(last, 1) : Add(last, kPixel);
        bool moveLow = s.opcode & 1
                           ? std::llabs(int64_t(newLow) - lowEdge) <= std::llabs(int64_t(newHigh) - highEdge)
                           : a == low;
        if (moveLow)
            MoveEdge(s, low, newLow, axis);
        else
            MoveEdge(s, high, newHigh, axis);
    }
    s.loop = 1;
}

constexpr FETTInstruction kInstructions[] = {
    // SHP, SHC, SHZ, SHPIX, IUP
    {0x32, 0x33, 0, 0, ShiftPoints},
    {0x34, 0x35, 1, 0, ShiftContour},
    {0x36, 0x37, 1, 0, ShiftZone},
    {0x38, 0x38, 1, 0, ShiftByPixels},
    {0x30, 0x31, 0, 0, InterpolateUntouched},
    // Most other interpreters do not have this instruction. It moves one edge of a stem. With an odd opcode,
    // this is the edge that is closer to its new position. With an even opcode, it is the edge that is popped
    // first.
    {0x8F, 0x90, 1, 0, SnapStems},
};

} // namespace

constinit const std::span<const FETTInstruction> kFETTShiftInstructions = kInstructions;
