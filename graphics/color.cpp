#include "graphics/color.h"

#include <bit>

namespace graphics {

Triple Matrix3::Apply(const Triple& v) const {
    return {v.x * rows[0].x + v.y * rows[1].x + v.z * rows[2].x,
            v.x * rows[0].y + v.y * rows[1].y + v.z * rows[2].y,
            v.x * rows[0].z + v.y * rows[1].z + v.z * rows[2].z};
}

Matrix3 Matrix3::Then(const Matrix3& next) const {
    return {{next.Apply(rows[0]), next.Apply(rows[1]), next.Apply(rows[2])}};
}

// --- CMYK ------------------------------------------------------------------------
//
// The halftone dots of the four inks overlap at random. So the color is the mean of the 16 overprints
// (combinations of inks), weighted by the parts of the paper that they cover. It is calculated from the
// squares of the device's component values, which are nearly proportional to the reflected light.
//
// Some overprints have negative values, because a screen can't show their colors. These values are needed to
// calculate the mixtures that a screen can show. All values were fitted to what common programs show for
// coated paper.

namespace {
constexpr float kDotGain[4] = {0.54f, 0.48f, 0.52f, 0.60f};

typedef float Float4 __attribute__((vector_size(16))); // red, green, blue, unused

// The color of each combination of inks, as the amounts of red, green and blue light from 0 to 1. The
// device's component values are the square roots of these amounts. If a screen can't show a color, some of
// its amounts are negative. They are needed to calculate the mixtures with other colors, which a screen may
// be able to show. The index is the sum of the inks: 8 for cyan, 4 for magenta, 2 for yellow, 1 for black.
constexpr Float4 kOverprints[16] = {
    {1, 1, 1},
    {0.017f, 0.014f, 0.015f},
    {0.996f, 0.886f, -0.005f},
    {0.011f, 0.010f, -0.012f},
    {0.846f, -0.005f, 0.305f},
    {0.018f, -0.016f, -0.007f},
    {0.858f, 0.013f, 0.021f},
    {0.017f, -0.012f, -0.013f},
    {-0.240f, 0.467f, 0.883f},
    {-0.022f, 0.003f, 0.018f},
    {-0.114f, 0.430f, 0.101f},
    {-0.024f, 0.005f, -0.008f},
    {0.035f, 0.035f, 0.332f},
    {-0.008f, -0.016f, 0},
    {0.046f, 0.045f, 0.051f},
    {-0.011f, -0.011f, -0.013f},
};
} // namespace

float DotArea(int ink, float nominal) { return nominal + kDotGain[ink] * nominal * (1 - nominal); }

Rgb DotsColor(const float areas[4]) {
    // Interpolates between the colors without and with an ink, for one ink after the other.
    Float4 colors[8];
    for (int i = 0; i < 8; ++i) colors[i] = kOverprints[i] + (kOverprints[i + 8] - kOverprints[i]) * areas[0];
    for (int i = 0; i < 4; ++i) colors[i] += (colors[i + 4] - colors[i]) * areas[1];
    for (int i = 0; i < 2; ++i) colors[i] += (colors[i + 2] - colors[i]) * areas[2];
    const Float4 mixture = colors[0] + (colors[1] - colors[0]) * areas[3];
    auto level = [&](int i) { return uint32_t(std::sqrt(std::clamp(mixture[i], 0.0f, 1.0f)) * 255 + 0.5f); };
    return MakeRgb(level(0), level(1), level(2));
}

} // namespace graphics

// --- Devices ----------------------------------------------------------------------

using graphics::Matrix3;
using graphics::Triple;

DRWDeviceColors::DRWDeviceColors(const Triple& whitePoint, const Matrix3& xyzToLinear,
                                 const double exponents[3])
    : white(whitePoint), fromXYZ(xyzToLinear) {
    // std::pow is slow, so it is called only for the octave from 0.5 to 1. For each other octave, the results
    // are multiplied by a constant factor.
    for (int component = 0; component < 3; ++component) {
        double steps[kSteps];
        for (int i = 0; i < kSteps; ++i)
            steps[i] = std::pow((1 + (i + 0.5) / kSteps) / 2, exponents[component]);
        uint8_t* level = curves_[component];
        for (int octave = 1 - kOctaves; octave <= 0; ++octave) {
            const double factor = std::exp2(octave * exponents[component]);
            for (const double step : steps) *level++ = uint8_t(std::min(step * factor, 1.0) * 255 + 0.5);
        }
        *level = 255;
        curves_[component][0] = 0;
    }
}

graphics::Rgb DRWDeviceColors::Encode(const Triple& linear) const {
    // The index into the curve consists of the exponent of the float and the first 8 bits of its mantissa.
    auto level = [](const uint8_t* curve, double value) -> uint32_t {
        const float limited = float(std::clamp(value, 1.0 / (1 << kOctaves), 1.0));
        return curve[(std::bit_cast<uint32_t>(limited) >> 15) - (127 - kOctaves) * kSteps];
    };
    return graphics::MakeRgb(level(curves_[0], linear.x), level(curves_[1], linear.y),
                             level(curves_[2], linear.z));
}

namespace graphics {

namespace {
constexpr Triple kDaylight = {0.9505, 1.0, 1.0890};
constexpr Fixed kDaylightFixed[3] = {0xF354, 0x10000, 0x116C9};

Triple ToTriple(const Fixed v[3]) { return {FixedToDouble(v[0]), FixedToDouble(v[1]), FixedToDouble(v[2])}; }

// Returns the matrix that adapts CIE XYZ colors from one white point to another, by scaling the responses of
// the cones in the eye.
Matrix3 Adaptation(const Triple& from, const Triple& to) {
    constexpr Matrix3 kToEye = {
        {{0.8951, -0.7502, 0.0389}, {0.2664, 1.7135, -0.0685}, {-0.1614, 0.0367, 1.0296}}};
    constexpr Matrix3 kFromEye = {{{0.9869929, 0.4323053, -0.0085287},
                                   {-0.1470543, 0.5183603, 0.0400428},
                                   {0.1599627, 0.0492912, 0.9684867}}};
    const Triple a = kToEye.Apply(from), b = kToEye.Apply(to);
    if (!(a.x > 0.01 && a.y > 0.01 && a.z > 0.01)) return Matrix3::Diagonal({1, 1, 1}); // invalid white point
    return kToEye.Then(Matrix3::Diagonal({b.x / a.x, b.y / a.y, b.z / a.z})).Then(kFromEye);
}

double Exponent(Fixed gamma) { return gamma > 0 ? FixedToDouble(gamma) : 1; }
} // namespace

const DRWDeviceColors& UncalibratedColors() {
    static constexpr double kExponents[3] = {1 / 2.2, 1 / 2.2, 1 / 2.2};
    static const DRWDeviceColors colors(
        kDaylight, {{{3.2406, -0.9689, 0.0557}, {-1.5372, 1.8758, -0.2040}, {-0.4986, 0.0415, 1.0570}}},
        kExponents);
    return colors;
}

CieTransform::CieTransform(const Matrix3& toXYZ, const Fixed white[3], const Fixed black[3],
                           const DRWDeviceColors& device) {
    const Triple from = ToTriple(white), dark = ToTriple(black);
    const Matrix3 toLinear = Adaptation(from, device.white).Then(device.fromXYZ);
    // Returns the factor that stretches the range between black and white so that black becomes 0. Returns 1
    // if the black point is 0, or too bright to be right.
    auto stretch = [](double low, double high) {
        return low > 0 && low < high / 2 ? high / (high - low) : 1;
    };
    const Triple factor = {stretch(dark.x, from.x), stretch(dark.y, from.y), stretch(dark.z, from.z)};
    matrix = toXYZ.Then(Matrix3::Diagonal(factor)).Then(toLinear);
    offset = toLinear.Apply({from.x * (1 - factor.x), from.y * (1 - factor.y), from.z * (1 - factor.z)});
}

Triple CieTransform::operator()(const Triple& components) const {
    const Triple linear = matrix.Apply(components);
    return {linear.x + offset.x, linear.y + offset.y, linear.z + offset.z};
}

double LabCurve(double x) { return x >= 6.0 / 29 ? x * x * x : 108.0 / 841 * (x - 4.0 / 29); }

Calibrations::Calibrations()
    : gray{{}, {}, 0x23333}, rgb{{}, {}, {0x23333, 0x23333, 0x23333}, {}}, lab{{0xF6D6, 0x10000, 0xD32D},
                                                                               {},
                                                                               {}} {
    std::copy_n(kDaylightFixed, 3, gray.white);
    std::copy_n(kDaylightFixed, 3, rgb.white);
    constexpr double kPrimaries[9] = {0.4124, 0.2126, 0.0193, 0.3576, 0.7152, 0.1192, 0.1805, 0.0722, 0.9505};
    std::transform(kPrimaries, kPrimaries + 9, rgb.matrix, DoubleToFixed);
    constexpr Fixed kHundred = IntToFixed(100);
    lab.range[0] = lab.range[2] = -kHundred;
    lab.range[1] = lab.range[3] = kHundred;
}

CieTransform Calibrations::ToDevice(int kind, const DRWDeviceColors& device) const {
    if (kind == kDRWGray) return {{{ToTriple(gray.white), {}, {}}}, gray.white, gray.black, device};
    if (kind == kDRWLab) return {Matrix3::Diagonal(ToTriple(lab.white)), lab.white, lab.black, device};
    return {{{ToTriple(rgb.matrix), ToTriple(rgb.matrix + 3), ToTriple(rgb.matrix + 6)}},
            rgb.white,
            rgb.black,
            device};
}

Rgb ConvertColor(const DRWColor& color, const Calibrations& calibrations, const DRWDeviceColors& device) {
    const Fixed* c = color.components;
    auto part = [&](int i) { return std::clamp(FixedToDouble(c[i]), 0.0, 1.0); };
    // The components are fixed-point numbers, in which 1.0 is 0x10000. Some callers send 0xFFFF for it. The
    // result is rounded, so that they get the full level 255, too.
    auto level = [&](int i) { return uint32_t(part(i) * 255 + 0.5); };

    if (color.kind == kDRWLab) {
        auto limited = [&](int i, const Fixed* range) {
            return FixedToDouble(std::max(range[0], std::min(c[i], range[1])));
        };
        constexpr Fixed kLightness[2] = {0, IntToFixed(100)};
        const double light = (limited(0, kLightness) + 16) / 116;
        const Triple xyz = {LabCurve(light + limited(1, calibrations.lab.range) / 500), LabCurve(light),
                            LabCurve(light - limited(2, calibrations.lab.range + 2) / 200)};
        return device.Encode(calibrations.ToDevice(kDRWLab, device)(xyz));
    }
    if (color.kind == kDRWCMYK) {
        float areas[4];
        for (int i = 0; i < 4; ++i) areas[i] = DotArea(i, float(part(i)));
        return DotsColor(areas);
    }
    if (!color.calibrated)
        return color.kind == kDRWGray ? level(0) * 0x010101 : MakeRgb(level(0), level(1), level(2));

    Triple linear = {std::pow(part(0), Exponent(calibrations.gray.gamma)), 0, 0};
    if (color.kind == kDRWRGB) {
        const Fixed* gamma = calibrations.rgb.gamma;
        linear = {std::pow(part(0), Exponent(gamma[0])), std::pow(part(1), Exponent(gamma[1])),
                  std::pow(part(2), Exponent(gamma[2]))};
    }
    return device.Encode(calibrations.ToDevice(color.kind, device)(linear));
}

} // namespace graphics
