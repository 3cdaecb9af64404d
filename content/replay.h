// Passes a compiled content stream, instruction by instruction, to a client that does something other than
// drawing. Printing, for example, writes the instructions to the print job.
//
//     PDContentMachineBeginReplay(machine, file);
//     PDContentMachineCompile(machine);
//     PDContentMachineReplay(machine, &writer);
//
// To replay a form, pattern or glyph in the same way, create a PDNestedRun for its machine first.
#pragma once

#include "content/machine.h"

class PDReplayer {
public:
    // Called for each instruction. Must either read all operands of the instruction, or call Execute or Skip.
    virtual void Instruction(PDContentMachine* machine, PDOperator code) = 0;

protected:
    ~PDReplayer() = default;

    // Changes the graphics state as the instruction says. Nothing is drawn.
    static void Execute(PDContentMachine* machine, PDOperator code) {
        PDContentExecuteTable()->procs[code](machine, code);
    }
    static void Skip(PDContentMachine* machine, PDOperator code) { PDContentSkipOperands(machine, code); }
};

// Prepares a machine for replaying: it gets a new graphics state, and loses its port and all callbacks except
// the error procedure.
void PDContentMachineBeginReplay(PDContentMachine* machine, RTFile* file);

// Compiles what is not in the display list yet, without executing it. Raises an error if the content cannot
// be compiled.
void PDContentMachineCompile(PDContentMachine* machine);

// Passes all instructions to `replayer`. Returns the number of q operators without a Q. Afterwards, the
// graphics state is the same as before.
int PDContentMachineReplay(PDContentMachine* machine, PDReplayer* replayer);
