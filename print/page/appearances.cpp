#include "print/page/appearances.h"

#include "content/replay.h"
#include "content/work_limit.h"
#include "docmodel/errors.h"
#include "objects/containers.h"

void print::ForEachPrintedAppearance(PDPage* page, const PDContentMachine* ofPage,
                                     const std::function<void(PDAnnot, PDContentMachine*)>& procedure) {
    const PDSharedWork ofAll;
    for (int32_t i = 0; i < PDPageGetNumAnnots(page); i++) {
        const PDAnnot annot = PDPageGetAnnot(page, i);
        LumObj form;
        if (!PDAnnotIsValid(annot)) continue;
        if ((PDAnnotGetFlags(annot) & (kAnnotPrint | kAnnotHidden)) != kAnnotPrint) continue;
        if (!PDAnnotGetAppearance(annot, &form)) {
            if (PDAnnotLacksAppearance(annot) && ofPage->errorProc)
                ofPage->errorProc(ofPage->errorData, kErrorNoAppearance, nullptr);
            continue;
        }

        LumObj resources = LumDictGet(form, atom::Resources);
        if (LumObjIsNull(resources)) resources = PDPageGetLumResources(page);
        const std::unique_ptr<PDContentMachine> machine(
            PDContentMachineNew(ofPage->lumDoc, ofPage->serial, ofPage->fonts, form, resources));
        PDContentMachineSetErrorProc(machine.get(), ofPage->errorProc, ofPage->errorData);
        PDContentMachineBeginReplay(machine.get(), ofPage->file);
        PDContentMachineCompile(machine.get());
        procedure(annot, machine.get());
    }
}
