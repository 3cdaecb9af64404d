// Instructions for the projection vector (for measuring) and the freedom vector (for moving points).
#include "fontengine/truetype/local_state.h"

#include <bit>

namespace {

using State = FETTLocalState;

// --- Measuring and moving ------------------------------------------------------

int32_t ProjectOn(FETTVector v, int32_t dx, int32_t dy) {
    return Add(TTSMulFrac14(dx, v.x), TTSMulFrac14(dy, v.y));
}
// The three-argument signature matches ProjectAny and ProjectDual, so the state can switch between
// them through one function pointer. On an axis the result is simply one coordinate, with no
// multiplication or rounding.
int32_t ProjectX(const State&, int32_t dx, int32_t) { return dx; }
int32_t ProjectY(const State&, int32_t, int32_t dy) { return dy; }
int32_t ProjectAny(const State& s, int32_t dx, int32_t dy) { return ProjectOn(s.projection, dx, dy); }
int32_t ProjectDual(const State& s, int32_t dx, int32_t dy) { return ProjectOn(s.dual, dx, dy); }

template <TTSAxis axis> void MoveAlong(const State&, TTSPoint& point, int32_t distance) {
    point.now[axis] = Add(point.now[axis], distance);
    point.touched |= 1 << axis;
}

void FETTMovePoint(const State& s, TTSPoint& point, int32_t distance) {
    s.Shift(point, s.AlongFreedom(distance), true);
}

// --- Setting ---------------------------------------------------------------

FETTVector AxisVector(bool x) { return x ? FETTVector{kUnit, 0} : FETTVector{0, kUnit}; }

// Must run after either vector changes, because moving a point depends on their dot product. It
// also selects the general move function again, since a MoveAlong chosen by SetVectors would
// ignore the new direction. The limit 1024 is 1/16 in 2.14 format, an angle of about 86.4 degrees.
void UpdateDot(State& s) {
    int32_t dot = TTSFrac14Mul(s.projection.x, s.freedom.x) + TTSFrac14Mul(s.projection.y, s.freedom.y);
    // If the two vectors are almost at a right angle, a point would have to move very far. So the dot product
    // is replaced by 1 or -1 then.
    if (dot > -1024 && dot < 1024) dot = dot < 0 ? -kUnit : kUnit;
    // Vectors from PopVector can have any length, so the dot product may not fit into 16 bits.
    s.dot = int16_t(std::clamp(dot, INT16_MIN, INT16_MAX));
    s.move = FETTMovePoint;
}

void SetFreedom(State& s, FETTVector v) {
    s.freedom = v;
    UpdateDot(s);
}

// The dual vector is overwritten too. A caller that needs a different one has to set it
// afterwards, as SetBothToLine does.
void SetProjection(State& s, FETTVector v, State::ProjectProc project) {
    s.projection = s.dual = v;
    s.project = s.dualProject = project;
    UpdateDot(s);
}

FETTVector FETTUnitVector(int32_t dx, int32_t dy) {
    if (dx == 0 && dy == 0) return {kUnit, 0};
    // Scale the vector so that its larger coordinate has 30 bits.
    int zeros = std::countl_zero(uint32_t(std::max(std::llabs(dx), std::llabs(dy))));
    // For (3, 4), zeros is 29, so both are shifted left by 27 and become 0.375 and 0.5 in 2.30
    // format. The length is 0.625, and the result is (0.6, 0.8), stored as 9830 and 13107.
    // Coordinates of 31 or 32 bits are shifted right instead.
    auto scale = [=](int32_t a) { return zeros >= 2 ? Frac(uint32_t(a) << (zeros - 2)) : a >> (2 - zeros); };
    Frac x = scale(dx), y = scale(dy);
    Frac length = FEFracSqrt(Add(FEFracMul(x, x), FEFracMul(y, y)));
    auto part = [=](Frac a) { return int16_t(Add(FEFracDiv(a, length), 0x8000) >> 16); };
    return {part(x), part(y)};
}

// Returns the direction from `from` to `to`. It is turned by 90 degrees if the low bit of the opcode is set.
FETTVector Between(const State& s, const int32_t (&from)[2], const int32_t (&to)[2]) {
    FETTVector v = FETTUnitVector(Sub(to[kX], from[kX]), Sub(to[kY], from[kY]));
    return s.opcode & 1 ? FETTVector{int16_t(-v.y), v.x} : v;
}

struct Line {
    const TTSPoint &from, &to;
};
// The start of the line is on top of the stack and belongs to zp2, the end lies below it and
// belongs to zp1.
Line PopLine(State& s) {
    const TTSPoint& from = s.Point(s.zp2, s.Pop());
    return {from, s.Point(s.zp1, s.Pop())};
}

void SetBothToLine(State& s) {
    Line line = PopLine(s);
    SetProjection(s, Between(s, line.from.now, line.to.now), ProjectAny);
    s.dual = Between(s, line.from.scaled, line.to.scaled);
    s.dualProject = ProjectDual;
}

// The y component is on top, which matches the order in PushVector.
FETTVector PopVector(State& s) {
    int16_t y = int16_t(s.Pop());
    return {int16_t(s.Pop()), y};
}

void PushVector(State& s, FETTVector v) {
    s.Push(v.x);
    s.Push(v.y);
}

constexpr FETTInstruction kInstructions[] = {
    // SVTCA, SPVTCA, SFVTCA
    {0x00, 0x01, 0, 0, [](State& s) { s.SetVectors(s.opcode & 1 ? kX : kY); }},
    {0x02, 0x03, 0, 0,
     [](State& s) { SetProjection(s, AxisVector(s.opcode & 1), s.opcode & 1 ? ProjectX : ProjectY); }},
    {0x04, 0x05, 0, 0, [](State& s) { SetFreedom(s, AxisVector(s.opcode & 1)); }},
    // SPVTL, SFVTL, SDPVTL
    {0x06, 0x07, 2, 0,
     [](State& s) {
         Line line = PopLine(s);
         SetProjection(s, Between(s, line.from.now, line.to.now), ProjectAny);
     }},
    {0x08, 0x09, 2, 0,
     [](State& s) {
         Line line = PopLine(s);
         SetFreedom(s, Between(s, line.from.now, line.to.now));
     }},
    {0x86, 0x87, 2, 0, SetBothToLine},
    // SPVFS, SFVFS, GPV, GFV, SFVTPV
    {0x0A, 0x0A, 2, 0, [](State& s) { SetProjection(s, PopVector(s), ProjectAny); }},
    {0x0B, 0x0B, 2, 0, [](State& s) { SetFreedom(s, PopVector(s)); }},
    {0x0C, 0x0C, 0, 2, [](State& s) { PushVector(s, s.projection); }},
    {0x0D, 0x0D, 0, 2, [](State& s) { PushVector(s, s.freedom); }},
    {0x0E, 0x0E, 0, 0,
     [](State& s) {
         SetFreedom(s, s.projection);
         // Rounded components can give a dot product just below 1, as for (0.6, 0.8). This has to
         // follow SetFreedom, which computes the dot product itself.
         s.dot = kUnit;
     }},
};

} // namespace

// Bypasses UpdateDot, which would select the slower general move function.
void FETTLocalState::SetVectors(TTSAxis axis) {
    projection = freedom = dual = AxisVector(axis == kX);
    dot = kUnit;
    project = dualProject = axis == kX ? ProjectX : ProjectY;
    move = axis == kX ? MoveAlong<kX> : MoveAlong<kY>;
}

// Off the axes, this is the mean of both stretches, weighted by the squared components. For (0.6,
// 0.8) and stretches of 1 and 2, it is 0.36 + 1.28 = 1.64.
Fixed FETTLocalState::StretchOnProjection() const {
    if (projection.y == 0) return transform.stretch[kX];
    if (projection.x == 0) return transform.stretch[kY];
    auto share = [](int16_t part, Fixed stretch) {
        return TTSMulFrac14(stretch, int16_t(TTSFrac14Mul(part, part)));
    };
    return Add(share(projection.x, transform.stretch[kX]), share(projection.y, transform.stretch[kY]));
}

constinit const std::span<const FETTInstruction> kFETTVectorInstructions = kInstructions;
