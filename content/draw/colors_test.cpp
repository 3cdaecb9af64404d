/*
 * Runs short contents on a page with many color spaces and patterns, then compares the colors left
 * in the graphics state, the reports and finally the pixels. PageWithSpaces builds the page, and
 * Text makes colors readable, so that a case in the table is one line. Checking the state
 * separately from the port shows whether a wrong color comes from the conversion or from the
 * calibration.
 */
#include "content/draw/colors.h"
#include "content/draw/test_draw.h"

#include <cmath>

using namespace std::string_view_literals;

namespace {

// Adds a page whose resources contain usable, incomplete and unknown color spaces to the drawing
// fixture.
class Colors : public DrawTest {
protected:
    // Returns a color as text, such as "1c(0.5 0 1)": its kind, a "c" if it is calibrated, and its
    // components.
    static std::string Text(const DRWColor& color) {
        // Indexed by the kind of the color, so the order must follow the values of kDRWGray,
        // kDRWRGB, kDRWCMYK and kDRWLab.
        constexpr int kComponents[] = {1, 3, 4, 3};
        std::string text = std::to_string(color.kind) + (color.calibrated ? "c(" : "(");
        for (int i = 0; i < kComponents[color.kind]; i++) {
            char number[32];
            // Rounds to two decimals, since components are limited to just below 1 and would
            // otherwise not print as 1. The format drops zeros at the end, so a half is 0.5.
            snprintf(number, sizeof number, "%s%g", i ? " " : "",
                     std::round(FixedToDouble(color.components[i]) * 100) / 100);
            text += number;
        }
        return text + ")";
    }
    LumObj PageWithSpaces(const char* contents) {
        const LumObj page = Page(contents);
        for (const auto& [name, text] : kSpaces) AddResource(page, atom::ColorSpace, name, Parse(text));
        // A sampled function with two samples of three bytes each. Tint 0 gives the first sample
        // and tint 1 the second, which the /Spot cases check.
        const LumObj tint =
            Stream("\xFF\x80\x20\x01\x40\xE0"sv,
                   "/FunctionType 0 /Domain [ 0 1 ] /Range [ 0 1 0 1 0 1 ] /Size [ 2 ] /BitsPerSample 8");
        const LumObj spot = Parse("[ /Separation /Spot /DeviceRGB null ]");
        // Place 3 is where PDColorFromOperands looks for the tint transform. The parsed array has
        // null there until the stream is put in.
        LumArrayPut(spot, 3, tint);
        AddResource(page, atom::ColorSpace, "Spot", spot);
        const LumObj profile = Parse("[ /ICCBased null ]");
        LumArrayPut(profile, 1, Stream("", "/N 3"));
        AddResource(page, atom::ColorSpace, "Profile", profile);
        // Tiles brings its own colors (paint type 1) and is used without operands. Stencil below
        // has paint type 2 and needs a color from the operands.
        AddResource(page, atom::Pattern, "Tiles",
                    Stream("1 0 0 rg 0 0 1 1 re f",
                           "/PaintType 1 /TilingType 1 /BBox [ 0 0 2 2 ] /XStep 2 /YStep 2"));
        AddResource(page, atom::Pattern, "Stencil",
                    Stream("0 0 1 1 re f", "/PaintType 2 /TilingType 1 /BBox [ 0 0 2 2 ] /XStep 2 /YStep 2"));
        return page;
    }

private:
    // The two DeviceN spaces differ in one ink. FourInks names the four inks of CMYK and is drawn
    // as such, while SpotInks is expected to be reported as missing. Ink and LabInk have functions
    // that are not sampled, so their tints become grays.
    static constexpr std::pair<const char*, const char*> kSpaces[] = {
        {"Gray", "[ /CalGray << /WhitePoint [ 1 1 1 ] /Gamma 2 >> ]"},
        {"RGB", "[ /CalRGB << /WhitePoint [ 1 1 1 ] >> ]"},
        {"Inks", "[ /CalCMYK << /WhitePoint [ 1 1 1 ] >> ]"},
        {"Lab", "[ /Lab << /WhitePoint [ 1 1 1 ] /Range [ -100 100 -50 60 ] >> ]"},
        {"Two", "[ /Indexed /DeviceRGB 1 <000000FF0080> ]"},
        {"TwoLab", "[ /Indexed [ /Lab << /WhitePoint [ 1 1 1 ] >> ] 1 <000000FFFF00> ]"},
        {"Under", "[ /Pattern /DeviceRGB ]"},
        {"FourInks", "[ /DeviceN [ /Cyan /Magenta /Yellow /Black ] /DeviceCMYK /Identity ]"},
        {"SpotInks", "[ /DeviceN [ /Gold /Magenta /Yellow /Black ] /DeviceCMYK /Identity ]"},
        {"Ink", "[ /Separation /Ink /DeviceRGB << /FunctionType 2 >> ]"},
        {"LabInk", "[ /Separation /Ink [ /Lab << /WhitePoint [ 1 1 1 ] >> ] << /FunctionType 2 >> ]"},
        {"Unknown", "[ /Colorful 1 ]"},
    };
};

// Each case starts from black on both sides, so "0(0)" is also what a side shows that the contents
// do not set. In the reports, an entry appears once per failing operator, which is why /Ink and
// /LabInk together give two.
TEST_F(Colors, OfOperands) {
    const struct {
        const char *contents, *fill, *stroke, *reports;
    } cases[] = {
        {"", "0(0)", "0(0)", ""},
        {"0.5 g 1 0 2 RG", "0(0.5)", "1(1 0 1)", ""},
        {"0.1 0.2 0.3 0.4 k 0.7 G", "2(0.1 0.2 0.3 0.4)", "0(0.7)", ""},
        {"/Gray cs 0.5 sc /RGB CS 0 1 0.25 SC", "0c(0.5)", "1c(0 1 0.25)", ""},
        {"/Inks cs 0 0 0 0.5 sc", "2(0 0 0 0.5)", "0(0)", ""},
        {"/Lab cs 120 -20.5 70 sc", "3c(100 -20.5 60)", "0(0)", ""},
        {"/Two cs 1 sc /Two CS 7 SC", "1(1 0 0.5)", "1(1 0 0.5)", ""},
        {"/Two cs -2 sc /TwoLab CS 1 SC", "1(0 0 0)", "3c(100 100 -100)", ""},
        {"/Spot cs 0 sc /Spot CS 1 SC", "1(1 0.5 0.13)", "1(0 0.25 0.88)", ""},
        {"/Profile cs 1 0.5 0 scn /FourInks CS 0 0 1 0 SCN", "1(1 0.5 0)", "2(0 0 1 0)", ""},
        // Without a tint transform, much ink is still dark and little ink is light.
        {"/Ink cs 1 sc /LabInk CS 0.25 SC", "1(0 0 0)", "3c(75 0 0)", "2007003C()2007003C()"},
        // Patterns are replaced by plain colors.
        {"/Pattern cs /Tiles scn /Under CS 0 0.5 1 /Stencil SCN", "0(0.5)", "1(0 0.5 1)",
         "20070042()20070042()"},
        // The color does not change with the space. It becomes black if the number of operands is wrong.
        {"0.25 g /RGB cs", "0(0.25)", "0(0)", ""},
        {"0.25 g 0.5 G 1 0 rg", "0(0)", "0(0)", "2007002B()"},
        {"/Missing cs 0.25 sc", "0(0.25)", "0(0)", "2007002D(Missing)"},
        {"/SpotInks cs", "0(0)", "0(0)", "2007002D(SpotInks)"},
        {"/Unknown CS 0.25 SC", "0(0)", "0(0.25)", "2007002D(Unknown)"},
    };
    for (const auto& each : cases) {
        EXPECT_EQ(Draw(PageWithSpaces(each.contents)), "") << each.contents;
        // The state is read after the run, so these contents need not paint anything.
        EXPECT_EQ(Text(machine->State().fillColor), each.fill) << each.contents;
        EXPECT_EQ(Text(machine->State().strokeColor), each.stroke) << each.contents;
        EXPECT_EQ(reports, each.reports) << each.contents;
    }
}

// The style of a word has no color if the word is painted with a pattern.
TEST_F(Colors, ReplaceAPattern) {
    // The `rg` must clear the fill pattern, while the stroke pattern that is set last must remain.
    Draw(PageWithSpaces("/Pattern cs /Tiles scn 0 0 1 rg /Pattern CS /Tiles SCN"));
    EXPECT_EQ(machine->State().fillPattern, 0);
    EXPECT_NE(machine->State().strokePattern, 0);
}

// A page can define the device spaces as calibrated ones. The user decides whether that has an effect.
TEST_F(Colors, CalibratedOnesOnThePort) {
    // Three rectangles side by side, each four pixels wide. The pixels at x = 1, 5 and 9 show the
    // page's default gray, the space /Gray and the spot color.
    const LumObj page =
        PageWithSpaces("0.5 g 0 0 4 8 re f /Gray cs 0.5 sc 4 0 4 8 re f /Spot cs 1 sc 8 0 4 8 re f");
    // Takes the place of DeviceGray for `0.5 g`. Its gamma is 3 and that of /Gray is 2, so the two
    // grays can be told apart once calibration counts.
    AddResource(page, atom::ColorSpace, "DefaultGray",
                Parse("[ /CalGray << /WhitePoint [ 1 1 1 ] /Gamma 3 >> ]"));
    Draw(page);
    // With calibration off, both grays are the same plain 0.5, in spite of their gammas.
    EXPECT_EQ(port->At(1, 1), 0x808080u);
    EXPECT_EQ(port->At(5, 1), 0x808080u);
    EXPECT_EQ(port->At(9, 1), 0x0140E0u);
    PDGetDrawPreferences()->calColor = true;
    DrawAgain();
    // Half to the power of 3 is 0.125, but to the power of 2 it is 0.25, so the first rectangle
    // must be darker.
    EXPECT_LT(port->At(1, 1), port->At(5, 1)); // a higher gamma is darker
    EXPECT_LT(port->At(5, 1), 0x909090u);
    // The base of /Spot is DeviceRGB, for which the page defines no calibrated default, so
    // switching calibration on changes nothing.
    EXPECT_EQ(port->At(9, 1), 0x0140E0u);
    DrawAgain({.flags = kRunDefaultColor});
    // The flag overrides every fill color, so all twelve pixels of the row across the three
    // rectangles are black.
    EXPECT_EQ(Picture().substr(0, 12), "KKKKKKKKKKKK");
}

// Covers full names and abbreviations. Pattern and a name that is no color space both have 0
// components.
TEST(ColorSpaces, Components) {
    const std::pair<RTAtom, int> cases[] = {{atom::DeviceGray, 1}, {atom::G, 1},   {atom::CC, 4},
                                            {atom::CR, 3},         {atom::Lab, 3}, {atom::Indexed, 1},
                                            {atom::Pattern, 0},    {atom::Page, 0}};
    for (const auto& [family, components] : cases)
        EXPECT_EQ(PDColorSpaceNumComps(family), components) << family;
}

} // namespace
