// Pages that use features of later versions of PDF must stay readable.
#include "content/draw/test_draw.h"

namespace {

// Checks one row of pixels across the middle of the page.
class StandIns : public DrawTest {
protected:
    // A row takes kWidth letters and a "|", so row 4, counted from 0 at the top, begins at letter
    // 52.
    std::string Row() const { return Picture().substr(4 * (kWidth + 1), kWidth); }
};

// Each case paints in red, or draws an image, over a black bar in columns 5 and 6. At high opacity
// the paint covers the bar in a paler color. At low opacity, or with another blend mode, only the
// outline is drawn, so "KK" must survive between the edges in columns 2 and 10.
TEST_F(StandIns, PaintThatShinesThroughHidesNothing) {
    const struct {
        // Cases that name no reports of their own expect this one.
        const char *state, *paint, *row, *reports = "2007003D()";
    } cases[] = {
        {"/ca 0.8", "BOX f", "..rrrrrrrr.."},
        {"/ca 0.2", "BOX f", "..r..KK...r."},
        {"/BM /Multiply", "BOX f", "..R..KK...R."},
        {"/BM [ /Screen /Normal ]", "BOX f", "..R..KK...R."},
        {"/CA 0.4", "1 0 0 RG 9 w 2.25 0 m 2.25 8 l S", "..r..KK....."},
        {"/ca 0 /CA 0", "BOX B", ".....KK.....", ""},
        {"/SMask << >>", "BOX f", ".....KK....."},
        {"/ca 0.2 /SMask << >>", "/Solid gs BOX f", "..RRRRRRRR.."},
        {"/ca 0.2", "2.25 0 0.5 8 re f", "..r..KK....."},
        {"/ca 0.2", "2.25 1 8 1 re 2.25 7 8 -5 re f", "..r..KK...r."},
        {"/ca 0.2", "/Form Do", "..r..KK...r."}, // the content of this form is opaque
        {"/ca 0.5", "8 0 0 6 2.25 1 cm BI /W 1 /H 1 /BPC 8 /CS /G ID x EI", "..-..KK...-."},
        {"/ca 0", "8 0 0 6 2.25 1 cm BI /W 1 /H 1 /BPC 8 /CS /G ID x EI", ".....KK.....", ""},
        {"/ca 1 /BM /Normal /SMask /None", "BOX f", "..RRRRRRRR..", ""},
        {"", "8 0 0 6 2 1 cm BI /W 1 /H 1 /BPC 8 /CS /G /Mask [ 0 1 ] ID \x80 EI", "..--------..",
         "2007003E()"},
    };
    for (const auto& each : cases) {
        std::string paint = each.paint;
        // BOX is short for a rectangle from 2.25 to 10.25 across. Its outline therefore shows up
        // in columns 2 and 10.
        if (const size_t at = paint.find("BOX"); at != paint.npos) paint.replace(at, 3, "2.25 1 8 6 re");
        // The bar is filled before the color and the state change, so it is always opaque black.
        const LumObj page = Page("5 0 2 8 re f 1 0 0 rg /State gs " + paint);
        AddResource(page, atom::ExtGState, "State", Parse("<< " + std::string(each.state) + " >>"));
        // This state makes paint opaque again. Used directly on the page it cancels State, but
        // inside the form the opacity that the page had at Do still counts.
        AddResource(page, atom::ExtGState, "Solid", Parse("<< /ca 1 /SMask /None >>"));
        AddResource(page, atom::XObject, "Form",
                    Stream("/Solid gs 2.25 1 8 6 re f", "/Subtype /Form /BBox [ 0 0 12 8 ]"));
        EXPECT_EQ(Draw(page), "") << each.state;
        EXPECT_EQ(Row(), each.row) << each.state << " " << each.paint;
        EXPECT_EQ(reports, each.reports) << each.state << " " << each.paint;
    }
}

TEST_F(StandIns, LinesInATransparentFormAreAsPaleAsShapes) {
    const LumObj page = Page("/State gs /Form Do");
    AddResource(page, atom::ExtGState, "State", Parse("<< /ca 0.6 /CA 0.6 >>"));
    AddResource(page, atom::XObject, "Form",
                Stream("0 0 4 8 re f 4 w 8 0 m 8 8 l S", "/Subtype /Form /BBox [ 0 0 12 8 ]"));
    EXPECT_EQ(Draw(page), "");
    EXPECT_EQ(port->At(2, 4), 0x666666u);
    EXPECT_EQ(port->At(8, 4), 0x666666u);
}

// Nearly transparent lines and shapes are drawn darker than they should be, so that they can be seen.
TEST_F(StandIns, NearlyInvisibleShapesAndLinesCanBeSeen) {
    // All four paints touch column 2: as the edge of a box, a narrow box, a thin line and the
    // center of a wide line. True black at 0.05 would give about 0xF2 there, which can hardly be
    // told from white.
    for (const char* paint :
         {"2.25 1 8 6 re f", "2 0 1 8 re f", "2.5 0 m 2.5 8 l S", "8 w 2.5 0 m 2.5 8 l S"}) {
        const LumObj page = Page(std::string("/State gs ") + paint);
        AddResource(page, atom::ExtGState, "State", Parse("<< /ca 0.05 /CA 0.05 >>"));
        EXPECT_EQ(Draw(page), "") << paint;
        EXPECT_EQ(port->At(2, 4), 0x7F7F7Fu) << paint;
    }
}

// Draws each shading twice, as a pattern that fills a rectangle and with sh inside a clip of the
// same size. The first blend has its middle at 0.5 in each component. The stitched function is
// blue between 1 and 8, where its middle 4.5 lies. A function that is just a number falls back to
// gray. Type 4 differs between the two ways: the pattern is gray, but sh paints nothing.
TEST_F(StandIns, ShadingsAreTheColorInTheirMiddle) {
    const std::string axial = "/ShadingType 2 /ColorSpace /DeviceRGB /Function ";
    const std::string red = "<< /FunctionType 2 /C0 [ 1 0 0 ] /C1 [ 1 0 0 ] >> ";
    const std::string blue = "<< /FunctionType 2 /C0 [ 0 0 1 ] /C1 [ 0 0 1 ] >> ";
    const struct {
        std::string shading;
        const char *asPattern, *inClip;
    } cases[] = {
        {axial + "<< /FunctionType 2 /C0 [ 1 0 1 ] /C1 [ 0 1 0 ] >>", "..---.......", "..---......."},
        {axial + "<< /FunctionType 3 /Domain [ 0 9 ] /Bounds [ 1 8 ] /Functions [ " + red + blue + red +
             "] >>",
         "..BBB.......", "..BBB......."},
        {axial + "7", "..---.......", "..---......."},
        {"/ShadingType 4", "..---.......", "............"},
    };
    for (const auto& each : cases) {
        const std::string shading = "<< " + each.shading + " >>";
        LumObj page = Page("/Pattern cs /P scn 2 0 3 8 re f");
        AddResource(page, atom::Pattern, "P", Parse("<< /PatternType 2 /Shading " + shading + " >>"));
        EXPECT_EQ(Draw(page), "") << shading;
        EXPECT_EQ(Row(), each.asPattern) << shading;
        EXPECT_EQ(reports, "20070035(2)");

        // The path only sets the clip, because n paints nothing. So the colored columns show how
        // far sh fills.
        page = Page("2 0 3 8 re W n /S sh");
        AddResource(page, RTAtomFromString("Shading"), "S", Parse(shading));
        EXPECT_EQ(Draw(page), "") << shading;
        EXPECT_EQ(Row(), each.inClip) << shading;
        EXPECT_EQ(reports, "20070035()");
    }
    // This page has no shading named S, yet the use of sh is still reported.
    Draw("BX /S sh EX");
    EXPECT_EQ(reports, "20070035()");

    // Both ends of the function are red, so the paler result can only come from the opacity of
    // 0.6.
    const LumObj page = Page("/Pale gs 2 0 3 8 re W n /S sh");
    AddResource(page, atom::ExtGState, "Pale", Parse("<< /ca 0.6 >>"));
    AddResource(page, RTAtomFromString("Shading"), "S", Parse("<< " + axial + red + " >>"));
    EXPECT_EQ(Draw(page), "");
    EXPECT_EQ(Row(), "..rrr.......");
}

} // namespace
