/*
 * Keeps the calibration of the screen in two forms that must change together: `current` holds the
 * chromaticities and gammas that callers see, and `deviceForm` holds what raster devices need,
 * which is XYZ values, inverse gammas and a matrix from XYZ to RGB. PDColorCalSet checks and
 * converts a calibration, and stores both forms only if that succeeds. The PrefSet functions put
 * back both forms of kUsualScreen. Devices notice none of this until PDColorCalApplyToDevices
 * passes `deviceForm` to them.
 */
#include "content/draw/calibration.h"

#include "graphics/drawlib.h"

#include <algorithm>

namespace {

using Matrix = Fixed[9]; // row by row

// The members are the white point, the black point, the inverse gammas and the matrix. For
// example, 0x8E39 / 65536 is 0.5556, which is 1 / 1.8.
constexpr DRWRGBDeviceCalibration kUsualScreen = {
    {0xF354, kFixedOne, 0x116C9},
    {0, 0, 0},
    {0x8E39, 0x8E39, 0x8E39},
    {0x2F3B6, -0x115C3, 0x15E1, -0x14A3D, 0x1FDB2, -0x44F7, -0x7952, 0x986, 0x1174C},
};

// Subtracts in 64 bits and limits the result, because a difference of two large numbers of
// opposite sign does not fit in a Fixed.
Fixed Difference(Fixed a, Fixed b) {
    return Fixed(std::clamp<int64_t>(int64_t(a) - b, kFixedMin, kFixedMax));
}

// Divides the transposed cofactors by the determinant. If the determinant is 0, returns false and
// leaves `inverse` as it was.
bool Invert(const Matrix& m, Matrix& inverse) {
    // Returns the signed determinant of the matrix without the row `row` and the column `column`.
    auto cofactor = [&](int row, int column) {
        // Counting on cyclically from the left out row and column already gives the sign. For row
        // 0 and column 1, c1 is 2 and c2 is 0, so the result is m[5] * m[6] - m[3] * m[8], and no
        // factor of -1 is needed.
        const int r1 = (row + 1) % 3 * 3, r2 = (row + 2) % 3 * 3, c1 = (column + 1) % 3,
                  c2 = (column + 2) % 3;
        return Difference(FixedMul(m[r1 + c1], m[r2 + c2]), FixedMul(m[r1 + c2], m[r2 + c1]));
    };
    Fixed determinant = 0;
    for (int i = 0; i < 3; i++) determinant = FixedAdd(determinant, FixedMul(m[i], cofactor(0, i)));
    if (determinant == 0) return false;
    Matrix result;
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 3; column++)
            result[3 * row + column] = FixedDiv(cofactor(column, row), determinant);
    std::copy_n(result, 9, inverse);
    return true;
}

// Scales the color so that Y is 1. The white point (0.3127, 0.3290) becomes about (0.9505, 1,
// 1.089). `color.y` must not be 0, which IsColor ensures for calibrations from callers.
void ToXYZ(PDColorCal::Chromaticity color, Fixed* xyz) {
    xyz[0] = FixedDiv(color.x, color.y);
    xyz[1] = kFixedOne;
    xyz[2] = FixedDiv(kFixedOne - color.x - color.y, color.y);
}

// The division by the sum removes the brightness, so primaries that ToDevice has scaled still give
// their original chromaticities.
PDColorCal::Chromaticity FromXYZ(const Fixed* xyz) {
    const Fixed sum = xyz[0] + xyz[1] + xyz[2];
    return {FixedDiv(xyz[0], sum), FixedDiv(xyz[1], sum)};
}

// Requires y > 0 because ToXYZ divides by it. Each coordinate is limited before the two are added,
// so the sum cannot overflow.
bool IsColor(PDColorCal::Chromaticity color) {
    return color.x >= 0 && color.x < kFixedOne && color.y > 0 && color.y <= kFixedOne &&
           color.x + color.y <= kFixedOne;
}

// Converts a calibration to the form that devices need. Returns false if its primary colors cannot be mixed
// to white.
bool ToDevice(const PDColorCal& description, DRWRGBDeviceCalibration* device) {
    // Sets everything in `device` except `black`, for which PDColorCal has no value. The caller
    // must have filled that in.
    ToXYZ(description.white, device->white);
    for (int i = 0; i < 3; i++) device->invGamma[i] = FixedDiv(kFixedOne, description.gamma[i]);

    Matrix primaries, inverse;
    ToXYZ(description.red, primaries);
    ToXYZ(description.green, primaries + 3);
    ToXYZ(description.blue, primaries + 6);
    if (!Invert(primaries, inverse)) return false;
    // Scales the primary colors, so that together they are white.
    for (int i = 0; i < 3; i++) {
        // Multiplies the white point by the inverse to find how much of each primary color it
        // contains. The Y of white is 1, so inverse[3 + i] needs no multiplication.
        const Fixed scale = FixedAdd(FixedAdd(FixedMul(device->white[0], inverse[i]), inverse[3 + i]),
                                     FixedMul(device->white[2], inverse[6 + i]));
        for (int k = 0; k < 3; k++) primaries[3 * i + k] = FixedMul(scale, primaries[3 * i + k]);
    }
    // The rows of `primaries` are the XYZ values of full red, green and blue, so the inverse leads
    // from XYZ to RGB. This fails too if a scale of 0 has wiped out a row.
    return Invert(primaries, device->toRGB);
}

// Reverses ToDevice: the inverse of `toRGB` has the primary colors as its rows. The matrix must
// have an inverse, as that of kUsualScreen has.
PDColorCal FromDevice(const DRWRGBDeviceCalibration& device) {
    Matrix primaries;
    Invert(device.toRGB, primaries);
    PDColorCal description = {
        FromXYZ(device.white), FromXYZ(primaries), FromXYZ(primaries + 3), FromXYZ(primaries + 6), {}};
    for (int i = 0; i < 3; i++) description.gamma[i] = FixedDiv(kFixedOne, device.invGamma[i]);
    return description;
}

// The current calibration, in the form that devices need, and as PDColorCalGet returns it.
DRWRGBDeviceCalibration deviceForm = kUsualScreen;
PDColorCal current = FromDevice(kUsualScreen);

} // namespace

void PrefSetDefColorCal() {
    deviceForm = kUsualScreen;
    current = FromDevice(kUsualScreen);
}
void PrefSetColorCal() { PrefSetDefColorCal(); }

RTBool PDColorCalSet(const PDColorCal* calibration) {
    for (const auto& color : {calibration->white, calibration->red, calibration->green, calibration->blue})
        if (!IsColor(color)) return false;
    // ToDevice divides by each gamma, so 0 is refused as well as negative numbers.
    if (std::any_of(calibration->gamma, calibration->gamma + 3, [](Fixed gamma) { return gamma <= 0; }))
        return false;
    // Works on a copy, which keeps the black point and leaves the current calibration untouched if
    // the conversion fails halfway.
    DRWRGBDeviceCalibration device = deviceForm;
    if (!ToDevice(*calibration, &device)) return false;
    deviceForm = device;
    current = *calibration;
    return true;
}

RTBool PDColorCalGet(PDColorCal* calibration) {
    *calibration = current;
    return true;
}

RTBool PDColorCalApplyToDevices() {
    // Gray devices have a single gamma, and get that of green.
    DRWGrayDeviceCalibration gray = {{}, {}, deviceForm.invGamma[1]};
    std::copy_n(deviceForm.white, 3, gray.white);
    std::copy_n(deviceForm.black, 3, gray.black);

    DRWGlobalRasDevIter* devices = DRWNewGlobalRasDevIter();
    bool all = devices != nullptr;
    // Ends at the first device that refuses, or that is neither gray nor RGB. Devices before it
    // keep the new calibration, and those after it are not reached. Without an iterator, the loop
    // does not start and the result is false.
    while (DRWRasterDevice* device = all ? DRWNextGlobalRasDev(devices) : nullptr) {
        const int kind = device->data->kind;
        all = kind == kDRWGray ? DRWCalibrateGrayDev(device, &gray)
                               : kind == kDRWRGB && DRWCalibrateRGBDev(device, &deviceForm);
    }
    if (devices) DRWDeleteGlobalRasDevIter(devices);
    return all;
}
