// The first half of a content machine: compiles the tokens of a content stream into a display list.
//
// Operands are pushed on a stack. An operator's check procedure takes what it needs from there
// and writes an instruction. Path construction is gathered until the path is painted. A check
// that is interrupted by missing data is called again later: what it wrote and took is undone.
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

    // The deepest first. Raises kContentFewOperands.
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
    // Restores operands that were popped, if none was pushed since.
    void Restore(int count) { count_ = count; }

private:
    void Grow(); // raises kErrorListFull

    std::vector<PDOperand, RTAllocator<PDOperand>> operands_;
    int count_ = 0;
};

// The operand as a number, clamped to the range of 16.16 arithmetic. Raises kContentOperandKind.
Fixed PDContentOperandCoerce(const PDOperand& operand);
// The value of an operand that has to be of a kind.
int32_t PDOperandValue(const PDOperand& operand, PDOperandKind kind);

struct PDCompiler {
    PDContents contents;
    bool opened = false;
    PDContents::Place resumeAt; // the token that was interrupted; `contents` is closed

    PDOperandStack operands;
    int arrayMark = -1; // where the last array was opened
    PDBytes longString; // the pieces of one so far
    PDBytes path;       // the one under construction, as in PDPathRec
    uint16_t clip = 0;  // W or W*, for the next painting operator

    int32_t saved = 0;      // states
    int32_t compatible = 0; // nested BX ... EX, where unknown operators are no problem
    int32_t unknown = 0;    // operators outside of them

    bool IsInArray() {
        return arrayMark >= 0 && arrayMark < operands.Count() &&
               operands.All()[size_t(arrayMark)].kind == PDOperandKind::ArrayMark;
    }
};

// For the check of inline images: compiles BI with what was read.
void PDPutInlineImage(PDContentMachine* machine, std::unique_ptr<PDXObjectRec> image);

// Compiles up to 150 tokens. Returns the error that ended the work, 0 for none; kErrorNotThereYet
// if it can be resumed later.
RTErrorCode PDContentParseStep(PDContentMachine* machine);

// Compiles a stream to its end, after what is in the list. Raises kErrorNotThereYet as well; nothing is left
// in the machine then. `work` gets the work spent here, even if it ends with an error. A part of that is
// charged again for each run.
void PDContentMachineCompileAll(PDContentMachine* machine, LumObj stream, int64_t* work);
