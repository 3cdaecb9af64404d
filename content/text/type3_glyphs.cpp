// Shown text in Type 3 fonts: each glyph is a content stream of its own.
#include "content/draw/colors.h"
#include "content/draw/port_state.h"
#include "content/nested_run.h"
#include "content/resources/type3.h"
#include "content/text/draw_text.h"

#include <optional>

namespace {

// From the units of a glyph to user space, as two matrices for the port, the outer one first. The
// product would have numbers that are too small to be exact.
struct GlyphMatrix {
    FixedMatrix outer, inner;

    GlyphMatrix(const FixedMatrix& text, const FloatMatrix& font) {
        double a = double(text.a) * font.a + double(text.c) * font.b;
        double b = double(text.b) * font.a + double(text.d) * font.b;
        double c = double(text.a) * font.c + double(text.c) * font.d;
        double d = double(text.b) * font.c + double(text.d) * font.d;
        const double h = double(text.a) * font.h + double(text.c) * font.v + text.h;
        const double v = double(text.b) * font.h + double(text.d) * font.v + text.v;
        Fixed scale = kFixedOne;
        while (scale > 1 && std::max({std::abs(a), std::abs(b), std::abs(c), std::abs(d)}) < kFixedMax / 4) {
            scale /= 2;
            a *= 2, b *= 2, c *= 2, d *= 2;
        }
        outer = {Round(a), Round(b), Round(c), Round(d), Round(h), Round(v)};
        inner = {scale, 0, 0, scale, 0, 0};
    }

private:
    static Fixed Round(double value) {
        return Fixed(std::clamp(std::round(value), double(kFixedMin), double(kFixedMax)));
    }
};

void RunGlyph(PDContentMachine* machine, const PDType3Rec& rec, PDContentPos start, const FixedMatrix& text) {
    const GlyphMatrix matrix(text, rec.fontMatrix);
    PDNestedRun run(*rec.machine, *machine, rec.usesCallerResources);
    PDDrawState& state = run.State();
    FixedMatrix whole;
    FixedMatrixConcat(&whole, &matrix.outer, &matrix.inner);
    FixedMatrixConcat(&state.ctm, &state.ctm, &whole);
    state.noCullDepth++;
    if (state.seeThrough.ShowsLetters()) state.seeThrough = {}; // its shapes and images are a letter
    std::optional<PDPortState> port;
    if (machine->IsDrawing()) {
        port.emplace(machine->port);
        DRWConcat(machine->port, &matrix.outer, 0);
        DRWConcat(machine->port, &matrix.inner, 0);
    }
    run.Execute(start, machine->runFlags & ~(PDWork::Boxes | PDWork::Measure | PDWork::Marks));
}

} // namespace

void PDTextRunType3Glyphs(PDContentMachine* machine, const PDTextRequest& text) {
    if (!PDTextLoadFont(machine, text.font, text.layout.Codes(), text.layout.Length())) return;
    PDType3Rec* rec = PDType3GetRec(text.font);
    if (rec->machine->executing) return; // a glyph that shows itself
    const PDType3Use use(rec);
    machine->State().textDepth++;
    const AtExit leave([&] { machine->State().textDepth--; });
    if (machine->IsDrawing()) PDDrawSetFillColor(machine);
    text.layout.ForEachGlyph(text.matrix, [&](const uint8_t* code, int32_t, const FixedMatrix& matrix) {
        const PDType3Rec::Glyph& glyph = rec->glyphs[*code];
        if (!glyph.compiled || machine->stopRequested || machine->canceled) return;
        machine->tools->work.Spend(glyph.work);
        RTTryRead([&] { RunGlyph(machine, *rec, glyph.start, matrix); });
    });
}
