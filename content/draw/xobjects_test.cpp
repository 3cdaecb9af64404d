/*
 * Draws small pages with forms and image XObjects and compares pixels, reported problems and spent
 * work with expected values. PageWith builds a page, Draw runs it, and LowestRows returns the
 * bottom of the picture, where a character stands for a pixel: R, G, B and K for red, green, blue
 * and black, a dot for an empty one. Many tests rely on the rule that a form without Resources
 * looks up names in those of the page.
 */
#include "content/draw/test_draw.h"

namespace {

class XObjects : public DrawTest {
protected:
    // `entries` replaces the default BBox instead of adding to it, so a caller that passes other
    // entries has to give a BBox there, too.
    LumObj Form(std::string_view contents, const std::string& entries = "/BBox [ 0 0 9 9 ]") {
        return Stream(contents, "/Subtype /Form " + entries);
    }
    LumObj PageWith(std::string_view contents,
                    std::initializer_list<std::pair<const char*, LumObj>> xobjects) {
        const LumObj page = Page(contents);
        for (const auto& [name, xobject] : xobjects) AddResource(page, atom::XObject, name, xobject);
        return page;
    }
    std::string LowestRows(int count) const {
        return Picture().substr(size_t((kHeight - count) * (kWidth + 1)));
    }
};

TEST_F(XObjects, FormsHaveAPlaceAClipAndResourcesOfTheirOwn) {
    const LumObj inner = Form("0 1 0 rg 0 0 9 9 re f", "/BBox [ 0 0 2 1 ]");
    // The cm of the page and the Matrix of `outer` turn x into 2x + 5. So `inner`, clipped to a
    // width of 2, fills pixels 5 to 8 one row up, and the last square of `outer` fills pixels 5
    // and 6. That square is red, because Q drops the blue and the form starts with the color of
    // the page.
    const LumObj outer =
        Form("q 0 0 1 rg 1 0 0 1 0 1 cm /X Do Q 0 0 1 1 re f", "/BBox [ 0 0 3 3 ] /Matrix [ 2 0 0 1 4 0 ]");
    LumDictPut(outer, atom::Resources, Parse("<< >>"));
    AddResource(outer, atom::XObject, "X", inner);
    // The X of the page is not the X of the form. After a form, the graphics state is the same as before.
    const LumObj page = PageWith("1 0 0 rg 1 0 0 1 1 0 cm /X Do /Y Do 0 0 1 1 re f",
                                 {{"X", outer}, {"Y", Form("/Z Do")}, {"Z", inner}});
    EXPECT_EQ(Draw(page), "");
    EXPECT_EQ(reports, "");
    // Y has no resources and finds Z on the page. Z paints pixels 1 and 2 of the lowest row green,
    // and then the square of the page covers pixel 1 with red.
    EXPECT_EQ(LowestRows(2), ".....GGGG...|.RG..RR.....");
}

// Both pages have a color space with the name C, but not the same one. Only the second page has the pattern
// P.
TEST_F(XObjects, FormsWithoutResourcesUseThoseOfEachPage) {
    // The image byte x is 0x78, far above 0, the highest index of both color tables, so the image
    // gets the color of entry 0.
    const LumObj form =
        Form("/Pattern cs /P scn 0 0 1 1 re f 1 0 0 1 1 0 cm BI /W 1 /H 1 /BPC 8 /CS /C ID x EI");
    const LumObj first = PageWith("/X Do", {{"X", form}}), second = PageWith("/X Do", {{"X", form}});
    AddResource(first, atom::ColorSpace, "C", Parse("[ /Indexed /DeviceRGB 0 <FF0000> ]"));
    AddResource(second, atom::ColorSpace, "C", Parse("[ /Indexed /DeviceRGB 0 <0000FF> ]"));
    AddResource(second, atom::Pattern, "P", Stream("", "/PaintType 1 /TilingType 1 /XStep 1 /YStep 1"));
    // The second round draws the first page after the second one. It would fail if the shared form
    // kept the pattern or color space that it found on the other page.
    for (int round = 0; round < 2; round++) {
        Draw(first);
        EXPECT_EQ(LowestRows(1), "KR..........");
        Draw(second);
        EXPECT_EQ(LowestRows(1), "-B..........");
    }
}

TEST_F(XObjects, FormsAreDrawnInSlicesAsInOneGo) {
    std::string squares;
    for (int i = 0; i < 30; i++) squares += "q 1 0 0 1 1 " + std::to_string(i % 5) + " cm 0 0 2 1 re f Q ";
    const LumObj inner = Form(squares), outer = Form(squares + "/In Do 1 0 0 1 3 3 cm 1 0 0 rg /In Do");
    const LumObj page =
        PageWith("q 2 0 0 1 0 0 cm /Out Do Q 9 0 1 1 re f /In Do", {{"In", inner}, {"Out", outer}});
    Draw(page);
    const std::string whole = Picture(), operators = std::exchange(trace, "");

    // Between two slices, another machine runs the same forms.
    PDContentMachine* other = PDContentMachineNew(doc, 1, fonts, page, {});
    const PDWordProc noWord = [](PDContentMachine*, const PDTextChunk*, RTWord) -> RTBool { return true; };
    const PDPollProc always = [](RTWord) -> RTBool { return true; };
    // Without this, the picture of the first run would still be there, and the comparison would
    // succeed even if the slices drew nothing.
    std::fill(port->bytes.begin(), port->bytes.end(), uint8_t(0xFF));
    PDContentMachineReset(machine);
    PDContentMachineAttach(machine, {.yield = always, .port = port->port, .matrix = &matrix});
    // `machine` is not reset in the loop, so Run goes on where the last slice ended. `other`
    // starts again each time, and must not disturb what both machines use of the same forms.
    for (slices = 0; !PDContentMachineGetStatus(machine).finished; slices++) {
        PDContentMachineRun(machine, nullptr);
        PDContentMachineReset(other);
        PDContentMachineAttach(other, {});
        PDContentMachineSetWordProc(other, noWord, 0);
        PDContentMachineRun(other, nullptr);
    }
    EXPECT_GT(slices, 50);
    EXPECT_EQ(Picture(), whole);
    EXPECT_EQ(trace, operators);
    EXPECT_EQ(reports, "");
    EXPECT_EQ(DRWCurrentGStateLevel(port->port), 0);

    // If the run ends in the middle of a form, no graphics state is left on the stack.
    PDContentMachineReset(machine);
    PDContentMachineAttach(machine, {.yield = always, .port = port->port, .matrix = &matrix});
    PDContentMachineRun(machine, nullptr);
    PDContentMachineReset(machine);
    EXPECT_EQ(machine->states->Depth(), 1);
    PDContentMachineDestroy(other);
}

TEST_F(XObjects, ProblemsAreReportedAndTheRestIsDrawn) {
    const LumObj self = Form("0 0 1 rg 0 0 1 1 re f /Self Do");
    // In `lowest`, the B shows that a form keeps what it painted before its problem came up. The
    // RR is painted after the Do, so it shows that the page went on.
    const struct {
        LumObj xobject;
        const char *reports, *lowest;
    } cases[] = {
        {{}, "2007001B(X)", "..........RR"},
        {Parse("<< /Subtype /Form >>"), "2007001B(X)", "..........RR"},
        {Stream("", "/Subtype /PS"), "", "..........RR"},
        {Stream("", "/Subtype /Movie"), "2007001D(Movie)", "..........RR"},
        {Stream("", "/Subtype (Movie)"), "2007001D()", "..........RR"},
        {Stream("", "/Subtype /Image /Subtype2 /PS"), "", "..........RR"},
        {Form("0 0 1 rg 0 0 1 1 re f Q"), "2007000B()", "B.........RR"},
        {Form("0 0 1 rg 0 0 1 1 re f 3 J"), "20070003()", "B.........RR"},
        {Stream("", "/Subtype /Image /Width 2 /Height 2 /BitsPerComponent 3"), "20070008()", "..........RR"},
        {self, "20070032()2007001C(Self)20070032()20070032()", "B.........RR"},
    };
    for (const auto& each : cases) {
        const LumObj page = PageWith("/X Do 1 0 0 rg 10 0 2 1 re f", {});
        if (!LumObjIsNull(each.xobject)) AddResource(page, atom::XObject, "X", each.xobject);
        AddResource(page, atom::XObject, "Self", self);
        EXPECT_EQ(Draw(page), "");
        EXPECT_EQ(reports, each.reports);
        EXPECT_EQ(LowestRows(1), each.lowest) << each.reports;
    }
}

TEST_F(XObjects, ThatAskForEndlessWorkEndTheRun) {
    LumObj form = Form(std::string(1 << 20, ' '));
    for (int level = 0; level < 40; level++) {
        // Each level draws the one below it twice, so the innermost form, 1 MB of blanks, would
        // run 2^40 times. The forms need their own resources, because X must mean the next form
        // down and not the X of the page.
        const LumObj outer = Form("/X Do /X Do", "/BBox [ 0 0 9 9 ] /Resources << >>");
        AddResource(outer, atom::XObject, "X", std::exchange(form, outer));
    }
    // Each pair 0x81 0x81 is decoded to 128 bytes of 0x81.
    const LumObj image = Stream("\x81\x81", "/Subtype /Image /Width 8 /Height 2000000000 /ImageMask true "
                                            "/Filter [ /RL /RL /RL /RL /RL /RL ]");
    // Each of the six filters makes the image data 64 times longer, so its two bytes would become
    // 2 * 64^6 bytes, or 128 GB. The run must end with an error before that, but the square drawn
    // first stays.
    for (const LumObj xobject : {form, image}) {
        EXPECT_EQ(Draw(PageWith("0 0 1 1 re f 1 0 0 1 5 0 cm /X Do", {{"X", xobject}}), {.tickBudget = 1}),
                  Hex(kErrorListFull));
        EXPECT_EQ(LowestRows(1)[0], 'K');
    }
}

// A page can name a single compressed stream thousands of times.
TEST_F(XObjects, AndColorTablesCountWhatNeverComesOutOfTheirFilters) {
    // The first filter turns 16 KB into 8192 * 128 = 1,048,576 blanks. The hex filter skips
    // blanks, so nothing comes out at the end, and counting just the final output would miss this
    // work.
    constexpr int kRuns = 8192;
    std::string blanks;
    for (int i = 0; i < kRuns; i++) blanks += "\x81 "; // decoded to 128 blanks
    const std::string filters = " /Filter [ /RL /AHx ]";
    const LumObj image = Stream(blanks, "/Subtype /Image /Width 8 /Height 8 /ImageMask true" + filters);
    const LumObj table = Parse("[ /Indexed /DeviceRGB 255 null ]");
    LumArrayPut(table, 3, Stream(blanks, filters));
    const LumObj withTable = Page("/T cs");
    AddResource(withTable, atom::ColorSpace, "T", table);
    for (const LumObj page : {PageWith("/X Do", {{"X", image}}), withTable}) {
        Draw(page);
        EXPECT_GT(machine->tools->work.Spent(), PDWorkLimit::OfDecodedPiece(kRuns * 128));
    }
}

// A form without resources uses those of the page that draws it. So its patterns are looked up each time the
// form is drawn.
TEST_F(XObjects, CountTheWorkOfLookingUpTheirPatterns) {
    // The work must exceed that of 50 * 500 = 25,000 lookups, each charged for the 5500 entries of
    // the categories and the patterns together.
    constexpr int kPatterns = 500, kForms = 50, kCategories = 5000;
    std::string patterns = "/Pattern cs", forms;
    for (int i = 0; i < kPatterns; i++) patterns += " /P" + std::to_string(i) + " scn";
    for (int i = 0; i < kForms; i++) forms += "/X Do ";
    // The BBox is far outside the page, so the form cannot show anything, but its lookups count
    // all the same.
    const LumObj outside = Form(patterns, "/BBox [ 900 900 901 901 ]");
    const LumObj page = PageWith(forms, {{"X", outside}});
    for (int i = 0; i < kCategories; i++)
        AddResource(page, RTAtomFromString(("C" + std::to_string(i)).c_str()), "X", {});
    for (int i = 0; i < kPatterns; i++)
        AddResource(page, atom::Pattern, ("P" + std::to_string(i)).c_str(), Parse("<< >>"));
    Draw(page);
    EXPECT_GT(machine->tools->work.Spent(),
              kForms * kPatterns * PDWorkLimit::OfLookup(kPatterns + kCategories));
}

// A plot with 150,000 markers can have only 20 KB. It must be far below the limit.
TEST_F(XObjects, AreCheapToRepeat) {
    // The work for 300 markers is multiplied by 150,000 / 300 = 500. This is an integer division,
    // so kMostMarkers has to stay a multiple of kMarkers.
    constexpr int kMarkers = 300, kMostMarkers = 150'000;
    std::string contents;
    for (int i = 0; i < kMarkers; i++)
        contents += "q 1 0 0 1 " + std::to_string(i % 12) + ".25 4.5 cm /X Do Q\n";
    const LumObj marker =
        Form("0.5 w 1 0 m 1 0.55 0.55 1 0 1 c -0.55 1 -1 0.55 -1 0 c -1 -0.55 -0.55 -1 0 -1 c "
             "0.55 -1 1 -0.55 1 0 c b",
             "/BBox [ -2 -2 2 2 ]");
    EXPECT_EQ(Draw(PageWith(contents, {{"X", marker}})), "");
    EXPECT_LT(machine->tools->work.Spent() * (kMostMarkers / kMarkers), PDWorkLimit::kForAnyFile / 2);
}

TEST_F(XObjects, RunsMayLeaveThemOutOrDrawOnlyWhatTouchesThem) {
    // With kRunUpdateRects, the first bar is left out because it comes before the form, and the
    // last because it does not touch it. The middle bar covers pixels 6 and 7 of the form, which
    // fills 5 to 7, so it is drawn.
    const LumObj page = PageWith("0 0 4 1 re f q 1 0 0 1 5 0 cm /X Do Q 6 0 2 1 re f 9 0 2 1 re f",
                                 {{"X", Form("0 1 0 rg 0 0 3 1 re f", "/BBox [ 0 0 3 1 ]")}});
    Draw(page, {.flags = kRunSkipXObjects});
    EXPECT_EQ(LowestRows(1), "KKKK..KK.KK.");
    DrawAgain({.flags = kRunUpdateRects});
    EXPECT_EQ(LowestRows(1), ".....GKK....");

    // A frame near an XObject is not drawn again, because it would cover the text inside it.
    for (const std::string frame : {"5 2 3 3 re", "5 3 m 6 2 l 8 2 l 8 5 l 5 5 l h"}) {
        // The lines reach half their width beyond the frame, to x = 4.5, and the XObject ends at
        // 3. A box with room for the longest miter, 10 * 0.5 = 5, would reach x = 0 and touch it.
        Draw(PageWith("/X Do 1 w " + frame + " B", {{"X", Form("", "/BBox [ 0 0 3 1 ]")}}),
             {.flags = kRunUpdateRects});
        EXPECT_EQ(Picture().find('K'), std::string::npos) << frame;
    }
}

TEST_F(XObjects, ElementsAndTheXObjectToStopAt) {
    std::string names;
    const auto element = [](PDContentMachine* each, PDElementKind kind, int32_t offset, const Fixed*,
                            RTWord data) -> RTBool {
        if (kind != kElementXObject) return true;
        const PDXObjectRec* record = PDContentMachineGetGState(each, offset);
        *reinterpret_cast<std::string*>(data) +=
            RTAtomGetString(record->name) + std::to_string(record->box.right) + " ";
        return record->name != RTAtomFromString("B");
    };
    const LumObj page =
        PageWith("/A Do 3 0 0 3 1 0 cm /B Do /C Do",
                 {{"A", Form("/C Do")}, {"B", Form("")}, {"C", Form("0 0 1 1 re f", "/BBox [ 0 0 2 2 ]")}});
    Open(page);
    PDContentMachineSetElementProc(machine, element, reinterpret_cast<RTWord>(&names));
    PDContentMachineRun(machine, nullptr);
    // A ends at 9 and B at 3 * 9 + 1 = 28. The C inside A is not passed to the function, and the C
    // of the page is not reached, because the function returned false for B.
    EXPECT_EQ(names, "A9 B28 ");

    Open(page);
    PDContentMachineAttach(machine, {.port = port->port, .matrix = &matrix});
    PDContentMachineSetStop(machine, 0);
    PDContentMachineRun(machine, nullptr);
    // Pixel 0 comes from the C inside A. The C of the page would cover pixels 1 to 3, so the run
    // ended before it.
    EXPECT_EQ(LowestRows(1), "K...........");
}

} // namespace
