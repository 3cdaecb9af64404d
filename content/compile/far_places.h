// Coordinates that 16.16 numbers can't hold, as on a large sheet written at 1200 dots per inch.
//
// Around a path or a text object that reaches so far, user space is moved there and back, by
// instructions that every client of the list knows. All other contents are compiled as they are
// written.
#pragma once

#include "content/compile/records.h"
#include "content/operators.h"

#include <cstdlib>
#include <vector>

// Where the coordinates that are being compiled count from, in whole units of user space.
struct PDOrigin {
    int32_t h = 0, v = 0;
    friend bool operator==(PDOrigin, PDOrigin) = default;
};

// A text object: where its text matrix puts the line.
struct PDLinePlace {
    double a = 1, b = 0, c = 0, d = 1, h = 0, v = 0;
    double leading = 0;
    PDOrigin origin;
};

// A path with coordinates that are too far: the operators, each with its numbers, which have 16 binary
// places.
using PDFarPath = std::vector<int64_t>;

// The largest number that operands are taken for.
inline constexpr Fixed kPDFarthest = 0x7F9BFFFE;

// Whether an operand is a number beyond that.
inline bool PDIsFar(const PDOperand& operand) {
    const int64_t size = std::llabs(int64_t(operand.value));
    return operand.kind == PDOperandKind::Integer ? size > kPDFarthest / kFixedOne
                                                  : operand.kind == PDOperandKind::Real && size > kPDFarthest;
}

// The check procedure of a path segment that reaches out of range, or whose path does.
void PDAddFarSegment(PDContentMachine* machine, const PDOperatorRow& row);

// Compiles the painting of such a path.
void PDPutFarPath(PDContentMachine* machine, uint16_t flags);
