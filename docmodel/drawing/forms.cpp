// Runs forms and glyph procedures on their own, without the page that uses them.
#include "docmodel/drawing/forms.h"

#include "docmodel/drawing/page_contents.h"
#include "docmodel/records.h"
#include "objects/containers.h"

// Builds a content machine for a single form and runs it with the fonts and the file of the form's
// document. The document is validated before its fields are read, and the file is filled into a
// copy of the setup, so the caller's setup stays unchanged. Drawing and running with a procedure
// both destroy their machine on return, while an acquired context lives on until it is released.
PDMachinePtr PDLumObjNewMachine(LumObj form, LumObj resources, const PDRunSetup& setup) {
    PDDoc* doc = PDDocOf(LumObjGetDoc(form));
    PDDocValidate(doc); // a plug-in can open a file without the document model
    PDMachinePtr machine(PDContentMachineNew(doc->lumDoc, doc->serialNumber, doc->fonts, form, resources));
    PDRunSetup withFile = setup;
    withFile.file = doc->file;
    PDContentMachineAttach(machine.get(), withFile);
    return machine;
}

// The caller owns the result and must pass it to PDLumObjReleaseContext.
PDContentMachine* PDLumObjAcquireContext(LumObj form, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                                         PDPollProc cancel, RTWord cancelData) {
    return PDLumObjNewMachine(form, {},
                              {.cancel = cancel,
                               .cancelData = cancelData,
                               .port = port,
                               .textServer = textServer,
                               .scale = zoom})
        .release();
}

void PDLumObjReleaseContext(PDContentMachine* machine) { PDContentMachineDestroy(machine); }

void PDLumObjDraw(LumObj form, DRWPort* port, FSTextServer* textServer, Fixed zoom, const FixedRect* update,
                  PDPollProc cancel, RTWord cancelData) {
    // Takes over the raw pointer, so the machine is destroyed even if the run raises an error.
    const PDMachinePtr machine(PDLumObjAcquireContext(form, port, textServer, zoom, cancel, cancelData));
    PDContentMachineRun(machine.get(), update);
}

void PDLumObjRunWithProc(LumObj form, LumObj resources, PDElementProc procedure, RTWord clientData) {
    const PDMachinePtr machine = PDLumObjNewMachine(form, resources, {});
    // Must be set before the run starts, since the elements are delivered during it.
    PDContentMachineSetElementProc(machine.get(), procedure, clientData);
    PDContentMachineRun(machine.get(), nullptr);
}
