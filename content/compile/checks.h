// The check procedures of the operator table. Each takes the operands of one operator and
// compiles an instruction.
// Internal to content.
#pragma once

#include "content/operators.h"

void PDContentCheckOperands(PDContentMachine* machine, const PDOperatorRow& row); // by the letters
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

// For a keyword that has no row.
void PDSkipUnknownOperator(PDContentMachine* machine, const char* keyword);
