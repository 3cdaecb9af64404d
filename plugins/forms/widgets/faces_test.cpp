// Tests for the appearances and the properties of widgets.
#include "plugins/forms/appearance/layout.h"
#include "plugins/forms/model/fonts.h"
#include "plugins/forms/model/widget.h"
#include "plugins/forms/test_form.h"
#include "plugins/forms/widgets/contents.h"
#include "plugins/forms/widgets/kind.h"
#include "plugins/forms/widgets/on_screen.h"
#include "plugins/forms/widgets/properties.h"
#include "viewer/page/annotations.h"
#include "viewer/page/page_view.h"

namespace forms {
namespace {

// Tests how widgets are drawn and how their properties, values, options and selection behave, on
// small forms built from strings. A test passes the entries of its objects to OpenForm, which
// numbers them from 20, so Object(20) is the first one. Then the test sets values or has the
// widgets drawn through kNeedAppearances, and compares the content of streams, the entries or
// pixels on the screen. A widget with kWidget is 100 by 20 units large, from which the coordinates
// expected for it follow.
const std::string kText = "/FT /Tx" + kWidget;

// Looks for `part` anywhere in the stream's content, so a case gives only the operators that
// matter to it.
#define EXPECT_SHOWS(stream, part) EXPECT_PRED_FORMAT2(testing::IsSubstring, part, Content(stream))

// A border is drawn half its width inside the edge: width 1 gives 0.5 0.5 99 19, and width 2 gives
// 1 1 98 18. A font size of 0 has the size chosen to fit the text. Blanks and blank lines at the
// end do not count for this: x with 99 spaces gets 14.79, like x alone. A horizontal scale of 50
// halves the width of the long name, which takes it from 10.79 to 14.79.
TEST_F(FormTest, WidgetsAreDrawnFromTheirEntries) {
    // Characters of Courier are 6 wide at size 10. So abc takes 18, and begins near (100 - 18) / 2
    // = 41 if centred, or near 100 - 1 - 18 = 81 if aligned right. A space at the end counts only
    // if there is room: the amount with 16 characters and two spaces would need 108, so it is
    // placed as 96 and begins near 3. The amount with 20 characters shrinks to size 8, where it
    // takes 96.
    const std::string colors = " /MK << /BC [1 0 0] /BG [.5 .5 .5] >> ", courier = " /DA (/Cour 10 Tf) ";
    // The flag splits the field into MaxLen cells. With 16 they are 6.25 wide, and a digit of size
    // 8.5 is 5.1 wide, so it begins at (6.25 - 5.1) / 2 = 0.575. With 4 cells and /Q 2, the first
    // of two digits is in the third cell, at 50 + 9.5 = 59.5. If the text is longer than MaxLen,
    // or MaxLen is 999, the text is drawn without cells.
    const std::string comb = "/FT /Tx /Ff 16777216 /MK << /BC [0] >>" + courier;
    // The icon is 10 by 10, and its box begins at x = 10. Scaled by 1.6 it reaches from 2 to 18 in
    // height. With /TP 1 its left edge is at 26 + 16 = 42 and its right edge at 58, which centres
    // it on 50.
    const std::string icon = "/FT /Btn /Ff 65536" + courier + "/MK << /CA (ab) /I 20 0 R /TP ";
    // The list scrolls to its value even if /TI says otherwise: with value 4 the last option drawn
    // is 6, although /TI is 8.
    const std::string list = "/FT /Ch /Opt [(0) (1) (2) (3) (4) (5) (6) (7) (8) (9)] /DA (/Helv 6 Tf) ";
    // Values are in PDFDocEncoding, but the text drawn has the codes of the font. The euro sign,
    // \240 in a value, becomes \200 with WinAnsiEncoding, and stays \240 where /Differences puts
    // Euro at 160.
    const std::pair<std::string, const char*> cases[] = {
        {"/FT /Tx" + colors, "0.5 g 0 0 100 20 re f 1 0 0 RG 1 w 0.5 0.5 99 19 re s"},
        {"/FT /Tx /Border [0 0 2 [1]]" + colors, "2 w [3] 0 d 1 1 98 18 re s"},
        {"/FT /Tx /BS << /S /U >>" + colors, "1 w 0 0.5 m 100 0.5 l s"},
        {"/FT /Tx /BS << /S /B >>" + colors, "1 g 1 1 m 1 19 l 99 19 l 98 18 l 2 18 l 2 2 l f 0.249 g 99 19 "
                                             "m 99 1 l 1 1 l 2 2 l 98 2 l 98 18 l f"},
        {"/FT /Tx /V (x) /DA (/Helv 0 Tf)", "/Helv 14.79"},
        {"/FT /Tx /V (" + std::string(99, 'x') + ") /DA (/Helv 0 Tf)", "/Helv 5 Tf"},
        {"/FT /Tx /V (x" + std::string(99, ' ') + ") /DA (/Helv 0 Tf)", "/Helv 14.79"},
        {"/FT /Tx /Ff 4096 /V (a\\rb\\r \\r\\r) /DA (/Helv 0 Tf)", "/Helv 7.5"},
        {"/FT /Tx /V (Maria de los Santos) /DA (/Helv 0 Tf)", "/Helv 10.79"},
        {"/FT /Tx /V (Maria de los Santos) /DA (/Helv 0 Tf 50 Tz)", "/Helv 14.79"},
        {"/FT /Tx /Ff 4096 /V (a\\rb) /DA (/Helv 0 Tf)", "/Helv 7.5"},
        {"/FT /Tx /Ff 4096 /V (x) /DA (/Helv 20 Tf)", "1 0 0 1 0 25.7"},
        {"/FT /Tx /V (1,250) /DA (/Helv 24 Tf)", "q 0 0 100 20 re W n BT /Helv 24 Tf 0 g  1 0 0 1 1 2.48"},
        {"/FT /Tx /V (\334) /DA (/Helv 16 Tf) /MK << /BC [0] >>", "1 0 0 1 1 4.06"},
        {"/FT /Tx /V (10,005) /DA (/Helv 48 Tf)", "/Helv 24 Tf"},
        {"/FT /Tx /V (\\(\\\\\351)", "(\\(\\\\\\351) Tj"},
        {"/FT /Tx /V (12\\t345)", "(12    345) Tj"},
        {"/FT /Tx /V (\\215a\\240) /DR << /Font << /Helv << /BaseFont /Helvetica /Encoding /WinAnsiEncoding "
         ">> >> >>",
         "(\\223a\\200) Tj"},
        {"/FT /Tx /V (\\240\\032\\036\\037) /DR << /Font << /Helv << /BaseFont /Helvetica /Encoding << "
         "/BaseEncoding /WinAnsiEncoding >> >> >> >>",
         "(\\200\\210\\260\\230) Tj"},
        {"/FT /Tx /V (\\240) /DR << /Font << /Helv << /BaseFont /Helvetica /Encoding << /BaseEncoding "
         "/WinAnsiEncoding /Differences [24 /breve 160 /Euro] >> >> >> >>",
         "(\\240) Tj"},
        {"/FT /Tx /V (abc) /Q 1" + courier, "1 0 0 1 40.99"},
        {"/FT /Tx /V (abc) /Q 2" + courier, "1 0 0 1 80.99"},
        {"/FT /Tx /V (abc ) /Q 2" + courier, "1 0 0 1 74.99"},
        {"/FT /Tx /V (1,250,000,000.00  ) /Q 2" + courier, "1 0 0 1 2.99"},
        {"/FT /Tx /V (1,250,000,000,000.00) /Q 2" + courier, "/Cour 8 Tf"},
        {"/FT /Tx /Ff 4096 /V (a\\rb\\rc)" + courier, "/Cour 5.5 Tf"},
        {comb + "/MaxLen 16 /V (12)",
         "/Cour 8.5 Tf 0 g  1 0 0 1 0 6.8508 Tm 0.575 0 Td (1) Tj 6.25 0 Td (2) Tj ET"},
        {comb + "/MaxLen 4 /V (12) /Q 2", "Tm 59.5 0 Td (1) Tj 25 0 Td (2) Tj ET"},
        {comb + "/MaxLen 4 /V (12) /Q 1", "Tm 34.5 0 Td (1) Tj 25 0 Td (2) Tj ET"},
        {comb + "/MaxLen 2 /V (123)",
         "re s /Tx BMC q 1 1 98 18 re W n BT /Cour 10 Tf 0 g  1 0 0 1 1 6.295 Tm (123) Tj"},
        {comb + "/MaxLen 999 /V (123)", "Tm (123) Tj"},
        {comb + "/MaxLen 4", "1 w 25 0 m 25 20 l 50 0 m 50 20 l 75 0 m 75 20 l S /Tx BMC EMC"},
        {"/FT /Tx /V (x) /MK << /R 90 >>", "q 0 0 20 100 re W n"},
        {"/FT /Tx /Ff 4096 /V (aaaaaaaaaaaaaaaaaaaa \\nbbbbbbbbbbb cc) /DA (/Cour 5 Tf)",
         "aa bbbbbbbbbbb) Tj 0 -5.2"},
        {"/FT /Tx /Ff 4096 /V (" + std::string(32, 'a') + "bc) /DA (/Cour 5 Tf)", "Td (bc) Tj ET"},
        {"/FT /Tx /Ff 4096 /V (a\\r\\nb)" + courier, "Td (b) Tj ET"},
        {"/FT /Ch /Ff 131072 /V (AT) /Opt [[(AT) (Austria)]]", "(Austria) Tj"},
        {list + "/V (5)", "Td (7) Tj ET"},
        {list + "/V (4) /TI 8", "Td (6) Tj ET"},
        {icon + "1 >>", "q 1.6 0 0 1.6 25.9999 2 cm /FRM Do Q Q"},
        {icon + "4 >>", "q 1.6 0 0 1.6 19.49"},
        {icon + "5 >>", "q 1.6 0 0 1.6 32.5"},
    };
    // The icon takes number 20, so the widgets begin at 21. This is why the loop below increments
    // the number before using it.
    std::vector<std::string> objects = {Stream("", "/BBox [10 0 20 10]")};
    // The number of objects so far serves as the field's name, which keeps the names distinct.
    for (const auto& each : cases)
        objects.push_back("/T " + std::to_string(objects.size()) + " " + each.first + kWidget);
    OpenForm(objects, kNeedAppearances);
    int number = kFirstObject;
    for (const auto& [entries, part] : cases) EXPECT_SHOWS(Normal(++number), part) << entries;
    EXPECT_FALSE(Has(Form(), names::NeedAppearances));
}

TEST_F(FormTest, EachFontHasItsOwnWidths) {
    OpenForm({"/FirstChar 97 /Widths [250 750]"});
    // At size 1000 the widths come out in the units of the font's own tables.
    const auto width = [&](RTAtom font, const char* text) {
        return FixedRound(FormsTextWidth(FormsGetFontMetrics(font, IntToFixed(1000), Object(20)), text));
    };
    EXPECT_EQ(width(names::Helvetica, "i \x01"), 222 + 2 * 278);
    EXPECT_EQ(width(names::Times_Bold, "W\xE9\x84"), 1000 + 444 + 1000);
    EXPECT_EQ(width(names::Courier_Oblique, "i\x01"), 1200);
    EXPECT_EQ(width(names::ZapfDingbats, "4"), 846);
    // The widths of a font that is not built in come from its dictionary: 250 for a and 750 for b.
    // The array does not reach c, which counts 500.
    EXPECT_EQ(width(RTAtomFromString("Other"), "abc"), 250 + 750 + 500);
    // Automatic sizes stay between 4 and 144, here for heights of 2 and 300.
    EXPECT_EQ(FormsAutoFontSize({0, IntToFixed(2), 0, 0}, names::Helvetica, 0), IntToFixed(4));
    EXPECT_EQ(FormsAutoFontSize({0, IntToFixed(300), 0, 0}, names::Helvetica, 0), IntToFixed(144));
}

TEST_F(FormTest, LongAppearancesAreCompressed) {
    OpenForm({});
    for (size_t length : {256, 257}) {
        FormsApBuilder builder;
        builder.text.assign(length, ' ');
        const LumObj form = FormsApMakeForm(lum, builder);
        EXPECT_EQ(Has(form, names::Filter), length > 256);
        EXPECT_EQ(Content(form), builder.text);
    }
}

TEST_F(FormTest, OnlyTheTextSectionOfAnOldAppearanceIsReplaced) {
    // In the second case, the EMC inside the string and the one of the nested /A section must not
    // end the text section. In the third, the marks stand only in a string and a comment, so the
    // new section is added on a line of its own. In the fourth, the section is never closed and
    // reaches to the end. The last has no section: its BT blocks are removed, the operator between
    // them stays, and the new section follows.
    const std::pair<const char*, const char*> cases[] = {
        {"0 0 9 9 re f /Tx BMC (old) Tj EMC Q", "0 0 9 9 re f /Tx BMC new EMC Q"},
        {"0 0 9 9 re f /T/Tx\nBMC\n(\\) EMC ) Tj /A BMC EMC\nEMC", "0 0 9 9 re f /T/Tx BMC new EMC"},
        {"(/Tx BMC ) Tj % /Tx BMC", "(/Tx BMC ) Tj % /Tx BMC\n/Tx BMC new EMC"},
        {"0 0 9 9 re f /Tx BMC (never closed", "0 0 9 9 re f /Tx BMC new EMC"},
        {"0 0 9 9 re f BT (old) Tj ET 1 w BT (old) Tj", "0 0 9 9 re f  1 w \n/Tx BMC new EMC"},
    };
    std::vector<std::string> streams;
    for (const auto& each : cases) streams.push_back(Stream(each.first));
    OpenForm(streams);
    FormsApBuilder builder;
    builder.text = "/Tx BMC new EMC";
    int number = kFirstObject;
    for (const auto& each : cases) EXPECT_EQ(Content(FormsApSplice(Object(number++), builder)), each.second);
}

TEST_F(FormTest, AFieldOfAnotherProducerKeepsItsBackgroundAndGetsItsFont) {
    OpenForm({"/T (a) /DA (/F7 9 Tf) /DR << /Font << /F7 22 0 R >> >> /AP << /N 21 0 R >>" + kText,
              Stream("0 0 100 20 re f /Tx BMC (old) Tj EMC", "/BBox [0 0 100 20] /Resources << /Mine 1 >>"),
              "/Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding"});
    // The second value must replace the section that the first one has written, not add to it.
    for (const char* value : {"one", "two"}) FormsFieldSetValue(Field(20), String(value));
    EXPECT_SHOWS(Normal(20), "0 0 100 20 re f /Tx BMC q 0 0 100 20 re W n BT /F7 9 Tf");
    EXPECT_EQ(Content(Normal(20)).find("one"), std::string::npos);
    const LumObj resources = Entry(Normal(20), names::Resources);
    EXPECT_TRUE(LumObjEqual(FontInResources(resources, RTAtomFromString("F7")), Object(22)));
    EXPECT_TRUE(Has(resources, RTAtomFromString("Mine")));
    // Without a value, the section stays but is empty, and the background survives.
    FormsFieldSetValue(Field(20), {});
    EXPECT_EQ(Content(Normal(20)), "0 0 100 20 re f /Tx BMC EMC");
}

// The old appearance and the form each have a font named Helv, but the euro sign has a different code in
// each.
TEST_F(FormTest, TextInAnOldAppearanceHasTheEncodingOfItsFont) {
    OpenForm({"/T (a) /AP << /N 21 0 R >>" + kText,
              Stream("/Tx BMC EMC", "/BBox [0 0 100 20] /Resources << /Font << /Helv 22 0 R >> >>"),
              "/Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding"});
    FormsFieldSetValue(Field(20), String("\xA0"));
    EXPECT_SHOWS(Normal(20), "(\\200) Tj");
}

// The second value replaces the text in the appearance that was made for the first one.
TEST_F(FormTest, AFieldKeepsItsBackgroundIfItsBoundingBoxDoesNotBeginAtTheOrigin) {
    // The first stream draws in the coordinates of the box, which begins at 50 90. The second
    // moves the origin there, so its text section lies inside the translation. Either way, the
    // green background and the red text must both be visible.
    for (const char* old : {"0 1 0 rg 50 90 100 20 re f /Tx BMC EMC",
                            "q 1 0 0 1 50 90 cm 0 1 0 rg 0 0 100 20 re f /Tx BMC EMC Q"}) {
        OpenForm({"/T (a) /FT /Tx /V (old) /DA (/Helv 12 Tf 1 0 0 rg) /AP << /N 21 0 R >>" + kWidget,
                  Stream(old, "/Subtype /Form /BBox [50 90 150 110]")});
        for (const char* value : {"H", "HHH"}) {
            FormsFieldSetValue(Field(20), String(value));
            Idle();
            EXPECT_GT(Count(Place(20), 0x00FF00), 1000) << old << value;
            EXPECT_GT(Count(Place(20), 0xFF0000), 0) << old << value;
        }
    }
}

TEST_F(FormTest, BrokenEntriesCostNoAppearance) {
    // Objects 22 to 24 keep this appearance: the first has an empty rectangle, the second a letter
    // that the fonts lack, and the third an appearance for its state but no /CA to replace its
    // mark. Object 25 keeps its stream with an unknown filter. Objects 26 to 28 are drawn again in
    // spite of a broken /DA, a font without an entry and huge dimensions.
    const std::string old = " /V (x) /AP << /N 20 0 R >> ";
    OpenForm({Stream("0 0 9 9 re f", "/BBox [0 0 9 9]"), Stream("x", "/Filter /Unheard"),
              "/T (flat) /FT /Tx /Subtype /Widget /Rect [5 5 5 5]" + old,
              "/T (foreign) /V <FEFF0416> /AP << /N 20 0 R >>" + kText,
              "/T (own mark) /FT /Btn /V /A /MK << /BC [0] >> /AP << /N << /A 20 0 R >> >>" + kWidget,
              "/T (unreadable) /V (x) /AP << /N 21 0 R >>" + kText,
              "/T (broken) /DA (0 0 g Tf)" + old + kText, "/T (no font) /DA (/Gone 9 Tf)" + old + kText,
              "/T (huge) /FT /Tx /Ff 4096 /DA (/Helv 32000 Tf) /BS << /S /B /W 99999 >> /MK << /BC [0] >> "
              "/Subtype /Widget"
              " /Rect [-32000 -32000 32000 32000]" +
                  old},
             kNeedAppearances);
    for (LumObj kept : {Normal(22), Normal(23), Entry(Normal(24), names::A)})
        EXPECT_TRUE(LumObjEqual(kept, Object(20)));
    EXPECT_TRUE(LumObjEqual(Normal(25), Object(21)));
    for (int number : {26, 27, 28}) EXPECT_SHOWS(Normal(number), "(x) Tj");
    EXPECT_TRUE(IsDict(FontInResources(Entry(Normal(27), names::Resources), RTAtomFromString("Gone"))));
}

// The new value begins with a letter that the fonts lack.
TEST_F(FormTest, ANewValueReplacesAnAppearanceThatWasToBeDrawnAgain) {
    const std::string old = " /V (old) /NeedAppearances true /AP << /N 20 0 R >>" + kWidget;
    OpenForm({Stream("/Tx BMC (old) Tj EMC", "/BBox [0 0 9 9]"), "/T (text) /FT /Tx" + old,
              "/T (combo) /FT /Ch /Ff 131072" + old});
    for (int number : {21, 22}) {
        // The length is explicit because the UTF-16 text contains a zero byte. A new value is
        // drawn with a question mark for the missing letter, whereas drawing an old value again
        // keeps the appearance, as object 23 of the test above shows.
        FormsFieldSetValue(Field(number), String({"\xFE\xFF\x04\x16\0x", 6}));
        EXPECT_SHOWS(Normal(number), "(?x) Tj");
    }
}

TEST_F(FormTest, RotatedTextStandsWhereTheRotationPutsIt) {
    // The widget is a square. For each rotation, its text begins in another corner.
    const struct {
        int rotation;
        bool right, lower;
    } cases[] = {{0, false, false}, {90, false, true}, {180, true, true}, {270, true, false}};
    for (const auto& each : cases) {
        // The character n of ZapfDingbats is a filled square, so a pixel near the corner where the
        // text begins is red.
        OpenForm({"/T (a) /FT /Tx /Ff 4096 /V (n) /DA (/ZaDb 40 Tf 1 0 0 rg) /Subtype /Widget /Rect [0 0 200 "
                  "200] /MK << /R " +
                  std::to_string(each.rotation) + " >>"},
                 kNeedAppearances);
        UIPageView* pageView = UIDocGetPageView(view);
        UIPageViewZoomTo(pageView, kZoomFixed, kFixedOne);
        Key("Esc");
        UIRect rect, aperture;
        UIPageViewGetAnnotRect(pageView, Object(20), &rect);
        UIPageViewGetAperture(pageView, &aperture);
        // Makes the rectangle relative to the visible part of the page view, as the points passed
        // to In are.
        FormsRectOffset(rect, -aperture.left, -aperture.top);
        const Point corner = In(ViewOfType("UIPageView"), each.right ? rect.right - 15 : rect.left + 15,
                                each.lower ? rect.bottom - 15 : rect.top + 15);
        EXPECT_EQ(Pixel(corner), 0xFF0000u) << each.rotation;
        UIDocClose(view, false);
    }
}

TEST_F(FormTest, ButtonsGetTheirStatesAndPressedFaces) {
    // The check box has no appearances, so its on state takes the name of its value, Ja. Its
    // border is beveled and 1 wide, hence the shift by 1 -1 when pressed. The radio button finds
    // its on state B in /AP and is Off for lack of a value. Its mark l makes it round, with a dot
    // of radius (10 - 1) / 2 = 4.5 around 50 10. The push button has a pressed face because /H is
    // /P.
    OpenForm({"/T (c) /FT /Btn /V /Ja /BS << /S /B >> /MK << /BC [0] /CA (8) >>" + kWidget,
              "/T (r) /FT /Btn /Ff 32768 /AP << /N << /Off 4 0 R /B 4 0 R >> >> /MK << /CA (l) >>" + kWidget,
              "/T (p) /FT /Btn /Ff 65536 /H /P /MK << /CA (Up) /AC (Down) >>" + kWidget},
             kNeedAppearances);
    const RTAtom ja = RTAtomFromString("Ja");
    EXPECT_EQ(FormsWidgetGetState(Object(20)), ja);
    EXPECT_SHOWS(Entry(Normal(20), ja), "W n BT /ZaDb");
    EXPECT_SHOWS(FormsWidgetGetAppearance(names::D, ja, Object(20)), "W n 1 0 0 1 1 -1 cm BT /ZaDb");
    EXPECT_EQ(FormsGetMKText(Object(20), names::CA), "8");
    EXPECT_EQ(FormsWidgetGetState(Object(21)), names::Off);
    EXPECT_SHOWS(Entry(Normal(21), names::B), "q 1 0 0 1 50 10 cm 4.5 0 m");
    EXPECT_SHOWS(Normal(22), "(Up)");
    EXPECT_SHOWS(FormsWidgetGetAppearance(names::D, kNoAtom, Object(22)), "(Down)");
}

TEST_F(FormTest, PropertiesAreWrittenBackOnlyUnderTheMark) {
    OpenForm({"/T (a) /FT /Btn /Ff 49152 /OH 10 /DA (/Helv 12 Tf) /Border [0 0 2 [3]]" + kWidget, kWidget});
    const LumObj annot = Object(20);
    FormsWidgetProps properties = FormsWidgetPropsNew(annot);
    EXPECT_EQ(properties.border, (FormsBorder{kBorderDashed, 2}));
    // /OH 10 is half the widget's height of 20. So the font size 12 reads as 24, and the design
    // rectangle is 50 by 10 instead of 100 by 20.
    EXPECT_EQ(properties.fontSize, IntToFixed(24));
    EXPECT_EQ(properties.designRect, FormsRectToFixed({10, 20, 60, 10}));

    properties.kind = names::Button;
    properties.name = "x.\x84"; // a with dieresis
    properties.border = {};
    properties.colors.background = Rgb(0, kFixedOne, 0);
    properties.font = names::Symbol;
    // Without the mark, this call changes nothing, and the field is still a radio button. The same
    // call after FormsFieldSetWidgetMark takes effect.
    FormsWidgetPropsApply(properties, annot);
    EXPECT_EQ(FormsGetWidgetKind(annot), names::RadioButton);
    FormsFieldSetWidgetMark(Field(20), true);
    FormsWidgetPropsApply(properties, annot);
    const FormsWidgetProps read = FormsWidgetPropsNew(annot);
    EXPECT_EQ(Listing(), "x.\xE4=");
    // 0x10000 is the flag of push buttons. The flags of the radio button, 0xC000, are gone.
    EXPECT_EQ(read.fieldFlags, 0x10004u);
    EXPECT_EQ(read.font, names::Symbol);
    EXPECT_EQ(read.fontSize, IntToFixed(24));
    EXPECT_EQ(read.colors.background, properties.colors.background);
    // A default border is stored by leaving out both entries.
    EXPECT_FALSE(Has(annot, names::Border) || Has(annot, names::BS));

    // This widget has no field yet. Applying fails while the name is empty, and with a name it
    // becomes a text field, as no other kind was chosen.
    FormsWidgetProps fresh = FormsWidgetPropsNew(Object(21));
    EXPECT_EQ(RTTry([&] { FormsWidgetPropsApply(fresh, Object(21)); }), kErrorBadParameter);
    fresh.name = "new";
    FormsWidgetPropsApply(fresh, Object(21));
    EXPECT_EQ(FormsGetWidgetKind(Object(21)), names::Text);
}

TEST_F(FormTest, ValuesAndOptionsTravelAsHostText) {
    OpenForm({"/T (a) /FT /Ch /MaxLen 3 /Kids [21 0 R]", "/Parent 20 0 R" + kWidget});
    const LumObj annot = Object(21);
    const FormsChoiceOptions options = {{"K\x94ln", "K"}, {"Ulm", {}}};
    FormsWriteChoiceOptions(annot, options);
    EXPECT_EQ(FormsReadChoiceOptions(annot), options);
    EXPECT_EQ(FormsFindChoiceText(options, "Ulm", -1), 1);
    // The text is not one of the options, so it is stored as a string. The u with dieresis is \x81
    // for the host and \xFC in the document.
    FormsSetFieldValueText(annot, kLumString, "\x81\r\nb");
    EXPECT_EQ(Listing(), "a=\xFC\r\nb");
    EXPECT_EQ(FormsGetFieldValueText(annot), "\x81\r\nb");
    FormsSetFieldValueText(annot, kLumBoolean, "Yes");
    EXPECT_TRUE(LumBooleanValue(FormsFieldGetValue(Field(21))));
    // The parent has MaxLen 3, so the 0 must be stored in the child. Removing the child's entry
    // would bring back the 3.
    FormsSetMaxLen(Field(21), 0);
    EXPECT_EQ(FormsGetMaxLen(Field(21)), 0);
}

TEST_F(FormTest, AWidgetIsSelectedAndHitByItsHandles) {
    OpenForm({"/T (a)" + kText, "/T (b)" + kText});
    Key("Esc");
    EXPECT_FALSE(FormsFormSelectionActive(view));
    FormsSelectWidgetByKind(view, Object(20));
    EXPECT_TRUE(FormsWidgetIsSelectedByKind(view, Object(20)) && FormsFormSelectionActive(view));
    EXPECT_FALSE(FormsWidgetIsSelected(view, Object(21)));

    // A handle reaches at least 6 units into the rectangle. The middle of the long side, 20 from
    // either end, hits none.
    EXPECT_EQ(FormsRectHitHandle({0, 0, 10, 40}, 6, 6), kHandleTopLeft);
    EXPECT_EQ(FormsRectHitHandle({0, 0, 10, 40}, 5, 34), kHandleBottomRight);
    EXPECT_EQ(FormsRectHitHandle({0, 0, 10, 40}, 5, 20), kNoHandle);
    UIRect clipped;
    // The rectangle lies below the clip, so there is no overlap. The result is still written, with
    // each edge moved into the clip: top and bottom both become 20, which leaves no height.
    EXPECT_FALSE(FormsRectClip({0, 50, 90, 90}, {10, 10, 20, 20}, &clipped));
    EXPECT_EQ(clipped, (UIRect{10, 20, 20, 20}));
}

} // namespace
} // namespace forms
