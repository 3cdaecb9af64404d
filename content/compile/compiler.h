// The first half of a content machine: compiles the tokens of a content stream into a display list.
//
// Operands are pushed onto a stack. The check procedure of an operator takes its operands from there, and
// writes an instruction. The segments of a path are collected until the path is painted. If data of the file
// is missing, the effects of a check procedure are undone, and it is called again later.
#pragma once

#include "content/compile/contents.h"
#include "content/compile/display_list.h"
#include "content/errors.h"

#include <span>
#include <vector>

class PDOperandStack {
public:
    static constexpr int kMax = 8189;

    int Count() const { return count_; }

    // These functions return all operands or the last `count` ones, in the order in which they were pushed.
    // Last raises kContentFewOperands if there are fewer.
    std::span<PDOperand> All() { return {operands_.data(), size_t(count_)}; }
    std::span<PDOperand> Last(int count) {
        if (count_ < count) Raise(kContentFewOperands);
        return All().last(size_t(count));
    }

    void Push(int32_t value, PDOperandKind kind, uint16_t more = 0) {
        if (count_ == int(operands_.size())) Grow();
        operands_[size_t(count_++)] = {value, kind, more};
    }
    void Drop(int count) { count_ -= count; }
    void Clear() { count_ = 0; }
    // Restores operands that were removed by Drop or Clear, so that there are `count` again. No other operand
    // may have been pushed since then.
    void Restore(int count) { count_ = count; }

private:
    void Grow(); // raises kContentOperandKind if there are already kMax operands

    std::vector<PDOperand, RTAllocator<PDOperand>> operands_;
    int count_ = 0;
};

// Returns the value of `operand`, limited to the range of 16.16 numbers. Raises kContentOperandKind if the
// operand is not a number.
Fixed PDContentOperandCoerce(const PDOperand& operand);
// Returns the value of `operand`. Raises kContentOperandKind if the operand is not of the kind `kind`.
int32_t PDOperandValue(const PDOperand& operand, PDOperandKind kind);

struct PDCompiler {
    PDContents contents;
    bool opened = false;
    PDContents::Place resumeAt; // where to continue if `contents` was closed after an interruption

    PDOperandStack operands;
    int arrayMark = -1; // the index of the last "[" on the stack
    PDBytes longString; // the pieces of a long string that were read so far
    PDBytes path;       // the current path, stored as in PDPathRec
    PDBytes filled;     // the last path if it was filled, or else empty; the next path may be its outline
    uint16_t clip = 0;  // the W or W* that applies to the next painting operator

    int32_t saved = 0;      // the number of open q operators
    int32_t compatible = 0; // nested BX operators, inside which unknown operators are ignored
    int32_t unknown = 0;    // the number of unknown operators outside BX and EX

    bool IsInArray() {
        return arrayMark >= 0 && arrayMark < operands.Count() &&
               operands.All()[size_t(arrayMark)].kind == PDOperandKind::ArrayMark;
    }
};

// Writes the instruction for an inline image to the display list.
void PDPutInlineImage(PDContentMachine* machine, std::unique_ptr<PDXObjectRec> image);

// Compiles up to 150 more tokens of the content. Returns 0, or the error that ended the work. An error closes
// the contents. After kErrorNotThereYet, the caller can open them again at `resumeAt` and continue.
RTErrorCode PDContentParseStep(PDContentMachine* machine);

// Compiles a whole stream, and adds it to the display list. If this ends with an error, the list has only the
// part before the error. `work` receives the amount of work that compiling took, in nanoseconds, even after
// an error. From this amount, PDWorkLimit::OfRepetition calculates the work for running the compiled content.
void PDContentMachineCompileAll(PDContentMachine* machine, LumObj stream, int64_t* work);
