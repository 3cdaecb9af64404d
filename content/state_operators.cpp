// The operators that change the graphics state: q Q cm w d i j J M ri gs.
#include "content/state_operators.h"

#include "content/drawing.h"
#include "content/resources/resources.h"
#include "support/fixed_text.h"

#include <algorithm>
#include <cmath>

namespace {

void CheckOutsideText(PDContentMachine* machine, const char* name) {
    if (machine->State().textDepth == 1) PDContentReport(machine, kContentSaveInText, name);
}

void Save(PDContentMachine* machine, PDOperator) {
    CheckOutsideText(machine, "q");
    // The stack of states and that of the port must stay equally deep, because Restore takes one
    // entry from both. The port is left alone when the machine is not drawing.
    machine->states->Push();
    if (machine->IsDrawing()) DRWGSave(machine->port);
    PDContentReportElement(machine, kElementSave, -1);
}

void Restore(PDContentMachine* machine, PDOperator) {
    CheckOutsideText(machine, "Q");
    // `stateBase` is the depth below which Q may not go. The error is raised before either stack
    // changes, so a surplus Q leaves them in step.
    if (machine->states->Depth() == machine->stateBase) Raise(kContentUnbalanced);
    machine->states->CutTo(machine->states->Depth() - 1);
    if (machine->IsDrawing()) DRWGRestore(machine->port);
    PDContentReportElement(machine, kElementRestore, -1);
}

void Concat(PDContentMachine* machine, PDOperator) {
    PDDrawConcat(machine, machine->State(), machine->NextMatrix());
}

void SetLineWidth(PDContentMachine* machine, PDOperator) {
    const Fixed width = machine->State().lineWidth = machine->NextFixed();
    if (machine->IsDrawing()) DRWSetLineWidth(machine->port, width);
}

void SetDash(PDContentMachine* machine, PDOperator) {
    PDDrawState& state = machine->State();
    // The operands are read in the order in which they were written: for "[3 2] 1 d" first the
    // array, then the phase, which gives dashCount 2, dashArray 3 2 and dashPhase 1. An empty
    // array gives dashCount 0.
    const std::span<PDOperand> lengths = machine->NextRecord<PDArrayRec>()->Elements();
    state.dashPhase = machine->NextFixed();
    state.dashCount = int16_t(lengths.size());
    std::transform(lengths.begin(), lengths.end(), state.dashArray,
                   [](const PDOperand& length) { return length.value; });
    if (machine->IsDrawing())
        DRWSetLineDash(machine->port, state.dashPhase, state.dashCount, state.dashArray);
}

// This value goes into the state alone; unlike the line width, it is not passed to the port.
void SetFlatness(PDContentMachine* machine, PDOperator) { machine->State().flatness = machine->NextFixed(); }

void SetLineJoin(PDContentMachine* machine, PDOperator) {
    const int16_t join = machine->State().lineJoin = machine->NextInt16();
    if (machine->IsDrawing()) DRWSetLineJoin(machine->port, join);
}

void SetLineCap(PDContentMachine* machine, PDOperator) {
    const int16_t cap = machine->State().lineCap = machine->NextInt16();
    if (machine->IsDrawing()) DRWSetLineCap(machine->port, cap);
}

void SetMiterLimit(PDContentMachine* machine, PDOperator) {
    const Fixed limit = machine->State().miterLimit = machine->NextFixed();
    if (machine->IsDrawing()) DRWSetMiterLimit(machine->port, limit);
}

void SetIntent(PDContentMachine* machine, PDOperator) {
    machine->State().renderingIntent = machine->NextInt16();
}

void SetFromDictionary(PDContentMachine* machine, PDOperator) {
    const RTAtom name = machine->NextInt16();
    const LumObj dict = PDContentMachineGetResource(machine, atom::ExtGState, name);
    // After a missing or unusable dictionary, the run goes on with the state unchanged.
    if (LumObjIsNull(dict)) {
        PDContentReportMissing(machine, kContentExtGStateMissing, atom::ExtGState, name);
        return;
    }
    const PDRsrcRef<PDExtGState> source = PDAcquire<PDExtGState>(dict, machine);
    if (!source) {
        PDContentReport(machine, kContentExtGStateFailed);
        return;
    }
    // Settings that the dictionary lacks keep their current values, which is why the ones below
    // come with a flag of their own. The transparency is kept in the state and not passed to the
    // port here.
    machine->State().seeThrough.Apply(source->seeThrough);
    if (source->seeThrough.isSimplified) PDContentReportSimplified(machine, kContentTransparency);
    if (source->hasStrokeAdjust) {
        machine->State().strokeAdjust = source->strokeAdjust;
        if (machine->IsDrawing()) DRWSetStrokeAdjust(machine->port, source->strokeAdjust);
    }
    if (source->hasOverprint) {
        machine->State().overprint = source->overprint;
        if (machine->IsDrawing()) DRWSetOverPrint(machine->port, source->overprint);
    }
}

} // namespace

static DoubleMatrix Limited(DoubleMatrix m) {
    constexpr double kLargest = 1e12;
    // Repeated enlarging could otherwise grow to infinity, and infinity times 0 is not a number.
    // With a scale of 30000 applied three times, the product 2.7e13 becomes 1e12.
    for (double* number : {&m.a, &m.b, &m.c, &m.d, &m.h, &m.v})
        *number = std::clamp(*number, -kLargest, kLargest);
    return m;
}

// The factors of `matrix` may come from 16.16 numbers, which cannot hold a value such as 0.1 exactly. So
// DoubleMatrixAsWritten restores the decimal values. Otherwise text would be misplaced in the many documents
// that scale user space to a tenth, and enlarge it again for text.
void PDDrawConcat(PDContentMachine* machine, PDDrawState& state, const DoubleMatrix& matrix) {
    // In 16.16, 0.1 becomes 6554 / 65536, about 0.100006. Enlarged tenfold again, it would give
    // 1.00006 instead of 1.
    const DoubleMatrix inner = DoubleMatrixAsWritten(matrix);
    // `inner` applies first, then the matrix so far. The port combines the matrices itself, so it
    // gets just the new factor and not the product.
    state.ctm = Limited(state.ctm.After(inner));
    if (machine->IsDrawing()) DRWConcatDouble(machine->port, &inner);
}

void PDSetStateOperators() {
    PDContentSetExecute({{op::Save, Save},
                         {op::Restore, Restore},
                         {op::Concat, Concat},
                         {op::LineWidth, SetLineWidth},
                         {op::Dash, SetDash},
                         {op::Flatness, SetFlatness},
                         {op::LineJoin, SetLineJoin},
                         {op::LineCap, SetLineCap},
                         {op::MiterLimit, SetMiterLimit},
                         {op::Intent, SetIntent},
                         {op::ExtGState, SetFromDictionary}});
}
