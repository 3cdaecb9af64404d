/*
 * Keeps one row per operator, and finds it by code or by keyword. The rows and the codes come from
 * the same list, so a code is also the index of its row. The hash table is built from the rows at
 * compile time. The execute procedures are in a separate table that can change at run time, and
 * start out as procedures that only skip operands.
 */
#include "content/operators.h"

#include "content/compile/checks.h"
#include "content/machine.h"

#include <array>
#include <cstring>

namespace {

constexpr PDCheckProc PDContentCheckNone = nullptr;

PDCheckProc inlineImageCheck = nullptr;
void PDContentCheckInlineImage(PDContentMachine* machine, const PDOperatorRow& row) {
    if (!inlineImageCheck) Raise(kContentBadImage);
    inlineImageCheck(machine, row);
}

// The row of None fills index 0, so that 0 can mark the end of a hash chain.
constexpr std::array<PDOperatorRow, op::Count> kRows = {{
    {op::None, "", "", nullptr, 0},
#define PD_OPERATOR(name, keyword, operands, check, argument)                                                \
    {op::name, keyword, operands, PDContentCheck##check, argument},
#include "content/operator_list.h"
#undef PD_OPERATOR
}};

// A hash table of operators by keyword. Operators with the same hash are linked by `next`.
struct PDContentOpTable {
    std::array<uint8_t, 256> first{};
    std::array<uint8_t, op::Count> next{};

    static constexpr uint8_t Hash(const char* keyword) {
        uint8_t hash = 0;
        // Since 32 * 32 is a multiple of 256, only the last two characters count: BDC gets 195,
        // just as DC would.
        for (; *keyword; keyword++) hash = uint8_t(hash * 32 + uint8_t(*keyword));
        return hash;
    }
    constexpr PDContentOpTable() {
        for (uint8_t code = 1; code < op::Count; code++) {
            // Each operator is put in front of its chain. The previous first one, or 0, becomes
            // its `next`.
            uint8_t& chain = first[Hash(kRows[code].keyword)];
            next[code] = chain;
            chain = code;
        }
    }
};
constexpr PDContentOpTable kOpTable;

PDExecuteTable pageTable = [] {
    PDExecuteTable table;
    // An operator without a registered procedure must still consume its operands, or the next one
    // would be read from the middle of them.
    for (PDExecuteProc& proc : table.procs) proc = PDContentSkipOperands;
    return table;
}();

} // namespace

const PDOperatorRow* PDContentOperatorRow(PDOperator code) { return &kRows[code]; }

const PDOperatorRow* PDContentOpLookup(const char* keyword) {
    uint8_t code = kOpTable.first[PDContentOpTable::Hash(keyword)];
    while (code && strcmp(kRows[code].keyword, keyword) != 0) code = kOpTable.next[code];
    return code ? &kRows[code] : nullptr;
}

void PDContentSkipOperands(PDContentMachine* machine, PDOperator code) {
    for (const char* letter = kRows[code].operands; *letter; letter++) {
        switch (*letter) {
        case 'f': machine->NextFixed(); break;
        case 'u': machine->NextDouble(); break;
        // After the atom, the operand continues like C: a count of 3, for example, is followed by
        // three numbers.
        case 'P': machine->NextInt16(); [[fallthrough]];
        case 'C':
            for (int count = machine->NextInt16(); count > 0; count--) machine->NextFixed();
            break;
        default: machine->NextInt16();
        }
    }
}

const PDExecuteTable* PDContentExecuteTable() { return &pageTable; }

void PDContentSetExecute(std::initializer_list<PDOperatorExecute> procedures) {
    for (const PDOperatorExecute& entry : procedures) pageTable.procs[entry.code] = entry.execute;
}

void PDContentSetInlineImageCheck(PDCheckProc check) { inlineImageCheck = check; }
