// Writes the color operators of a content stream. A color that cannot be printed as it is usually becomes the
// one on the screen.
#include "content/draw/shadings.h"
#include "print/page/content_writer.h"
#include "print/resources/resources.h"
#include "support/own_atoms.h"

#include <algorithm>

namespace print {
namespace {

// A color space of the device, and the operators that set a color in it.
struct DeviceColor {
    RTAtom space;
    size_t components;
    PDOperator fill, stroke;
};
constexpr DeviceColor kDeviceColors[] = {
    {atom::DeviceGray, 1, op::FillGray, op::StrokeGray},
    {atom::DeviceRGB, 3, op::FillRGB, op::StrokeRGB},
    {atom::DeviceCMYK, 4, op::FillCMYK, op::StrokeCMYK},
};

template <class Test> const DeviceColor* FindDeviceColor(Test test) {
    const DeviceColor* found = std::ranges::find_if(kDeviceColors, test);
    return found == std::end(kDeviceColors) ? nullptr : found;
}

// Whether a color operator sets the color of strokes. The keywords of such operators are in capitals.
bool Strokes(PDOperator code) { return PDContentOperatorRow(code)->keyword[0] < 'a'; }

} // namespace

void ContentWriter::WriteSpace(PDOperator code) {
    PDContentMachine* machine = job_.machine;
    ExecuteFirst(machine, code);
    const RTAtom name = machine->NextInt16();
    if (name == atom::Pattern ||
        FindDeviceColor([=](const DeviceColor& each) { return each.space == name; })) {
        PSPrintf(job_.stm, "/%a ", name);
    } else {
        const LumObj space = PDContentMachineGetResource(machine, atom::ColorSpace, name);
        const bool isKnown = bool(PDAcquire<PDColorSpace>(space, machine));
        if (isKnown || !WriteShortTable(job_, space))
            WriteReference(job_, isKnown ? space : LumDirectName(atom::DeviceGray), atom::ColorSpace);
    }
    WriteOperator(code);
    PSWriteCRLF(job_.stm);
}

void ContentWriter::WriteColor(PDOperator code) {
    PDContentMachine* machine = job_.machine;
    ExecuteFirst(machine, code);
    const PDDrawState& state = machine->State();
    if (state.glyphIsMask) return Skip(machine, code);

    const bool takesPattern = code == op::FillColorOrPattern || code == op::StrokeColorOrPattern;
    const RTAtom pattern = takesPattern ? machine->NextInt16() : RTAtom(0);
    Fixed numbers[4];
    const std::span<Fixed> components(numbers, size_t(machine->NextInt16()));
    for (Fixed& number : components) number = machine->NextFixed();

    const bool strokes = Strokes(code);
    const LumObj space = strokes ? state.strokeSpace : state.fillSpace;
    const auto write = [&](PDOperator written) {
        WriteNumbers(job_.stm, numbers, int(components.size()));
        WriteOperator(written);
    };
    const auto isItsOperator = [=](const DeviceColor& each) {
        return each.fill == code || each.stroke == code;
    };
    const auto hasItsCount = [&](const DeviceColor& each) { return each.components == components.size(); };
    if (const DeviceColor* device = FindDeviceColor(isItsOperator)) {
        if (hasItsCount(*device)) return write(code);
        // The number of operands is wrong. Selecting the color space alone makes the color black.
        PSPrintf(job_.stm, "/%a ", device->space);
        return WriteOperator(strokes ? op::StrokeSpace : op::FillSpace);
    }
    if (pattern) {
        if (WritePatternColor(pattern, space, components, strokes)) return WriteOperator(code);
    } else if (const PDRsrcRef<PDColorSpace> decoded = PDAcquire<PDColorSpace>(space, machine)) {
        if (decoded->family != atom::Pattern && size_t(decoded->components) == components.size())
            return write(code);
    } else if (FindDeviceColor(hasItsCount)) {
        // The color space cannot be decoded here. In a form or glyph, it can be the space that the caller
        // has selected. It can also be an Indexed space whose table is too short. The PostScript procedures
        // IC and ic check on the printer whether the space has as many components as this color. If not, they
        // set a gray, RGB or CMYK color.
        PSPutChar(job_.stm, '[');
        WriteNumbers(job_.stm, numbers, int(components.size()));
        return void(PSPrintf(job_.stm, strokes ? "] IC\n" : "] ic\n"));
    }
    WriteStandIn(strokes ? state.strokeColor : state.fillColor, strokes);
}

// Writes the operands that select a pattern. Returns false and writes nothing if the pattern cannot be
// printed in the color space `space`.
bool ContentWriter::WritePatternColor(RTAtom name, LumObj space, std::span<const Fixed> components,
                                      bool strokes) {
    const LumObj object = PDContentMachineGetResource(job_.machine, atom::Pattern, name);
    const PDRsrcRef<PDPattern> pattern = DecodePattern(job_, object);
    if (!pattern) return false;
    const bool isColored = pattern->paintType == 1;
    if (LumObjIsNull(space) && isColored) {
        PSPrintf(job_.stm, strokes ? "/Pattern CS " : "/Pattern cs ");
    } else {
        const PDRsrcRef<PDColorSpace> decoded = PDAcquire<PDColorSpace>(space, job_.machine);
        if (!decoded || decoded->family != atom::Pattern) return false;
        if (!isColored && (components.empty() || size_t(decoded->components) != components.size()))
            return false;
    }
    if (!isColored) WriteNumbers(job_.stm, components.data(), int(components.size()));
    WriteReference(job_, object, atom::Pattern);
    return true;
}

void ContentWriter::WriteStandIn(const DRWColor& color, bool strokes) {
    PSPutChar(job_.stm, '[');
    if (color.kind == kDRWLab) {
        PSWriteFixedSpace(job_.stm, color.components[0] / 100); // only the lightness, as gray
    } else {
        WriteNumbers(job_.stm, color.components, color.kind == kDRWGray ? 1 : color.kind == kDRWRGB ? 3 : 4);
    }
    PSPrintf(job_.stm, strokes ? "] FC\n" : "] fc\n");
}

void ContentWriter::WriteShading() {
    PDContentMachine* machine = job_.machine;
    const LumObj shading = PDContentMachineGetResource(machine, atom::Shading, machine->NextInt16());
    if (!PDShadingFillsClip(shading) || machine->State().seeThrough.Shapes() != PDSeeThrough::Paint::Solid)
        return;
    PSWriteCString(job_.stm, "q ");
    WriteStandIn(PDShadingGetColor(machine, shading), false);
    PSPrintf(job_.stm, "clippath f Q\n");
}

} // namespace print
