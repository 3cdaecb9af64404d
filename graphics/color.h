// Converts colors to those of a device.
//
// Uncalibrated gray and RGB colors are used as they are. CMYK colors are converted by a model of printed ink.
// Calibrated and Lab colors are converted by way of CIE XYZ, where white becomes the white of the device, and
// black its darkest color.
// Internal to graphics.
#pragma once

#include "graphics/canvas.h"
#include "graphics/drawlib.h"

namespace graphics {

struct Triple {
    double x, y, z;
};

// A 3 x 3 matrix for row vectors: Apply(v) returns v times the matrix.
struct Matrix3 {
    Triple rows[3];

    static Matrix3 Diagonal(const Triple& t) { return {{{t.x, 0, 0}, {0, t.y, 0}, {0, 0, t.z}}}; }
    Triple Apply(const Triple& v) const;
    Matrix3 Then(const Matrix3& next) const;
};

// --- CMYK ------------------------------------------------------------------------

// Returns the part of the paper (0 to 1) that an ink covers if its halftone dots are meant to cover
// `nominal`. Printed dots are larger, because ink spreads. `ink` is 0 to 3 for C, M, Y and K.
float DotArea(int ink, float nominal);
// Returns the color of paper that is printed with C, M, Y and K. `areas` are the parts of the paper that
// these inks cover, as returned by DotArea.
Rgb DotsColor(const float areas[4]);

} // namespace graphics

// --- Devices ----------------------------------------------------------------------

// The calibration of a device. `fromXYZ` converts CIE XYZ to linear red, green and blue, and Encode converts
// these to the component values of the device. On a gray device, all three are equal.
struct DRWDeviceColors {
    graphics::Triple white;
    graphics::Matrix3 fromXYZ;

    DRWDeviceColors(const graphics::Triple& whitePoint, const graphics::Matrix3& xyzToLinear,
                    const double exponents[3]);

    graphics::Rgb Encode(const graphics::Triple& linear) const;

private:
    // Tables that convert linear red, green and blue to component values of the device. Each octave (a range
    // from a value to its double) has kSteps entries, because the curves are steep near black.
    static constexpr int kOctaves = 16, kSteps = 256;
    uint8_t curves_[3][kOctaves * kSteps + 1];
};

namespace graphics {

// Returns the calibration of a screen that was not calibrated: sRGB primaries and a gamma of 2.2.
const DRWDeviceColors& UncalibratedColors();

// --- Calibrated colors --------------------------------------------------------------

// Converts the linear components of a calibrated color space to linear red, green and blue of a device.
struct CieTransform {
    Matrix3 matrix;
    Triple offset;

    CieTransform(const Matrix3& toXYZ, const Fixed white[3], const Fixed black[3],
                 const DRWDeviceColors& device);
    Triple operator()(const Triple& components) const;
};

// Returns X, Y or Z of a Lab color, as a fraction of the white point. `x` is (L + 16) / 116 for Y. For X,
// a / 500 is added to it, and for Z, b / 200 is subtracted.
double LabCurve(double x);

// The parameters of calibrated gray, RGB and Lab in a graphics state. At first, gray and RGB have the white
// point and the gamma of an uncalibrated screen.
struct Calibrations {
    DRWGrayCalibration gray;
    DRWRGBCalibration rgb;
    DRWLabCalibration lab;

    Calibrations();
    CieTransform ToDevice(int kind, const DRWDeviceColors& device) const;
};

// Converts `color` to the colors of the device. Clamps the components to their range.
Rgb ConvertColor(const DRWColor& color, const Calibrations& calibrations, const DRWDeviceColors& device);

} // namespace graphics
