#include "print/resources/resources.h"

#include "docmodel/resources/resource_tree.h"
#include "print/fonts/fonts.h"
#include "print/job/survey.h"

namespace print {
namespace {

// A category of resources. It has a name in the resource tree (`inTree`), a name in the parameters of
// functions such as WriteReference (`kind`), and a name in the PostScript (`written`).
struct Category {
    RTAtom inTree, kind, written;
};
constexpr Category kCategories[] = {
    {atom::ColorSpace, atom::ColorSpace, atom::ColorSpace},
    {atom::XObject, atom::Form, atom::Form},
    {atom::ExtGState, atom::ExtGState, atom::ExtGState},
    {atom::Pattern, atom::Pattern, atom::Pattern},
    {atom::SpotFunction, atom::SpotFunction, atom::Function},
    {atom::TransferFunction, atom::Function, atom::Function},
    {atom::TintTransform, atom::Function, atom::Function},
    {atom::BG, atom::Function, atom::Function},
    {atom::UCR, atom::Function, atom::Function},
    {atom::HT, atom::HT, atom::Halftone},
};

const Category* Find(RTAtom Category::*field, RTAtom name) {
    for (const Category& category : kCategories)
        if (category.*field == name) return &category;
    return nullptr;
}

void WriteValue(const PageJob& job, LumObj object, RTAtom kind, Place place) {
    switch (kind) {
    case atom::ColorSpace: return WriteColorSpace(job, object);
    case atom::Form: return WriteForm(job, object);
    case atom::ExtGState: return WriteGraphicsState(job, object);
    case atom::Pattern: return WritePattern(job, object);
    case atom::Function:
    case atom::SpotFunction: return WriteFunction(job, object, kind == atom::SpotFunction, place);
    case atom::HT: return WriteHalftone(job, object, place);
    }
}

// Whether a form is drawn, as far as this is known. A form that a page never draws is not defined in the
// setup of this page, because its faults would be reported to the user.
bool IsDrawn(const PageJob& job, LumObj form) {
    const Survey* survey = Survey::Of(job.tree);
    return !survey || !survey->page || survey->page->usage.DrawsForm(form);
}

// Whether a resource can be defined in a setup of the print job, so that pages can refer to it by name. For
// example, returns false if a color space is damaged. Writing it would raise an error, and an error in a
// setup ends the whole job.
bool CanDefine(const PageJob& job, LumObj object, RTAtom kind) {
    switch (kind) {
    case atom::ColorSpace: return bool(DecodeColorSpace(job, object));
    case atom::Form:
        return IsReusableForm(object, job.tree) && IsDrawn(job, object) &&
               PDAcquire<PDForm>(object, job.machine);
    case atom::Pattern: return bool(DecodePattern(job, object));
    case atom::Function:
    case atom::SpotFunction: return CanWriteFunction(job, object);
    case atom::HT: return job.params.halftones && CanWriteHalftone(job, object);
    default: return true;
    }
}

bool HasName(LumObj object) { return LumObjIsIndirect(object) && !LumObjIs(object, kLumName); }

void Define(const PageJob& job, LumObj object, const Category& category) {
    if (!HasName(object) || LumObjIsNull(object) || !CanDefine(job, object, category.kind)) return;
    WriteNameOf(job.stm, object);
    WriteValue(job, object, category.kind, Place::Definition);
    PSPrintf(job.stm, "/%a defineRes pop\n", category.written);
    if (Survey* survey = Survey::Of(job.tree)) survey->NoteDefined(object);
}

} // namespace

// Whether the PostScript can refer to `object` by its name, because the setup of the document or of the
// current page has defined it as a resource.
//
// In each of these cases, the client has to define the resources, so all resources of `job.tree` count as
// defined:
// - PDDocPrintPages is not running.
// - PDPrintParams::resources is kResourcesNowhere.
bool IsDefined(const PageJob& job, LumObj object, RTAtom kind) {
    if (!HasName(object) || !job.tree) return false;
    const Category* category =
        Find(&Category::inTree, PDResGetCategoryName(PDResFromLumObj(object, job.tree)));
    if (!category || category->kind != kind) return false;
    const Survey* survey = Survey::Of(job.tree);
    return !survey || job.params.resources == kResourcesNowhere || survey->IsDefined(object);
}

void WriteReference(const PageJob& job, LumObj object, RTAtom kind) {
    if (!IsDefined(job, object, kind)) return WriteValue(job, object, kind, Place::Anywhere);
    WriteNameOf(job.stm, object);
    PSPrintf(job.stm, "/%a findRes ", Find(&Category::kind, kind)->written);
}

} // namespace print

void PDPageEmitResourceDef(LumObj object, RTAtom category, PDDoc* doc, RTStm* stm,
                           const PDPrintParams* params, PDContentMachine* machine, PDResTree* tree) {
    using namespace print;
    const PageJob job = {stm, *params, tree, machine};
    if (category == atom::Font) return DefineType3Font(job, PDDocGetFont(PDDocGetFonts(doc), object));
    if (const Category* known = Find(&Category::inTree, category)) Define(job, object, *known);
}
