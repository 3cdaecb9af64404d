#include "content/see_through.h"

#include "objects/containers.h"
#include "support/atom.h"

#include <string_view>

PDSeeThrough::Change PDSeeThrough::Read(LumObj dict) {
    auto entry = [=](const char* key) { return LumDictGet(dict, RTAtomFromString(key)); };
    auto isNumber = [](LumObj value) { return LumObjIs(value, kLumInteger) || LumObjIs(value, kLumFixed); };
    Change change;
    auto note = [&](uint8_t flag, bool isSet) {
        change.known |= flag;
        if (isSet) change.set |= flag;
    };
    if (const LumObj opacity = entry("ca"); isNumber(opacity)) {
        note(kNoFill, LumFixedValue(opacity) <= 0);
        note(kFaint, LumFixedValue(opacity) <= kFixedHalf);
    }
    if (const LumObj opacity = entry("CA"); isNumber(opacity)) {
        note(kNoStroke, LumFixedValue(opacity) <= 0);
        note(kFaintStroke, LumFixedValue(opacity) <= kFixedHalf);
    }
    if (const LumObj blend = entry("BM"); LumObjIs(blend, kLumName)) {
        const std::string_view name = LumNameString(blend);
        note(kDarkens, name == "Multiply" || name == "Darken"); // as markers do
    }
    if (const LumObj mask = entry("SMask"); !LumObjIsNull(mask)) note(kMasked, LumObjIs(mask, kLumDict));
    return change;
}
