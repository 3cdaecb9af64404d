// Instructions that measure points, or move them to their positions.
//
// Many of them measure from a reference point (rp0, rp1 or rp2), or set the reference points for the next
// instructions.
#include "fontengine/truetype/local_state.h"

namespace {

using State = FETTLocalState;

int32_t Where(const State& s, const int32_t (&place)[2]) { return s.project(s, place[kX], place[kY]); }

// Sets `place` to the position that is `distance` away from `from`, along the projection vector.
void Place(const State& s, int32_t (&place)[2], const int32_t (&from)[2], int32_t distance) {
    place[kX] = Add(from[kX], TTSMulFrac14(distance, s.projection.x));
    place[kY] = Add(from[kY], TTSMulFrac14(distance, s.projection.y));
}

void Copy(int32_t (&to)[2], const int32_t (&from)[2]) {
    to[kX] = from[kX];
    to[kY] = from[kY];
}

// --- Zones and reference points --------------------------------------------------

TTSElement* PopZone(State& s) {
    uint32_t number = uint32_t(s.Pop());
    if (number > 1) s.Panic();
    return &s.zones[number];
}

void SetReferences(State& s, int32_t point, bool nextStart) {
    s.rp1 = s.rp0;
    s.rp2 = point;
    if (nextStart) s.rp0 = point;
}

// --- Measuring ---------------------------------------------------------------

void GetCoordinate(State& s) {
    const TTSPoint& point = s.Point(s.zp2, s.Pop());
    s.Push(s.opcode & 1 ? s.dualProject(s, point.scaled[kX], point.scaled[kY]) : Where(s, point.now));
}

void SetCoordinate(State& s) {
    int32_t place = s.Pop();
    TTSPoint& point = s.Point(s.zp2, s.Pop());
    s.move(s, point, Sub(place, Where(s, point.now)));
    if (s.IsTwilight(s.zp2)) Copy(point.scaled, point.now);
}

void MeasureDistance(State& s) {
    const TTSPoint& a = s.Point(s.zp1, s.Pop());
    const TTSPoint& b = s.Point(s.zp0, s.Pop());
    s.Push(s.opcode & 1 ? s.Project(b.now, a.now) : s.global.scale(s.DualProject(b.unscaled, a.unscaled)));
}

// --- Moving to absolute places -----------------------------------------------------

void MoveDirectAbsolute(State& s) {
    s.rp0 = s.rp1 = s.Pop();
    TTSPoint& point = s.Point(s.zp0, s.rp0);
    int32_t place = Where(s, point.now);
    s.move(s, point, s.opcode & 1 ? Sub(s.Round(place), place) : 0);
}

void MoveIndirectAbsolute(State& s) {
    int32_t value = s.ReadControlValue(s.Pop());
    s.rp0 = s.rp1 = s.Pop();
    TTSPoint& point = s.Point(s.zp0, s.rp0);
    if (s.IsTwilight(s.zp0)) {
        Place(s, point.scaled, {0, 0}, value);
        Copy(point.now, point.scaled);
    }
    int32_t place = Where(s, point.now);
    if (s.opcode & 1) {
        if (std::llabs(int64_t(value) - place) > s.params.controlValueCutIn) value = place;
        value = s.Round(value);
    }
    s.move(s, point, Sub(value, place));
}

// --- Moving to a distance from rp0 -----------------------------------------------------

// Returns `distance`. But if it is close to the font's single width, returns that width with the sign of
// `distance`.
int32_t ApplySingleWidth(const State& s, int32_t distance) {
    if (s.params.singleWidthCutIn == 0) return distance;
    int32_t width = s.Stretched(s.params.singleWidthValue);
    if (std::llabs(std::llabs(distance) - width) >= s.params.singleWidthCutIn) return distance;
    return distance < 0 ? Negate(width) : width;
}

// Moves a point to a certain distance from rp0. The low bits of the opcode say how: three are for rounding,
// one is for the minimum distance, and one makes the point the new rp0.
void MoveRelative(State& s, int32_t index, int32_t wanted, int32_t unhinted) {
    TTSPoint& point = s.Point(s.zp1, index);
    const TTSPoint& reference = s.Point(s.zp0, s.rp0);
    int32_t distance =
        s.Round(wanted, s.global.compensations[s.opcode & 3], s.opcode & 4 ? s.params.rounding : kRoundOff);
    if (s.opcode & 8) {
        int32_t least = s.params.minimumDistance;
        distance = unhinted >= 0 ? std::max(distance, least) : std::min(distance, Negate(least));
    }
    s.move(s, point, Sub(distance, s.Project(point.now, reference.now)));
    SetReferences(s, index, s.opcode & 16);
}

void MoveDirectRelative(State& s) {
    int32_t index = s.Pop();
    const TTSPoint& point = s.Point(s.zp1, index);
    const TTSPoint& reference = s.Point(s.zp0, s.rp0);
    bool twilight = s.IsTwilight(s.zp0) || s.IsTwilight(s.zp1);
    int32_t distance = twilight ? s.DualProject(point.scaled, reference.scaled)
                                : s.global.scale(s.DualProject(point.unscaled, reference.unscaled));
    distance = ApplySingleWidth(s, distance);
    MoveRelative(s, index, distance, distance);
}

// Prepares a point of the twilight zone for MIRP or MSIRP. Its unhinted position becomes `distance` away from
// the unhinted position of rp0. Its hinted position becomes the hinted position of rp0.
void StartAtReference(const State& s, TTSPoint& point, int32_t distance) {
    const TTSPoint& reference = s.Point(s.zp0, s.rp0);
    Place(s, point.scaled, reference.scaled, distance);
    Copy(point.now, reference.now);
}

void MoveIndirectRelative(State& s) {
    int32_t wanted = ApplySingleWidth(s, s.ReadControlValue(s.Pop()));
    int32_t index = s.Pop();
    TTSPoint& point = s.Point(s.zp1, index);
    if (s.IsTwilight(s.zp1)) StartAtReference(s, point, wanted);
    int32_t unhinted = s.DualProject(point.scaled, s.Point(s.zp0, s.rp0).scaled);
    if (s.params.autoFlip && (wanted < 0) != (unhinted < 0)) wanted = Negate(wanted);
    if (s.opcode & 4 && std::llabs(int64_t(wanted) - unhinted) > s.params.controlValueCutIn)
        wanted = unhinted;
    MoveRelative(s, index, wanted, unhinted);
}

void MoveStackIndirectRelative(State& s) {
    int32_t distance = s.Pop(), index = s.Pop();
    TTSPoint& point = s.Point(s.zp1, index);
    if (s.IsTwilight(s.zp1)) StartAtReference(s, point, distance);
    s.move(s, point, Sub(distance, s.Project(point.now, s.Point(s.zp0, s.rp0).now)));
    SetReferences(s, index, s.opcode & 1);
}

// --- Between and beside others ---------------------------------------------------

void AlignToReference(State& s) {
    const TTSPoint& reference = s.Point(s.zp0, s.rp0);
    s.ForEachPoint(s.zp1,
                   [&](TTSPoint& point) { s.move(s, point, Negate(s.Project(point.now, reference.now))); });
}

// Moves two points so that they meet halfway.
void AlignPoints(State& s) {
    TTSPoint& second = s.Point(s.zp0, s.Pop());
    TTSPoint& first = s.Point(s.zp1, s.Pop());
    int32_t distance = s.Project(second.now, first.now);
    s.move(s, first, distance >> 1);
    s.move(s, second, Sub(distance >> 1, distance));
}

// Moves points so that they keep their relative position between rp1 and rp2.
void InterpolatePoints(State& s) {
    const TTSPoint& low = s.Point(s.zp0, s.rp1);
    const TTSPoint& high = s.Point(s.zp1, s.rp2);
    bool twilight = s.IsTwilight(s.zp0) || s.IsTwilight(s.zp1) || s.IsTwilight(s.zp2);
    auto unhinted = [&](const TTSPoint& a, const TTSPoint& b) {
        return twilight ? s.DualProject(a.scaled, b.scaled) : s.DualProject(a.unscaled, b.unscaled);
    };
    int32_t range = s.Project(high.now, low.now), unhintedRange = unhinted(high, low);
    s.ForEachPoint(s.zp2, [&](TTSPoint& point) {
        int32_t place = s.Project(point.now, low.now);
        int32_t wanted = unhintedRange ? TTSMulDiv(range, unhinted(point, low), unhintedRange) : place;
        s.move(s, point, Sub(wanted, place));
    });
}

// Moves a point to the intersection of the lines a0-a1 and b0-b1.
void Intersect(State& s) {
    const TTSPoint &b1 = s.Point(s.zp0, s.Pop()), &b0 = s.Point(s.zp0, s.Pop());
    const TTSPoint &a1 = s.Point(s.zp1, s.Pop()), &a0 = s.Point(s.zp1, s.Pop());
    TTSPoint& point = s.Point(s.zp2, s.Pop());
    point.touched |= 1 << kX | 1 << kY;
    int32_t ax = Sub(a1.now[kX], a0.now[kX]), ay = Sub(a1.now[kY], a0.now[kY]);
    int32_t bx = Sub(b1.now[kX], b0.now[kX]), by = Sub(b1.now[kY], b0.now[kY]);
    int32_t dx = Sub(a0.now[kX], b0.now[kX]), dy = Sub(a0.now[kY], b0.now[kY]);

    // The distance from a0 to the intersection is part / whole of the distance from a0 to a1.
    int32_t part, whole;
    if (by == 0) {
        if (ax == 0) {
            point.now[kX] = a0.now[kX];
            point.now[kY] = b0.now[kY];
            return;
        }
        part = dy;
        whole = Negate(ay);
    } else if (bx == 0) {
        if (ay == 0) {
            point.now[kX] = b0.now[kX];
            point.now[kY] = a0.now[kY];
            return;
        }
        part = dx;
        whole = Negate(ax);
    } else if (std::llabs(bx) > std::llabs(by)) {
        Frac slope = FEFracDiv(by, bx);
        part = Sub(dy, FEFracMul(dx, slope));
        whole = Sub(FEFracMul(ax, slope), ay);
    } else {
        Frac slope = FEFracDiv(bx, by);
        part = Sub(FEFracMul(dy, slope), dx);
        whole = Sub(ax, FEFracMul(ay, slope));
    }

    for (int axis : {kX, kY}) {
        int32_t along = axis == kX ? ax : ay;
        if (whole == 0) { // the lines are parallel: use the middle of all four points
            int32_t other = axis == kX ? bx : by;
            point.now[axis] = Add(Add(a0.now[axis], b0.now[axis]), Add(along >> 1, other >> 1)) >> 1;
        } else {
            int32_t way = std::llabs(part) < std::llabs(whole) ? FEFracMul(along, FEFracDiv(part, whole))
                                                               : FEFracDiv(along, FEFracDiv(whole, part));
            point.now[axis] = Add(a0.now[axis], way);
        }
    }
}

void Untouch(State& s) {
    TTSPoint& point = s.Point(s.zp0, s.Pop());
    if (s.freedom.x != 0) point.touched &= ~(1 << kX);
    if (s.freedom.y != 0) point.touched &= ~(1 << kY);
}

// --- On and off the curve --------------------------------------------------------

void FlipRange(State& s, bool onCurve) {
    int32_t high = s.Pop(), low = s.Pop();
    TTSPoint *first = s.FindPoint(s.zp0, low), *last = s.FindPoint(s.zp0, high);
    if (!first || !last || first > last) return;
    s.Spend((high - low) / 8);
    for (TTSPoint* point = first; point <= last; point++) point->onCurve = onCurve;
}

constexpr FETTInstruction kInstructions[] = {
    // SRP0, SRP1, SRP2, SZP0, SZP1, SZP2, SZPS, SLOOP
    {0x10, 0x10, 1, 0, [](State& s) { s.rp0 = s.Pop(); }},
    {0x11, 0x11, 1, 0, [](State& s) { s.rp1 = s.Pop(); }},
    {0x12, 0x12, 1, 0, [](State& s) { s.rp2 = s.Pop(); }},
    {0x13, 0x13, 1, 0, [](State& s) { s.zp0 = PopZone(s); }},
    {0x14, 0x14, 1, 0, [](State& s) { s.zp1 = PopZone(s); }},
    {0x15, 0x15, 1, 0, [](State& s) { s.zp2 = PopZone(s); }},
    {0x16, 0x16, 1, 0, [](State& s) { s.zp0 = s.zp1 = s.zp2 = PopZone(s); }},
    {0x17, 0x17, 1, 0, [](State& s) { s.loop = s.Pop(); }},
    // GC, SCFS, MD
    {0x46, 0x47, 1, 1, GetCoordinate},
    {0x48, 0x48, 2, 0, SetCoordinate},
    {0x49, 0x4A, 2, 1, MeasureDistance},
    // MDAP, MIAP, MDRP, MIRP, MSIRP
    {0x2E, 0x2F, 1, 0, MoveDirectAbsolute},
    {0x3E, 0x3F, 2, 0, MoveIndirectAbsolute},
    {0xC0, 0xDF, 1, 0, MoveDirectRelative},
    {0xE0, 0xFF, 2, 0, MoveIndirectRelative},
    {0x3A, 0x3B, 2, 0, MoveStackIndirectRelative},
    // ALIGNRP, ALIGNPTS, IP, ISECT, UTP
    {0x3C, 0x3C, 0, 0, AlignToReference},
    {0x27, 0x27, 2, 0, AlignPoints},
    {0x39, 0x39, 0, 0, InterpolatePoints},
    {0x0F, 0x0F, 5, 0, Intersect},
    {0x29, 0x29, 1, 0, Untouch},
    // FLIPPT, FLIPRGON, FLIPRGOFF
    {0x80, 0x80, 0, 0, [](State& s) { s.ForEachPoint(s.zp0, [](TTSPoint& p) { p.onCurve = !p.onCurve; }); }},
    {0x81, 0x81, 2, 0, [](State& s) { FlipRange(s, true); }},
    {0x82, 0x82, 2, 0, [](State& s) { FlipRange(s, false); }},
};

} // namespace

FETTLocalState::Offset FETTLocalState::AlongFreedom(int32_t distance) const {
    if (dot == kUnit) return {TTSMulFrac14(distance, freedom.x), TTSMulFrac14(distance, freedom.y)};
    return {TTSMulDiv(distance, freedom.x, dot), TTSMulDiv(distance, freedom.y, dot)};
}

// Rounds a distance. Rounding never changes the sign.
int32_t FETTLocalState::Round(int32_t distance, int32_t compensation, FETTRounding how) const {
    const auto& super = params.super;
    int32_t x = Add(distance < 0 ? Negate(distance) : distance, compensation);
    int32_t least = 0;
    switch (how) {
    case kRoundToGrid: x = RoundToPixel(x); break;
    case kRoundToHalfGrid:
        x = Add(FloorToPixel(x), kPixel / 2);
        least = kPixel / 2;
        break;
    case kRoundToDoubleGrid: x = Add(x, kPixel / 4) & -(kPixel / 2); break;
    case kRoundDownToGrid: x = FloorToPixel(x); break;
    case kRoundUpToGrid: x = FloorToPixel(Add(x, kPixel - 1)); break;
    case kRoundOff: break;
    case kRoundSuper:
        x = Add(Add(x, super.threshold - super.phase) & super.mask, super.phase);
        least = super.phase;
        break;
    case kRoundSuper45: {
        Frac periods = FloorToPixel(FEFracDiv(Add(x, super.threshold - super.phase), super.period45));
        x = Add(FEFracMul(periods, super.period45), super.phase);
        least = super.phase;
        break;
    }
    }
    if (x < 0 && distance != 0) x = least;
    return distance < 0 ? Negate(x) : x;
}

constinit const std::span<const FETTInstruction> kFETTPointInstructions = kInstructions;
