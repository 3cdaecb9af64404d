#include "docmodel/resources/resource_uses.h"

#include "content/draw/inline_image.h"
#include "content/resources/resources.h"
#include "docmodel/drawing/forms.h"
#include "objects/entry.h"

#include <algorithm>

namespace {

// --- Reading -----------------------------------------------------------------------------

bool HasEntries(LumObj obj) { return LumObjIs(obj, kLumDict) || LumObjIs(obj, kLumStream); }

RTAtom NameOf(LumObj obj) { return LumObjIs(obj, kLumName) ? LumNameValue(obj) : kNoAtom; }

int32_t IntegerOf(LumObj obj, int32_t missing) {
    return LumObjIs(obj, kLumInteger) || LumObjIs(obj, kLumFixed) ? LumIntegerValue(obj) : missing;
}

bool IsXObject(const PDResUse& resource, RTAtom subtype) {
    return resource.category == atom::XObject && LumObjIs(resource.obj, kLumStream) &&
           NameOf(LumDictGet(resource.obj, atom::Subtype)) == subtype;
}

// --- Parts ---------------------------------------------------------------------------------

// Adds a function to `uses`, unless it is a name such as Identity, which is no resource.
void AddFunction(LumObj function, RTAtom category, PDResUses* uses) {
    if (!LumObjIs(function, kLumName)) uses->push_back({function, category});
}

void AddFunctionEntry(LumObj dict, RTAtom key, RTAtom category, PDResUses* uses) {
    const LumObj function = LumGetEntry(dict, key);
    if (!LumObjIsNull(function)) AddFunction(function, category, uses);
}

// Adds the color space `space` to `uses` if it is an indirect array. If the array is direct, adds what it
// uses instead: its tint transform, and its base or alternate color space in the same way. If `isOwn` is
// true, `space` itself is never added, only what it uses.
void AddSpace(LumObj space, bool isOwn, PDResUses* uses) {
    PDResUses transforms; // the tint transforms, to be added after the color spaces
    for (; LumObjIs(space, kLumArray); isOwn = false) {
        if (!isOwn && LumObjIsIndirect(space)) {
            uses->push_back({space, atom::ColorSpace});
            break;
        }
        const RTAtom family = NameOf(LumArrayGet(space, 0));
        if (family == atom::Separation) {
            AddFunction(LumArrayGet(space, 3), atom::TintTransform, &transforms);
            space = LumArrayGet(space, 2);
        } else {
            space = family == atom::Indexed || family == atom::Pattern ? LumArrayGet(space, 1) : LumObj();
        }
    }
    uses->insert(uses->end(), transforms.rbegin(), transforms.rend());
}

void AddGraphicsState(LumObj state, PDResUses* uses) {
    const LumObj halftone = LumGetEntry(state, atom::HT);
    if (!LumObjIsNull(halftone)) uses->push_back({halftone, atom::HT});
    AddFunctionEntry(state, atom::BG, atom::TransferFunction, uses);
    AddFunctionEntry(state, atom::UCR, atom::UCR, uses);
    const LumObj transfer = LumGetEntry(state, atom::TR);
    if (LumObjIs(transfer, kLumArray)) {
        for (int32_t i = 0; i < 4; i++) AddFunction(LumArrayGet(transfer, i), atom::TransferFunction, uses);
    } else {
        AddFunctionEntry(state, atom::TR, atom::TransferFunction, uses);
    }
}

void AddHalftone(LumObj halftone, PDResUses* uses) {
    constexpr int32_t kSpots = 1, kForEachColorant = 5, kThresholds = 6, kAngledThresholds = 10;
    const int32_t type = IntegerOf(LumGetEntry(halftone, atom::HalftoneType), 0);
    if (type == kSpots) AddFunction(LumDictGet(halftone, atom::SpotFunction), atom::SpotFunction, uses);
    if (type == kSpots || type == kThresholds || type == kAngledThresholds)
        AddFunctionEntry(halftone, atom::TransferFunction, atom::TransferFunction, uses);
    if (type != kForEachColorant) return;
    LumForEach(halftone, [&](LumObj, LumObj value) {
        if (HasEntries(value)) uses->push_back({value, atom::HT});
    });
}

// --- Image bytes ---------------------------------------------------------------------------

int64_t BytesOfImage(LumObj image) {
    const auto size = [&](RTAtom key, int32_t missing) {
        return double(std::max(IntegerOf(LumDictGet(image, key), missing), 0));
    };
    const double bytes = size(atom::Width, 0) * size(atom::Height, 0) * size(atom::BitsPerComponent, 1) / 8;
    return int64_t(std::min(bytes, double(INT32_MAX)));
}

// Returns how many bytes the inline images of a form have. The form is compiled but not run, because it may
// need the font and the graphics state of the content that draws it. Problems are not reported here, but when
// the form is drawn.
int64_t InlineImageBytes(LumObj form) {
    const PDMachinePtr machine = PDLumObjNewMachine(form, {}, {});
    PDContentMachineSetErrorProc(
        machine.get(), [](RTWord, RTErrorCode, const char*) -> RTBool { return true; }, 0);
    return PDInlineImageCountBytes(machine.get(), form);
}

} // namespace

PDResUses PDResItemsOf(LumObj resources, PDResScope scope) {
    PDResUses uses;
    LumForEach(resources, [&](LumObj key, LumObj items) {
        const RTAtom category = NameOf(key);
        const bool leadsToFonts =
            category == atom::Font || category == atom::XObject || category == atom::Pattern;
        if (!leadsToFonts && scope == PDResScope::Fonts) return;
        if (leadsToFonts || category == atom::ColorSpace || category == atom::ExtGState) {
            if (LumObjIs(items, kLumDict))
                LumForEach(items, [&](LumObj, LumObj item) { uses.push_back({item, category}); });
        } else if (category == atom::ProcSet && LumObjIs(items, kLumArray)) {
            LumForEach(items, [&](LumObj item, LumObj) { uses.push_back({item, category}); });
        }
    });
    return uses;
}

LumObj PDResOwnResources(const PDResUse& resource) {
    if (IsXObject(resource, atom::Form)) return PDFindResources(resource.obj);
    if (resource.category != atom::Font && resource.category != atom::Pattern) return {};
    return HasEntries(resource.obj) ? LumDictGetOfType(resource.obj, atom::Resources, kLumDict) : LumObj();
}

PDResUses PDResPartsOf(const PDResUse& resource) {
    PDResUses uses;
    if (IsXObject(resource, atom::Image)) AddSpace(LumDictGet(resource.obj, atom::ColorSpace), false, &uses);
    if (resource.category == atom::ColorSpace) AddSpace(resource.obj, true, &uses);
    if (resource.category == atom::ExtGState) AddGraphicsState(resource.obj, &uses);
    if (resource.category == atom::HT) AddHalftone(resource.obj, &uses);
    return uses;
}

int64_t PDResOwnImageBytes(const PDResUse& resource) {
    if (IsXObject(resource, atom::Image)) return BytesOfImage(resource.obj);
    return IsXObject(resource, atom::Form) ? InlineImageBytes(resource.obj) : 0;
}
