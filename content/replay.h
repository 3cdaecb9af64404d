// Passes a compiled content stream, instruction by instruction, to a client that does something
// other than draw it: printing writes it out again.
//
//     PDContentMachineBeginReplay(machine, file);
//     PDContentMachineCompile(machine);
//     PDContentMachineReplay(machine, &writer);
//
// A form, pattern or glyph is replayed in the same way, while a PDNestedRun of its machine lasts.
#pragma once

#include "content/machine.h"

class PDReplayer {
public:
    // Has to read the operands, or to call one of the two functions below.
    virtual void Instruction(PDContentMachine* machine, PDOperator code) = 0;

protected:
    ~PDReplayer() = default;

    // Does to the graphics state what the instruction means. Nothing is drawn.
    static void Execute(PDContentMachine* machine, PDOperator code) {
        PDContentExecuteTable()->procs[code](machine, code);
    }
    static void Skip(PDContentMachine* machine, PDOperator code) { PDContentSkipOperands(machine, code); }
};

// Takes the machine away from its port and its procedures, and gives it a fresh graphics state.
void PDContentMachineBeginReplay(PDContentMachine* machine, RTFile* file);

// Compiles what is not in the display list yet, without executing it. Raises what is wrong with it.
void PDContentMachineCompile(PDContentMachine* machine);

// Returns how many q were left without their Q. The graphics state is as it was afterwards.
int PDContentMachineReplay(PDContentMachine* machine, PDReplayer* replayer);
