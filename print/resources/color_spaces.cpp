// Writes color spaces. At level 1, the procedure sets convert Indexed, Separation and Lab colors themselves.
#include "print/encoded_data.h"
#include "print/resources/resources.h"

#include <algorithm>

namespace print {
namespace {

// Indices in the arrays that describe Indexed, Separation and Pattern color spaces.
constexpr int kBase = 1, kLookup = 3, kAlternate = 2, kTransform = 3;

template <size_t count> bool AllAre(const Fixed (&numbers)[count], Fixed value) {
    return std::ranges::all_of(numbers, [=](Fixed number) { return number == value; });
}

// --- Calibrated spaces -------------------------------------------------------------------

bool AllWithin(std::span<const Fixed> numbers, double low, double high) {
    return std::ranges::all_of(
        numbers, [=](Fixed number) { return number >= DoubleToFixed(low) && number <= DoubleToFixed(high); });
}

// The range holds two pairs of a low and a high limit. Each pair must span at least 1, which also
// refuses reversed limits.
bool IsSoundRange(const Fixed (&range)[4]) {
    return AllWithin(range, -256, 256) && range[1] - range[0] >= kFixedOne &&
           range[3] - range[2] >= kFixedOne;
}

// Whether the numbers of a calibrated color space are plausible. PostScript interpreters refuse some values
// that no real device has.
bool IsSound(const PDColorSpace& space) {
    // All groups of numbers are checked whatever the family is. A CalGray space therefore passes
    // only if its RGB gamma and matrix and its Lab range are plausible, too. The Y of the white
    // point must be exactly 1, and WriteLabEntries relies on this.
    return AllWithin(space.rgb.white, 0.1, 4) && space.rgb.white[1] == kFixedOne &&
           AllWithin(space.rgb.black, 0, 0.5) && AllWithin(space.rgb.gamma, 0.1, 10) &&
           AllWithin({&space.gray.gamma, 1}, 0.1, 10) && AllWithin(space.rgb.matrix, -4, 4) &&
           IsSoundRange(space.lab.range);
}

// Raises the gray value to the gamma, then multiplies it by the white point, so that gray 1 gives
// white. With a gamma of 2, gray 0.5 becomes 0.25 of the white point. Entries that would equal the
// defaults of PostScript are omitted.
void WriteGrayEntries(RTStm* stm, const DRWGrayCalibration& gray) {
    const auto [x, y, z] = gray.white;
    if (!AllAre(gray.white, kFixedOne))
        PSPrintf(stm, "\t/MatrixA [%f %f %f]\n\t/RangeLMN [0 %f 0 %f 0 %f]\n", x, y, z, x, y, z);
    if (gray.gamma != kFixedOne) PSPrintf(stm, "\t/DecodeA {%f exp}bind\n", gray.gamma);
}

// PostScript applies DecodeLMN before MatrixLMN, so the gamma acts on the red, green and blue
// values before the matrix turns them into XYZ. The ABC stage keeps its defaults and passes the
// colors through unchanged.
void WriteRGBEntries(RTStm* stm, const DRWRGBCalibration& rgb) {
    constexpr Fixed kUnit[9] = {kFixedOne, 0, 0, 0, kFixedOne, 0, 0, 0, kFixedOne};
    if (!std::ranges::equal(rgb.matrix, kUnit)) {
        PSWriteCString(stm, "\t/MatrixLMN [ ");
        WriteNumbers(stm, rgb.matrix, 5);
        PSPrintf(stm, "\n\t\t");
        WriteNumbers(stm, rgb.matrix + 5, 4);
        PSPrintf(stm, "]\n");
    }
    if (!AllAre(rgb.gamma, kFixedOne))
        PSPrintf(stm, "\t/DecodeLMN [{%f exp}bind\n\t\t{%f exp}bind\n\t\t{%f exp}bind]\n", rgb.gamma[0],
                 rgb.gamma[1], rgb.gamma[2]);
}

void WriteLabEntries(RTStm* stm, const DRWLabCalibration& lab) {
    // Cubes a value of at least 6/29 and uses a straight line below that. At 6/29, both branches
    // give 216/24389, so the curve has no jump.
    constexpr char kInverse[] = "dup 6 29 div ge {dup dup mul mul} {4 29 div sub 108 841 div mul} ifelse";
    PSPrintf(stm, "\t/RangeABC [0 100 %f %f %f %f]\n", lab.range[0], lab.range[1], lab.range[2],
             lab.range[3]);
    // The matrix gives L = A + B, M = A and N = A - C. For the Lab color 100 0 0, DecodeABC yields
    // 1 0 0, so L, M and N are all 1, and DecodeLMN turns them into the white point.
    PSPrintf(stm, "\t/DecodeABC [{16 add 116 div} bind {500 div} bind {200 div} bind]\n"
                  "\t/MatrixABC [1 1 1 1 0 0 0 0 -1]\n");
    // The middle procedure has no factor, because the Y of the white point is 1.
    PSPrintf(stm, "\t/DecodeLMN [{%s %f mul} bind\n\t\t{%s} bind\n\t\t{%s %f mul} bind]\n", kInverse,
             lab.white[0], kInverse, kInverse, lab.white[2]);
}

void WriteCIE(RTStm* stm, const PDColorSpace& space) {
    PSPrintf(stm, space.family == atom::CalGray ? "[/CIEBasedA <<\n" : "[/CIEBasedABC <<\n");
    if (space.family == atom::CalGray) WriteGrayEntries(stm, space.gray);
    if (space.family == atom::CalRGB) WriteRGBEntries(stm, space.rgb);
    if (space.family == atom::Lab) WriteLabEntries(stm, space.lab);
    // The white and black points come from `rgb` for every family, including CalGray and Lab. Code
    // that fills in a space itself must therefore set `rgb.white` as well as the member of the
    // family.
    const auto &white = space.rgb.white, &black = space.rgb.black;
    PSPrintf(stm, "\t/WhitePoint [%f %f %f]\n", white[0], white[1], white[2]);
    if (!AllAre(black, 0)) PSPrintf(stm, "\t/BlackPoint [%f %f %f]\n", black[0], black[1], black[2]);
    PSWriteCString(stm, "\t>>] ");
}

// Writes a Lab color space. PostScript level 1 has no such color spaces, so the procedure sets provide them.
void WriteLab(const PageJob& job, const PDColorSpace& space) {
    if (job.IsLevel1()) {
        PSWriteCString(job.stm, "[/Lab ");
        WriteNumbers(job.stm, space.lab.range, 4);
        return PSWriteCString(job.stm, "] ");
    }
    // Implausible numbers are replaced by a usual Lab space instead of a device space, because the
    // colors in the content are still L, a and b values.
    if (IsSound(space)) return WriteCIE(job.stm, space);
    PDColorSpace usual;
    usual.family = atom::Lab;
    constexpr Fixed kDaylight[3] = {DoubleToFixed(0.9642), kFixedOne, DoubleToFixed(0.8249)};
    std::ranges::copy(kDaylight, usual.rgb.white);
    // Both copies are needed: WriteCIE takes the WhitePoint entry from `rgb`, and the factors in
    // DecodeLMN come from `lab`.
    std::ranges::copy(kDaylight, usual.lab.white);
    for (int i = 0; i < 4; i++) usual.lab.range[i] = IntToFixed(i % 2 ? 127 : -128);
    WriteCIE(job.stm, usual);
}

void WriteCalibrated(const PageJob& job, const PDColorSpace& space) {
    if (space.family == atom::Lab) return WriteLab(job, space);
    // A space that cannot be written as a CIE-based one is replaced by the device space with as
    // many components, so the colors in the content keep their number of operands. CalCMYK takes
    // this way at each language level.
    if (space.family != atom::CalCMYK && !job.IsLevel1() && IsSound(space)) return WriteCIE(job.stm, space);
    const RTAtom device = space.components == 1   ? atom::DeviceGray
                          : space.components == 3 ? atom::DeviceRGB
                                                  : atom::DeviceCMYK;
    PSPrintf(job.stm, "[/%a] ", device);
}

// --- Spaces that are built on others --------------------------------------------------------

PDRsrcRef<PDColorSpace> Need(const PageJob& job, LumObj object) {
    // Raises an error instead of returning an empty reference, so callers can use the result
    // without a check.
    PDRsrcRef<PDColorSpace> space = DecodeColorSpace(job, object);
    if (!space) Raise(kContentColorSpaceFailed);
    return space;
}

void WritePatternSpace(const PageJob& job, LumObj array, const PDColorSpace& space) {
    PSWriteCString(job.stm, "[/Pattern ");
    // Only a space for uncolored patterns has components, namely those of the space below it.
    // Otherwise the array has no second element to refer to.
    if (space.components > 0) WriteReference(job, LumArrayGet(array, kBase), atom::ColorSpace);
    PSWriteCString(job.stm, "] ");
}

// Writes the procedure that looks up a color of an Indexed space based on Lab. A table cannot be used
// instead, because interpreters disagree on how its bytes are mapped to the ranges of Lab.
void WriteLabLookup(RTStm* stm, const DRWLabCalibration& lab) {
    // Expects the index and the table on the stack. Index 2 selects bytes 6 to 8, which are
    // divided by 255, and the first is multiplied by 100 to give L. Each later roll brings a, then
    // b, to the top for `int` with its limits, which leaves L, a and b in order. `//int` is looked
    // up when the procedure is read, so `int` must be defined by then.
    const Fixed* range = lab.range;
    PSPrintf(stm, "exch cvi 3 mul 3 getinterval {255 div} forall 3 -1 roll 100 mul\n");
    for (const Fixed* low : {range, range + 2})
        PSPrintf(stm, "3 -1 roll 0 1 %f %f //int exec ", low[0], low[1]);
}

// Writes an Indexed color space. The length of the table determines the number of colors. An incomplete color
// at the end is omitted.
void WriteIndexed(const PageJob& job, LumObj array) {
    constexpr int kMostColors = 256;
    const LumObj lookup = LumArrayGet(array, kLookup);
    const PDRsrcRef<PDColorSpace> base = Need(job, LumArrayGet(array, kBase));
    const int32_t longest = kMostColors * base->components;
    // At level 1 the procedure sets handle Lab, so the table is written as a plain string there,
    // even if the base is Lab.
    const bool isString = LumObjIs(lookup, kLumString),
               isProcedure = base->family == atom::Lab && !job.IsLevel1();
    const std::string text = isString ? LumStringCopy(lookup).substr(0, size_t(longest)) : "";
    // The division drops an incomplete color. With an RGB base, a table of 10 bytes has 3 colors,
    // so 9 bytes are written and the highest index is 2.
    const int colors =
        int(isString ? int64_t(text.size()) : DecodedLength(lookup, longest)) / base->components;
    // This check comes before the first output, so a table that is refused here leaves no partial
    // array in the stream.
    if (colors == 0 || (base->spaceClass == PDColorSpace::Special && base->family != atom::Separation))
        Raise(kContentColorSpaceFailed);

    PSWriteCString(job.stm, "[/Indexed ");
    WriteReference(job, LumArrayGet(array, kBase), atom::ColorSpace);
    PSPrintf(job.stm, isProcedure ? " %d {" : " %d ", colors - 1);
    if (isString) {
        WritePSStr(job.stm, text.data(), colors * base->components, job.params.binaryData);
    } else {
        WriteStreamAsString(job, lookup, colors * base->components);
    }
    if (isProcedure) WriteLabLookup(job.stm, base->lab);
    PSWriteCString(job.stm, isProcedure ? "}] " : "] ");
}

void WriteSeparation(const PageJob& job, LumObj array, const PDColorSpace& space) {
    const LumObj alternate = LumArrayGet(array, kAlternate);
    PSPrintf(job.stm, "[/Separation %S ", RTAtomGetString(space.colorant));
    WriteReference(job, alternate, atom::ColorSpace);
    PSPutSpace(job.stm);
    // The alternate space is decoded because a replacement function must leave as many numbers as
    // that space has components.
    WriteTintTransform(job, array, *Need(job, alternate));
    PSWriteCString(job.stm, "] ");
}

} // namespace

// Tries the object without a category first, then as a CS resource. The result is empty if both
// fail.
PDRsrcRef<PDColorSpace> DecodeColorSpace(const PageJob& job, LumObj object) {
    PDRsrcRef<PDColorSpace> space = PDAcquire<PDColorSpace>(object, job.machine);
    return space ? std::move(space) : PDAcquire<PDColorSpace>(object, job.machine, atom::CS);
}

void WriteColorSpace(const PageJob& job, LumObj object) {
    const PDRsrcRef<PDColorSpace> space = Need(job, object);
    // Must come before the switch, whose cases read elements of an array. The name written is the
    // family of the decoded space, not the name in the object.
    if (LumObjIs(object, kLumName)) return void(PSPrintf(job.stm, "/%a ", space->family));
    switch (space->family) {
    case atom::Pattern: return WritePatternSpace(job, object, *space);
    case atom::Indexed: return WriteIndexed(job, object);
    case atom::Separation: return WriteSeparation(job, object, *space);
    }
    if (space->spaceClass == PDColorSpace::Calibrated) return WriteCalibrated(job, *space);
    PSPrintf(job.stm, "[/%a] ", space->family);
}

// Returns true only if the whole space was written. For anything but an Indexed array, nothing is
// written, and an error in WriteIndexed becomes a false result instead of reaching the caller.
bool WriteShortTable(const PageJob& job, LumObj space) {
    return LumObjIs(space, kLumArray) && LumObjEqual(LumArrayGet(space, 0), LumDirectName(atom::Indexed)) &&
           !RTTryRead([&] { WriteIndexed(job, space); });
}

// Writes the function that converts a tint to the alternate color space. If the function in the document
// cannot be used, writes one that makes the color darker the more ink there is.
void WriteTintTransform(const PageJob& job, LumObj separation, const PDColorSpace& alternate) {
    const LumObj function = LumArrayGet(separation, kTransform);
    const bool isName = LumObjIs(function, kLumName);
    // Identity leaves the single tint on the stack, so it fits only a space with one component.
    // Any other function must take one number and return one for each component.
    if (isName ? LumNameValue(function) == atom::Identity && alternate.components == 1
               : CanWriteFunction(job, function, 1, alternate.components))
        return WriteReference(job, function, atom::Function);
    // A tint of 0.25 becomes 75 0 0 in Lab, 0.75 in gray, three times 0.75 in RGB, and four times
    // 0.25 in CMYK, where larger numbers are darker.
    PSWriteCString(job.stm, alternate.family == atom::Lab ? "{1 exch sub 100 mul 0 0}"
                            : alternate.components == 1   ? "{1 exch sub}"
                            : alternate.components == 3   ? "{1 exch sub dup dup}"
                                                          : "{dup dup dup}");
}

} // namespace print
