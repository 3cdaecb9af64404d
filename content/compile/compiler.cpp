/*
 * Compiles a content stream into the machine's display list, in steps of a limited number of
 * tokens. PDContentMachineCompileAll repeats PDContentParseStep until Finish sets `compiled`, and
 * looks for a cancellation between steps. In a step, operands go onto the stack and an operator
 * calls its check procedure, which consumes them. Errors are handled by their reach: ScanToken
 * skips a damaged token, CompileOrSkip leaves out one operator, and other errors end the step. The
 * operand stack, the current path and the count of open saves live in machine->compiler and carry
 * over from step to step.
 */
#include "content/compile/compiler.h"

#include "content/compile/checks.h"
#include "content/machine.h"
#include "objects/syntax/parser.h"
#include "objects/syntax/real_digits.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kTokensInStep = 150;
constexpr size_t kMaxString = 0x7FFE;

void AddPiece(LumToken* token, RTWord clientData) {
    PDBytes& string = *reinterpret_cast<PDBytes*>(clientData);
    // Once the limit is passed, further pieces are dropped. The string then stays just longer than
    // kMaxString, by which ScanToken recognizes it, and a huge string does not fill the memory.
    if (string.size() <= kMaxString) string.insert(string.end(), token->text, token->text + token->length);
}

uint16_t KeepString(PDContentMachine* machine, LumToken& token) {
    // No pieces means that the whole string fitted into the token.
    const PDBytes& pieces = machine->compiler.longString;
    return pieces.empty() ? machine->list.AddString(token.text, token.length)
                          : machine->list.AddString(pieces.data(), int(pieces.size()));
}

// Returns whether an operator can change where the next shape is, or the color in which it is filled, or can
// draw something on top of the last shape.
bool ChangesFill(PDOperator code) {
    constexpr PDOperator kCodes[] = {op::Concat,  op::Restore,     op::ExtGState, op::FillGray,
                                     op::FillRGB, op::FillCMYK,    op::FillColor, op::FillColorOrPattern,
                                     op::XObject, op::InlineImage, op::Shade};
    return std::ranges::count(kCodes, code) > 0;
}

// Calls the check procedure of an operator. After an error, restores the operand stack and the display list.
void CompileOperator(PDContentMachine* machine, const PDOperatorRow& row) {
    PDOperandStack& operands = machine->compiler.operands;
    const int count = operands.Count();
    const PDDisplayList::Mark mark = machine->list.GetMark();
    // Cleared before the check, and not restored after an error. The next path is then simply not
    // taken for an outline.
    if (ChangesFill(row.code)) machine->compiler.filled.clear();
    try {
        row.check(machine, row);
    } catch (...) {
        machine->list.CutTo(mark);
        operands.Restore(count);
        throw;
    }
}

// These errors concern a single operator, so compiling can go on after it. Other codes pass
// through CompileOrSkip and end the step.
bool IsOperandError(RTErrorCode code) {
    constexpr RTErrorCode kCodes[] = {kContentFewOperands, kContentOperandKind, kContentOperandBound,
                                      kContentDashElement, kContentLongDash,    kContentRange,
                                      kContentUnbalanced};
    return std::ranges::count(kCodes, code) > 0;
}

// Reads a token, and stores in `place` where it begins. Reports damaged tokens and skips them.
void ScanToken(PDContentMachine* machine, PDContents::Place* place, LumToken* token) {
    PDContents& contents = machine->compiler.contents;
    PDBytes& pieces = machine->compiler.longString;
    const auto client = reinterpret_cast<RTWord>(&pieces);
    for (;;) {
        *place = contents.Where();
        pieces.clear();
        RTErrorCode fault = 0;
        try {
            LumScanToken(contents.Stream(), true, AddPiece, client, token);
            // The callback receives the earlier pieces of a long string, and the last piece is
            // still in the token. After this line `pieces` is either empty or the complete string.
            if (!pieces.empty()) AddPiece(token, client);
            if (pieces.size() > kMaxString) Raise(kSyntaxLongString);
        } catch (const RTError& error) {
            // Errors that are not about syntax, such as a failure to read the stream, are passed
            // on.
            if (!IsSyntaxError(error.code)) throw;
            fault = error.code;
        }
        if (!fault) return;
        PDContentReport(machine, kContentOperandKind);
        if (fault != kSyntaxOpenString) continue;
        // A string without its closing parenthesis would include the rest of the page. So only the opening
        // parenthesis is skipped.
        contents.GoTo(*place);
        // Reads up to and including the parenthesis, or to the end of the stream, where the result
        // is negative.
        for (int next = 0; next >= 0 && next != '(';) next = RTStmGetc(contents.Stream());
    }
}

void PushReal(PDOperandStack& operands, const LumToken& token) {
    // The two extreme values mean that the number does not fit 16.16, so it is read again from its
    // text.
    if (token.value != kFixedMin && token.value != kFixedMax)
        return operands.Push(token.value, PDOperandKind::Real, uint16_t(MoreDigitsOf(token)));
    const double number = std::clamp<double>(CStringToDouble(token.text), -INT32_MAX, INT32_MAX);
    const double whole = std::floor(number);
    // Rounding down keeps the fraction positive: -40000.25 becomes -40001 with 0.75, stored as
    // 49152. PlaceOf adds the two again.
    operands.Push(int32_t(whole), PDOperandKind::Integer, uint16_t((number - whole) * kFixedOne));
}

void CompileToken(PDContentMachine* machine, LumToken& token) {
    PDOperandStack& operands = machine->compiler.operands;
    switch (token.kind) {
    case kTokenInteger: return operands.Push(token.value, PDOperandKind::Integer);
    case kTokenFixed: return PushReal(operands, token);
    case kTokenString: return operands.Push(KeepString(machine, token), PDOperandKind::String);
    default: break;
    }
    if (token.text[0] == 0) return; // the scanner returns a zero byte as a token, but it is white space
    if (token.text[0] == '/')
        return operands.Push(LumNameAtom(machine->lumDoc, token.text + 1), PDOperandKind::Name);
    const PDOperatorRow* row = PDContentOpLookup(token.text);
    if (row && row->check) return CompileOperator(machine, *row);
    // An unknown word inside an array is reported and passed over, and the elements read so far
    // stay. Outside an array it also costs the operands and the current path.
    if (machine->compiler.IsInArray())
        PDContentReport(machine, kContentOperandKind);
    else
        PDSkipUnknownOperator(machine, token.text);
}

// Compiles a token. If an operator has wrong operands, or is a Q without its q, reports this error and leaves
// out only this operator.
void CompileOrSkip(PDContentMachine* machine, LumToken& token) {
    RTErrorCode fault = 0;
    try {
        CompileToken(machine, token);
    } catch (const RTError& error) {
        if (!IsOperandError(error.code)) throw;
        fault = error.code;
    }
    if (!fault) return;
    // CompileOperator has put the operands back, so they are removed here and cannot reach the
    // next operator.
    machine->compiler.operands.Clear();
    PDContentReport(machine, fault);
}

void Finish(PDContentMachine* machine) {
    PDContents& contents = machine->compiler.contents;
    // Asked before the stream is closed, but reported after the list is complete.
    const bool damaged = contents.Damaged() > 0;
    contents.Close();
    machine->compiler.operands.Clear();
    machine->list.Shrink();
    machine->compiled = true;
    if (damaged) PDContentReport(machine, kContentStreamFailed);
}

} // namespace

void PDOperandStack::Grow() {
    // This is one of the operand errors, so an overfull stack is emptied and reported, and
    // compiling goes on.
    if (count_ == kMax) Raise(kContentOperandKind);
    // The room doubles from 16 up to kMax: 16, 32, 64.
    operands_.resize(size_t(std::clamp(count_ * 2, 16, kMax)));
}

RTErrorCode PDContentParseStep(PDContentMachine* machine) {
    PDCompiler& compiler = machine->compiler;
    PDContents& contents = compiler.contents;
    PDContents::Place place;
    LumToken token;
    const RTErrorCode error = RTTry([&] {
        for (int count = 0; count < kTokensInStep; count++) {
            // A segment begins between two tokens, so no instruction is split. String and array
            // operands are offsets into the last segment, so the waiting operands are handed over.
            if (machine->list.IsLong()) machine->list.BeginSegment(compiler.operands.All());
            ScanToken(machine, &place, &token);
            if (token.kind == kTokenEnd) return Finish(machine);
            CompileOrSkip(machine, token);
        }
    });
    if (error) {
        // Where the last token began, so that a resumed compilation can read that token again.
        compiler.resumeAt = place;
        contents.Close();
    }
    return error;
}

void PDContentMachineCompileAll(PDContentMachine* machine, LumObj stream, int64_t* work) {
    PDWorkLimit& limit = machine->tools->work;
    // Runs on errors too, so the caller learns the work spent even if compiling fails. Spent is a
    // running total, hence the difference.
    const AtExit count([&, before = limit.Spent()] { *work = limit.Spent() - before; });
    machine->compiler = PDCompiler();
    machine->compiled = false;
    PDContents& contents = machine->compiler.contents;
    AtExit close([&] { contents.Close(); });
    contents.Open(stream, &limit);
    if (!contents.IsOpen()) Raise(kContentStreamFailed); // a dictionary without Contents
    while (!machine->compiled) {
        if (PDContentMachinePollCancel(machine, false)) Raise(kContentCanceled);
        const RTErrorCode error = PDContentParseStep(machine);
        // A transient error keeps its code, so the caller can tell it from a lasting failure of
        // the stream.
        if (error) Raise(RTIsTransient(error) ? error : kContentStreamFailed);
    }
    int32_t& saved = machine->compiler.saved;
    if (saved > 0) PDContentReport(machine, kContentUnbalanced);
    // After q q Q one save is still open, and one restore is added. The report is made once,
    // however many are missing.
    for (; saved > 0; saved--) machine->list.PutOperator(op::Restore);
    machine->compiler = PDCompiler(); // frees the memory of the compiler
}
