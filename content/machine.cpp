// Creates and destroys content machines, and returns their status. run.cpp runs them.
#include "content/machine.h"

#include "content/drawing.h"
#include "content/resources/resources.h"
#include "graphics/units.h"
#include "objects/containers.h"
#include "platform/control/clock.h"
#include "support/files/read_mode.h"

namespace {

constexpr uint64_t kPollInterval = 30; // milliseconds

// Without explicit resources, those found from the content object are used.
void Bind(PDContentMachine* machine, LumDoc* doc, int32_t serial, PDDocFonts* fonts, LumObj content,
          LumObj resources) {
    machine->resources.Set(LumObjIsNull(resources) ? PDFindResources(content) : resources);
    machine->lumDoc = doc;
    machine->serial = serial;
    machine->fonts = fonts;
    machine->contentObj = content;
}

} // namespace

// An operator that was interrupted between time slices still holds data, which only its abort
// procedure can free.
PDContentMachine::~PDContentMachine() { PDContentMachineAbortContinuation(this); }

// A reference is good only for the resources version under which it was set, unless it is marked
// for any resources. The index refers to the machine's current segment, so the reference must come
// from that segment.
PDXObjectRec* PDContentMachine::XObject(const PDXObjectRef* ref) const {
    const bool isValid =
        ref->resources == resources.Version() || ref->resources == PDXObjectRef::kAnyResources;
    if (ref->record < 0 || !isValid) return nullptr;
    return segment->xobjects[size_t(ref->record)].get();
}

// Appends the record and never replaces one, so a reference that is set again leaves its former
// record in the segment.
PDXObjectRec* PDContentMachine::SetXObject(PDXObjectRef* ref, std::unique_ptr<PDXObjectRec> record) {
    segment->xobjects.push_back(std::move(record));
    ref->record = int32_t(segment->xobjects.size() - 1);
    ref->resources = resources.Version();
    return segment->xobjects.back().get();
}

PDContentMachine* PDContentMachineNew(LumDoc* doc, int32_t serial, PDDocFonts* fonts, LumObj content,
                                      LumObj resources) {
    // The machine is held by a smart pointer until the end, so an error raised during the setup
    // frees it. The states and tools must be in place before PDDrawStateInit. The caller owns the
    // result and must pass it to PDContentMachineDestroy.
    auto machine = std::make_unique<PDContentMachine>();
    machine->ownStates = std::make_unique<PDDrawStateStack>();
    machine->states = machine->ownStates.get();
    machine->ownTools = std::make_unique<PDRunTools>();
    machine->tools = machine->ownTools.get();
    Bind(machine.get(), doc, serial, fonts, content, resources);
    PDDrawStateInit(machine.get());
    return machine.release();
}

void PDContentMachineDestroy(PDContentMachine* machine) { delete machine; }

// Reuses the machine with its state stack and tools. The reset and the discarding of the list come
// before Bind, while the machine still refers to the old document and content.
void PDContentMachineRestart(PDContentMachine* machine, LumDoc* doc, int32_t serial, PDDocFonts* fonts,
                             LumObj content, LumObj resources) {
    PDContentMachineReset(machine);
    PDContentDiscardList(machine);
    machine->changedRect = kEmptyRect16;
    Bind(machine, doc, serial, fonts, content, resources);
}

// Call this before setting an element or word procedure, because it clears the client. The error
// procedure is left as it was.
void PDContentMachineAttach(PDContentMachine* machine, const PDRunSetup& setup) {
    machine->file = setup.file;
    machine->progressiveFile = setup.file && RTFileIsServed(setup.file);
    machine->cancel = {setup.cancel, setup.cancelData};
    machine->slice = PDTimeSlice(setup.tickBudget, {setup.yield, setup.yieldData});
    machine->port = setup.port;
    machine->textServer = setup.textServer;
    // The update rectangle takes precedence over the clip rectangle. Without either, the whole
    // plane is updated.
    const Rect16* area = setup.updateRect ? setup.updateRect : setup.clipRect;
    machine->updateRect = area ? *area : kWholePlane;
    machine->origin = setup.origin;
    machine->initialMatrix = setup.matrix ? *setup.matrix : DoubleMatrix();
    machine->greekScale = setup.port ? DRWOnDevice(setup.port, setup.scale) : setup.scale;
    machine->flags = setup.flags;
    machine->client = {};
    machine->canceled = machine->stopRequested = false;
    // A pending erase survives only if a run is under way and the new flags still ask for erasing.
    // This test needs the flags assigned above.
    if (machine->runState == PDContentMachine::RunState::Idle || !machine->HasFlag(kRunErase))
        machine->pendingErase.reset();
}

void PDContentMachineSetStop(PDContentMachine* machine, int32_t xobjectIndex) {
    machine->xobjectStop.Set(xobjectIndex);
}

void PDContentMachineResetImageTime(PDContentMachine* machine) { machine->xobjectStop.ResetImageTime(); }

void PDContentMachineSetErrorProc(PDContentMachine* machine, PDContentErrorProc procedure,
                                  RTWord clientData) {
    machine->errorProc = procedure;
    machine->errorData = clientData;
}

void PDContentMachineSetElementProc(PDContentMachine* machine, PDElementProc procedure, RTWord clientData) {
    // Replacing the whole structure also removes a word procedure set before, which keeps at most
    // one of the two set.
    machine->client = {.element = procedure, .data = clientData};
}

void PDContentMachineSetWordProc(PDContentMachine* machine, PDWordProc procedure, RTWord clientData) {
    machine->client = {.word = procedure, .data = clientData};
}

PDContentStatus PDContentMachineGetStatus(const PDContentMachine* machine) {
    return {.finished = machine->runState == PDContentMachine::RunState::Finished,
            .waiting = machine->waiting,
            .canceled = machine->canceled,
            .graphicsError = machine->graphicsError,
            .marks = machine->changedRect,
            .marksKnown = machine->boxesKnown,
            .compiled = machine->compiled,
            .xobjects = machine->xobjectCount,
            .reachedStop = machine->xobjectStop.WasReached(),
            .drewStop = machine->xobjectStop.WasDrawn()};
}

const PDDrawState& PDContentMachineGetState(PDContentMachine* machine) { return machine->State(); }

void* PDContentMachineGetTextState(PDContentMachine* machine, int32_t element) {
    // Offsets have 16 bits, but instructions are read as signed numbers. An offset of 40000 may
    // arrive as -25536, and the cast turns it back into 40000.
    return machine->segment->At<void>(uint16_t(element));
}

uint8_t* PDContentMachineGetFont(PDContentMachine* machine, int32_t offset) {
    return machine->segment->strings.data() + uint16_t(offset);
}

PDXObjectRec* PDContentMachineGetGState(PDContentMachine* machine, int32_t element) {
    // The result is null if the reference has no record, or one that was made with other
    // resources.
    return machine->XObject(machine->segment->At<PDXObjectRef>(uint16_t(element)));
}

RTBool PDContentReport(PDContentMachine* machine, RTErrorCode code, const char* text) {
    if (!machine || !machine->errorProc) Raise(code);
    return machine->errorProc(machine->errorData, code, text);
}

void PDContentReportSimplified(PDContentMachine* machine, RTErrorCode code, const char* text) {
    // The error procedure is tested first because PDContentReport would raise the problem without
    // one. Unlike there, the machine must not be null.
    if (machine->errorProc && !machine->Does(PDWork::Words)) PDContentReport(machine, code, text);
}

bool PDContentMachinePollCancel(PDContentMachine* machine, bool forced) {
    // Since the time is shared, a poll by the machine of a form also delays the next poll of the
    // page that runs it.
    static uint64_t lastPoll = 0; // for all machines together
    if (!machine->polling || !machine->cancel.procedure) return false;
    if (!forced) {
        const uint64_t now = platform::Milliseconds();
        // After a poll at 1000 ms, a call at 1029 returns false without asking, and a call at 1030
        // asks again. Forced calls neither check nor update this time.
        if (now - lastPoll < kPollInterval) return false;
        lastPoll = now;
    }
    // Once the client has canceled, its procedure is not called again until PDContentMachineAttach
    // clears the flag.
    if (!machine->canceled && machine->cancel()) machine->canceled = true;
    return machine->canceled;
}

void PDContentMachineAbortContinuation(PDContentMachine* machine) {
    const PDContinuation continuation = machine->continuation;
    // The continuation is cleared before its procedure is called, so that the data cannot be freed
    // twice, even if the procedure raises an error or gets here again. Without an operator in
    // progress, the call does nothing.
    machine->continuation = {};
    if (continuation.abort) continuation.abort(machine, continuation.data);
}
