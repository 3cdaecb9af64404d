/*
 * Finds resources by category and name, and turns the names of fonts and default color spaces into
 * usable ones. Color spaces are decoded through the resource cache. Fonts and default spaces that
 * were found are kept in the machine's PDResourceNames, which other machines may share.
 * PDContentMachineLoadDefaultSpaces must run before PDColorSpaceResolveDefault can find a
 * replacement.
 */
#include "content/resources/resources.h"

#include "content/machine.h"
#include "fonts/pdfont.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "objects/storage/store.h"

namespace {

// Returns the dictionary with the resources of a category, or null if there is none.
LumObj NamesOf(LumObj resources, RTAtom category) {
    return LumObjIsNull(resources) ? LumObj() : LumDictGetOfType(resources, category, kLumDict);
}

LumObj FindIn(LumObj names, RTAtom name) { return LumObjIsNull(names) ? LumObj() : LumDictGet(names, name); }

int32_t LengthOf(LumObj dict) { return LumObjIsNull(dict) ? 0 : LumDictLength(dict); }

// Returns the color space by which the page replaces a device space, or null if there is no valid one.
LumObj DefaultSpace(PDContentMachine* machine, RTAtom name, RTAtom device, RTAtom calibrated) {
    const LumObj object = PDContentMachineGetResource(machine, atom::ColorSpace, name);
    const PDRsrcRef<PDColorSpace> space = PDAcquire<PDColorSpace>(object, machine);
    // A replacement must be of the matching family. A DefaultGray that names an RGB space is
    // ignored.
    const bool fits = space && (space->family == device || space->family == calibrated);
    return fits ? object : LumObj();
}

} // namespace

LumObj PDFindResources(LumObj dict) {
    if (LumObjIsNull(dict)) return {};
    // Resources can be inherited, so the nearest dictionary on the way up through Parent wins. The
    // step limit ends the walk if the parents form a loop.
    for (StepLimit steps(LumObjGetDoc(dict)); steps.Next(); dict = LumDictGet(dict, atom::Parent)) {
        // This also ends the walk at the top, where Parent is missing.
        if (!LumObjIs(dict, kLumDict) && !LumObjIs(dict, kLumStream)) break;
        const LumObj resources = LumDictGetOfType(dict, atom::Resources, kLumDict);
        if (!LumObjIsNull(resources)) return resources;
    }
    return {};
}

LumObj PDResourceLookup(LumObj dict, RTAtom category, RTAtom name) {
    return FindIn(NamesOf(PDFindResources(dict), category), name);
}

LumObj PDContentMachineGetResource(const PDContentMachine* machine, RTAtom category, RTAtom name) {
    const LumObj resources = machine->resources.Dict(), names = NamesOf(resources, category);
    // Each lookup counts toward the work limit, because a small file can draw a form with thousands of
    // patterns again and again.
    machine->tools->work.Spend(PDWorkLimit::OfLookup(LengthOf(resources) + LengthOf(names)));
    return FindIn(names, name);
}

void PDContentReportMissing(PDContentMachine* machine, RTErrorCode code, RTAtom category, RTAtom name) {
    const LumObj resources = machine->resources.Dict();
    // In a damaged dictionary the entry may have been lost with the damage, so the name is not
    // reported as missing.
    const bool hasMore = !LumObjIsNull(resources) &&
                         (LumObjIsDamaged(resources) || LumObjIsDamaged(LumDictGet(resources, category)));
    if (!hasMore) PDContentReport(machine, code, RTAtomGetString(name));
}

void PDContentMachineLoadDefaultSpaces(PDContentMachine* machine) {
    PDResourceNames& names = machine->resources.Names();
    // An unsuitable space is stored as null, which PDColorSpaceResolveDefault treats as no
    // replacement.
    names.defaultGray = DefaultSpace(machine, atom::DefaultGray, atom::DeviceGray, atom::CalGray);
    names.defaultRGB = DefaultSpace(machine, atom::DefaultRGB, atom::DeviceRGB, atom::CalRGB);
}

// Returns false for other families and leaves both arguments alone. For a device space it returns
// true, even without a replacement. If DefaultGray is a CalGray space, DeviceGray becomes that
// object with family CalGray; otherwise `space` becomes the plain device name.
bool PDColorSpaceResolveDefault(PDContentMachine* machine, LumObj* space, RTAtom* family) {
    if (*family != atom::DeviceGray && *family != atom::DeviceRGB) return false;
    const PDResourceNames& names = machine->resources.Names();
    const LumObj replacement = *family == atom::DeviceGray ? names.defaultGray : names.defaultRGB;
    if (const PDRsrcRef<PDColorSpace> decoded = PDAcquire<PDColorSpace>(replacement, machine)) {
        *space = replacement;
        *family = decoded->family;
    } else {
        *space = LumDirectName(*family);
    }
    return true;
}

int PDContentMachineSelectFont(PDContentMachine* machine, RTAtom name) {
    for (const PDResourceNames::Font& font : machine->resources.Names().fonts)
        if (font.name == name) return font.index;

    int32_t index = -1;
    // An error while reading leaves `index` at -1, so a broken font is handled below like a
    // missing one.
    RTTryRead([&] {
        // This lookup does not count toward the work limit. Otherwise, a font would seem to be missing if the
        // limit is exceeded here.
        const LumObj dict = FindIn(NamesOf(machine->resources.Dict(), atom::Font), name);
        if (!LumObjIsNull(dict)) index = PDFontCreateFromLumObj(machine->fonts, dict, kNoAtom);
    });
    if (index < 0) {
        PDContentReportMissing(machine, kContentFontMissing, atom::Font, name);
        // Text in a missing font is still given a font, built from no dictionary under the name
        // Helvetica.
        index = PDFontCreateFromLumObj(machine->fonts, {}, atom::Helvetica);
    }
    // The substitute is remembered under the requested name too, so a missing font is looked up
    // and reported once for these names.
    machine->resources.Names().fonts.push_back({name, uint16_t(index)});
    return index;
}

void PDContentMachineFontPrepass(PDContentMachine* machine) {
    if (LumObjIsNull(machine->resources.Dict())) return;
    const LumObj fonts = LumDictGetOfType(machine->resources.Dict(), atom::Font, kLumDict);
    // Called for its side effect: each font gets its entry in `fonts` now, and later selections
    // find it there.
    LumForEach(fonts, [&](LumObj name, LumObj) { PDContentMachineSelectFont(machine, LumNameValue(name)); });
}
