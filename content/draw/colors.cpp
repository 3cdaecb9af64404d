/*
 * Converts the operands of a color to a DRWColor and sends such colors to the port. Indexed
 * spaces, Separation spaces and patterns with an underlying space are defined on top of another
 * space, so both the conversion and the calibration go down to that space by calling themselves.
 * PDDrawSendColor can therefore take the space named in the document, and the port gets the
 * calibration that belongs to the converted color. The calibration goes to the port before the
 * color.
 */
#include "content/draw/colors.h"

#include "objects/containers.h"

#include <algorithm>

namespace {

constexpr Fixed kFull = kFixedOne - 1; // the largest value of a component on a port

struct Family {
    RTAtom name, abbreviation;
    int components;
    int portKind;
};
// Pattern is left out, so that it has 0 components and the port kind gray, like an unknown name.
constexpr Family kFamilies[] = {
    {atom::DeviceGray, atom::G, 1, kDRWGray},
    {atom::DeviceRGB, atom::RGB, 3, kDRWRGB},
    {atom::DeviceCMYK, atom::CMYK, 4, kDRWCMYK},
    {atom::CalGray, atom::CG, 1, kDRWGray},
    {atom::CalRGB, atom::CR, 3, kDRWRGB},
    {atom::CalCMYK, atom::CC, 4, kDRWCMYK},
    {atom::Lab, atom::Lab, 3, kDRWLab},
    {atom::Indexed, atom::Indexed, 1, kDRWGray},
    {atom::Separation, atom::Separation, 1, kDRWGray},
};

const Family* FindFamily(RTAtom name) {
    const Family* family = std::find_if(std::begin(kFamilies), std::end(kFamilies), [&](const Family& each) {
        return each.name == name || each.abbreviation == name;
    });
    return family == std::end(kFamilies) ? nullptr : family;
}

// Returns the index of the base space in a color space's array, or 0 if there is none.
int PlaceOfSpaceBelow(const PDColorSpace& space) {
    // Follows the order of the arrays: `[ /Separation /Spot /DeviceRGB ... ]` has its base at 2,
    // `[ /Indexed /DeviceRGB ... ]` and `[ /Pattern /DeviceRGB ]` at 1. Place 0 holds the family
    // name, so 0 is free to mean that there is no base.
    if (space.family == atom::Separation) return 2;
    return space.family == atom::Indexed || (space.family == atom::Pattern && space.components > 0) ? 1 : 0;
}

} // namespace

int PDColorSpaceNumComps(RTAtom family) {
    const Family* found = FindFamily(family);
    return found ? found->components : 0;
}

int PDColorSpacePortKind(RTAtom family) {
    const Family* found = FindFamily(family);
    return found ? found->portKind : kDRWGray;
}

PDComponentRange PDColorSpaceRange(const PDColorSpace& space, int component) {
    if (space.family != atom::Lab) return {0, kFull};
    if (component == 0) return {0, IntToFixed(100)};
    // The array holds two pairs: component 1 uses range[0] and range[1], and component 2 uses
    // range[2] and range[3].
    const Fixed* range = space.lab.range + 2 * (component - 1);
    return {range[0], range[1]};
}

void PDTintToAlternate(PDContentMachine* machine, LumObj transform, const PDColorSpace& alternate, Fixed tint,
                       Fixed values[4]) {
    if (PDSampledFunctionRead(machine, tint, values, transform) || alternate.components == 4) return;
    // Without a usable transform, a tint of 0.25 becomes the lightness 75 in Lab, with the other
    // two components 0, or 0.75 for each component of an RGB space.
    const Fixed light = kFixedOne - tint;
    const bool isLab = alternate.family == atom::Lab;
    values[0] = isLab ? 100 * light : light;
    values[1] = values[2] = isLab ? 0 : light;
}

void PDColorFromOperands(PDContentMachine* machine, LumObj object, const PDColorSpace& space,
                         const Fixed* operands, DRWColor* color) {
    if (const int place = PlaceOfSpaceBelow(space)) {
        const LumObj belowObject = LumArrayGet(object, place);
        const PDRsrcRef<PDColorSpace> below = PDAcquire<PDColorSpace>(belowObject, machine);
        // Here and below, an unusable space leaves `*color` unchanged.
        if (!below) return;
        Fixed values[4] = {};
        if (space.family == atom::Indexed) {
            // The table has one byte per component for each index from 0 to `hival`. With `hival`
            // 1 and an RGB base, that is 2 * 3 = 6 bytes.
            if (space.lookupLength != (space.hival + 1) * below->components) return; // the table does not fit
            // Indexes outside the table use its nearest entry: with `hival` 1, 7 becomes 1 and -2
            // becomes 0.
            const int index = std::clamp(FixedFloor(operands[0]), 0, space.hival);
            for (int i = 0; i < below->components; i++) {
                const PDComponentRange range = PDColorSpaceRange(*below, i);
                const uint8_t byte = space.lookup[size_t(index * below->components + i)];
                // Spreads the byte over the range of the component. The product needs 64 bits: a
                // Lab range from -100 to 100 is 13107200 as a Fixed, and 255 times that exceeds 32
                // bits with a sign.
                values[i] = range.low + Fixed(int64_t(range.high - range.low) * byte / 255);
            }
            operands = values;
        } else if (space.family == atom::Separation) {
            PDTintToAlternate(machine, LumArrayGet(object, 3), *below, std::clamp(operands[0], 0, kFull),
                              values);
            operands = values;
        }
        // A pattern with an underlying space gets here with its operands unchanged, as they are
        // already components of that space.
        return PDColorFromOperands(machine, belowObject, *below, operands, color);
    }
    if (space.family == atom::Pattern) {
        *color = kHalfGray;
        return;
    }
    *color = {0, kFixedOne, PDColorSpacePortKind(space.family), false, {}};
    // CMYK colors are not marked as calibrated, even if they come from CalCMYK.
    color->calibrated = space.spaceClass == PDColorSpace::Calibrated && color->kind != kDRWCMYK;
    for (int i = 0; i < space.components; i++) {
        const PDComponentRange range = PDColorSpaceRange(space, i);
        // Unlike std::clamp, this is also defined if the range is reversed, in which case the
        // result is `range.low`.
        color->components[i] = std::max(range.low, std::min(operands[i], range.high));
    }
}

bool PDDrawApplyCalibration(PDContentMachine* machine, LumObj object) {
    const PDRsrcRef<PDColorSpace> space = PDAcquire<PDColorSpace>(object, machine);
    if (!space) {
        PDContentReport(machine, kContentColorSpaceFailed);
        return false;
    }
    if (const int place = PlaceOfSpaceBelow(*space))
        return PDDrawApplyCalibration(machine, LumArrayGet(object, place));
    // This comes before the test of `calColor`, since Lab values get their calibration whether or
    // not the user wants calibrated colors.
    if (space->family == atom::Lab) DRWSetLabCalibration(machine->port, &space->lab);
    if (!machine->calColor) return true;
    if (space->family == atom::CalGray) DRWSetGrayCalibration(machine->port, &space->gray);
    if (space->family == atom::CalRGB) DRWSetRGBCalibration(machine->port, &space->rgb);
    // Device spaces arrive here too. They have nothing to send, which counts as success.
    return true;
}

void PDDrawSendColor(PDContentMachine* machine, const DRWColor& color, LumObj space) {
    DRWColor sent = color;
    if (color.calibrated) {
        // If the calibration fails, no color is sent and the port keeps the one it had.
        if (!PDDrawApplyCalibration(machine, space)) return;
        // With calibrated colors switched off, the same components are sent as plain device
        // values.
        sent.calibrated = machine->calColor;
    }
    DRWSetColor(machine->port, &sent);
}
