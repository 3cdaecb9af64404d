// The first half of a content machine: from the tokens of a content to its display list.
//
// Operands are pushed on a stack. An operator's check procedure takes what it needs from there
// and writes an instruction. Path construction is gathered until the path is painted. A check
// that is interrupted by missing data is called again later: what it wrote and took is undone.
#pragma once

#include "content/contents.h"
#include "content/display_list.h"
#include "content/errors.h"

#include <vector>

class PDOperandStack {
public:
    static constexpr int kMax = 8189;

    int Count() const { return int(operands_.size()); }
    PDOperand& operator[](int index) { return operands_[size_t(index)]; } // 0: the deepest

    void Push(int32_t value, PDOperandKind kind) {
        if (Count() == kMax) Raise(kErrorListFull);
        operands_.push_back({value, kind});
    }
    void Require(int count) const {
        if (Count() < count) Raise(kContentFewOperands);
    }
    PDOperand Pop() {
        Require(1);
        PDOperand top = operands_.back();
        operands_.pop_back();
        return top;
    }
    void Drop(int count) { operands_.resize(operands_.size() - size_t(count)); }
    void Clear() { operands_.clear(); }

    // Whether one of them refers to the display list.
    bool HasRecords() const;

private:
    std::vector<PDOperand, RTAllocator<PDOperand>> operands_;
};

// The operand as a number, limited to what 16.16 arithmetic can bear. Raises kContentOperandKind.
Fixed PDOperandToFixed(const PDOperand& operand);
// The value of an operand that has to be of a kind.
int32_t PDOperandValue(const PDOperand& operand, PDOperandKind kind);

struct PDCompiler {
    PDContents contents;
    bool opened = false;
    bool waiting = false;       // for data of the file; `resumeAt` says from where
    PDContents::Place resumeAt; // the operator or operand that was not finished

    PDOperandStack operands;
    PDBytes longString; // the pieces of one so far

    // Of the path under construction, as in PDPathRec.
    PDBytes path;

    int32_t compatible = 0; // nested BX ... EX, where unknown operators are no problem
    int32_t unknown = 0;    // operators outside of them
    int32_t damaged = 0;    // parts of the contents that were reported as damaged

    void Clear() { *this = PDCompiler(); }
};

// Compiles up to 150 tokens. Answers the error that ended the work, 0 for none; kErrorNotThereYet
// when it can go on from there later.
RTErrorCode PDCompileStep(PDContentMachine* machine);

// Compiles a stream to its end, behind what is in the list. Raises kErrorNotThereYet as well;
// nothing is left in the machine then.
void PDCompileAll(PDContentMachine* machine, LumObj stream);
