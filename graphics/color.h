// Converts colors to those of a device.
//
// Device colors are taken as they are, CMYK through a model of printed ink. Calibrated and
// Lab colors go by way of CIE XYZ: the source's white becomes the device's white, its black the
// darkest that the device has.
// Internal to graphics.
#pragma once

#include "graphics/canvas.h"
#include "graphics/drawlib.h"

namespace graphics {

struct Triple {
    double x, y, z;
};

// For row vectors: the result is the vector times this.
struct Matrix3 {
    Triple rows[3];

    static Matrix3 Diagonal(const Triple& t) { return {{{t.x, 0, 0}, {0, t.y, 0}, {0, 0, t.z}}}; }
    Triple Apply(const Triple& v) const;
    Matrix3 Then(const Matrix3& next) const;
};

// --- CMYK ------------------------------------------------------------------------

// The part of the paper that a dot of ink covers, 0 to 1, for C, M, Y and K.
float DotArea(int ink, float nominal);
// The color of the paper under four such dots.
Rgb DotsColor(const float areas[4]);

} // namespace graphics

// --- Devices ----------------------------------------------------------------------

// How a device displays XYZ values: linear red, green and blue, and the curve from there to its
// numbers. A gray device has three times the same.
struct DRWDeviceColors {
    graphics::Triple white;
    graphics::Matrix3 fromXYZ;

    DRWDeviceColors(const graphics::Triple& whitePoint, const graphics::Matrix3& xyzToLinear,
                    const double exponents[3]);

    graphics::Rgb Encode(const graphics::Triple& linear) const;

private:
    // For 0 to 1, in steps that get finer toward black as the curve gets steeper.
    static constexpr int kOctaves = 16, kSteps = 256;
    uint8_t curves_[3][kOctaves * kSteps + 1];
};

namespace graphics {

// An uncalibrated screen: the usual primaries and gamma.
const DRWDeviceColors& UncalibratedColors();

// --- Calibrated colors --------------------------------------------------------------

// From the linear components of a color space to those of a device.
struct CieTransform {
    Matrix3 matrix;
    Triple offset;

    CieTransform(const Matrix3& toXYZ, const Fixed white[3], const Fixed black[3],
                 const DRWDeviceColors& device);
    Triple operator()(const Triple& components) const;
};

// Makes XYZ, in parts of the white point, of (L + 16) / 116 and its like.
double LabCurve(double x);

// The calibrations of a graphics state; initially the defaults of PDF.
struct Calibrations {
    DRWGrayCalibration gray;
    DRWRGBCalibration rgb;
    DRWLabCalibration lab;

    Calibrations();
    CieTransform ToDevice(int kind, const DRWDeviceColors& device) const;
};

// Components outside their range are limited to it.
Rgb ConvertColor(const DRWColor& color, const Calibrations& calibrations, const DRWDeviceColors& device);

} // namespace graphics
