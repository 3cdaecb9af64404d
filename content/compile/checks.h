// The check procedures of the operator table. Each takes the operands of one operator and
// compiles an instruction.
// Internal to content.
#pragma once

#include "content/operators.h"

namespace content {

void CheckOperands(PDContentMachine* machine, const PDOperatorRow& row); // by the letters
void CheckPathSegment(PDContentMachine* machine, const PDOperatorRow& row);
void CheckPaint(PDContentMachine* machine, const PDOperatorRow& row);
void CheckClipMark(PDContentMachine* machine, const PDOperatorRow& row);
void CheckArrayOpen(PDContentMachine* machine, const PDOperatorRow& row);
void CheckArrayClose(PDContentMachine* machine, const PDOperatorRow& row);
void CheckShowString(PDContentMachine* machine, const PDOperatorRow& row);
void CheckShowArray(PDContentMachine* machine, const PDOperatorRow& row);
void CheckDash(PDContentMachine* machine, const PDOperatorRow& row);
void CheckNumber(PDContentMachine* machine, const PDOperatorRow& row);
void CheckColor(PDContentMachine* machine, const PDOperatorRow& row);
void CheckColorOrPattern(PDContentMachine* machine, const PDOperatorRow& row);
void CheckCompatible(PDContentMachine* machine, const PDOperatorRow& row);
void CheckMatrix(PDContentMachine* machine, const PDOperatorRow& row);
void CheckShade(PDContentMachine* machine, const PDOperatorRow& row);
void CheckIgnored(PDContentMachine* machine, const PDOperatorRow& row);

} // namespace content

// For a keyword that has no row.
void PDSkipUnknownOperator(PDContentMachine* machine, const char* keyword);
