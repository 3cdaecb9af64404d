// Shows text in Type 3 fonts, whose glyphs are content streams.
#include "content/draw/colors.h"
#include "content/draw/port_state.h"
#include "content/nested_run.h"
#include "content/resources/type3.h"
#include "content/text/draw_text.h"

#include <optional>

namespace {

// The matrix from glyph units to user space, as two matrices. A point is first transformed by `inner`, and
// then by `outer`. The numbers of a single matrix could be so small that rounding them to multiples of
// 1/65536 would change the size of the glyph. So `outer` has larger numbers, and `inner` makes up for that.
struct GlyphMatrix {
    DoubleMatrix outer, inner;

    GlyphMatrix(const DoubleMatrix& text, const FloatMatrix& font)
        : outer(text.After({font.a, font.b, font.c, font.d, font.h, font.v})) {
        constexpr double kLargest = 8192;
        double scale = 1;
        const auto largest = [&] {
            return std::max({std::abs(outer.a), std::abs(outer.b), std::abs(outer.c), std::abs(outer.d)});
        };
        while (scale > 1.0 / kFixedOne && largest() < kLargest) {
            scale /= 2;
            outer.a *= 2, outer.b *= 2, outer.c *= 2, outer.d *= 2;
        }
        for (double* number : {&outer.a, &outer.b, &outer.c, &outer.d, &outer.h, &outer.v})
            *number = RoundToFixedStep(*number);
        inner = {scale, 0, 0, scale, 0, 0};
    }
};

// Draws a glyph. Raises kContentReentered if the glyph is already being drawn, because its content shows the
// glyph again.
void RunGlyph(PDContentMachine* machine, const PDType3Rec& rec, const PDType3Rec::Glyph& glyph,
              const DoubleMatrix& text) {
    const GlyphMatrix matrix(text, rec.fontMatrix);
    PDNestedRun run(*glyph.machine, *machine, rec.usesCallerResources);
    PDDrawState& state = run.State();
    state.ctm = state.ctm.After(matrix.outer).After(matrix.inner);
    state.noCullDepth++;
    state.inGlyph = true;
    // Shapes and images in the glyph are drawn solid, even if the text is mostly transparent. Otherwise they
    // would be drawn as outlines (PDSeeThrough), and the text would be unreadable. This does not apply to
    // invisible text.
    state.seeThrough.BeginGlyph();
    std::optional<PDPortState> port;
    if (machine->IsDrawing()) {
        port.emplace(machine->port);
        DRWConcatDouble(machine->port, &matrix.outer);
        DRWConcatDouble(machine->port, &matrix.inner);
    }
    run.Execute(machine->runFlags & ~(PDWork::Boxes | PDWork::Marks));
}

} // namespace

void PDTextRunType3Glyphs(PDContentMachine* machine, const PDTextRequest& text) {
    if (!PDTextLoadFont(machine, text.font, text.layout.Codes(), text.layout.Length())) return;
    PDType3Rec* rec = PDType3GetRec(text.font);
    const PDType3Use use(rec);
    machine->State().textDepth++;
    const AtExit leave([&] { machine->State().textDepth--; });
    if (machine->IsDrawing()) PDDrawSetFillColor(machine);
    text.layout.ForEachGlyph(text.matrix, [&](const uint8_t* code, int32_t, const DoubleMatrix& matrix) {
        const PDType3Rec::Glyph& glyph = rec->glyphs[*code];
        if (!glyph.machine || machine->WasStopped()) return;
        machine->tools->work.Spend(PDWorkLimit::OfRepetition(glyph.work));
        const RTErrorCode error = RTTryRead([&] { RunGlyph(machine, *rec, glyph, matrix); });
        if (error == kContentReentered) PDContentReport(machine, error);
    });
}
