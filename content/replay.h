// Passes the instructions of a compiled content stream to a client that does not draw them, but writes them
// to a print job, for example.
//
//     PDContentMachineBeginReplay(machine, file);
//     PDContentMachineCompile(machine);
//     PDContentMachineReplay(machine, &writer);
//
// To replay a form, pattern or glyph, create a PDNestedRun for its machine first.
#pragma once

#include "content/machine.h"

class PDReplayer {
public:
    // Called for each instruction. Must either read all its operands, or call Execute or Skip.
    virtual void Instruction(PDContentMachine* machine, PDOperator code) = 0;

protected:
    ~PDReplayer() = default;

    // Changes the graphics state as the instruction says, without drawing.
    static void Execute(PDContentMachine* machine, PDOperator code) {
        PDContentExecuteTable()->procs[code](machine, code);
    }
    // Executes the instruction like Execute, but does not consume its operands. Read them afterwards, or call
    // Skip.
    static void ExecuteFirst(PDContentMachine* machine, PDOperator code) {
        const uint8_t* operands = machine->ip;
        Execute(machine, code);
        machine->ip = operands;
    }
    static void Skip(PDContentMachine* machine, PDOperator code) { PDContentSkipOperands(machine, code); }
};

// Prepares a machine for PDContentMachineReplay. `file` is the file of the document. The machine gets a new
// graphics state, and loses its port and all callbacks except the error procedure.
void PDContentMachineBeginReplay(PDContentMachine* machine, RTFile* file);

// Compiles the part of the machine's content that is not in the display list yet, without executing it.
void PDContentMachineCompile(PDContentMachine* machine);

// Passes all instructions to `replayer`, and restores the graphics state. Returns the number of q operators
// without a Q.
int PDContentMachineReplay(PDContentMachine* machine, PDReplayer* replayer);
