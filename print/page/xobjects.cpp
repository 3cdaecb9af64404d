// Writes images and forms, for the operators Do and BI. PostScript XObjects are omitted, because no code from
// a document may run on the printer.
#include "content/nested_run.h"
#include "print/images/images.h"
#include "print/job/survey.h"
#include "print/page/content_writer.h"
#include "print/page/opi.h"
#include "print/resources/resources.h"

namespace print {
namespace {

void WriteFormClip(RTStm* stm, LumObj stream, const DoubleBox& box) {
    if (Fixed corners[8]; ReadOPIPosition(stream, corners)) {
        for (int i = 0; i < 8; i += 2) PSPrintf(stm, "%f %f %s ", corners[i], corners[i + 1], i ? "l" : "m");
        PSPrintf(stm, "W n\n");
        return;
    }
    for (const double number : {box.left, box.bottom, box.right - box.left, box.top - box.bottom})
        PSWriteDoubleSpace(stm, number);
    PSPrintf(stm, "rectclip\n");
}

// Whether text of a form could be wrong or missing if its definition on the printer is called now. A form can
// show text without selecting a font. This text then appears in the current font, but has the codes of the
// document. If the current font has other codes on the printer, the glyphs are wrong. If the page has
// selected no font, the text is missing. In a procedure, the current font can be that of its caller.
bool MayNeedFont(const PageJob& job, bool inProcedure) {
    const Survey* survey = Survey::Of(job.tree);
    if (!survey || !survey->definesTextWithoutFont) return false;
    const uint16_t font = job.machine->State().fontIndex;
    return font == kNoFont ? !inProcedure
                           : survey->PrinterCodesOf(PDDocFontsGet(job.machine->fonts, font)) != nullptr;
}

} // namespace

void ContentWriter::WriteXObject(PDOperator code) {
    PDContentMachine* machine = job_.machine;
    ExecuteFirst(machine, code); // looks up the name of the XObject
    const PDXObjectRef* ref = machine->NextRecord<PDXObjectRef>();
    PDXObjectRec* xobject = machine->XObject(ref);
    if (!xobject || (xobject->kind != atom::Image && xobject->kind != atom::Form)) return;
    const LumObj stream = xobject->object;
    const bool hasComments = BeginOPIObject(job_.stm, stream);
    if (xobject->kind == atom::Form) {
        CallForm(stream);
    } else {
        WriteImage(job_, *static_cast<PDImageRec*>(xobject), settings_.inProcedure);
    }
    if (hasComments) EndOPIObject(job_.stm);
}

void ContentWriter::CallForm(LumObj stream) {
    PDContentMachine* machine = job_.machine;
    const PDRsrcRef<PDForm> form = PDAcquire<PDForm>(stream, machine);
    if (!form) return;
    if (form->machine->executing) return void(PDContentReport(machine, kContentReentered));

    // If the job has defined the form, call this definition. It contains whole shapes, so it cannot be used
    // where they are drawn as outlines or left out.
    if (machine->State().seeThrough.IsSolid() && !MayNeedFont(job_, settings_.inProcedure) &&
        IsReusableForm(stream, job_.tree) && IsDefined(job_, stream, atom::Form)) {
        WriteReference(job_, stream, atom::Form);
        PSPrintf(job_.stm, "EF\n");
        return;
    }
    constexpr int kStatesOfForm = 2; // one of PDNestedRun, and one of PDContentMachineReplay
    RequireStates(kStatesOfForm);
    machine->tools->work.Spend(PDWorkLimit::OfRepetition(form->work));
    PDNestedRun run(*form->machine, *machine, form->usesCallerResources);
    run.State().seeThrough.BeginForm();
    PSPrintf(job_.stm, "gsave\n");
    WriteConcat(job_.stm, form->matrix);
    WriteFormClip(job_.stm, stream, form->box);
    PSPrintf(job_.stm, "beginForm\n");
    // If this content is written into a procedure, the content of the form becomes a part of that procedure.
    // The length of a procedure is limited, so `elements_` counts both contents together.
    ContentWriter content(job_.With(form->machine), {.inProcedure = settings_.inProcedure});
    content.elements_ = elements_;
    content.WriteContent();
    elements_ = content.elements_;
    PSPrintf(job_.stm, "endForm grestore\n");
}

} // namespace print
