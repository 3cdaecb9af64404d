/*
 * Replaces a shading with one flat color, taken from the middle of its function. The operator sh
 * looks up its shading and, if this is axial or radial, fills the clip with that color, lightened
 * toward white by the opacity of fills. ReadMiddle supplies the operands, and PDColorFromOperands
 * converts them in the shading's color space.
 */
#include "content/draw/shadings.h"

#include "content/draw/colors.h"
#include "content/draw/culling.h"
#include "content/draw/operators.h"
#include "objects/containers.h"
#include "support/own_atoms.h"

namespace {

constexpr int kSampled = 0, kBlend = 2, kStitched = 3; // types of functions
constexpr int kAxial = 2, kRadial = 3;                 // types of shadings

// Returns the part of a stitched function that contains the middle of the function's domain.
LumObj MiddlePart(LumObj function) {
    const LumObj domain = LumDictGet(function, atom::Domain), bounds = LumDictGet(function, atom::Bounds);
    // Each end is halved before the addition, so that the sum of two large values cannot overflow.
    const Fixed middle =
        LumFixedValue(LumArrayGet(domain, 0)) / 2 + LumFixedValue(LumArrayGet(domain, 1)) / 2;
    // A bound equal to the middle belongs to the part before it, so the loop moves on. With Domain
    // [ 0 9 ] and Bounds [ 1 8 ] the middle is 4.5: the loop passes 1, stops at 8 and picks part
    // 1.
    int32_t part = 0;
    while (part < LumArrayLength(bounds) && LumFixedValue(LumArrayGet(bounds, part)) <= middle) part++;
    return LumArrayGet(LumDictGet(function, atom::Functions), part);
}

bool ReadMiddle(PDContentMachine* machine, LumObj function, Fixed values[4]) {
    auto type = [&] { return LumDictGetInteger(function, atom::FunctionType, -1); };
    // The limit ends the descent even if a stitched function contains itself. If the function is
    // still stitched after four steps, the result is false.
    for (int depth = 0; depth < 4 && type() == kStitched; depth++) function = MiddlePart(function);
    if (type() == kSampled) return PDSampledFunctionRead(machine, kFixedHalf, values, function);
    if (type() != kBlend) return false;
    // Without C0 and C1 the first value runs from 0 to 1, which gives 0.5.
    Fixed from[4] = {}, to[4] = {kFixedOne};
    if (const LumObj given = LumDictGet(function, atom::C0); !LumObjIsNull(given))
        LumArrayToFixedVec(given, 4, from);
    if (const LumObj given = LumDictGet(function, atom::C1); !LumObjIsNull(given))
        LumArrayToFixedVec(given, 4, to);
    for (int i = 0; i < 4; i++) values[i] = from[i] / 2 + to[i] / 2;
    return true;
}

void Shade(PDContentMachine* machine, PDOperator) {
    const RTAtom name = machine->NextInt16();
    const PDDrawState& state = machine->State();
    const LumObj shading = PDContentMachineGetResource(machine, atom::Shading, name);
    if (!PDShadingFillsClip(shading) || state.seeThrough.Shapes() != PDSeeThrough::Paint::Solid) return;
    // This comes before the checks for drawing, so a run that only collects marks also learns of
    // the change.
    if (machine->Does(PDWork::Marks))
        Rect16Union(&machine->changedRect, &state.clipBounds, &machine->changedRect);
    if (!machine->IsDrawing() || machine->HasFlag(kRunDefaultColor) ||
        !PDDrawIsWanted(machine, state.clipBox))
        return;

    PDDrawFlushErase(machine);
    const DRWColor color = PDColorOnWhite(PDShadingGetColor(machine, shading), state.seeThrough.OfFill());
    // For a glyph that is a mask, the fill uses the color that the port already has.
    if (!state.glyphIsMask) DRWSetColor(machine->port, &color);
    const DRWFillRecord all = {0, 0x8000, 0x8000, 2, INT16_MIN, INT16_MAX, INT16_MAX, INT16_MIN, 16};
    DRWCacheFill(machine->port, &all);
}

} // namespace

bool PDShadingFillsClip(LumObj shading) {
    if (!LumObjIs(shading, kLumDict)) return false;
    const LumObj type = LumDictGet(shading, atom::ShadingType);
    return LumObjIs(type, kLumInteger) &&
           (LumIntegerValue(type) == kAxial || LumIntegerValue(type) == kRadial);
}

DRWColor PDShadingGetColor(PDContentMachine* machine, LumObj shading) {
    // This gray remains if the color space or the function yields no color.
    DRWColor color = kHalfGray;
    RTTryRead([&] {
        const LumObj object = LumDictGet(shading, atom::ColorSpace);
        const PDRsrcRef<PDColorSpace> space = PDAcquire<PDColorSpace>(object, machine);
        Fixed values[4] = {};
        if (space && ReadMiddle(machine, LumDictGet(shading, atom::Function), values))
            PDColorFromOperands(machine, object, *space, values, &color);
    });
    color.calibrated = false;
    return color;
}

void PDSetShadingOperators() { PDContentSetExecute({{op::Shade, Shade}}); }
