// The operators that show text: Tj TJ ' and ".
//
// Each string is laid out once in a run. The layout gives its width and box, and is used to draw it, to
// report it to clients, and to record its font.
#include "content/drawing.h"
#include "content/resources/type3.h"
#include "content/text/band_output.h"
#include "content/text/draw_text.h"
#include "content/text/text.h"
#include "content/text/text_state.h"
#include "support/atom.h"

namespace {

constexpr Fixed kMiterReach = 92682; // 1.41421: the reach of a right-angled corner, per half line width

// The record lies in the segment, so the lengths and positions written through this pointer are
// still there in the next run.
struct Shown {
    PDTextShowRec* record;
    bool isArray;
    PDFont* font;
};

// Distances in vertical writing are negative downwards and are used with their sign.
FixedPoint AlongLine(PDFont* font, Fixed distance) {
    return PDFontGetWMode(font) ? FixedPoint{0, distance} : FixedPoint{distance, 0};
}

// --- Measuring -----------------------------------------------------------------------------

// Replaces or removes control characters when a text is first shown.
void CleanStrings(PDContentMachine* machine, const Shown& shown) {
    int32_t shorter = 0;
    PDTextForEachPart(
        machine->segment, *shown.record, shown.isArray, [](PDTextDistance) {},
        [&](uint8_t* text, int32_t length) { shorter = PDTextCleanString(shown.font, text, length); });
    // An empty string does not reach the callback, so 0 is stored. Strings in an array keep their
    // length in the list, and ReportWords trims them again for the client.
    if (!shown.isArray) shown.record->drawnLength = int16_t(shorter);
}

// Returns the box of a text in user space. `matrix` converts from ems to user space, and its translation is
// the start of the text.
DoubleBox AreaOf(const PDDrawState& state, PDFont* font, const PDTextLayout& layout,
                 const DoubleMatrix& matrix) {
    FixedRect box;
    PDFontGetCachedBBox(font, &box);
    if (box.left == kNoFontBox) box = {};
    // The box spans at least one em above the baseline and half an em below it, even if the font
    // gives no box or a smaller one. A font box from -0.2 to 0.9 becomes -0.5 to 1.
    box.top = std::max(box.top, kFixedOne);
    box.bottom = std::min(box.bottom, -kFixedHalf);
    // Stretches the box of one glyph along the line by the way the pen goes, including moves back
    // before the start.
    if (PDFontGetWMode(font)) {
        box.top = FixedAdd(box.top, layout.Forward());
        box.bottom = FixedAdd(box.bottom, layout.Backward());
    } else {
        box.left = FixedAdd(box.left, layout.Backward());
        box.right = FixedAdd(box.right, layout.Forward());
    }
    const bool strokes = PDTextModeOf(state) & kTextStrokes;
    const Fixed reach = strokes ? FixedMul(state.lineWidth / 2, kMiterReach) : 0;
    return matrix.Around(DoubleBox::From(box)).Grown(FixedToDouble(reach));
}

// --- Reporting -------------------------------------------------------------------------------

void ReportWords(PDContentMachine* machine, const Shown& shown, const DoubleMatrix& matrix) {
    const PDTextShowRec& record = *shown.record;
    const PDTextSpacing spacing = PDTextSpacing::Of(machine->State());
    // One chunk is reused for all strings of an array. A client that wants to keep its contents
    // must copy them during the call.
    PDTextChunk chunk = {shown.font, shown.isArray, &record};
    PDTextDistance pen; // the distance along the line from the origin of the record
    PDTextForEachPart(
        machine->segment, record, shown.isArray,
        [&](PDTextDistance distance) {
            // `matrix` already contains the numbers before the first string, so they must not be
            // counted again. For [ (AB) 80 (C) ] with codes of half an em, C starts at 1 - 0.08 =
            // 0.92 em.
            if (chunk.firstByte > 0) pen += distance;
        },
        [&](uint8_t* text, int32_t length) {
            chunk.text = text;
            chunk.length = PDTextCleanString(shown.font, text, length);
            machine->tools->work.Spend(PDWorkLimit::OfWords(chunk.length));
            // Delta leaves out the translation, so a client adds this offset to the origin in the
            // record.
            chunk.offset = matrix.Delta(AlongLine(shown.font, pen.InEms()));
            // A string that is empty after cleaning is not reported. Once the client returns
            // false, the rest of the array is not reported either.
            if (chunk.length > 0 && !machine->stopRequested &&
                !machine->client.word(machine, &chunk, machine->client.data))
                machine->stopRequested = true;
            // The pen and `firstByte` move by the uncut length, because the layout also contains
            // the cut bytes.
            pen += PDTextStringWidth(shown.font, text, length, spacing);
            chunk.firstByte += length;
        });
}

void NoteUsage(PDContentMachine* machine, const Shown& shown) {
    const RTAtom subtype = PDFontGetSubtype(shown.font);
    PDFontUsage& usage = machine->tools->fontUsage;
    const int font = machine->State().fontIndex;
    PDTextForEachPart(
        machine->segment, *shown.record, shown.isArray, [](PDTextDistance) {},
        [&](const uint8_t* text, int32_t length) {
            if (subtype == atom::Type3 && machine->HasFlag(kRunCollectFonts)) usage.Mark(font, text, length);
            if (subtype == atom::Type0 && machine->HasFlag(kRunCollectType0))
                usage.MarkJapanese(font, text, length, shown.font);
        });
}

// --- Showing -----------------------------------------------------------------------------------

bool IsWanted(PDContentMachine* machine, const PDTextShowRec& record) {
    const PDDrawState& state = machine->State();
    if (state.renderMode == kTextInvisible) return false;
    // Text that clips must be processed even outside the visible area, because its outlines shape
    // the clip for what follows.
    if (machine->Does(PDWork::Fonts) || PDTextModeOf(state) & kTextClips) return true;
    Rect16 seen;
    if (state.noCullDepth == 0 && !Rect16Intersect(&record.box, &state.clipBox, &seen)) return false;
    return PDDrawIsUpdated(machine, record.box);
}

// The request is a copy, so moving its matrix here does not affect the matrix that Show uses to
// advance.
void Draw(PDContentMachine* machine, PDTextRequest text) {
    if (text.layout.Length() == 0) return;
    if (machine->IsDrawing()) {
        PDDrawFlushErase(machine);
        // The bar is measured from the start of the first string, so it must be tried before the
        // matrix moves to the first glyph's origin.
        if (PDTextGreek(machine, text)) return;
    }
    text.matrix.Translate(text.layout.First());
    PDTextRender(machine, text);
}

void Show(PDContentMachine* machine, bool isArray) {
    const int16_t element = machine->NextInt16();
    // The offset is read as a signed number. The cast restores large ones: 40000 arrives as -25536
    // and becomes 40000 again.
    PDTextShowRec* record = machine->segment->At<PDTextShowRec>(uint16_t(element));
    // An array without characters only moves the text position, by multiples of the font size. Without a
    // font, it has no effect.
    if (isArray && machine->State().fontIndex == kNoFont && !PDTextArrayHasCodes(machine->segment, *record))
        return;
    PDFont* font = PDTextGetFont(machine);
    PDTextCheckInside(machine, isArray ? "TJ" : "Tj");
    const Shown shown = {record, isArray, font};

    PDDrawState& state = machine->State();
    // Cleaning changes bytes and lengths, so it must come before the layout. Storing the advance
    // below ends the unmeasured state, so later runs skip this.
    if (record->advance == kNotMeasured) CleanStrings(machine, shown);
    const PDTextLayout layout(machine->tools->scratch, font, PDTextSpacing::Of(state), machine->segment,
                              *record, isArray);
    machine->tools->work.Spend(PDWorkLimit::OfGlyphs(layout.Length()));
    if (PDFontGetBBoxFlag(font)) PDTextLoadFont(machine, font, layout.Codes(), layout.Length());
    PDTextRequest text = {font, layout, PDTextComputeRenderMatrix(state)};
    // From here on the matrix starts at the first string. The box, the reported words and the
    // drawing all count from there.
    text.matrix.Translate(layout.Lead());
    // Must be stored before the words are reported, since a word procedure reads the origin from
    // the record.
    record->origin = {text.matrix.h, text.matrix.v};
    record->advance = layout.Width();

    if (machine->Does(PDWork::Boxes))
        PDBoundsOfText(machine, record, AreaOf(state, font, layout, text.matrix));
    PDContentReportElement(machine, isArray ? kElementArray : kElementString, uint16_t(element));
    if (machine->HasFlag(kRunCollectFonts | kRunCollectType0)) NoteUsage(machine, shown);
    if (machine->Does(PDWork::Words)) ReportWords(machine, shown, text.matrix);
    if ((machine->IsDrawing() || machine->Does(PDWork::Fonts)) && IsWanted(machine, *record))
        Draw(machine, text);
    // Comes last because word procedures may compute places from the unmoved state. The width
    // includes the lead: [ -250 (A) -100 ] with a half-em A moves 0.25 + 0.5 + 0.1 = 0.85 em.
    PDTextAdvance(machine->State(), text.matrix, AlongLine(font, layout.Width()));
}

void ShowString(PDContentMachine* machine, PDOperator) { Show(machine, false); }
void ShowArray(PDContentMachine* machine, PDOperator) { Show(machine, true); }

// Outside a text object, this operator, the line move and the show each make their own check, so
// three reports appear in this order.
void NextLineShow(PDContentMachine* machine, PDOperator) {
    PDTextCheckInside(machine, "'");
    PDTextNextLine(machine);
    Show(machine, false);
}

void SpacingNextLineShow(PDContentMachine* machine, PDOperator) {
    PDTextCheckInside(machine, "\"");
    PDDrawState& state = machine->State();
    // The operands come in this order, word spacing first. Both values stay in the state for later
    // texts: after 1 2 (D E) " at size 10 with half-em codes, the position has moved 15 + 3 * 2 +
    // 1 = 22 units.
    state.wordSpacing = machine->NextFixed();
    state.charSpacing = machine->NextFixed();
    PDTextNextLine(machine);
    Show(machine, false);
}

} // namespace

void PDTextStart() {
    PDTextRegisterBandOutput();
    PDSetTextStateOperators();
    // The handlers are local to this source, so this table is what connects them to the operators.
    PDContentSetExecute({{op::ShowString, ShowString},
                         {op::ShowArray, ShowArray},
                         {op::NextLineShow, NextLineShow},
                         {op::SpacingNextLineShow, SpacingNextLineShow}});
}
