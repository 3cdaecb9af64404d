// A run of a content stream: compiles what is not in the display list yet, and executes the list.
//
// A slice ends at its deadline, when the yield procedure returns true, or where data of the file is missing.
// The next slice continues from there. An error in the content ends the run after everything before it was
// executed.
#include "content/drawing.h"
#include "content/replay.h"
#include "content/resources/resources.h"
#include "objects/containers.h"
#include "support/files/read_mode.h"

#include <utility>

namespace {

using RunState = PDContentMachine::RunState;

constexpr uint32_t kCompilingPriority = 5;
constexpr uint32_t kExecutingPriority = 1;

// Frees the executed part of the display list. The next run has to compile the content again.
RTBool PDContentMachinePurgeProc(int32_t, RTWord clientData) {
    auto* machine = reinterpret_cast<PDContentMachine*>(clientData);
    if (machine->HasFlag(kRunKeepList)) return false;
    return machine->list.Purge(machine->executedTo.segment);
}

class PurgeRegistration {
public:
    explicit PurgeRegistration(PDContentMachine* machine) : machine_(reinterpret_cast<RTWord>(machine)) {
        MemRegisterClientCallback(PDContentMachinePurgeProc, machine_,
                                  machine->compiled ? kExecutingPriority : kCompilingPriority);
    }
    ~PurgeRegistration() { MemUnregisterClientCallback(PDContentMachinePurgeProc, machine_); }

private:
    RTWord machine_;
};

// Called by the port while it draws. Counts the work, and returns whether the port must stop drawing.
RTBool CountDrawing(RTWord data) {
    auto* tools = reinterpret_cast<PDRunTools*>(data);
    // Spend raises an error if the limit is exceeded. The error must not pass through the port, so this
    // function only stops the drawing. The next call of Spend raises the error again.
    if (RTTry([=] { tools->work.Spend(kDRWWorkBetweenCalls); })) return true;
    PDContentMachine* machine = tools->executing;
    return machine && (machine->canceled || PDContentMachinePollCancel(machine, false));
}

// Counts the work of decoding streams, and calls the cancel procedure, because a single stream can take
// seconds.
class CountDecoding : public PDDecodingWork {
public:
    explicit CountDecoding(PDContentMachine* machine)
        : PDDecodingWork(&machine->tools->work), machine_(machine) {}

    void Count(int64_t bytes) override {
        PDDecodingWork::Count(bytes);
        if (PDContentMachinePollCancel(machine_, false)) Raise(kContentCanceled);
    }

private:
    PDContentMachine* const machine_;
};

PDWork RunFlags(const PDContentMachine* machine) {
    PDWork flags = PDWork::Nothing;
    if (machine->port) flags |= PDWork::Draw | PDWork::Boxes | PDWork::Marks;
    if (!machine->boxesKnown) flags |= PDWork::Boxes | PDWork::Marks;
    if (machine->client.word) {
        flags |= PDWork::Words;
    } else if (machine->client.element) {
        flags |= PDWork::Elements;
    }
    if (machine->HasFlag(kRunCollectFonts)) flags |= PDWork::Fonts;
    return flags;
}

void OpenContents(PDContentMachine* machine) {
    PDCompiler& compiler = machine->compiler;
    if (compiler.contents.IsOpen()) return;
    if (compiler.opened) return compiler.contents.GoTo(compiler.resumeAt);
    // The default spaces are loaded first, because this raises an error if the resources have not arrived
    // yet. OpenContents is then called again later. If the contents were already open, their first operators
    // would be compiled twice.
    PDContentMachineLoadDefaultSpaces(machine);
    compiler.contents.Open(machine->contentObj, &machine->tools->work);
    compiler.opened = true;
    machine->compiled = !compiler.contents.IsOpen();
}

void Work(PDContentMachine* machine, const FixedRect* area) {
    if (machine->HasFlag(kRunCollectFonts)) PDContentMachineFontPrepass(machine);
    if (machine->runState == RunState::Idle) {
        if (machine->HasFlag(kRunCollectFonts)) machine->tools->fontUsage.Clear();
        if (machine->HasFlag(kRunCollectType0)) machine->tools->fontUsage.ClearJapanese();
        machine->tools->work.Begin(machine->file);
        PDDrawBegin(machine, area);
        machine->runState = RunState::Running;
    }
    PurgeRegistration purge(machine);
    const PDWork runFlags = RunFlags(machine);
    const auto isExecuted = [&] { return machine->executedTo == machine->list.End(); };
    for (;;) {
        // If the content has an error, everything before it is executed first. If the time slice ends before
        // that is done, `error` is lost, and a later slice finds the error again.
        RTErrorCode error = 0;
        if (!machine->compiled && isExecuted()) {
            OpenContents(machine);
            if (!machine->compiled) error = PDContentParseStep(machine);
        }
        PDContentExecute(machine, &machine->executedTo, runFlags, true);
        if (error && isExecuted()) Raise(error);
        if (machine->compiled && isExecuted()) break;
        if (machine->WasStopped() || machine->slice.IsLate() || machine->slice.MustYield()) return;
    }
    machine->tools->work.Spend(0); // raises an error if painting the last element exceeded the limit
    machine->runState = RunState::Finished;
    const bool hasAllXObjects = !machine->HasFlag(kRunSkipXObjects) && !machine->xobjectStop.IsSet();
    machine->boxesKnown |= hasAllXObjects && (runFlags & PDWork::Boxes) == PDWork::Boxes;
    if (std::exchange(machine->compiler.unknown, 0) > 1) PDContentReport(machine, kContentManyUnknown);
}

void Rewind(PDContentMachine* machine) {
    PDContentMachineAbortContinuation(machine);
    machine->states->Reset();
    machine->runState = RunState::Idle;
    machine->executedTo = {};
    if (machine->list.IsPurged()) PDContentDiscardList(machine);
}

} // namespace

void PDDrawCountWork(const PDContentMachine* machine, DRWPort* port) {
    DRWSetCancelProc(port, CountDrawing, reinterpret_cast<RTWord>(machine->tools));
}

void PDContentDiscardList(PDContentMachine* machine) {
    machine->list.Clear();
    machine->compiledWith.clear();
    machine->executedTo = {};
    machine->compiler = PDCompiler();
    machine->compiled = machine->boxesKnown = false;
    machine->xobjectCount = 0;
}

void PDContentMachineRun(PDContentMachine* machine, const FixedRect* area) {
    const bool onlyXObjects = machine->HasFlag(kRunUpdateRects) && !machine->HasFlag(kRunSkipXObjects);
    if (onlyXObjects && machine->compiled && machine->xobjectCount == 0)
        machine->runState = RunState::Finished;
    if (machine->runState == RunState::Finished) return;

    machine->slice.Begin();
    const bool raises = machine->HasFlag(kRunArriving);
    RTErrorCode error = RTTry([&] {
        const RTReadMode mode(machine->file, raises ? RTReadMode::RaiseNotThereYet : RTReadMode::Wait);
        CountDecoding decoding(machine);
        PDDrawCountWork(machine, machine->port);
        Work(machine, area);
    });
    DRWSetCancelProc(machine->port, nullptr, 0);
    if (error == kContentCanceled) error = 0;
    if (error == kContentTooMuchData) error = kErrorListFull;

    machine->waiting = raises && error == kErrorNotThereYet;
    if (machine->port && machine->runState != RunState::Idle) PDDrawFlushErase(machine);
    if (machine->waiting) return;
    if (error || machine->WasStopped() || machine->runState == RunState::Finished) PDDrawEnd(machine);
    if (error) PDContentDiscardList(machine);
    if (error || machine->WasStopped()) Rewind(machine);
    if (error) Raise(error);
}

void PDContentMachineCompile(PDContentMachine* machine) {
    const RTErrorCode error = RTTry([&] {
        const RTReadMode mode(machine->file, RTReadMode::Wait);
        while (!machine->compiled) {
            OpenContents(machine);
            if (machine->compiled) break;
            if (const RTErrorCode fault = PDContentParseStep(machine)) Raise(fault);
        }
    });
    if (!error) return;
    PDContentDiscardList(machine);
    Raise(error);
}

void PDContentMachineReset(PDContentMachine* machine) {
    Rewind(machine);
    machine->savedPort.Forget(); // the port may be deleted by now
    machine->xobjectStop.Reset();
}
