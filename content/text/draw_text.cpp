#include "content/text/draw_text.h"

#include "content/draw/colors.h"
#include "content/text/text_state.h"
#include "support/atom.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

class PortPath final : public FEPathProcs {
public:
    explicit PortPath(DRWPort* port) : port_(port) { DRWNewPath(port); }

    DoublePoint origin;   // the position of the next glyph
    int64_t segments = 0; // segments whose work was not counted yet

private:
    void MoveTo(FixedPoint to) override {
        segments++;
        DRWMoveTo(port_, origin + to);
    }
    void LineTo(FixedPoint to) override {
        segments++;
        DRWLineTo(port_, origin + to);
    }
    void CurveTo(FixedPoint, FixedPoint control1, FixedPoint control2, FixedPoint to) override {
        segments++;
        DRWCurveTo(port_, origin + control1, origin + control2, origin + to);
    }
    void Close() override { DRWClosePath(port_); }

    DRWPort* port_;
};

void AddOutlines(PDContentMachine* machine, const PDTextRequest& text) {
    PortPath path(machine->port);
    text.layout.ForEachGlyph(text.matrix, [&](const uint8_t* code, int32_t length, DoubleMatrix matrix) {
        path.origin = {std::exchange(matrix.h, 0), std::exchange(matrix.v, 0)};
        FSGlyphOutline(text.font, code, length, matrix.ToFixed(), path);
        PDTextCountWork(machine, PDWorkLimit::OfOutlines(std::exchange(path.segments, 0)));
    });
}

// Returns the width or the height of an em in pixels, whichever is larger.
double EmOnDevice(PDContentMachine* machine, const PDTextRequest& text) {
    const FixedMatrix m = PDTextOnDevice(machine->port, text.matrix);
    return std::max(std::hypot(FixedToDouble(m.a), FixedToDouble(m.b)),
                    std::hypot(FixedToDouble(m.c), FixedToDouble(m.d)));
}

void FillOutlines(PDContentMachine* machine, const PDTextRequest& text) {
    PDDrawSetFillColor(machine);
    AddOutlines(machine, text);
    DRWFill(machine->port);
}

// Strokes the text, which has already been filled if `isFilled` is true.
void StrokeOutlines(PDContentMachine* machine, const PDTextRequest& text, bool isFilled) {
    PDDrawSetStrokeColor(machine);
    AddOutlines(machine, text);
    if (!isFilled) return DRWStroke(machine->port);
    // Many documents make text bold by also stroking it with a thin line. This line may be thinner than a
    // pixel, because a whole pixel would clog small letters. But an outline in another color has a minimum
    // width, because it must remain visible.
    constexpr double kSmallText = 24; // pixels for each em
    const PDDrawState& state = machine->State();
    const double thinnest =
        PDStrokesLikeFill(state) ? 0 : std::min(EmOnDevice(machine, text) / kSmallText, 1.0);
    DRWStrokeFine(machine->port, DoubleToFixed(thinnest));
}

} // namespace

void PDTextCountWork(PDContentMachine* machine, int64_t work) {
    machine->tools->work.Spend(work);
    if (PDContentMachinePollCancel(machine, false)) Raise(kContentCanceled);
}

void PDTextRender(PDContentMachine* machine, const PDTextRequest& text) {
    if (PDFontGetSubtype(text.font) == atom::Type3) return PDTextRunType3Glyphs(machine, text);
    const PDSeeThrough seeThrough = machine->State().seeThrough;
    if (!machine->IsDrawing()) return;
    const uint8_t mode = PDTextModeOf(machine->State());
    const bool isFilled = mode & kTextFills && seeThrough.ShowsLetters() && PDTextHasDevice(machine);
    // The font engine may refuse to make masks of glyphs that are larger than this.
    constexpr double kLargestMask = 4000; // pixels for each em
    if (isFilled)
        EmOnDevice(machine, text) > kLargestMask ? FillOutlines(machine, text) : PDTextFill(machine, text);
    if (mode & kTextStrokes && seeThrough.Lines() != PDSeeThrough::Paint::None)
        StrokeOutlines(machine, text, isFilled);
    if (mode & kTextClips) PDTextClipAdd(machine, text);
}
