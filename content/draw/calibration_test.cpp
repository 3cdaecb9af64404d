/*
 * Checks the usual calibration, the refusal of impossible ones, and the effect of gamma on a drawn
 * pixel. The calibration is global, so a test that changes it restores the usual one before it
 * ends, and later tests can start from Current().
 */
#include "content/draw/calibration.h"

#include "graphics/test_port.h"

#include <gtest/gtest.h>

namespace {

bool Near(Fixed a, Fixed b) { return std::abs(a - b) < 40; } // 40 of 65536

PDColorCal Current() {
    PDColorCal calibration;
    EXPECT_TRUE(PDColorCalGet(&calibration));
    return calibration;
}

TEST(Calibration, DescribesTheUsualScreenAtFirst) {
    const PDColorCal usual = Current();
    const double values[] = {0.3127, 0.3290, 0.6250, 0.3400, 0.2801, 0.5950, 0.1550, 0.0700, 1.8, 1.8, 1.8};
    // Reads the structure as eleven numbers in a row: x and y of white, red, green and blue, then
    // the three gammas.
    const Fixed* numbers = &usual.white.x;
    for (size_t i = 0; i < std::size(values); i++)
        EXPECT_TRUE(Near(numbers[i], DoubleToFixed(values[i]))) << i;

    PDColorCal other = usual;
    other.gamma[1] = IntToFixed(2);
    EXPECT_TRUE(PDColorCalSet(&other));
    EXPECT_EQ(Current().gamma[1], IntToFixed(2));
    PrefSetColorCal();
    EXPECT_EQ(Current().gamma[1], usual.gamma[1]);
}

TEST(Calibration, RefusesWhatNoScreenCanBe) {
    // Changes one coordinate of an otherwise valid calibration, so that a refusal can only come
    // from that coordinate.
    const auto change = [](Fixed PDColorCal::Chromaticity::*part, PDColorCal::Chromaticity PDColorCal::*color,
                           double value) {
        PDColorCal calibration = Current();
        calibration.*color.*part = DoubleToFixed(value);
        return PDColorCalSet(&calibration);
    };
    using Color = PDColorCal::Chromaticity;
    const PDColorCal before = Current();
    EXPECT_FALSE(change(&Color::y, &PDColorCal::red, 0));
    EXPECT_FALSE(change(&Color::x, &PDColorCal::white, 0.8)); // x and y are more than 1 together
    EXPECT_FALSE(change(&Color::x, &PDColorCal::blue, -0.1));
    PDColorCal calibration = Current();
    calibration.gamma[2] = 0;
    EXPECT_FALSE(PDColorCalSet(&calibration));
    // Starts afresh, since the gamma of 0 would be refused before the primaries are looked at.
    calibration = Current();
    calibration.green = calibration.red; // the primaries are on a line
    EXPECT_FALSE(PDColorCalSet(&calibration));
    // These are raw Fixed values, so y is 1/65536 and not 1. IsColor accepts that, but Z would be
    // 65535, which is more than a 16.16 number can hold. The three primaries are also equal, so
    // they have no inverse.
    calibration.red = calibration.green = calibration.blue = {0, 1}; // the largest XYZ values
    EXPECT_FALSE(PDColorCalSet(&calibration));
    // None of the refused calibrations may have been stored, not even in part.
    EXPECT_EQ(Current().green.x, before.green.x);
}

TEST(Calibration, ChangesWhatIsDrawn) {
    DRWInit();
    // Applies the calibration first, then fills a single pixel with a calibrated half gray and
    // returns its lowest byte.
    const auto drawGray = [] {
        EXPECT_TRUE(PDColorCalApplyToDevices());
        TestPort page(1, 1);
        const DRWColor gray = {0, kFixedOne, kDRWGray, true, {kFixedHalf}};
        DRWSetColor(page.port, &gray);
        page.Rect(0, 0, 1, 1);
        DRWFill(page.port);
        return page.At(0, 0) & 0xFF;
    };
    const uint32_t usual = drawGray();
    PDColorCal dark = Current();
    std::fill_n(dark.gamma, 3, IntToFixed(3)); // needs larger values for the same gray
    EXPECT_TRUE(PDColorCalSet(&dark));
    // The margin of 20 makes sure that the change comes from the gamma and not from rounding.
    EXPECT_GT(drawGray(), usual + 20);
    PrefSetDefColorCal();
    // Restoring the preferences is not enough for the devices, but drawGray applies them again.
    EXPECT_EQ(drawGray(), usual);
    DRWCleanup();
}

} // namespace
