// Colors on devices: inks, calibrated spaces and calibrated screens.
#include "graphics/test_port.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// CIE XYZ of the D65 white in 16.16 numbers: about 0.9505, 1 and 1.0890. The rows of `screen`
// below add up to it within one unit, for example 13933 + 46871 + 4732 = 65536 for Y, so equal
// red, green and blue are neutral.
constexpr Fixed kDaylight[3] = {0xF354, 0x10000, 0x116C9};

uint32_t Shown(TestPort& page) {
    page.Rect(0, 0, 1, 1), DRWFill(page.port);
    return page.At(0, 0);
}

void ExpectNear(uint32_t seen, uint32_t expected, int tolerance, const std::string& what) {
    for (int shift : {16, 8, 0})
        EXPECT_NEAR(int(seen >> shift & 255), int(expected >> shift & 255), tolerance)
            << what << ": " << std::hex << seen << ", not " << expected;
}

// The expected colors are what other programs show for these inks on coated paper.
TEST(Colors, Inks) {
    const struct {
        double cyan, magenta, yellow, black;
        uint32_t color;
        int tolerance = 3;
    } cases[] = {
        {0, 0, 0, 0, 0xFFFFFF, 0},   {0, 0, 0, 1, 0x231F20},      {1, 0, 0, 0, 0x00AEEF},
        {0, 1, 0, 0, 0xEC008C},      {0, 0, 1, 0, 0xFFF200},      {1, 1, 0, 0, 0x2E3092},
        {1, 0, 1, 0, 0x00A650},      {0, 1, 1, 0, 0xED1C24},      {1, 1, 1, 1, 0x000000},
        {0.5, 0, 0, 0, 0x6DCFF6, 9}, {0, 0, 0, 0.5, 0x939598, 9}, {0.5, 0.5, 0.5, 0, 0x8F807D, 9},
    };
    TestPort page(1, 1);
    for (const auto& item : cases) {
        DRWSetCalCMYKColor(page.port, DoubleToFixed(item.cyan), DoubleToFixed(item.magenta),
                           DoubleToFixed(item.yellow), DoubleToFixed(item.black));
        const uint32_t color = Shown(page);
        ExpectNear(color, item.color, item.tolerance, std::to_string(&item - cases));

        // An image that has these inks as samples must have the same color.
        uint8_t inks[] = {uint8_t(std::lround(item.cyan * 255)), uint8_t(std::lround(item.magenta * 255)),
                          uint8_t(std::lround(item.yellow * 255)), uint8_t(std::lround(item.black * 255))};
        const DRWPixelMap image = {0, 0, 1, 1, inks, 4, kDRWCMYK, 32};
        const FixedMatrix same = kIdentity;
        DRWImage(page.port, &image, &same, 0);
        // Compared with the fill and not with the table, so that both ways of converting must
        // agree. The 1 allows for samples of 8 bits: 0.5 becomes 128, which stands for 0.50196.
        ExpectNear(page.At(0, 0), color, 1, "image " + std::to_string(&item - cases));
    }
}

TEST(Colors, CalibratedSpacesGoByWayOfLight) {
    // `warm` has a warm white point. The darkest color of `dim` is not quite black.
    DRWRGBCalibration screen = {
        {}, {}, {0x23333, 0x23333, 0x23333}, {27028, 13933, 1265, 23436, 46871, 7812, 11829, 4732, 62292}};
    std::copy_n(kDaylight, 3, screen.white);
    const DRWGrayCalibration warm = {{0xF6D6, 0x10000, 0xD32D}, {}, kFixedOne};
    // Its black point is a tenth of its white point, so a component of 0.1 (0x1999) with a gamma
    // of 1 gives the darkest color. The tolerance of that case is large because the curve of the
    // device is steep near black: a value of 12 is only (12 / 255) ^ 2.2, or about 0.0012 of the
    // light.
    const DRWGrayCalibration dim = {{0xF354, 0x10000, 0x116C9}, {0x1853, 0x1999, 0x1BE0}, kFixedOne};
    const DRWLabCalibration lab = {
        {0xF6D6, 0x10000, 0xD32D}, {}, {-(100 << 16), 100 << 16, -(50 << 16), 50 << 16}};
    // `k1` is one unit below 1.0 and must still show as full white: 255 * 65535 / 65536 is
    // 254.996, which rounds to 255.
    constexpr Fixed k1 = 0xFFFF, kHalf = 0x8000;
    // Half the light is 0xBA, because the uncalibrated screen has a gamma of 2.2: 0.5 ^ (1 / 2.2)
    // * 255 is about 186. In the second case the gamma of `screen` cancels that of the device, so
    // 0.5 remains 0x80. For L = 50, Y is (66 / 116) ^ 3 = 0.184, which shows as about 118.
    const struct {
        const char* name;
        DRWColor color;
        const DRWGrayCalibration* gray;
        uint32_t expected;
        int tolerance = 1;
    } cases[] = {
        {"white", {0, k1, kDRWRGB, 1, {k1, k1, k1}}, nullptr, 0xFFFFFF},
        {"as on the screen", {0, k1, kDRWRGB, 1, {kHalf, 0x4000, 0xE000}}, nullptr, 0x8040DF, 2},
        {"warm white is white", {0, k1, kDRWGray, 1, {k1}}, &warm, 0xFFFFFF},
        {"half the light", {0, k1, kDRWGray, 1, {kHalf}}, &warm, 0xBABABA},
        {"dim white", {0, k1, kDRWGray, 1, {k1}}, &dim, 0xFFFFFF},
        {"dim black", {0, k1, kDRWGray, 1, {0x1999}}, &dim, 0x000000, 12},
        {"Lab white", {0, k1, kDRWLab, 1, {100 << 16, 0, 0}}, nullptr, 0xFFFFFF},
        {"Lab gray", {0, k1, kDRWLab, 1, {50 << 16, 0, 0}}, nullptr, 0x777777, 2},
        {"Lab red", {0, k1, kDRWLab, 1, {54 << 16, 50 << 16, 30 << 16}}, nullptr, 0xD45751, 3},
        {"Lab out of range", {0, k1, kDRWLab, 1, {200 << 16, 0, 0}}, nullptr, 0xFFFFFF},
        {"not calibrated", {0, k1, kDRWGray, 0, {kHalf}}, &warm, 0x808080},
    };
    TestPort page(1, 1);
    DRWSetRGBCalibration(page.port, &screen);
    DRWSetLabCalibration(page.port, &lab);
    for (const auto& item : cases) {
        // The calibration must be set before the color, because DRWSetColor converts at once.
        // Cases without a gray calibration have no gray color, so it does not matter that an
        // earlier one stays set.
        if (item.gray) DRWSetGrayCalibration(page.port, item.gray);
        DRWSetColor(page.port, &item.color);
        ExpectNear(Shown(page), item.expected, item.tolerance, item.name);
    }

    // Images must have the same colors. 128 is nearly the middle of the ranges in `lab`.
    uint8_t half[] = {128, 128, 128};
    const FixedMatrix same = kIdentity;
    DRWSetGrayCalibration(page.port, &warm);
    // With a gamma of 1 the RGB samples are amounts of light, like the gray ones, so both images
    // show 0xBA. The port holds a copy of the calibration, so the change has no effect until it is
    // set again.
    std::fill_n(screen.gamma, 3, kFixedOne);
    DRWSetRGBCalibration(page.port, &screen);
    const struct {
        const char* name;
        DRWPixelMap image;
        uint32_t expected;
    } images[] = {{"gray image", {0, 0, 1, 1, half, 1, kDRWGray, 8}, 0xBABABA},
                  {"RGB image", {0, 0, 1, 1, half, 3, kDRWRGB, 24}, 0xBABABA},
                  {"Lab image", {0, 0, 1, 1, half, 3, kDRWLab, 24}, 0x777777}};
    for (const auto& [name, image, expected] : images) {
        DRWImage(page.port, &image, &same, kDRWImageCalibrated);
        ExpectNear(page.At(0, 0), expected, image.kind == kDRWLab ? 3 : 1, name);
    }
}

TEST(Colors, DevicesAreCalibrated) {
    // Row by row, the matrix says how much X, Y and Z add to red, green and blue. It converts
    // kDaylight to about 1, 1, 1, so calibrated white stays white.
    DRWRGBDeviceCalibration linear = {{},
                                      {},
                                      {kFixedOne, kFixedOne, kFixedOne},
                                      {0x2F3B6, int32_t(0xFFFEEA3D), 0x15E1, int32_t(0xFFFEB5C3), 0x1FDB2,
                                       int32_t(0xFFFFBB09), int32_t(0xFFFF86AE), 0x986, 0x1174C}};
    std::copy_n(kDaylight, 3, linear.white);
    DRWGrayDeviceCalibration gray = {{}, {}, kFixedOne};
    std::copy_n(kDaylight, 3, gray.white);

    TestPort page(1, 1), other(1, 1), grayPage(1, 1, kDRWGray, 8);
    EXPECT_FALSE(DRWCalibrateGrayDev(&page.device, &gray));
    EXPECT_FALSE(DRWCalibrateRGBDev(&grayPage.device, &linear));
    linear.white[1] = 0xFFFF;
    EXPECT_FALSE(DRWCalibrateRGBDev(&page.device, &linear));
    linear.white[1] = kFixedOne;
    ASSERT_TRUE(DRWCalibrateRGBDev(&page.device, &linear));
    ASSERT_TRUE(DRWCalibrateGrayDev(&grayPage.device, &gray));

    DRWGrayCalibration light = {{}, {}, kFixedOne};
    std::copy_n(kDaylight, 3, light.white);
    const DRWColor half = {0, kFixedOne, kDRWGray, 1, {0x8000}};
    for (TestPort* port : {&page, &other, &grayPage}) {
        DRWSetGrayCalibration(port->port, &light);
        DRWSetColor(port->port, &half);
    }
    ExpectNear(Shown(page), 0x808080, 1, "linear device");
    ExpectNear(Shown(other), 0xBABABA, 1, "another device");
    Shown(grayPage);
    EXPECT_NEAR(grayPage.bytes[0], 0x80, 1);

    // The calibration of the screen also applies to devices without their own.
    DRWInit();
    DRWGlobalRasDevIter* screens = DRWNewGlobalRasDevIter();
    ASSERT_TRUE(DRWCalibrateRGBDev(DRWNextGlobalRasDev(screens), &linear));
    DRWDeleteGlobalRasDevIter(screens);
    DRWSetColor(other.port, &half);
    ExpectNear(Shown(other), 0x808080, 1, "as the screen");
    DRWCleanup();
    // The port keeps the converted color, so it must be set again to show the change. The expected
    // value also needs the count of DRWInit calls to be zero here; one more open call would keep
    // the calibration of the screen.
    DRWSetColor(other.port, &half);
    ExpectNear(Shown(other), 0xBABABA, 1, "after the end");
}

} // namespace
