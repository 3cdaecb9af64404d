/*
 * Decodes an ExtGState dictionary. The `has` flags record which entries were present, so that an
 * explicit false or null value differs from a missing entry, which should leave the graphics state
 * as it is. A wrong Type is reported and gives null, while a malformed transfer function or
 * halftone phase raises an error and discards the whole state.
 */
#include "content/machine.h"
#include "content/resources/resource_kinds.h"
#include "content/resources/resources.h"
#include "objects/containers.h"

#include <algorithm>

namespace {

// A name stands for a predefined function, such as Identity.
bool IsFunction(LumObj object) { return LumObjIs(object, kLumStream) || LumObjIs(object, kLumName); }

void ReadTransfer(PDExtGState* state, LumObj transfer) {
    state->hasTransfer = true;
    if (LumObjIs(transfer, kLumArray)) {
        for (int i = 0; i < 4; i++) state->transfer[i] = LumArrayGet(transfer, i);
    } else {
        // A single function is repeated for all four components, so that `transfer` can be read
        // the same way in both cases. `singleTransfer` keeps the difference.
        std::fill_n(state->transfer, 4, transfer);
        state->singleTransfer = true;
    }
    // Checks both forms: one unusable element is enough to refuse the array.
    if (!std::all_of(state->transfer, state->transfer + 4, IsFunction)) Raise(kContentResourceType);
}

void ReadHalftonePhase(PDExtGState* state, LumObj phase) {
    state->hasHalftonePhase = true;
    if (!LumObjIs(phase, kLumArray) || LumArrayLength(phase) != 2) Raise(kContentResourceType);
    for (int i = 0; i < 2; i++) state->halftonePhase[i] = LumIntegerValue(LumArrayGet(phase, i));
}

} // namespace

std::unique_ptr<PDRsrc> PDExtGStateBuild(LumObj dict, RTAtom, PDContentMachine* machine) {
    // Type is optional, so a missing one counts as ExtGState.
    if (LumDictGetName(dict, atom::Type, atom::ExtGState) != atom::ExtGState) {
        PDContentReport(machine, kContentResourceType, "ExtGState");
        return nullptr;
    }
    auto state = std::make_unique<PDExtGState>();
    state->hasStrokeAdjust = LumDictKnown(dict, atom::SA);
    state->strokeAdjust = LumDictGetBoolean(dict, atom::SA, false);
    state->hasOverprint = LumDictKnown(dict, atom::OP);
    state->overprint = LumDictGetBoolean(dict, atom::OP, false);
    if (LumDictKnown(dict, atom::TR)) ReadTransfer(state.get(), LumDictGet(dict, atom::TR));
    state->hasBlackGeneration = LumDictKnown(dict, atom::BG);
    state->blackGeneration = LumDictGet(dict, atom::BG);
    state->hasUndercolorRemoval = LumDictKnown(dict, atom::UCR);
    state->undercolorRemoval = LumDictGet(dict, atom::UCR);
    state->hasHalftone = LumDictKnown(dict, atom::HT);
    state->halftone = LumDictGet(dict, atom::HT);
    if (LumDictKnown(dict, atom::HTP)) ReadHalftonePhase(state.get(), LumDictGet(dict, atom::HTP));
    state->seeThrough = PDSeeThrough::Read(dict);
    return state;
}
