// The table of content operators.
//
// An operator has two procedures. Its check procedure is called when the content is compiled, validates the
// operands, and usually writes an instruction to the display list. Its execute procedure is called each time
// the list is run. The check procedures are in compile/checks.cpp, except that of BI. The execute procedures
// are registered by the files that implement the operators:
//
//     static void SetWidth(PDContentMachine* machine, PDOperator) {
//         machine->State().lineWidth = machine->NextFixed();
//         ...
//     }
//     PDContentSetExecute({{op::LineWidth, SetWidth}, {op::Dash, SetDash}});
//
// An execute procedure must read exactly the operands of its instruction (machine.h).
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

#include <initializer_list>

struct PDContentMachine;

using PDOperator = uint16_t; // one of the codes below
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

// An operator of page content. `operands` has a letter for each operand, which defines how it is stored in
// the display list:
//   1-9       an integer with 16 bits that may not be larger than this digit
//   f         a number with 32 bits
//   u         a number in user space, as a double
//   L         the atom of a name, with 16 bits
//   F         the atom of a font's name, with 16 bits
//   s         the offset of a string, with 16 bits
//   C         a count with 16 bits, followed by that many numbers with 32 bits
//   P         the atom of a pattern's name or 0, with 16 bits, followed by numbers as for C
//
// These letters stand for the offset of a record (records.h), with 16 bits:
//   a         an array
//   t         a shown string
//   T         a shown array (TJ)
//   X         an XObject or inline image
//   p         a path
struct PDOperatorRow {
    PDOperator code;
    const char* keyword;
    const char* operands;
    PDCheckProc check;
    int32_t argument; // for the check procedure, such as painting flags or a lower bound
};

VELX_API const PDOperatorRow* PDContentOperatorRow(PDOperator code);

// Returns the operator with this keyword, or null if there is none.
const PDOperatorRow* PDContentOpLookup(const char* keyword);

// --- Execute procedures ------------------------------------------------------

using PDExecuteProc = void (*)(PDContentMachine* machine, PDOperator code);

void PDContentSkipOperands(PDContentMachine* machine, PDOperator code);

struct PDExecuteTable {
    PDExecuteProc procs[op::Count];
};

// Returns the usual execute procedures, which draw a page, calculate boxes, and report elements and text. A
// client can replace them in a content machine by those of another table (PDRunContext::execute).
VELX_API const PDExecuteTable* PDContentExecuteTable();

struct PDOperatorExecute {
    PDOperator code;
    PDExecuteProc execute;
};
void PDContentSetExecute(std::initializer_list<PDOperatorExecute> procedures);

// Sets the check procedure of the operator BI. The procedure is in content/draw, but the files in this folder
// must not depend on content/draw. So PDSetImageOperators calls this function to register the procedure.
void PDContentSetInlineImageCheck(PDCheckProc check);
