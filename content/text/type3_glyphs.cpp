// Shown text in Type 3 fonts: each glyph is a content of its own.
#include "content/draw/colors.h"
#include "content/draw/port_state.h"
#include "content/nested_run.h"
#include "content/text/draw_text.h"
#include "content/type3.h"

#include <optional>

namespace {

void RunGlyph(PDContentMachine* machine, const PDType3Rec& rec, PDContentPos start, FixedMatrix matrix) {
    FixedMatrixConcat(&matrix, &matrix, &rec.fontMatrix);
    PDNestedRun run(*rec.machine, *machine, rec.usesCallerResources);
    PDDrawState& state = run.State();
    FixedMatrixConcat(&state.ctm, &state.ctm, &matrix);
    state.renderMatrixStale = true;
    state.noCullDepth++;
    std::optional<PDPortState> port;
    if (machine->IsDrawing()) {
        port.emplace(machine->port);
        DRWConcat(machine->port, &matrix, 0);
    }
    run.Execute(start, machine->runFlags & ~(kRunBoxes | kRunMeasure | kRunMarks));
}

} // namespace

void PDTextRunType3Glyphs(PDContentMachine* machine, const PDShownText& text) {
    if (!PDTextLoadFont(machine, text.font, text.layout.Codes(), text.layout.Length())) return;
    PDType3Rec* rec = PDType3GetRec(text.font);
    if (rec->machine->executing) return; // a glyph that shows itself
    const PDType3Use use(rec);
    machine->State().textDepth++;
    const AtExit leave([&] { machine->State().textDepth--; });
    if (machine->IsDrawing()) PDDrawSetFillColor(machine);
    text.layout.ForEachGlyph(text.matrix, [&](const uint8_t* code, int32_t, const FixedMatrix& matrix) {
        const PDType3Rec::Glyph& glyph = rec->glyphs[*code];
        if (!glyph.compiled || machine->stopRequested || machine->cancelled) return;
        const RTErrorCode error = RTTry([&] { RunGlyph(machine, *rec, glyph.start, matrix); });
        if (PDIsPassingError(error)) Raise(error);
    });
}
