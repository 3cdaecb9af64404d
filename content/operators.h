// The table of content operators.
//
// An operator has two procedures: its check procedure validates the operands when the content is
// compiled and writes an instruction into the display list; its execute procedure does what
// the operator means whenever the list is run. The checks are here (checks.cpp). The execute
// procedures are registered by the code that implements the operators:
//
//     static void SetWidth(PDContentMachine* machine, PDOperator) {
//         machine->State().lineWidth = machine->NextFixed();
//         ...
//     }
//     PDContentSetExecute({{op::LineWidth, SetWidth}, {op::Dash, SetDash}});
//
// An execute procedure reads exactly the operands of its instruction (machine.h). Operators
// without an execute procedure skip theirs.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <initializer_list>

struct PDContentMachine;

using PDOperator = uint16_t; // one of these:
namespace op {
enum Code : PDOperator {
    None,
#define PD_OPERATOR(name, keyword, operands, check, argument) name,
#include "content/operator_list.h"
#undef PD_OPERATOR
    Count
};
static_assert(CurveTo == 7 && ClosePath == 22 && LineTo == 28 && MoveTo == 29 && Rectangle == 34 &&
              CurveToV == 57 && CurveToY == 61 && Null == 80);
} // namespace op

struct PDOperatorRow;
using PDCheckProc = void (*)(PDContentMachine* machine, const PDOperatorRow& row);

// `operands` has a letter for each operand, which says what is in the display list:
//   1-9 i n   an integer, 16 bits
//   f         a number, 32 bits
//   u         a number in user space, a double
//   L F       the atom of a name, 16 bits
//   s         the offset of a string, 16 bits
//   a t T X p the offset of a record (records.h), 16 bits: of an array, a shown string, a
//             shown array, an XObject, a path
//   C         a count, 16 bits, and as many numbers
//   P         the atom of a pattern's name or 0, and then as for C
struct PDOperatorRow {
    PDOperator code;
    const char* keyword;
    const char* operands;
    PDCheckProc check;
    int32_t argument; // of the check: painting flags, a lower bound
};

VELX_API const PDOperatorRow* PDContentOperatorRow(PDOperator code); // 1 to op::Count - 1

// Null for a keyword that is no operator. Upper and lower case are different.
const PDOperatorRow* PDContentOpLookup(const char* keyword);

// --- Execute procedures ------------------------------------------------------

using PDExecuteProc = void (*)(PDContentMachine* machine, PDOperator code);

void PDContentSkipOperands(PDContentMachine* machine, PDOperator code);

struct PDExecuteTable {
    PDExecuteProc procs[op::Count];
};

// The table with which pages are drawn, measured and enumerated. A machine can be given
// another one (PDRunContext::execute), for those who do something else with the operators.
VELX_API const PDExecuteTable* PDContentExecuteTable();

struct PDOperatorExecute {
    PDOperator code;
    PDExecuteProc execute;
};
void PDContentSetExecute(std::initializer_list<PDOperatorExecute> procedures);

// The check of inline images comes from the folder that knows images.
void PDContentSetInlineImageCheck(PDCheckProc check);
