/*
 * Translates the transparency entries of a graphics state dictionary into a Change, which
 * PDSeeThrough::Apply later merges into the current state. Entries that are absent or have an
 * unexpected type leave their flags out of `known`.
 */
#include "content/see_through.h"

#include "objects/containers.h"
#include "support/own_atoms.h"

#include <string_view>

PDSeeThrough::Change PDSeeThrough::Read(LumObj dict) {
    auto isNumber = [](LumObj value) { return LumObjIs(value, kLumInteger) || LumObjIs(value, kLumFixed); };
    Change change;
    auto note = [&](uint8_t flag, bool isSet) {
        change.known |= flag;
        if (isSet) change.set |= flag;
    };
    auto noteOpacity = [&](LumObj value, uint8_t invisible, uint8_t faint, std::optional<Fixed>* stored) {
        if (!isNumber(value)) return;
        const Fixed opacity = std::clamp(LumFixedValue(value), 0, kFixedOne);
        *stored = opacity;
        // Both flags become known, so a later opacity of 1 switches them off again. An opacity of
        // 0.4 sets just the faint flag, and 0 sets both.
        note(invisible, opacity <= 0);
        note(faint, opacity <= kFixedHalf);
        change.isSimplified |= opacity > 0 && opacity < kFixedOne;
    };
    noteOpacity(LumDictGet(dict, atom::ca), kNoFill, kFaint, &change.fill);
    noteOpacity(LumDictGet(dict, atom::CA), kNoStroke, kFaintStroke, &change.stroke);
    LumObj blend = LumDictGet(dict, atom::BM);
    if (LumObjIs(blend, kLumArray)) blend = LumArrayGet(blend, 0);
    if (LumObjIs(blend, kLumName)) {
        const std::string_view name = LumNameString(blend);
        const bool blends = name != "Normal" && name != "Compatible";
        note(kBlends, blends);
        change.isSimplified |= blends;
    }
    // A dictionary switches the mask on, and any other value, such as a name, switches it off.
    if (const LumObj mask = LumDictGet(dict, atom::SMask); !LumObjIsNull(mask))
        note(kMasked, LumObjIs(mask, kLumDict));
    change.isSimplified |= (change.set & kMasked) != 0;
    return change;
}
