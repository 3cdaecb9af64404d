// The state of a running program, as the instructions see it.
//
// The dispatch table says how many numbers an instruction pops and pushes, so the stack is checked once
// before the call. Most other errors raise an FEError (Panic). Some errors are common in real fonts, and are
// tolerated:
// - A list of points can be longer than the stack. Points in it that the glyph does not have are ignored.
// - An instruction that pushes a storage or control value pushes 0 if the font does not have this value. An
//   instruction that writes such a value does nothing.
//
// Internal to fontengine/truetype.
#pragma once

#include "fontengine/truetype/interpreter.h"

// A vector of 2.14 fractions, usually with the length 1.
struct FETTVector {
    int16_t x, y;
};
inline constexpr int16_t kUnit = 0x4000;

struct FETTLocalState {
    static constexpr int kMaxCalls = 64;

    [[noreturn]] void Panic() const { FERaise(steps < 0 ? kTTSTooLong : kTTSPanic, "fnt: Panic"); }

    // --- Program ---
    const uint8_t *ip, *start, *end; // the next byte, and the bounds of the running code
    int32_t steps;
    uint8_t opcode;
    FETTProgram program;

    struct Caller {
        const uint8_t *ip, *start, *end;
        int32_t repeats; // how often the called code is run again
    };
    Caller callers[kMaxCalls];
    int callDepth = 0;

    void Call(const FETTFuncDef& body, int32_t count);
    // Uses up `count` of the steps that are left (FETTWork::steps). Raises an FEError if fewer steps are
    // left.
    void Spend(int count) {
        if ((steps -= count) < 0) Panic();
    }

    // --- Stack ---
    int32_t* top; // the next free entry
    int32_t *stackStart, *stackEnd;

    int32_t Pop() { return *--top; }
    void Push(int32_t value) { *top++ = value; }
    void Need(int64_t operands) const {
        if (operands > top - stackStart) Panic();
    }
    void NeedRoom(int64_t entries) const {
        if (entries > stackEnd - top) Panic();
    }

    // --- Graphics state ---
    FETTParams& params;
    FETTGlobalState& global;
    const TTSTransform& transform;

    TTSElement zones[2]; // the twilight zone and the glyph
    TTSElement *zp0 = &zones[1], *zp1 = &zones[1], *zp2 = &zones[1];
    int32_t rp0 = 0, rp1 = 0, rp2 = 0;
    int32_t loop = 1;

    // Distances are measured along the projection vector, and distances before hinting along the dual vector.
    // Points are moved along the freedom vector. Usually each of these vectors is parallel to an axis.
    FETTVector projection = {kUnit, 0}, freedom = {kUnit, 0}, dual = {kUnit, 0};
    int16_t dot = kUnit; // dot product of projection and freedom, never close to 0
    using ProjectProc = int32_t (*)(const FETTLocalState&, int32_t dx, int32_t dy);
    using MoveProc = void (*)(const FETTLocalState&, TTSPoint&, int32_t distance);
    ProjectProc project, dualProject;
    MoveProc move;

    void SetVectors(TTSAxis axis);

    struct Offset {
        int32_t x, y;
    };
    // Returns how a point must move along the freedom vector so that it moves by `distance`, measured along
    // the projection vector.
    Offset AlongFreedom(int32_t distance) const;
    // Moves a point by `by` on the axes that the freedom vector allows. With `touch`, marks it as touched on
    // these axes.
    void Shift(TTSPoint& point, Offset by, bool touch) const {
        if (freedom.x != 0) {
            point.now[kX] = Add(point.now[kX], by.x);
            point.touched |= touch << kX;
        }
        if (freedom.y != 0) {
            point.now[kY] = Add(point.now[kY], by.y);
            point.touched |= touch << kY;
        }
    }

    bool IsTwilight(const TTSElement* zone) const { return zone == &zones[0]; }
    static TTSPoint* FindPoint(const TTSElement* zone, int32_t index) {
        return uint32_t(index) < uint32_t(zone->pointCount) ? &zone->points[index] : nullptr;
    }
    TTSPoint& Point(const TTSElement* zone, int32_t index) const {
        TTSPoint* point = FindPoint(zone, index);
        if (!point) Panic();
        return *point;
    }
    int32_t Project(const int32_t (&a)[2], const int32_t (&b)[2]) const {
        return project(*this, Sub(a[kX], b[kX]), Sub(a[kY], b[kY]));
    }
    int32_t DualProject(const int32_t (&a)[2], const int32_t (&b)[2]) const {
        return dualProject(*this, Sub(a[kX], b[kX]), Sub(a[kY], b[kY]));
    }

    // Pops the numbers of as many points as `loop` says, and calls `work` for each point that exists.
    template <class Work> void ForEachPoint(const TTSElement* zone, Work work) {
        for (; loop > 0 && top > stackStart; loop--)
            if (TTSPoint* point = FindPoint(zone, Pop())) work(*point);
        loop = 1;
    }

    int32_t Round(int32_t distance, int32_t compensation, FETTRounding how) const;
    int32_t Round(int32_t distance) const { return Round(distance, 0, params.rounding); }

    // --- Storage and control values ---
    // Returns an element of the storage or control values, or null if there is no such element.
    static int32_t* Find(FETTMemory::Vector<int32_t>& values, int32_t index) {
        return uint32_t(index) < values.size() ? &values[size_t(index)] : nullptr;
    }
    int32_t* FindControlValue(int32_t index) const { return Find(global.memory.controlValues, index); }
    Fixed StretchOnProjection() const;
    int32_t Stretched(int32_t value) const {
        return transform.identity ? value : FEFixMul(value, StretchOnProjection());
    }
    // Returns a control value, scaled for the direction of the projection vector. Raises an FEError if there
    // is no such control value.
    int32_t ReadControlValue(int32_t index) const {
        const int32_t* value = FindControlValue(index);
        if (!value) Panic();
        return Stretched(*value);
    }
    int PixelsPerEm() const { return uint16_t(Stretched(FixedRound(global.pixelsPerEm))); }
};

// An instruction, or several similar instructions with consecutive opcodes.
struct FETTInstruction {
    uint8_t first, last;
    int8_t pops, pushes;
    void (*run)(FETTLocalState& s);
};

// All instructions, in one group for each source file.
extern const std::span<const FETTInstruction> kFETTDataInstructions;
extern const std::span<const FETTInstruction> kFETTFlowInstructions;
extern const std::span<const FETTInstruction> kFETTVectorInstructions;
extern const std::span<const FETTInstruction> kFETTPointInstructions;
extern const std::span<const FETTInstruction> kFETTShiftInstructions;
extern const std::span<const FETTInstruction> kFETTDeltaInstructions;
