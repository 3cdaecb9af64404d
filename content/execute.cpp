// Executes the instructions of a display list.
#include "content/machine.h"

#include <utility>

namespace {

// The clock is first read after kFirstInstructions instructions, so that every slice makes progress. Then it
// is read once for every kInstructionsBetween instructions.
constexpr int kFirstInstructions = 8;
constexpr int kInstructionsBetween = 4;

class Execution {
public:
    Execution(PDContentMachine* machine, PDContentPos* position, PDWork runFlags, bool polling)
        : machine_(*machine), position_(*position) {
        if (machine_.executing) Raise(kContentReentered);
        machine_.executing = true;
        machine_.runFlags = runFlags;
        machine_.polling = polling;
        Enter(position_);
        outer_ = std::exchange(machine_.tools->executing, &machine_);
    }

    ~Execution() {
        position_.offset = uint16_t(instruction_ - start_);
        machine_.executing = false;
        machine_.tools->executing = outer_;
    }

    void Run() {
        const PDExecuteProc* procs = machine_.execute->procs;
        // A page can execute thousands of display lists, for example of glyphs, that are too short for the
        // checks in this loop. So each list begins with a check whether the client has canceled.
        if (PDContentMachinePollCancel(&machine_, false)) return;
        for (int count = 1; instruction_ != end_; count++) {
            const PDOperator code = uint16_t(machine_.NextInt16());
            if (code == op::NextSegment) {
                Enter({uint16_t(position_.segment + 1), 0});
                continue;
            }
            if (canBeInterrupted_ && !machine_.continuation.abort) machine_.stateBefore = machine_.State();
            procs[code](&machine_, code);
            // An unfinished operator will be called again, and must read the same operands.
            const bool isPending = machine_.continuation.abort != nullptr;
            if (isPending) machine_.ip = instruction_;
            instruction_ = machine_.ip;
            if (machine_.WasStopped()) return;
            const bool isTimeToLook = count >= kFirstInstructions && count % kInstructionsBetween == 0;
            if ((isPending || isTimeToLook) && MustStop()) return;
        }
    }

    // Restores the graphics state, so that an interrupted instruction can be executed again.
    void Undo() { machine_.State() = machine_.stateBefore; }

private:
    void Enter(PDContentPos position) {
        position_ = position;
        machine_.segment = machine_.list.Segment(position.segment);
        start_ = machine_.segment->code.data();
        end_ = start_ + machine_.segment->code.size();
        instruction_ = machine_.ip = start_ + position.offset;
    }

    bool MustStop() {
        return machine_.slice.IsLate() || PDContentMachinePollCancel(&machine_, false) ||
               machine_.slice.MustYield();
    }

    PDContentMachine& machine_;
    PDContentMachine* outer_;
    PDContentPos& position_; // the purge procedure does not free the segment at this position
    const bool canBeInterrupted_ = machine_.HasFlag(kRunArriving);
    const uint8_t *start_, *end_;
    const uint8_t* instruction_; // the next instruction, or the current one while it is executed
};

} // namespace

void PDContentExecute(PDContentMachine* machine, PDContentPos* position, PDWork runFlags, bool polling) {
    Execution execution(machine, position, runFlags, polling);
    try {
        execution.Run();
    } catch (const RTError& error) {
        PDContentMachineAbortContinuation(machine);
        if (error.code == kErrorNotThereYet) execution.Undo();
        throw;
    }
}
