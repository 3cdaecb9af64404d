/*
 * Runs TrueType bytecode through a table of 256 entries, one per opcode. FETTExecute joins the
 * code, the glyph's points and the font's lasting memory into one FETTLocalState, and Run then
 * fetches, checks and dispatches instructions until the outermost code ends. Calls do not recurse
 * in C++: they are kept in `callers`, and Run returns from them. Steps are drawn from the budget
 * in `work`, which successive programs share.
 */
#include "fontengine/truetype/interpreter.h"

#include "fontengine/truetype/local_state.h"
#include "fontengine/work.h"

#include <array>

namespace {

// The default entry panics, so an opcode that no group covers ends the program.
struct DispatchEntry {
    void (*run)(FETTLocalState&) = [](FETTLocalState& s) { s.Panic(); };
    int8_t pops = 0, pushes = 0;
};

std::array<DispatchEntry, 256> FETTInitDispatch() {
    std::array<DispatchEntry, 256> table;
    for (auto& group : {kFETTDataInstructions, kFETTFlowInstructions, kFETTVectorInstructions,
                        kFETTPointInstructions, kFETTShiftInstructions, kFETTDeltaInstructions})
        for (const FETTInstruction& one : group)
            for (int opcode = one.first; opcode <= one.last; opcode++)
                table[size_t(opcode)] = {one.run, one.pops, one.pushes};
    return table;
}

void Run(FETTLocalState& s) {
    static const std::array<DispatchEntry, 256> dispatch = FETTInitDispatch();
    for (;;) {
        while (s.ip < s.end) {
            s.opcode = *s.ip++;
            const DispatchEntry& entry = dispatch[s.opcode];
            ptrdiff_t depth = s.top - s.stackStart;
            // Only the net growth needs room: an entry with two pops and one push fits even on a
            // full stack. Since the counts are fixed for each opcode, an instruction that takes
            // its count from the data must check that itself.
            if (--s.steps < 0 || depth < entry.pops || s.stackEnd - s.top < entry.pushes - entry.pops)
                s.Panic();
            entry.run(s);
        }
        if (s.callDepth == 0) return;
        FETTLocalState::Caller& caller = s.callers[s.callDepth - 1];
        if (caller.repeats > 0) {
            caller.repeats--;
            // The repeat itself costs a step, since an empty body would otherwise loop without
            // using up the budget.
            s.Spend(1);
            s.ip = s.start;
        } else {
            s.ip = caller.ip;
            s.start = caller.start;
            s.end = caller.end;
            s.callDepth--;
        }
    }
}

// Whether an em is at most about one pixel wide or high. At such a size, glyphs are not hinted.
bool IsTiny(const FETTGlobalState& state, const TTSTransform& transform) {
    if (FixedRound(state.pixelsPerEm) <= 1) return true;
    auto isTiny = [&](TTSAxis axis) {
        return FEFixMul(state.pixelsPerEm, transform.stretch[axis]) <= kFixedOne;
    };
    return !transform.identity && (isTiny(kX) || isTiny(kY));
}

} // namespace

FETTGlobalState::FETTGlobalState(const TTSFont::Profile& profile, const TTSScaling& scaling, Fixed ppem)
    : scale(scaling), pixelsPerEm(ppem), twilightEnd(uint16_t(profile.twilightPoints - 1)),
      functions(size_t(profile.functions)), maxInstructions(profile.instructionDefs),
      stackSize(profile.stack) {
    memory.storage.resize(size_t(profile.storage));
    memory.twilight.resize(size_t(profile.twilightPoints));
}

void FETTExecute(FETTProgram program, std::span<const uint8_t> code, const TTSElement& glyph,
                 FETTParams* params, FETTGlobalState* state, const TTSTransform& transform, FETTWork* work) {
    if (program != kFontProgram && IsTiny(*state, transform)) return;
    if (program == kGlyphProgram && params->singleWidth != 0)
        params->singleWidthValue = state->scale(params->singleWidth);
    // The stack only grows and may be larger than this font declares, so its limit below comes
    // from `stackSize`.
    if (work->stack.size() < size_t(state->stackSize)) work->stack.resize(size_t(state->stackSize));

    TTSElement twilight;
    twilight.points = state->memory.twilight.data();
    twilight.pointCount = int(state->memory.twilight.size());
    twilight.ends = &state->twilightEnd;
    // Without twilight points, `twilightEnd` has wrapped from -1 to 65535, so there must be no
    // contour that uses it.
    twilight.contourCount = state->memory.twilight.empty() ? 0 : 1;

    const uint8_t* start = code.data();
    int32_t* stack = work->stack.data();
    FETTLocalState s = {.ip = start,
                        .start = start,
                        .end = start + code.size(),
                        .steps = work->steps,
                        .program = program,
                        .top = stack,
                        .stackStart = stack,
                        .stackEnd = stack + state->stackSize,
                        .params = *params,
                        .global = *state,
                        .transform = transform,
                        .zones = {twilight, glyph},
                        .project = nullptr,
                        .dualProject = nullptr,
                        .move = nullptr};
    s.SetVectors(kX);
    // If Run throws, the steps are still counted as work here, but the budget in `work` is not
    // updated.
    const AtExit count([&, steps = s.steps] { FEWork::done += FEWork::kStep * (steps - s.steps); });
    Run(s);
    work->steps = s.steps;
}
