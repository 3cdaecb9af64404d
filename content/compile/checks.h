// The check procedures of the operator table. They take operands from the stack, and most of them write an
// instruction to the display list.
// Internal to content.
#pragma once

#include "content/operators.h"

// Takes the operands of an operator from the stack, and writes the operator with them to the display list.
// This is the check procedure of operators without special rules. `row.operands` has a letter for each
// operand, which says how the operand is stored (PDOperatorRow). Raises an error if there are too few
// operands, or if an operand cannot be stored as its letter says.
void PDContentCheckOperands(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckPathSegment(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckPaint(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckClipMark(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckArrayOpen(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckArrayClose(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckShowString(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckShowArray(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckDash(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckNumber(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckColor(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckPatternColor(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckSave(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckRestore(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckCompatible(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckMatrix(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckShade(PDContentMachine* machine, const PDOperatorRow& row);
void PDContentCheckIgnored(PDContentMachine* machine, const PDOperatorRow& row);

// Called for an unknown keyword. Discards the current path, and reports the first such keyword outside BX and
// EX.
void PDSkipUnknownOperator(PDContentMachine* machine, const char* keyword);
