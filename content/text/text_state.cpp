/*
 * Executes the operators that set up text, and derives from their results the font, the paint
 * flags and the matrix for showing glyphs. Each procedure reads its operands from the machine, in
 * the order in which they are stored, and writes them to the current PDDrawState. That state holds
 * two positions: the line matrix stays at the start of the line, while the text position moves on
 * as glyphs are shown. Operators that start a line set both. PDSetTextStateOperators must install
 * the procedures before content can use them.
 */
#include "content/text/text_state.h"

#include "content/resources/resources.h"
#include "content/text/draw_text.h"
#include "support/atom.h"

#include <algorithm>
#include <cstdlib>

namespace {

// Indexed by the operand of Tr. Entry 3 is kTextInvisible, and entries 4 to 7 are entries 0 to 3
// with clipping added.
constexpr uint8_t kModes[] = {
    kTextFills,
    kTextStrokes,
    kTextFills | kTextStrokes,
    0,
    kTextFills | kTextClips,
    kTextStrokes | kTextClips,
    kTextFills | kTextStrokes | kTextClips,
    kTextClips,
};

// Every change of the line matrix must go through here. Otherwise, the text position would stay on
// the old line.
void SetLineMatrix(PDDrawState& state, const DoubleMatrix& matrix) {
    state.textLineMatrix = matrix;
    state.textPos = {matrix.h, matrix.v};
}

void BeginText(PDContentMachine* machine, PDOperator) {
    PDDrawState& state = machine->State();
    if (state.textClipPending) Raise(kContentClipPending);
    state.textDepth++;
    SetLineMatrix(state, {});
}

// Reports an ET without BT but still carries it out. The test of the depth then keeps the count
// from going below zero.
void EndText(PDContentMachine* machine, PDOperator) {
    PDTextCheckInside(machine, "ET");
    PDTextClipApply(machine);
    PDDrawState& state = machine->State();
    if (state.textDepth > 0) state.textDepth--;
}

// Starts from the line matrix and not from the text position, so the width of text that was
// already shown has no effect. After "1 0 0 1 60 760 Tm", a move by (0, -12) leads to (60, 748),
// however long the first line was.
void MoveLine(PDContentMachine* machine, const char* name, DoublePoint distance) {
    PDTextCheckInside(machine, name);
    PDDrawState& state = machine->State();
    DoubleMatrix matrix = state.textLineMatrix;
    matrix.Translate(distance);
    SetLineMatrix(state, matrix);
}

void MoveLine(PDContentMachine* machine, PDOperator) { MoveLine(machine, "Td", machine->NextPlace()); }

void MoveLineSetLeading(PDContentMachine* machine, PDOperator) {
    // The operands can be read only once, because reading moves the instruction pointer, and the
    // distance is needed twice.
    const DoublePoint distance = machine->NextPlace();
    MoveLine(machine, "TD", distance);
    // `lineAdvance` is a signed move and not a leading: "0 -14 TD" stores -14, which is also what
    // "14 TL" stores.
    machine->State().lineAdvance = distance.v;
}

void NextLine(PDContentMachine* machine, PDOperator) { PDTextNextLine(machine); }

void SetMatrix(PDContentMachine* machine, PDOperator) {
    PDTextCheckInside(machine, "Tm");
    SetLineMatrix(machine->State(), machine->NextMatrix());
}

void SetCharSpacing(PDContentMachine* machine, PDOperator) {
    machine->State().charSpacing = machine->NextFixed();
}

void SetWordSpacing(PDContentMachine* machine, PDOperator) {
    machine->State().wordSpacing = machine->NextFixed();
}

void SetLeading(PDContentMachine* machine, PDOperator) {
    machine->State().lineAdvance = -machine->NextDouble();
}

void SetRise(PDContentMachine* machine, PDOperator) { machine->State().textRise = machine->NextFixed(); }

void SetHorizScale(PDContentMachine* machine, PDOperator) {
    PDDrawState& state = machine->State();
    // Tz is a percentage: 50 is stored as 0.5.
    state.horizScale = FixedDiv(machine->NextFixed(), IntToFixed(100));
}

void SetFont(PDContentMachine* machine, PDOperator) {
    PDDrawState& state = machine->State();
    const RTAtom name = machine->NextInt16();
    state.fontSize = machine->NextFixed();
    state.fontIndex = uint16_t(PDContentMachineSelectFont(machine, name));
}

void SetRenderMode(PDContentMachine* machine, PDOperator) {
    const int16_t mode = machine->NextInt16();
    // This must come before the assignment, so that the clip of the text shown so far is applied
    // while the old mode is still in the state.
    PDTextClipApply(machine);
    machine->State().renderMode = mode;
}

void ReportNumbers(PDContentMachine* machine, PDElementKind kind, const Fixed* numbers) {
    if (machine->Does(PDWork::Elements))
        machine->client.element(machine, kind, -1, numbers, machine->client.data);
}

void SetGlyphWidth(PDContentMachine* machine, PDOperator) {
    const FixedPoint width = machine->NextPoint();
    ReportNumbers(machine, kElementGlyphWidth, &width.h);
}

// Reads all six numbers even if no client wants elements. Unlike SetGlyphWidth, it also marks the
// glyph as a mask.
void SetGlyphBox(PDContentMachine* machine, PDOperator) {
    Fixed numbers[6];
    for (Fixed& number : numbers) number = machine->NextFixed();
    machine->State().glyphIsMask = true;
    ReportNumbers(machine, kElementGlyphBox, numbers);
}

} // namespace

uint8_t PDTextModeOf(const PDDrawState& state) {
    // The mode is stored without a check, so it is checked here. The cast turns a negative mode
    // into a huge number, so one comparison rejects both -1 and 8. Such modes paint nothing.
    return size_t(state.renderMode) < std::size(kModes) ? kModes[state.renderMode] : uint8_t(0);
}

// Returns the current font. If none is set, selects Helvetica with the size 12, or with the size 1 if the
// text matrix already enlarges the text.
PDFont* PDTextGetFont(PDContentMachine* machine) {
    PDDrawState& state = machine->State();
    if (state.fontIndex == kNoFont) {
        constexpr int kUsualSize = 12;
        PDContentReport(machine, kContentNoFont);
        const DoubleMatrix& text = state.textLineMatrix;
        // Looks at `b` too, because text that is rotated by 90 degrees has its scale there and 0
        // in `a`. With "12 0 0 12 0 0 Tm" the size becomes 1, as size 12 would make the text 144
        // units high.
        const bool isScaled = std::max(std::abs(text.a), std::abs(text.b)) > 2;
        // Storing the index makes the choice last: later calls with this state find a font and
        // report nothing.
        state.fontIndex = uint16_t(PDFontCreateFromLumObj(machine->fonts, {}, atom::Helvetica));
        state.fontSize = isScaled ? kFixedOne : IntToFixed(kUsualSize);
    }
    return PDDocFontsGet(machine->fonts, state.fontIndex);
}

DoubleMatrix PDTextComputeRenderMatrix(const PDDrawState& state) {
    const DoubleMatrix& line = state.textLineMatrix;
    DoubleMatrix matrix = {line.a, line.b, line.c, line.d, state.textPos.h, state.textPos.v};
    // The rise is measured in units of text space and not in ems, so it must be applied before the
    // font size enters the matrix.
    if (state.textRise) matrix.Translate({0, FixedToDouble(state.textRise)});
    const double height = FixedToDouble(state.fontSize);
    const double width = FixedToDouble(FixedMul(state.fontSize, state.horizScale));
    // Horizontal scaling affects only `a` and `b`. With a line matrix that doesn't scale, size 12
    // and Tz 50, `a` is 6 and `d` is 12.
    matrix.a = RoundToFixedStep(line.a * width), matrix.b = RoundToFixedStep(line.b * width);
    matrix.c = RoundToFixedStep(line.c * height), matrix.d = RoundToFixedStep(line.d * height);
    return matrix;
}

void PDTextCheckInside(PDContentMachine* machine, const char* name) {
    if (machine->State().textDepth == 0) PDContentReport(machine, kContentOutsideText, name);
}

void PDTextNextLine(PDContentMachine* machine) { MoveLine(machine, "T*", {0, machine->State().lineAdvance}); }

void PDSetTextStateOperators() {
    // `MoveLine` has two overloads. The type of the table's procedures selects the one that takes
    // an operator.
    PDContentSetExecute({{op::BeginText, BeginText},
                         {op::EndText, EndText},
                         {op::MoveLine, MoveLine},
                         {op::MoveLineSetLeading, MoveLineSetLeading},
                         {op::NextLine, NextLine},
                         {op::TextMatrix, SetMatrix},
                         {op::CharSpacing, SetCharSpacing},
                         {op::WordSpacing, SetWordSpacing},
                         {op::Leading, SetLeading},
                         {op::Rise, SetRise},
                         {op::HorizScale, SetHorizScale},
                         {op::Font, SetFont},
                         {op::RenderMode, SetRenderMode},
                         {op::GlyphWidth, SetGlyphWidth},
                         {op::GlyphBox, SetGlyphBox}});
}
