/*
 * Replays a compiled content stream and writes its operators as text. The replay hands each
 * operator to Instruction, which reads the operands from the interpreter and writes them before
 * the keyword. Operators that later output depends on, such as q, Q and the font, are also
 * executed, so that the graphics state in the interpreter keeps up with what is written. Paths are
 * split up if the state asks for hairlines or omits a part. Within a procedure, a running count of
 * elements decides where one short procedure ends and the next begins.
 */
#include "print/page/content_writer.h"

#include "content/draw/path_record.h"
#include "print/resources/resources.h"

#include <cmath>
#include <cstring>
#include <utility>

namespace print {

void ContentWriter::Write() {
    // The outer brace opens a group and the inner one its first short procedure. Count keeps
    // exactly these two levels open, so the end can close both.
    if (settings_.inProcedure) PSPrintf(job_.stm, "{{\n");
    WriteContent();
    if (settings_.inProcedure) PSPrintf(job_.stm, "} exec } exec\n");
}

void ContentWriter::WriteContent() {
    int unclosed = 0;
    const RTErrorCode error = RTTry([&] { unclosed = PDContentMachineReplay(job_.machine, this); });
    // Only RequireStates sets `openAtCut_`. Without it, the error has another cause and goes on to
    // the caller.
    if (error && !openAtCut_) Raise(error);
    if (error) {
        // A q operator or a form has exceeded the limit for nested graphics states. The content before it is
        // still printed, as on the screen.
        PDContentReport(job_.machine, error);
        unclosed = *openAtCut_;
    }
    // Still set if the glyph has no operators at all, since Instruction was then never called. The
    // width comes from the settings.
    if (needsGlyphMetrics_) WriteGlyphMetrics(op::None);
    for (int i = 0; i < unclosed; i++) WriteOperator(op::Restore);
}

void ContentWriter::Instruction(PDContentMachine* machine, PDOperator code) {
    // The metrics must precede everything else in a glyph. If the first operator is itself a width
    // or box, WriteGlyphMetrics has already read its operands, and nothing is left to write.
    if (needsGlyphMetrics_) {
        WriteGlyphMetrics(code);
        if (code == op::GlyphWidth || code == op::GlyphBox) return;
    }
    // Paths are counted while they are written, as their length varies. For others this is an
    // estimate: an operator with two operands counts as 3, one that lists none as 5.
    if (settings_.inProcedure && code != op::Path) {
        constexpr int kWithoutOperands = 4;
        const int operands = int(std::strlen(PDContentOperatorRow(code)->operands));
        Count(1 + (operands ? operands : kWithoutOperands));
    }
    switch (code) {
    case op::Path: return WritePath();
    case op::Dash: return WriteDash();
    case op::Concat: WriteMatrix(job_.stm, machine->NextMatrix()); return WriteOperator(code);
    // This operator is written but not executed, so the matrix in the state is reset by hand.
    case op::BeginText: machine->State().textLineMatrix = {}; return WriteOperator(code);
    case op::TextMatrix:
        // If the content selects no font, the size of its text depends on this matrix (PDTextGetFont).
        machine->State().textLineMatrix = machine->NextMatrix();
        WriteMatrix(job_.stm, machine->State().textLineMatrix);
        return WriteOperator(code);
    case op::Save: RequireStates(1); [[fallthrough]];
    case op::Restore:
    case op::RenderMode: return WriteAndExecute(code);
    case op::ExtGState: {
        ExecuteFirst(machine, code);
        const LumObj state = PDContentMachineGetResource(machine, atom::ExtGState, machine->NextInt16());
        if (LumObjIsNull(state)) return;
        WriteReference(job_, state, atom::ExtGState);
        return WriteOperator(code);
    }
    case op::FillSpace:
    case op::StrokeSpace: return WriteSpace(code);
    case op::FillGray:
    case op::StrokeGray:
    case op::FillRGB:
    case op::StrokeRGB:
    case op::FillCMYK:
    case op::StrokeCMYK:
    case op::FillColor:
    case op::StrokeColor:
    case op::FillColorOrPattern:
    case op::StrokeColorOrPattern: return WriteColor(code);
    case op::Shade: return WriteShading();
    case op::Font: Execute(machine, code); return WriteFont();
    case op::ShowString:
    case op::ShowArray:
    case op::NextLineShow:
    case op::SpacingNextLineShow: return WriteText(code);
    case op::XObject:
    case op::InlineImage: return WriteXObject(code);
    case op::GlyphWidth:
    case op::GlyphBox: return Skip(machine, code); // allowed only at the start of a glyph
    default: return WritePlain(code);
    }
}

// Call this before the elements are written where possible, and between operators. The break falls
// where the count passes a multiple of kProcedure: going from 290 to 305 starts a new short
// procedure, and going from 14,990 to 15,005 a new group as well. The pieces are executed one
// after the other, so the current path and graphics state carry over.
void ContentWriter::Count(int elements) {
    if (!settings_.inProcedure) return;
    const int64_t before = std::exchange(elements_, elements_ + elements);
    if (elements_ / kProcedure == before / kProcedure) return;
    PSPrintf(job_.stm, elements_ / kGroup == before / kGroup ? "} exec {\n" : "} exec } exec {{\n");
}

// Cuts the content off here if there is no room for `count` more graphics states.
void ContentWriter::RequireStates(int count) {
    const int depth = job_.machine->states->Depth();
    if (depth + count <= PDDrawStateStack::kMax) return;
    // States below `stateBase` were not opened by this content. With a base of 2 and a depth of 5,
    // WriteContent has to write three Q.
    openAtCut_ = depth - job_.machine->stateBase;
    Raise(kErrorListFull);
}

void ContentWriter::WriteOperator(PDOperator code) {
    for (const char* letter = PDContentOperatorRow(code)->keyword; *letter; letter++)
        PSPutChar(job_.stm, uint8_t(*letter));
    PSWriteCRLF(job_.stm);
}

// The letters in the operator's row give the type and order of its operands. Each must be read
// with the matching call, or all later operands would be misread.
void ContentWriter::WritePlain(PDOperator code) {
    PDContentMachine& machine = *job_.machine;
    for (const char* letter = PDContentOperatorRow(code)->operands; *letter; letter++) {
        if (*letter == 'f') {
            PSWriteFixedSpace(job_.stm, machine.NextFixed());
        } else if (*letter == 'u') {
            PSWriteDoubleSpace(job_.stm, machine.NextDouble());
        } else if (*letter == 'L') {
            PSWriteName(job_.stm, machine.NextInt16(), false, false);
        } else if (*letter == 's') {
            int length;
            // The index is stored in 16 bits without a sign. Without the cast, 40,000 would arrive
            // as -25,536.
            const uint8_t* bytes = machine.segment->String(uint16_t(machine.NextInt16()), &length);
            WritePSStr(job_.stm, bytes, length, job_.params.binaryData);
        } else {
            PSWriteIntSpace(job_.stm, machine.NextInt16());
        }
    }
    WriteOperator(code);
}

// ExecuteFirst leaves the operands to be read again by WritePlain.
void ContentWriter::WriteAndExecute(PDOperator code) {
    ExecuteFirst(job_.machine, code);
    WritePlain(code);
}

// Writes the dash pattern. Very short dashes are lengthened, because they would be written as 0, and
// PostScript refuses a pattern of zeros.
void ContentWriter::WriteDash() {
    constexpr Fixed kShortest = kFixedOne / 5000;
    PSPutChar(job_.stm, '[');
    // Zero stays zero, and a negative length becomes zero.
    for (const PDOperand& length : job_.machine->NextRecord<PDArrayRec>()->Elements())
        PSWriteFixedSpace(job_.stm, length.value > 0 ? std::max(length.value, kShortest) : 0);
    PSPrintf(job_.stm, "]%f d\n", job_.machine->NextFixed());
}

// Writes the width of a glyph, and its box if the glyph's content gives one. PostScript requires these
// numbers at the beginning of a glyph procedure. A width in the font's dictionary is preferred.
void ContentWriter::WriteGlyphMetrics(PDOperator code) {
    needsGlyphMetrics_ = false;
    Fixed numbers[6] = {};
    const int count = code == op::GlyphBox ? 6 : code == op::GlyphWidth ? 2 : 0;
    for (int i = 0; i < count; i++) numbers[i] = job_.machine->NextFixed();
    const Fixed width = FloatToFixed(settings_.glyphWidth);
    // The width from the content is kept if it differs by at most a thousandth. For a width of
    // 500, 500.4 stays but 501 is replaced. The 64-bit difference cannot overflow.
    if (std::abs(int64_t(width) - numbers[0]) > std::abs(int64_t(width)) / 1000) numbers[0] = width;
    WriteNumbers(job_.stm, numbers, std::max(count, 2));
    WriteOperator(code == op::GlyphBox ? op::GlyphBox : op::GlyphWidth);
    // From here on, WriteColor skips the color operators of this glyph.
    if (code == op::GlyphBox) job_.machine->State().glyphIsMask = true;
}

// --- Paths -------------------------------------------------------------------------------

void ContentWriter::WritePath() {
    constexpr uint16_t kFills = kPathFill | kPathEOFill, kClips = kPathClip | kPathEOClip;
    using Paint = PDSeeThrough::Paint;
    const PDPathRec* path = job_.machine->NextRecord<PDPathRec>();
    const PDDrawState& state = job_.machine->State();
    const uint16_t flags = path->flags;
    // A part that the path does not paint counts as solid, so that it does not prevent the short
    // way below. That is why the flags are tested again before a solid part is written.
    const Paint shapes = flags & kFills ? state.seeThrough.Shapes() : Paint::Solid;
    const Paint lines = flags & kPathStroke ? state.seeThrough.Lines() : Paint::Solid;
    if (shapes == Paint::Solid && lines == Paint::Solid) return WritePainted(path, flags);

    if (shapes == Paint::Hairline) WriteHairline(path, state.fillColor, true);
    if (shapes == Paint::Solid && flags & kFills) WritePainted(path, flags & kFills);
    if (lines == Paint::Hairline) WriteHairline(path, state.strokeColor, flags & kPathClose);
    if (lines == Paint::Solid && flags & kPathStroke) WritePainted(path, flags & (kPathStroke | kPathClose));
    // The clip comes last, because it must not cut off the fill and stroke of its own path.
    if (flags & kClips) WritePainted(path, flags & kClips);
}

void ContentWriter::WriteSegments(const PDPathRec* path) {
    bool hasPoint = false;
    for (PDPathReader reader(path); reader.Next();) {
        const PDPathSegment& segment = reader.segment;
        const bool needsPoint = segment.code != op::MoveTo && segment.code != op::Rectangle;
        // A path must begin with a point. If it starts with a line to 10 20, a move to 10 20 is
        // written first; a segment without points, such as a closing one, is dropped.
        if (!hasPoint && needsPoint) {
            if (segment.count == 0) continue;
            PSWriteDoubleSpace(job_.stm, segment.points[0].h);
            PSWriteDoubleSpace(job_.stm, segment.points[0].v);
            WriteOperator(op::MoveTo);
        }
        hasPoint = true;
        Count(1 + 2 * segment.count);
        for (int i = 0; i < segment.count; i++) {
            PSWriteDoubleSpace(job_.stm, segment.points[i].h);
            PSWriteDoubleSpace(job_.stm, segment.points[i].v);
        }
        WriteOperator(segment.code);
    }
}

void ContentWriter::WritePainted(const PDPathRec* path, uint16_t flags) {
    // The first index is for filling: none, nonzero winding number, or even-odd. The second is for stroking:
    // none, as it is, or after closing the path.
    static constexpr const char* kOperators[3][3] = {{"n", "S", "s"}, {"f", "B", "b"}, {"f*", "B*", "b*"}};
    // For example, clip, fill, stroke and close together, all with the nonzero rule, end in "W b".
    // Closing has no effect without a stroke, and with no paint at all the operator is "n".
    WriteSegments(path);
    const char* clip = flags & kPathClip ? "W " : flags & kPathEOClip ? "W* " : "";
    const int fill = flags & kPathFill ? 1 : flags & kPathEOFill ? 2 : 0;
    const int stroke = !(flags & kPathStroke) ? 0 : flags & kPathClose ? 2 : 1;
    PSPrintf(job_.stm, "%s%s \n", clip, kOperators[fill][stroke]);
    Count(*clip ? 2 : 1);
}

// Strokes the path with the thinnest line in `color`, which can be the fill color. q and Q keep
// line width and color from leaking out. They would also undo a clip, so WritePath writes that
// separately.
void ContentWriter::WriteHairline(const PDPathRec* path, const DRWColor& color, bool closed) {
    constexpr int kElements = 10; // q hairline [c m y k] FC Q
    Count(kElements);
    PSWriteCString(job_.stm, "q hairline ");
    WriteStandIn(color, true);
    WritePainted(path, kPathStroke | (closed ? kPathClose : 0));
    WriteOperator(op::Restore);
}

} // namespace print
