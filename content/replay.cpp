/*
 * Runs a display list with a table that sends every operator to the machine's replayer. The replay
 * borrows the machine: it swaps in its own table and state base, works on a pushed graphics state,
 * and puts everything back on exit, even after an error.
 */
#include "content/replay.h"

#include "content/drawing.h"

#include <algorithm>
#include <utility>

static const PDExecuteTable* ReplayTable() {
    static const PDExecuteTable table = [] {
        PDExecuteTable all;
        std::fill_n(all.procs, int(op::Count), [](PDContentMachine* machine, PDOperator code) {
            machine->replayer->Instruction(machine, code);
        });
        return all;
    }();
    return &table;
}

void PDContentMachineBeginReplay(PDContentMachine* machine, RTFile* file) {
    PDContentMachineReset(machine);
    PDContentMachineAttach(machine, {.file = file, .flags = kRunKeepList});
    machine->tools->work.Begin(file);
    PDDrawBegin(machine, nullptr);
}

int PDContentMachineReplay(PDContentMachine* machine, PDReplayer* replayer) {
    const int depth = machine->states->Depth();
    const int base = std::exchange(machine->stateBase, depth + 1);
    const PDExecuteTable* table = std::exchange(machine->execute, ReplayTable());
    const AtExit restore([&] {
        machine->states->CutTo(depth);
        machine->stateBase = base;
        machine->execute = table;
        machine->replayer = nullptr;
    });
    machine->replayer = replayer;
    machine->slice = {};
    machine->states->Push();
    PDContentPos position;
    PDContentExecute(machine, &position, PDWork::Nothing, false);
    // This is calculated before `restore` cuts the stack. If the depth was 2, the base is 3, and
    // two open q operators leave a depth of 5, which gives 2.
    return machine->states->Depth() - machine->stateBase;
}
