// The operator Do, which draws images and forms.
#include "content/draw/culling.h"
#include "content/draw/images.h"
#include "content/draw/operators.h"
#include "content/draw/port_state.h"
#include "content/nested_run.h"
#include "objects/containers.h"

#include <string>

namespace {

std::unique_ptr<PDXObjectRec> PDImageXObjectSetUp(PDContentMachine* machine, LumObj stream) {
    auto image = std::make_unique<PDImageRec>();
    const RTErrorCode error = RTTryRead([&] {
        PDImageReadDict(image.get(), LumStreamDict(stream), false, machine->resources.Dict(), machine);
    });
    if (!error) return image;
    if (error != kContentBadImage) PDContentReport(machine, error);
    PDContentReport(machine, kContentBadImage);
    return nullptr;
}

RTAtom SubtypeOf(LumObj stream) {
    for (const RTAtom key : {atom::Subtype2, atom::Subtype}) {
        const LumObj subtype = LumDictGetOfType(stream, key, kLumName);
        if (!LumObjIsNull(subtype)) return LumNameValue(subtype);
    }
    return kNoAtom;
}

// Creates the record of the XObject with this name. Reports a problem and returns null if there is no such
// XObject, or if it is an image with an invalid dictionary.
std::unique_ptr<PDXObjectRec> PDDrawXObjectRecord(PDContentMachine* machine, RTAtom name) {
    const LumObj stream = PDContentMachineGetResource(machine, atom::XObject, name);
    if (!LumObjIs(stream, kLumStream)) {
        PDContentReportMissing(machine, kContentXObjectMissing, atom::XObject, name);
        return nullptr;
    }
    const RTAtom subtype = SubtypeOf(stream);
    std::unique_ptr<PDXObjectRec> record =
        subtype == atom::Image ? PDImageXObjectSetUp(machine, stream) : std::make_unique<PDXObjectRec>();
    if (!record) return nullptr;
    record->kind = subtype;
    record->name = name;
    record->object = stream;
    if (subtype == atom::Form) {
        if (!PDAcquire<PDForm>(stream, machine))
            PDContentReport(machine, kContentFormUndecoded, RTAtomGetString(name));
    } else if (subtype != atom::Image && subtype != atom::PS) {
        PDContentReport(machine, kContentXObjectSubtype, RTAtomGetString(subtype));
    }
    return record;
}

void ClipTo(DRWPort* port, const DoubleBox& box) {
    DRWNewPath(port);
    DRWMoveTo(port, {box.left, box.bottom});
    DRWLineTo(port, {box.right, box.bottom});
    DRWLineTo(port, {box.right, box.top});
    DRWLineTo(port, {box.left, box.top});
    DRWClosePath(port);
    DRWClip(port);
}

// The progress of running a form, which can take several time slices.
struct FormRun {
    FormRun(PDContentMachine* machine, PDRsrcRef<PDForm> decoded)
        : form(std::move(decoded)), run(*form->machine, *machine, form->usesCallerResources) {}

    PDRsrcRef<PDForm> form;
    PDNestedRun run;
    PDContentPos position;
    int32_t portLevel = 0;
};

std::unique_ptr<FormRun> BeginForm(PDContentMachine* machine, LumObj stream) {
    PDRsrcRef<PDForm> form = PDAcquire<PDForm>(stream, machine);
    if (!form) return nullptr;
    if (form->machine->executing) { // the form draws itself
        PDContentReport(machine, kContentReentered);
        return nullptr;
    }
    machine->tools->work.Spend(PDWorkLimit::OfRepetition(form->work));
    auto begun = std::make_unique<FormRun>(machine, std::move(form));
    PDDrawState& state = begun->run.State();
    state.noCullDepth++;
    state.seeThrough.BeginForm();
    if (machine->IsDrawing()) {
        begun->portLevel = DRWCurrentGStateLevel(machine->port);
        DRWGSave(machine->port);
    }
    PDDrawConcat(machine, state, begun->form->matrix);
    if (machine->IsDrawing()) ClipTo(machine->port, begun->form->box);
    return begun;
}

// Draws a form, or passes its text or elements to the client.
void PDDrawRunForm(PDContentMachine* machine, LumObj stream) {
    const PDWork mode =
        machine->IsDrawing() ? PDWork::Draw : machine->runFlags & (PDWork::Words | PDWork::Elements);
    if (mode == PDWork::Nothing) return;
    if (!machine->continuation.abort) {
        std::unique_ptr<FormRun> begun = BeginForm(machine, stream);
        if (!begun) return;
        machine->continuation = {begun.release(),
                                 [](PDContentMachine*, void* data) { delete static_cast<FormRun*>(data); }};
    }
    auto* form = static_cast<FormRun*>(machine->continuation.data);
    bool isOver = false;
    const RTErrorCode error = RTTry([&] {
        isOver = form->run.Continue(&form->position, mode);
        if (isOver) form->run.End();
    });
    if (!error && !isOver) return;
    if (machine->IsDrawing()) PDRestorePort(machine->port, form->portLevel);
    // The form cannot be continued after an error, because the port has lost the form's matrix and clip. If
    // data of the file has not arrived yet, the form is later drawn again from its start.
    PDContentMachineAbortContinuation(machine);
    if (RTIsTransient(error) || error == kErrorListFull) Raise(error);
    if (error) PDContentReport(machine, error); // the rest of the form is lost
}

void Draw(PDContentMachine* machine, PDXObjectRec* xobject) {
    const bool isBegun = machine->continuation.abort != nullptr;
    if (!isBegun && machine->HasFlag(kRunUpdateRects)) PDDrawUpdateRectsAdd(machine, xobject->box);
    if (!isBegun && !PDDrawIsVisible(machine, xobject->box)) return;
    if (xobject->kind == atom::Image) return PDDrawImage(machine, static_cast<PDImageRec*>(xobject));
    if (xobject->kind != atom::Form) return;
    PDDrawFlushErase(machine);
    PDDrawRunForm(machine, xobject->object);
}

void ExecuteXObject(PDContentMachine* machine, PDXObjectRef* ref, uint16_t element) {
    PDXObjectRec* xobject = machine->XObject(ref);
    if (!xobject) {
        auto made = PDDrawXObjectRecord(machine, ref->name);
        if (!made) return machine->xobjectStop.TakeBack();
        xobject = machine->SetXObject(ref, std::move(made));
        PDBoundsOfXObject(machine, xobject);
    } else if (machine->Does(PDWork::Boxes) && !machine->continuation.abort) {
        PDBoundsOfXObject(machine, xobject);
    }
    if (!machine->continuation.abort) PDContentReportElement(machine, kElementXObject, element);
    if (machine->IsDrawing()) return Draw(machine, xobject);
    if (machine->Does(PDWork::Words) && xobject->kind == atom::Form && !machine->stopRequested)
        PDDrawRunForm(machine, xobject->object);
}

void DoXObject(PDContentMachine* machine, PDOperator) {
    const uint16_t element = uint16_t(machine->NextInt16());
    auto* ref = machine->segment->At<PDXObjectRef>(element);
    if (machine->IsDrawing() && machine->HasFlag(kRunSkipXObjects)) return;
    const bool goesOn = machine->continuation.abort != nullptr;
    if (!goesOn && !machine->xobjectStop.Admit()) return;

    if (!PDDrawIsRangeStop(machine)) return ExecuteXObject(machine, ref, element);

    // This is the last XObject to be drawn for now, and its data may not have arrived yet. That is not an
    // error, because the page will be run again to draw this XObject.
    const RTErrorCode error = RTTry([&] { ExecuteXObject(machine, ref, element); });
    if (machine->xobjectStop.IsHere())
        machine->xobjectStop.SetReached(!error && !machine->continuation.abort);
    if (error && error != kErrorNotThereYet) Raise(error);
}

} // namespace

void PDSetXObjectOperators() { PDContentSetExecute({{op::XObject, DoXObject}}); }
