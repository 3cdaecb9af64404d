// Builds forms and tiling patterns. Each is compiled once, in a machine of its own.
#include "content/drawing.h"
#include "content/nested_run.h"
#include "content/resources/resource_kinds.h"
#include "content/resources/resources.h"
#include "objects/containers.h"
#include "support/own_atoms.h"

#include <algorithm>
#include <string>

namespace {

void ReportNumber(PDContentMachine* machine, RTErrorCode code, int32_t number) {
    PDContentReport(machine, code, std::to_string(number).c_str());
}

// Compiles the stream of a form or pattern, and runs it once to calculate the boxes of its elements.
void Compile(PDCompiledRsrc* resource, LumObj stream, LumObj resources, bool usesCallerResources,
             PDContentMachine* caller) {
    LumGetDoubleRect(stream, atom::BBox, &resource->box);
    LumGetDoubleMatrix(stream, atom::Matrix, &resource->matrix);

    // The resource owns this machine from here on, and its destructor deletes it.
    resource->machine = new PDContentMachine;
    PDContentMachine& machine = *resource->machine;
    machine.resources.Set(resources);

    PDNestedRun run(machine, *caller, usesCallerResources);
    PDDrawState& state = run.State();
    // Read before PDDrawStateInit, which sets up the state afresh, and put back afterwards.
    const uint16_t font = state.fontIndex;
    PDDrawStateInit(&machine);
    state.fontIndex = font; // a form may use the font that the page has set
    // The compiled content is cached and can be drawn under different clips, so its boxes are
    // measured without one.
    state.clipBox = state.clipBounds = kWholePlane;
    if (!usesCallerResources) PDContentMachineLoadDefaultSpaces(&machine);
    PDContentMachineCompileAll(&machine, stream, &resource->work);
    run.Measure(PDWork::Boxes);
    run.End();
}

} // namespace

PDCompiledRsrc::~PDCompiledRsrc() { delete machine; }

// A form with its own resources fits every caller. Otherwise, each name that was looked up while
// compiling must lead to the same object in the caller's resources. If P1 was object 12 then and
// is object 15 for this caller, the result is false, and the cache builds the form again or makes
// a copy.
bool PDForm::Fits(const PDContentMachine* caller) const {
    return !usesCallerResources || std::ranges::all_of(machine->compiledWith, [=](const auto& each) {
        const auto& [category, name] = each.first;
        return LumObjEqual(PDContentMachineGetResource(caller, category, name), each.second);
    });
}

std::unique_ptr<PDRsrc> PDFormBuild(LumObj object, RTAtom, PDContentMachine* machine) {
    const int32_t type = LumDictGetInteger(object, atom::FormType, 1);
    // The cache keeps the null result, so later uses of the same form do not report the number
    // again while that entry stays current.
    if (type != 1) {
        ReportNumber(machine, kContentFormType, type);
        return nullptr;
    }
    auto form = std::make_unique<PDForm>();
    const LumObj resources = LumDictGet(object, atom::Resources);
    // Only a missing dictionary makes the form borrow. An empty one counts as resources of its
    // own.
    form->usesCallerResources = LumObjIsNull(resources);
    Compile(form.get(), object, resources, form->usesCallerResources, machine);
    return form;
}

LumObj PDPatternGetShading(LumObj pattern) {
    // The type is checked first, so that this can be called with an object of any type, such as a
    // name or null.
    const bool hasEntries = LumObjIs(pattern, kLumDict) || LumObjIs(pattern, kLumStream);
    return hasEntries ? LumDictGet(pattern, atom::Shading) : LumObj();
}

std::unique_ptr<PDRsrc> PDPatternBuild(LumObj object, RTAtom, PDContentMachine* machine) {
    if (LumDictGetName(object, atom::Type, atom::Pattern) != atom::Pattern) {
        PDContentReport(machine, kContentResourceType, "Pattern");
        return nullptr;
    }
    const int32_t type = LumDictGetInteger(object, atom::PatternType, 1);
    // Only tiling patterns are compiled here. A shading pattern has type 2, so it ends here with
    // its number reported.
    if (type != 1) {
        ReportNumber(machine, kContentPatternType, type);
        return nullptr;
    }
    auto pattern = std::make_unique<PDPattern>();
    pattern->paintType = LumDictGetInteger(object, atom::PaintType, 0);
    pattern->tilingType = LumDictGetInteger(object, atom::TilingType, 0);
    // A missing PaintType or TilingType was read as 0, so it fails these checks too.
    if (pattern->paintType < 1 || pattern->paintType > 2) Raise(kContentPatternFailed);
    if (pattern->tilingType < 1 || pattern->tilingType > 3) Raise(kContentPatternFailed);
    pattern->xStep = LumFixedValue(LumDictGet(object, atom::XStep));
    pattern->yStep = LumFixedValue(LumDictGet(object, atom::YStep));
    // Unlike a form, a pattern never borrows the caller's resources, even if it has none.
    Compile(pattern.get(), object, LumDictGet(object, atom::Resources), false, machine);
    return pattern;
}
