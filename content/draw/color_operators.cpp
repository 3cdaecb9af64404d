// The color operators: cs g rg k sc scn, which fill, and CS G RG K SC SCN, which stroke.
#include "content/draw/colors.h"
#include "content/draw/operators.h"
#include "content/draw/shadings.h"
#include "objects/containers.h"

namespace {

// The fields of the graphics state for filling or for stroking.
struct Side {
    // These are pointers to members, so that one function can serve both sides:
    // `state.*side.color` is `fillColor` with kFill and `strokeColor` with kStroke.
    LumObj PDDrawState::*space;
    RTAtom PDDrawState::*family;
    DRWColor PDDrawState::*color;
    // The name of the current pattern, or 0 if the side is painted with a plain color.
    RTAtom PDDrawState::*pattern;
    Fixed (PDSeeThrough::*opacity)() const;
};
constexpr Side kFill = {&PDDrawState::fillSpace, &PDDrawState::fillFamily, &PDDrawState::fillColor,
                        &PDDrawState::fillPattern, &PDSeeThrough::OfFill};
constexpr Side kStroke = {&PDDrawState::strokeSpace, &PDDrawState::strokeFamily, &PDDrawState::strokeColor,
                          &PDDrawState::strokePattern, &PDSeeThrough::OfStroke};

// Stores a space after a default space of the page, such as DefaultGray, has had the chance to
// replace it. Also clears the pattern. Otherwise `/Tiles scn 0 0 1 rg` would leave the old pattern
// beside the new blue.
void UseSpace(PDContentMachine* machine, const Side& side, LumObj space, RTAtom family) {
    PDColorSpaceResolveDefault(machine, &space, &family);
    machine->State().*side.space = space;
    machine->State().*side.family = family;
    machine->State().*side.pattern = 0;
}

// Sets the color space for filling or stroking, but leaves the current color as it is.
void PDDrawSetColorSpace(PDContentMachine* machine, const Side& side, RTAtom name) {
    // These names stand for themselves and are not looked up among the resources.
    switch (name) {
    case atom::DeviceGray:
    case atom::DeviceRGB:
    case atom::DeviceCMYK:
    case atom::Pattern: return UseSpace(machine, side, LumDirectName(name), name);
    }
    const LumObj object = PDContentMachineGetResource(machine, atom::ColorSpace, name);
    if (const PDRsrcRef<PDColorSpace> space = PDAcquire<PDColorSpace>(object, machine))
        return UseSpace(machine, side, object, space->family);
    // Falls back to gray after the report, so that a following color still has a space to be read
    // in: `/Missing cs 0.25 sc` gives the gray 0.25.
    PDContentReportMissing(machine, kContentColorSpaceMissing, atom::ColorSpace, name);
    UseSpace(machine, side, LumDirectName(atom::DeviceGray), atom::DeviceGray);
}

// Reads a color, and sets it for filling or stroking. A colored pattern has no operands.
void PDDrawSetColorFromOperands(PDContentMachine* machine, const Side& side, bool isColoredPattern = false) {
    Fixed operands[4] = {};
    const int count = machine->NextInt16();
    for (int i = 0; i < count; i++) operands[i] = machine->NextFixed();

    PDDrawState& state = machine->State();
    const LumObj object = state.*side.space;
    const PDRsrcRef<PDColorSpace> space = PDAcquire<PDColorSpace>(object, machine);
    // The color stays as it was. The operands have been read by now, so the machine is already
    // past them.
    if (!space) return;
    // The count must be that of the space, for example 3 for DeviceRGB. A wrong count resets the
    // colors of both sides: after `0.25 g 0.5 G 1 0 rg`, filling and stroking are both black.
    if (count != (isColoredPattern ? 0 : space->components)) {
        PDContentReport(machine, kContentColorCount);
        state.fillColor = state.strokeColor = kDefaultColor;
    } else if (isColoredPattern) {
        // The cells of a colored pattern are not painted here, so a plain gray takes their place.
        state.*side.color = kHalfGray;
    } else {
        PDColorFromOperands(machine, object, *space, operands, &(state.*side.color));
    }
}

template <const Side& side> void SetSpace(PDContentMachine* machine, PDOperator) {
    PDDrawSetColorSpace(machine, side, machine->NextInt16());
}

// Sets the space and the color in one step. The operands are read in the space that UseSpace has
// stored, which may be a calibrated one instead of the device space.
template <const Side& side, RTAtom deviceSpace> void SetDeviceColor(PDContentMachine* machine, PDOperator) {
    PDDrawSetColorSpace(machine, side, deviceSpace);
    PDDrawSetColorFromOperands(machine, side);
}

template <const Side& side> void SetColor(PDContentMachine* machine, PDOperator) {
    PDDrawSetColorFromOperands(machine, side);
}

// Reads the count and the numbers of a color without using them. Each path that does not call
// PDDrawSetColorFromOperands must call this, or the next operator would start at leftover
// operands.
void SkipColor(PDContentMachine* machine) {
    for (int count = machine->NextInt16(); count > 0; count--) machine->NextFixed();
}

template <const Side& side> void SetColorOrPattern(PDContentMachine* machine, PDOperator) {
    // The name comes before the operands and must be read first. It is stored even if the pattern
    // turns out to be unusable, and 0 means that the operator had only numbers.
    const RTAtom name = machine->State().*side.pattern = machine->NextInt16();
    if (name == 0) return PDDrawSetColorFromOperands(machine, side);
    const LumObj object = PDContentMachineGetResource(machine, atom::Pattern, name);
    // A shading pattern brings its own color, so operands are skipped. This is checked before the
    // object is acquired as a PDPattern.
    if (const LumObj shading = PDPatternGetShading(object); !LumObjIsNull(shading)) {
        machine->State().*side.color = PDShadingGetColor(machine, shading);
        return SkipColor(machine);
    }
    const PDRsrcRef<PDPattern> pattern = PDAcquire<PDPattern>(object, machine);
    if (!pattern) {
        PDContentReport(machine, kContentPatternFailed);
        return SkipColor(machine);
    }
    if (machine->IsDrawing()) PDContentReportSimplified(machine, kContentPatternPlain);
    // Paint type 1 has its own colors and takes no operands. Other patterns are painted in the
    // color given by the operands, as in `/Under CS 0 0.5 1 /Stencil SCN`, which strokes with that
    // RGB color.
    PDDrawSetColorFromOperands(machine, side, pattern->paintType == 1);
}

// Computes the color anew from the state at each call, so the state keeps the color without
// transparency. With kRunDefaultColor, the default color replaces whatever the contents have
// chosen.
void SendSide(PDContentMachine* machine, const Side& side, Fixed leastOpacity) {
    const PDDrawState& state = machine->State();
    if (!machine->IsDrawing() || state.glyphIsMask) return;
    if (machine->HasFlag(kRunDefaultColor)) return DRWSetColor(machine->port, &kDefaultColor);
    // The larger opacity wins: with 0.1 in the state and a least opacity of 0.25, the paint is
    // mixed with white at 0.25.
    const Fixed opacity = std::max((state.seeThrough.*side.opacity)(), leastOpacity);
    PDDrawSendColor(machine, PDColorOnWhite(state.*side.color, opacity), state.*side.space);
}

} // namespace

void PDDrawSetFillColor(PDContentMachine* machine, Fixed leastOpacity) {
    SendSide(machine, kFill, leastOpacity);
}
void PDDrawSetStrokeColor(PDContentMachine* machine, Fixed leastOpacity) {
    SendSide(machine, kStroke, leastOpacity);
}

// Connects the operators with their functions. Each template is instantiated once per side, so a
// function knows its side without looking at the operator that it is given.
void PDSetColorOperators() {
    PDContentSetExecute({{op::FillSpace, SetSpace<kFill>},
                         {op::StrokeSpace, SetSpace<kStroke>},
                         {op::FillGray, SetDeviceColor<kFill, atom::DeviceGray>},
                         {op::StrokeGray, SetDeviceColor<kStroke, atom::DeviceGray>},
                         {op::FillRGB, SetDeviceColor<kFill, atom::DeviceRGB>},
                         {op::StrokeRGB, SetDeviceColor<kStroke, atom::DeviceRGB>},
                         {op::FillCMYK, SetDeviceColor<kFill, atom::DeviceCMYK>},
                         {op::StrokeCMYK, SetDeviceColor<kStroke, atom::DeviceCMYK>},
                         {op::FillColor, SetColor<kFill>},
                         {op::StrokeColor, SetColor<kStroke>},
                         {op::FillColorOrPattern, SetColorOrPattern<kFill>},
                         {op::StrokeColorOrPattern, SetColorOrPattern<kStroke>}});
}
