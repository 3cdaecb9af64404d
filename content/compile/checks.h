// The check procedures of the operator table. Each takes the operands of an operator from the stack. Most of
// them write an instruction to the display list.
// Internal to content.
#pragma once

#include "content/operators.h"

// Checks the operands of an operator, as described by the letters in its row, and writes them to the display
// list.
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

// Called for a keyword that is not an operator. Ends the current path without painting it. Reports `keyword`
// if it is the first unknown one outside BX and EX.
void PDSkipUnknownOperator(PDContentMachine* machine, const char* keyword);
