/*
 * Goes through the annotations of a page and compiles the appearance of each printable one in an
 * interpreter of its own, which gets the document, fonts and error procedure of the page's
 * interpreter. The caller's procedure then receives the interpreter with the rectangle and matrix.
 * An error in one annotation is reported and costs only that annotation, except kErrorListFull,
 * which ends the loop.
 */
#include "print/page/appearances.h"

#include "content/replay.h"
#include "content/work_limit.h"
#include "docmodel/errors.h"
#include "objects/containers.h"

namespace print {

// Returns an interpreter with the compiled appearance of `annot`, or null if there is nothing to print.
static std::unique_ptr<PDContentMachine> Compile(PDPage* page, PDContentMachine* ofPage, PDAnnot annot) {
    LumObj form;
    if (!PDAnnotIsValid(annot)) return nullptr;
    // Print must be set and Hidden clear: with both set, the masked value differs from
    // kAnnotPrint.
    if ((PDAnnotGetFlags(annot) & (kAnnotPrint | kAnnotHidden)) != kAnnotPrint) return nullptr;
    if (!PDAnnotGetAppearance(annot, &form)) {
        if (PDAnnotLacksAppearance(annot) && ofPage->errorProc)
            ofPage->errorProc(ofPage->errorData, kErrorNoAppearance, nullptr);
        return nullptr;
    }

    LumObj resources = LumDictGet(form, atom::Resources);
    // A form without resources of its own uses those of the page.
    if (LumObjIsNull(resources)) resources = PDPageGetLumResources(page);
    std::unique_ptr<PDContentMachine> machine(
        PDContentMachineNew(ofPage->lumDoc, ofPage->serial, ofPage->fonts, form, resources));
    PDContentMachineSetErrorProc(machine.get(), ofPage->errorProc, ofPage->errorData);
    PDContentMachineBeginReplay(machine.get(), ofPage->file);
    PDContentMachineCompile(machine.get());
    return machine;
}

void ForEachPrintedAppearance(PDPage* page, PDContentMachine* ofPage,
                              const std::function<void(const PrintedAppearance&)>& procedure) {
    const PDSharedWork ofAll;
    for (int32_t i = 0; i < PDPageGetNumAnnots(page); i++) {
        std::unique_ptr<PDContentMachine> machine;
        PrintedAppearance appearance;
        const RTErrorCode error = RTTryRead([&] {
            const PDAnnot annot = PDPageGetAnnot(page, i);
            machine = Compile(page, ofPage, annot);
            if (!machine) return;
            PDAnnotGetRect(annot, &appearance.rect);
            PDAnnotGetAppearanceMatrix(annot, &appearance.matrix);
        });
        if (error == kErrorListFull) Raise(error); // all appearances together need too much work
        if (error) PDContentReport(ofPage, error);
        if (error || !machine) continue;
        appearance.machine = machine.get();
        // Called outside RTTryRead, so that an error in writing is not taken for a damaged
        // annotation. The interpreter dies at the end of this pass, so `procedure` must not keep
        // the pointer.
        procedure(appearance);
    }
}

} // namespace print
