// Draws bars instead of text that is too small to be read. The bars of black text are gray.
#include "content/device_matrix.h"
#include "content/draw/colors.h"
#include "content/text/draw_text.h"
#include "content/text/text_state.h"

namespace {

constexpr DRWColor kGreekGray = {0, kFixedOne, kDRWGray, 0, {Fixed(0.6 * kFixedOne)}}; // replaces black

// Returns the bar that is drawn instead of a text, in ems. It is as long as the text and half as thick as the
// font is high. It stands on the baseline, or is centered on the line of vertical text.
FixedRect PDTextGreekBar(const PDTextRequest& text) {
    FixedRect box;
    PDFontGetCachedBBox(text.font, &box);
    const Fixed thickness = box.top / 2 - box.bottom / 2;
    const Fixed length = text.layout.Forward();
    if (!PDFontGetWMode(text.font)) return {0, thickness, length, 0};
    return {-thickness / 2, 0, thickness / 2, text.layout.Backward()};
}

void SendColor(PDContentMachine* machine) {
    const PDDrawState& state = machine->State();
    const bool strokes = PDTextModeOf(state) & kTextStrokes;
    if (!PDColorIsBlack(strokes ? state.strokeColor : state.fillColor))
        return strokes ? PDDrawSetStrokeColor(machine) : PDDrawSetFillColor(machine);
    const Fixed opacity = strokes ? state.seeThrough.OfStroke() : state.seeThrough.OfFill();
    const DRWColor gray = PDColorOnWhite(kGreekGray, opacity);
    DRWSetColor(machine->port, &gray);
}

// Returns the height of the font on the screen in pixels.
Fixed PDTextGlyphHeight(PDContentMachine* machine, const DoubleMatrix& renderMatrix, PDFont* font) {
    FixedRect box;
    PDFontGetCachedBBox(font, &box);
    const FixedPoint em = {0, fixed_detail::Sub(box.top, box.bottom)};
    const DoublePoint height = machine->State().ctm.Delta(renderMatrix.Delta(em));
    return FixedMul(FixedHypot(NearestFixed(height.h), NearestFixed(height.v)), machine->greekScale);
}

// Returns whether a text is so small that a bar is drawn instead. A font without height has only blank
// glyphs, so its text is never replaced by a bar.
bool PDTextShouldGreek(PDContentMachine* machine, const DoubleMatrix& renderMatrix, PDFont* font) {
    if (machine->greekThreshold == 0 || PDTextModeOf(machine->State()) & kTextClips) return false;
    const Fixed height = PDTextGlyphHeight(machine, renderMatrix, font);
    return height != 0 && height <= machine->greekThreshold;
}

// Returns whether the bar that replaces a small text would be invisible. Then the text itself is drawn,
// because a part of it may be visible. For example, the outlines of the letters can be invisible, but not
// their inside.
bool IsInvisible(const PDDrawState& state) {
    return PDTextModeOf(state) & kTextStrokes ? state.seeThrough.Lines() == PDSeeThrough::Paint::None
                                              : !state.seeThrough.ShowsLetters();
}

} // namespace

bool PDTextGreek(PDContentMachine* machine, const PDTextRequest& text) {
    if (!PDTextHasDevice(machine) || machine->State().textDepth >= 2 || IsInvisible(machine->State()) ||
        !PDTextShouldGreek(machine, text.matrix, text.font))
        return false;
    if (text.layout.Length() == 1 && *text.layout.Codes() == ' ') return true;

    SendColor(machine);
    const FixedRect bar = PDTextGreekBar(text);
    const FixedMatrix device = PDTextOnDevice(machine->port, text.matrix);
    if (machine->portType == 0 && ((device.b == 0 && device.c == 0) || (device.a == 0 && device.d == 0))) {
        FixedRect onDevice;
        FixedMatrixTransformRect(&onDevice, &device, &bar);
        Rect16 box;
        FixedRectRoundToRect16(&onDevice, &box);
        box.bottom = std::min(box.bottom, int16_t(box.top - 1));
        const DRWFillRecord fill = {0, 0x8000, 0x8000, 2, box.left, box.top, box.right, box.bottom, 16};
        DRWCacheFill(machine->port, &fill);
        return true;
    }
    DRWNewPath(machine->port);
    DRWMoveTo(machine->port, text.matrix(FixedPoint{bar.left, bar.top}));
    DRWLineTo(machine->port, text.matrix(FixedPoint{bar.right, bar.top}));
    DRWLineTo(machine->port, text.matrix(FixedPoint{bar.right, bar.bottom}));
    DRWLineTo(machine->port, text.matrix(FixedPoint{bar.left, bar.bottom}));
    DRWClosePath(machine->port);
    DRWFill(machine->port);
    return true;
}
