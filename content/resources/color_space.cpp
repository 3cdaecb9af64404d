// Decodes the color spaces of PDF 1.2. The result is null if one cannot be decoded, which the callers report.
#include "content/resources/resource_kinds.h"
#include "content/resources/resources.h"
#include "objects/containers.h"
#include "objects/storage/store.h"
#include "objects/streams/stream_data.h"

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {

using Space = std::unique_ptr<PDColorSpace>;

// An index has 8 bits, so a lookup table has at most 256 colors.
constexpr int kMaxHival = 255;

Space NewSpace(PDColorSpace::Class spaceClass, RTAtom family, int components) {
    auto space = std::make_unique<PDColorSpace>();
    space->spaceClass = spaceClass;
    space->family = family;
    space->components = components;
    return space;
}

// `abbreviated` is true for the CS entry of an inline image, the only place where G, RGB and CMYK
// are valid. They are turned into the full names, so `family` never holds a short one. Pattern is
// refused there.
Space FromName(RTAtom name, bool abbreviated) {
    switch (name) {
    case atom::DeviceGray: return NewSpace(PDColorSpace::Device, name, 1);
    case atom::DeviceRGB: return NewSpace(PDColorSpace::Device, name, 3);
    case atom::DeviceCMYK: return NewSpace(PDColorSpace::Device, name, 4);
    case atom::G: return abbreviated ? FromName(atom::DeviceGray, false) : nullptr;
    case atom::RGB: return abbreviated ? FromName(atom::DeviceRGB, false) : nullptr;
    case atom::CMYK: return abbreviated ? FromName(atom::DeviceCMYK, false) : nullptr;
    case atom::Pattern: return abbreviated ? nullptr : NewSpace(PDColorSpace::Special, name, 0);
    default: return nullptr;
    }
}

// Reads an array of `count` numbers. If `dict` has no entry `key`, returns false and leaves `numbers`
// unchanged. Raises an error if the entry does not have exactly `count` numbers.
template <size_t count> bool ReadNumbers(LumObj dict, RTAtom key, Fixed (&numbers)[count]) {
    const LumObj array = LumDictGet(dict, key);
    if (LumObjIsNull(array)) return false;
    // Raises instead of returning false, so that a malformed entry is not mistaken for a missing
    // one, for which the caller would use the default.
    if (LumArrayToFixedVec(array, count, numbers) != int(count)) Raise(kContentColorSpaceFailed);
    return true;
}

// Only the white point is required. The gray, RGB and Lab parameters all get the points and
// defaults, whatever the family is; then the entries of the family itself replace its defaults.
// CalCMYK has no such entries here and keeps the defaults.
Space FromCalibrated(RTAtom family, int components, LumObj dict) {
    Space space = NewSpace(PDColorSpace::Calibrated, family, components);
    if (!ReadNumbers(dict, atom::WhitePoint, space->rgb.white)) return nullptr;
    ReadNumbers(dict, atom::BlackPoint, space->rgb.black);
    // `points` is a pointer to a whole array, so `sizeof *points` covers all of its numbers, not
    // just the first.
    for (auto* points : {&space->gray.white, &space->lab.white})
        memcpy(*points, space->rgb.white, sizeof *points);
    for (auto* points : {&space->gray.black, &space->lab.black})
        memcpy(*points, space->rgb.black, sizeof *points);

    space->gray.gamma = kFixedOne;
    std::fill_n(space->rgb.gamma, 3, kFixedOne);
    // These are the diagonal of the 3 by 3 matrix, which makes it the identity.
    for (int i : {0, 4, 8}) space->rgb.matrix[i] = kFixedOne;
    // The range holds a minimum and a maximum in turn: -100, 100, -100, 100.
    for (int i = 0; i < 4; i++) space->lab.range[i] = IntToFixed(i % 2 ? 100 : -100);
    if (family == atom::CalGray) {
        space->gray.gamma = LumDictGetFixed(dict, atom::Gamma, kFixedOne);
    } else if (family == atom::CalRGB) {
        ReadNumbers(dict, atom::Gamma, space->rgb.gamma);
        ReadNumbers(dict, atom::Matrix, space->rgb.matrix);
    } else if (family == atom::Lab) {
        ReadNumbers(dict, atom::Range, space->lab.range);
    }
    return space;
}

// Needs `lookupLength` to be set. The table may be a stream or a string. One that is too short is
// refused, because a valid index could then point past its end; extra bytes of a string are
// ignored.
bool ReadLookup(PDColorSpace* space, LumObj source) {
    const size_t length = size_t(space->lookupLength);
    space->lookup.reset(static_cast<uint8_t*>(RTSureMalloc(space->lookupLength)));
    if (LumObjIs(source, kLumStream))
        return LumStreamGetData(source, space->lookup.get(), space->lookupLength) == space->lookupLength;
    if (!LumObjIs(source, kLumString)) return false;
    const LumHold hold(source);
    int32_t given;
    const uint8_t* bytes = LumStringValue(source, &given);
    if (size_t(given) < length) return false;
    memcpy(space->lookup.get(), bytes, length);
    return true;
}

// The array holds the family, the base, the highest index and the lookup table. A color in this
// space has one component, the index. `kind` is passed on for the base, so that it may be
// abbreviated too in an inline image.
Space FromIndexed(LumObj array, RTAtom kind, PDContentMachine* machine) {
    const LumObj hival = LumArrayGet(array, 2);
    if (LumArrayLength(array) != 4 || !LumObjIs(hival, kLumInteger)) return nullptr;
    Space space = NewSpace(PDColorSpace::Special, atom::Indexed, 1);
    space->hival = LumIntegerValue(hival);
    // Checked before the length is calculated, which keeps the product below small and positive.
    if (space->hival < 0 || space->hival > kMaxHival) return nullptr;
    const PDRsrcRef<PDColorSpace> base = PDAcquire<PDColorSpace>(LumArrayGet(array, 1), machine, kind);
    // Of the special spaces, only Separation can be a base. This excludes Indexed and Pattern.
    if (!base || (base->spaceClass == PDColorSpace::Special && base->family != atom::Separation))
        return nullptr;
    // A highest index of 15 with an RGB base needs 16 * 3 = 48 bytes.
    space->lookupLength = (space->hival + 1) * base->components;
    return ReadLookup(space.get(), LumArrayGet(array, 3)) ? std::move(space) : nullptr;
}

// Without a base, the space has no components, since the pattern brings its own colors. With one,
// it has those of the base, for patterns that are painted in a given color: 4 for DeviceCMYK.
Space FromPattern(LumObj array, PDContentMachine* machine) {
    Space space = NewSpace(PDColorSpace::Special, atom::Pattern, 0);
    if (LumArrayLength(array) < 2) return space;
    const PDRsrcRef<PDColorSpace> base = PDAcquire<PDColorSpace>(LumArrayGet(array, 1), machine);
    if (!base || base->family == atom::Pattern) return nullptr;
    space->components = base->components;
    return space;
}

// Decodes a Separation space. If its tint transform cannot be used, the colors are only approximate.
Space FromColorant(LumObj array, LumObj colorant, PDContentMachine* machine) {
    const PDRsrcRef<PDColorSpace> alternate = PDAcquire<PDColorSpace>(LumArrayGet(array, 2), machine);
    // An alternate space must be a device or calibrated one, so a special space is refused like
    // one that cannot be decoded.
    if (!alternate || alternate->spaceClass == PDColorSpace::Special) return nullptr;
    Space space = NewSpace(PDColorSpace::Special, atom::Separation, 1);
    space->colorant = LumNameValue(colorant);
    return space;
}

// The caller has made sure that there are four inks. Their order matters, because DeviceCMYK
// assigns the values by position: the same inks with Black first are refused.
bool AreProcessInks(LumObj inks) {
    constexpr std::string_view kInks[] = {"Cyan", "Magenta", "Yellow", "Black"};
    for (int32_t i = 0; i < 4; i++) {
        const LumObj ink = LumArrayGet(inks, i);
        if (!LumObjIs(ink, kLumName) || LumNameString(ink) != kInks[i]) return false;
    }
    return true;
}

// Replaces a color space of later versions of PDF by the nearest one of PDF 1.2.
Space FromLaterKind(LumObj array, PDContentMachine* machine) {
    const std::string_view kind = LumNameString(LumArrayGet(array, 0));
    const LumObj second = LumArrayGet(array, 1);
    int components = 0;
    // If N is missing, the count stays 0, and the result is null.
    if (kind == "ICCBased") components = LumDictGetInteger(second, atom::N, 0);
    if (kind == "DeviceN") components = LumArrayLength(second);
    // A DeviceN array has its alternate space at index 2, like a Separation array, so FromColorant
    // can read both.
    if (kind == "DeviceN" && components == 1) return FromColorant(array, LumArrayGet(second, 0), machine);
    switch (components) {
    case 1: return FromName(atom::DeviceGray, false);
    // Three inks of a DeviceN space are not red, green and blue, so only ICCBased becomes
    // DeviceRGB.
    case 3: return kind == "ICCBased" ? FromName(atom::DeviceRGB, false) : nullptr;
    case 4: return kind == "ICCBased" || AreProcessInks(second) ? FromName(atom::DeviceCMYK, false) : nullptr;
    default: return nullptr;
    }
}

Space FromArray(LumObj array, RTAtom kind, PDContentMachine* machine) {
    const bool abbreviated = kind == atom::CS;
    switch (const RTAtom family = LumNameValue(LumArrayGet(array, 0))) {
    case atom::CalGray: return FromCalibrated(family, 1, LumArrayGet(array, 1));
    case atom::CalRGB:
    case atom::Lab: return FromCalibrated(family, 3, LumArrayGet(array, 1));
    case atom::CalCMYK: return FromCalibrated(family, 4, LumArrayGet(array, 1));
    case atom::I: return abbreviated ? FromIndexed(array, kind, machine) : nullptr;
    case atom::Indexed: return FromIndexed(array, kind, machine);
    case atom::Pattern: return abbreviated ? nullptr : FromPattern(array, machine);
    case atom::Separation:
        // The four elements are the family, the colorant, the alternate space and the tint
        // transform.
        if (abbreviated || LumArrayLength(array) != 4) return nullptr;
        return FromColorant(array, LumArrayGet(array, 1), machine);
    default: return FromLaterKind(array, machine);
    }
}

} // namespace

std::unique_ptr<PDRsrc> PDColorSpaceBuild(LumObj object, RTAtom kind, PDContentMachine* machine) {
    if (LumObjIs(object, kLumName)) return FromName(LumNameValue(object), kind == atom::CS);
    return LumObjIs(object, kLumArray) ? FromArray(object, kind, machine) : nullptr;
}
