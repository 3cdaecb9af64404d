#include "content/text/draw_text.h"

#include "content/draw/colors.h"
#include "content/text/text_state.h"
#include "support/atom.h"

namespace {

class PortPath final : public FEPathProcs {
public:
    explicit PortPath(DRWPort* port) : port_(port) { DRWNewPath(port); }

private:
    void MoveTo(FixedPoint to) override { DRWMoveTo(port_, &to); }
    void LineTo(FixedPoint to) override { DRWLineTo(port_, &to); }
    void CurveTo(FixedPoint, FixedPoint control1, FixedPoint control2, FixedPoint to) override {
        DRWCurveTo(port_, &control1, &control2, &to);
    }
    void Close() override { DRWClosePath(port_); }

    DRWPort* port_;
};

void PDTextStrokeOutlines(PDContentMachine* machine, const PDTextRequest& text) {
    PDDrawSetStrokeColor(machine);
    PortPath path(machine->port);
    text.layout.ForEachGlyph(text.matrix,
                             [&](const uint8_t* code, int32_t length, const FixedMatrix& matrix) {
                                 FSGlyphOutline(text.font, code, length, matrix, path);
                             });
    DRWStroke(machine->port);
}

} // namespace

void PDTextRender(PDContentMachine* machine, const PDTextRequest& text) {
    if (PDFontGetSubtype(text.font) == atom::Type3) return PDTextRunType3Glyphs(machine, text);
    const PDSeeThrough seeThrough = machine->State().seeThrough;
    if (!machine->IsDrawing()) return;
    const uint8_t mode = PDTextModeOf(machine->State());
    if (mode & kTextFills && seeThrough.ShowsLetters() && PDTextHasDevice(machine)) PDTextFill(machine, text);
    if (mode & kTextStrokes && seeThrough.Lines() != PDSeeThrough::Paint::None)
        PDTextStrokeOutlines(machine, text);
    if (mode & kTextClips) PDTextClipAdd(machine, text);
}
