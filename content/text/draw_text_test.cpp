/*
 * Draws short text pages into a small port and checks the pixels, the reported errors and the work
 * spent. The first part covers render modes, thin strokes, clips, very large and very small text,
 * smoothing, and strings that are stopped halfway; the second covers Type 3 fonts, whose glyphs
 * are content streams. Most tests build a font, put it on a page as /F and compare the picture as
 * a string, in which rows are separated by '|'. Preferences and the port's size are set before the
 * page is drawn, since they decide which path the text takes.
 */
#include "content/text/test_text.h"
#include "objects/test_file.h"
#include "objects/test_trickle.h"

namespace {

class DrawnText : public TextTest {
protected:
    void SetUp() override {
        TextTest::SetUp();
        // CountInk() and several loops rely on this size. Tests that choose another one must not
        // call CountInk().
        SetPort(60, 40);
    }

    LumObj Helvetica() { return Parse("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>"); }

    // Returns a font whose glyphs are named a, b, and so on. Its em has 10 units.
    LumObj Type3(std::initializer_list<std::string> glyphs) {
        // The glyphs that are shown must be among a to d, as the encoding and the widths end
        // there. At "2 Tf" a glyph of 10 units is 10 * .1 * 2 = 2 pixels wide. The empty Resources
        // hide the fonts of the page from the glyphs.
        const LumObj font =
            Parse("<< /Type /Font /Subtype /Type3 /FontMatrix [ .1 0 0 .1 0 0 ] /FontBBox [ 0 0 10 10 ] "
                  "/Encoding << /Differences [ 97 /a /b /c /d ] >> /FirstChar 97 /Widths [ 10 10 10 10 ] "
                  "/CharProcs << >> /Resources << >> >>");
        char name[] = "a";
        for (const std::string& glyph : glyphs) {
            LumDictPut(LumDictGet(font, atom::CharProcs), RTAtomFromString(name), Stream(glyph));
            name[0]++;
        }
        return font;
    }
    std::string PictureOf(std::string_view contents, std::initializer_list<LumObj> fontDicts) {
        EXPECT_EQ(DrawText(TextPage(contents, fontDicts)), "");
        return Picture();
    }
    int CountInk() {
        int count = 0;
        for (int y = 0; y < 40; y++)
            for (int x = 0; x < 60; x++) count += port->At(x, y) != 0xFFFFFF;
        return count;
    }
};

TEST_F(DrawnText, IsFilledStrokedAndClippedAlike) {
    // The text begins with the operator Tr, so each caller puts the digit of the render mode
    // directly before it.
    const std::string text = " Tr /F 30 Tf 4 8 Td (He) Tj ET ", all = "0 0 60 40 re f";
    const std::string filled = PictureOf("1 0 0 rg BT 0" + text, {Helvetica()});
    EXPECT_GT(CountInk(), 200);
    // Painting the whole page red through the clip must give the same pixels as filling the
    // letters in red.
    EXPECT_EQ(PictureOf("BT 7" + text + "1 0 0 rg " + all, {Helvetica()}), filled);
    // Mode 4 first fills the letters in black. The red rectangle then has to cover them exactly,
    // so any difference between the fill and the clip would leave black or red pixels too many.
    EXPECT_EQ(PictureOf("BT 4" + text + "1 0 0 rg " + all, {Helvetica()}), filled);
    EXPECT_EQ(PictureOf("BT 3" + text, {Helvetica()}).find_first_not_of(".|"), std::string::npos);

    // Wide lines along the outlines cover the glyphs completely.
    const std::string stroked = PictureOf("6 w BT 1" + text, {Helvetica()});
    for (size_t i = 0; i < filled.size(); i++) EXPECT_TRUE(filled[i] != 'R' || stroked[i] != '.') << i;
    // The stroke is drawn after the fill, and these lines are wide enough to hide all of the red.
    EXPECT_EQ(PictureOf("1 0 0 rg 6 w BT 2" + text, {Helvetica()}), stroked);
}

// Many programs make text bold by also stroking it with a thin line.
TEST_F(DrawnText, IsBarelyWidenedByAThinStroke) {
    PDGetDrawPreferences()->antialiasLevel = 25;
    // Adds up how far each pixel is from white, by its blue component. A black pixel counts 255
    // and a white one 0, so partly covered pixels count in proportion.
    const auto darkness = [this](const std::string& state) {
        const LumObj page = TextPage(state + " BT /F 12 Tf 4 8 Td (Heme) Tj ET", {Helvetica()});
        AddResource(page, atom::ExtGState, "Unfilled", Parse("<< /ca 0 >>"));
        DrawText(page);
        int sum = 0;
        for (int y = 0; y < 40; y++)
            for (int x = 0; x < 60; x++) sum += 255 - int(port->At(x, y) & 0xFF);
        return sum;
    };
    for (const int isSmooth : {0, 1}) {
        DRWSetAntiAliasPolicy(port->port, 1, isSmooth);
        const int plain = darkness("0 Tr"), thin = darkness("2 Tr .1 w"), wide = darkness("2 Tr 1 w");
        EXPECT_GT(thin, plain);
        EXPECT_EQ(thin < plain * 5 / 4, isSmooth != 0) << "otherwise the line could have gaps";
        // Black given as RGB must count as equal to the initial black of the stroke. Otherwise the
        // line would get the minimum width for another color, 12 / 24 = 0.5 pixels.
        EXPECT_EQ(darkness("0 0 0 rg 2 Tr .1 w"), thin) << "this is the same color";
        EXPECT_GT(wide, plain * 3 / 2);
        // A line that is not on a letter of its own color remains visible.
        EXPECT_EQ(darkness("1 Tr .1 w"), darkness("1 Tr 1 w"));
        // With a fill opacity of 0 there is no letter under the line, so it is as wide as in mode
        // 1.
        EXPECT_EQ(darkness("/Unfilled gs 2 Tr .1 w"), darkness("1 Tr 1 w"));
        // The white letters add no ink, so only the lines are compared. The minimum of 0.5 pixels
        // keeps the thin one above a third of the wide one; its own 0.1 would not.
        EXPECT_GT(darkness("1 g 2 Tr .1 w"), darkness("1 g 2 Tr 1 w") / 3);
    }
}

TEST_F(DrawnText, AClipEndsWithItsState) {
    // The change to mode 0 already applies the clip, before ET. The e is therefore drawn through
    // the H and vanishes. Q must remove the clip again, or the red bar would not reach across the
    // page.
    const std::string text = PictureOf("q BT 7 Tr /F 30 Tf 4 8 Td (H) Tj 0 Tr (e) Tj ET 0 0 60 40 re f Q "
                                       "1 0 0 rg 0 0 60 2 re f",
                                       {Helvetica()});
    // A row has 60 letters and a separator, so the last 61 characters are the bottom row with the
    // '|' before it.
    EXPECT_EQ(text.substr(text.size() - 61), '|' + std::string(60, 'R'));
    // The remainder of 61 is the column of the first black pixel.
    EXPECT_EQ(text.find('K', 0) % 61 < 30, true) << "only the H is a clip, and the e lies outside of it";
    // A space leaves an empty clip, which hides everything. It must not be taken for no clip at
    // all.
    EXPECT_EQ(PictureOf("BT 7 Tr /F 30 Tf 4 8 Td ( ) Tj ET 0 0 60 40 re f", {Helvetica()}).find('K'),
              std::string::npos);
}

TEST_F(DrawnText, IsSeenHoweverLargeItIs) {
    // The first two sizes are filled with masks. The others exceed the limit of 4000 pixels for
    // each em in PDTextRender and are filled as outlines.
    for (const int size : {90, 900, 9000, 30000}) {
        char contents[100]; // the center of the letter is that of the page
        snprintf(contents, sizeof contents, "BT /F %d Tf %f %f Td (I) Tj ET", size, 30 - .14 * size,
                 20 - .36 * size);
        PictureOf(contents, {Helvetica()});
        EXPECT_EQ(port->At(30, 20), 0) << size;
    }
}

TEST_F(DrawnText, IsSmoothWhenWanted) {
    const std::string text = "BT /F 30 Tf 4 8 Td (o) Tj ET";
    PictureOf(text, {Helvetica()});
    const int hard = CountInk();
    EXPECT_EQ(Picture().find('?'), std::string::npos);
    PDGetDrawPreferences()->antialiasLevel = 25;
    EXPECT_NE(PictureOf(text, {Helvetica()}).find('?'), std::string::npos);
    // Pixels that the edge of the letter covers only in part now count as ink too.
    EXPECT_GT(CountInk(), hard);
    // Text that also clips is never smoothed, because the mask of a clip has hard edges and both
    // must cover the same pixels.
    EXPECT_EQ(PictureOf("4 Tr " + text, {Helvetica()}).find('?'), std::string::npos);
}

TEST_F(DrawnText, BecomesBarsWhereItIsTooSmallToBeRead) {
    PDGetDrawPreferences()->greekLevel = 6;
    auto font = [&] {
        return Parse(
            "<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /FontDescriptor << /Type /FontDescriptor "
            "/FontName /Helvetica /Flags 32 /FontBBox [ -200 -250 1000 1000 ] >> >>");
    };
    constexpr uint32_t kBar = 0x999999;
    // The box is 1.25 ems high, and 4.8 * 1.25 = 6 pixels just reaches the level. Five letters of
    // .722 ems end at 5 + 17.3 = 22.3, so column 21 is in the bar and column 24 is not. The
    // baseline lies below row 29.
    PictureOf("BT /F 4.8 Tf 5 10 Td (HHHHH) Tj ET", {font()}); // the font is 6 pixels high
    EXPECT_EQ(port->At(10, 28), kBar);
    EXPECT_EQ(port->At(21, 29), kBar);
    EXPECT_EQ(port->At(24, 29), 0xFFFFFFu);
    EXPECT_EQ(port->At(10, 25), 0xFFFFFFu);
    PictureOf("1 0 0 rg BT /F 4.8 Tf 5 10 Td (HHHHH) Tj ET", {font()});
    EXPECT_EQ(port->At(10, 28), 0xFF0000u);
    PictureOf("BT /F 4.8 Tf 5 10 Td ( ) Tj ET", {font()});
    EXPECT_EQ(CountInk(), 0);
    const auto drawWithOpacity = [&](const char* opacity) {
        const LumObj page = TextPage("/G gs BT /F 4.8 Tf 5 10 Td (HHHHH) Tj ET", {font()});
        AddResource(page, atom::ExtGState, "G", Parse(std::string("<< /ca ") + opacity + " >>"));
        DrawText(page);
    };
    drawWithOpacity("0");
    EXPECT_EQ(CountInk(), 0);
    drawWithOpacity("0.5");
    // The bar's gray is mixed half and half with white: (0x99 + 0xFF) / 2 = 0xCC.
    EXPECT_EQ(port->At(10, 28), 0xCCCCCCu);
    const LumObj blank = Type3({"10 0 0 0 0 0 d1"});
    LumDictPut(blank, atom::FontBBox, Parse("[ 0 0 0 0 ]"));
    PictureOf("BT /F 30 Tf 5 10 Td (a) Tj ET", {blank});
    EXPECT_EQ(CountInk(), 0) << "all glyphs are blank";
    PictureOf("BT /F 5.2 Tf 5 10 Td (HHHHH) Tj ET", {font()}); // the font is 6.5 pixels high
    for (int x = 5; x < 30; x++) EXPECT_NE(port->At(x, 28), kBar);
}

TEST_F(DrawnText, TellsWhatNoFontCanShow) {
    auto reportsOf = [this](const std::string& text) {
        const LumObj font =
            Parse("<< /Type /Font /Subtype /Type1 /BaseFont /Lost /FirstChar 97 /Widths [ 500 500 500 "
                  "500 500 ] /Encoding << /Differences [ 97 /A /space /uni2003 /.notdef /g44 ] >> >>");
        PictureOf("BT /F 9 Tf 5 10 Td (" + text + ") Tj ET", {font});
        return reports;
    };
    // None of these codes may be reported: A can be taken from another font, and the others are
    // spaces or .notdef.
    EXPECT_EQ(reportsOf("abcd"), "");
    // The name g44 does not tell which character is meant, so the e is reported together with the
    // name of the font.
    EXPECT_EQ(reportsOf("ae"), "2007003F(Lost)");
}

TEST_F(DrawnText, IsGivenUpInTheMiddleOfAString) {
    PDGetDrawPreferences()->antialiasLevel = 25;
    constexpr int64_t kLeft = 1'000'000; // the nanoseconds that remain until the limit
    struct {
        const char* mode;
        size_t letters;
    } constexpr kCases[] = {{"0", 3000}, {"1", 3000}, {"1", 300}};
    for (const auto& [mode, letters] : kCases) {
        const PDSharedWork shared;
        // Uses up all but a millisecond of the limit in advance. `shared` has to outlive the
        // drawing, so that the machine goes on counting from there.
        PDWorkLimit before;
        before.Begin(nullptr);
        before.Spend(PDWorkLimit::kForAnyFile - kLeft);
        // An o is .556 ems wide, which is 389.2 at this size. The character spacing takes that
        // back, so all letters lie on the same spot and none leaves the page.
        const std::string text = "BT " + std::string(mode) + " Tr /F 700 Tf -389.2 Tc -200 -200 Td (" +
                                 std::string(letters, 'o') + ") Tj ET";
        EXPECT_EQ(DrawText(TextPage(text, {Helvetica()})), Hex(kErrorListFull)) << mode;
        // The work is counted after each glyph, so the limit may be exceeded by a little, but not
        // by the rest of the string.
        EXPECT_LT(machine->tools->work.Spent(), PDWorkLimit::kForAnyFile + kLeft) << mode;
    }
}

TEST_F(DrawnText, IsCanceledInTheMiddleOfAString) {
    PDGetDrawPreferences()->antialiasLevel = 25;
    constexpr int64_t kBegun = 1'000'000, kMost = 1'000'000'000; // nanoseconds
    // Receives the address of the fixture's `machine` and cancels as soon as some work was done.
    // The string has begun by then, so only a poll between its glyphs can stop it early.
    const PDPollProc cancel = [](RTWord data) -> RTBool {
        return (*reinterpret_cast<PDContentMachine**>(data))->tools->work.Spent() > kBegun;
    };
    for (const std::string mode : {"0", "1"}) {
        Open(TextPage("BT " + mode + " Tr /F 700 Tf -389.2 Tc -200 -200 Td (" + std::string(30'000, 'o') +
                          ") Tj ET",
                      {Helvetica()}));
        PDContentMachineAttach(machine, {.cancel = cancel,
                                         .cancelData = reinterpret_cast<RTWord>(&machine),
                                         .port = port->port,
                                         .textServer = server.get(),
                                         .matrix = &matrix});
        PDContentMachineRun(machine, nullptr);
        EXPECT_TRUE(PDContentMachineGetStatus(machine).canceled) << mode;
        EXPECT_LT(machine->tools->work.Spent(), kMost) << mode;
        // A cancellation is passed on as it is and must not appear as an error of the text.
        EXPECT_EQ(reports, "") << mode;
    }
}

// --- Type 3 fonts ------------------------------------------------------------------------

TEST_F(DrawnText, WaitsForTheGlyphsOfType3Fonts) {
    SetPort(12, 3);
    TestFile file;
    file.Add({{1, "<< /Contents 2 0 R /Resources << /Font << /F 3 0 R >> >> >>"},
              {2, TestStream("", "BT /F 2 Tf (aba) Tj ET")},
              {3, "<< /Type /Font /Subtype /Type3 /FontMatrix [ .1 0 0 .1 0 0 ] /FontBBox [ 0 0 10 10 ] "
                  "/Encoding << /Differences [ 97 /a /b ] >> /FirstChar 97 /Widths [ 10 10 ] "
                  "/CharProcs << /a 4 0 R /b 5 0 R >> /Resources << >> >>"},
              {4, TestStream("", "10 0 0 0 10 10 d1 0 0 10 10 re f")},
              {5, TestStream("", "10 0 d0 0 0 1 rg 0 0 10 10 re f")}},
             "/Root 1 0 R");
    ArrivingFile served(file.text);
    Open(LumDocGetRoot(served.doc));
    served.Lose();
    // A glyph stream that is not there yet must interrupt the text and not be skipped as a faulty
    // glyph. The complete picture shows that the run was taken up again.
    EXPECT_EQ(DrawAgain({.textServer = server.get(), .flags = kRunArriving}), "");
    EXPECT_EQ(Picture(), "............|KKBBKK......|KKBBKK......");
    // Both use the document of `served`, which is destroyed at the end of this function, before
    // TearDown(). The null pointers keep them from being destroyed twice.
    PDContentMachineDestroy(std::exchange(machine, nullptr));
    PDDocFontUsageDestroy(std::exchange(fonts, nullptr));
}

TEST_F(DrawnText, RunsTheGlyphsOfType3Fonts) {
    SetPort(12, 3);
    // After d1 a glyph is only a mask, so its green must be ignored. After d0, as in the first
    // case below, a glyph sets its own color.
    const std::string square = "10 0 0 0 10 10 d1 0 1 0 rg 0 0 10 10 re f";
    struct {
        const char* what;
        std::initializer_list<std::string> glyphs;
        const char *text, *picture;
    } const kCases[] = {
        {"masks have the color of the text, others their own",
         {square, "10 0 d0 0 0 1 rg 0 0 10 10 re f"},
         "1 0 0 rg BT /F 2 Tf (aba) Tj ET",
         "............|RRBBRR......|RRBBRR......"},
        {"codes without a glyph take their room",
         {square},
         "BT /F 2 Tf (aba) Tj ET",
         "............|KK..KK......|KK..KK......"},
        {"a wrong operator costs a glyph only itself",
         {"Q Q Q (x) w 0 0 10 10 re f", square},
         "BT /F 2 Tf (ab) Tj ET",
         "............|KKKK........|KKKK........"},
        {"states left open are closed",
         {"q q .5 0 0 .5 0 0 cm 0 0 20 20 re f"},
         "BT /F 2 Tf (aa) Tj ET 8 0 2 1 re f",
         "............|KKKK........|KKKK....KK.."},
        {"invisible text", {square}, "BT 3 Tr /F 2 Tf (a) Tj ET", "............|............|............"},
        {"never a clip",
         {square},
         "BT 7 Tr /F 2 Tf (a) Tj ET 4 0 2 1 re f",
         "............|KK..........|KK..KK......"},
    };
    // In the case of the open states, the second a and the rectangle would be halved in size if
    // the scale of .5 leaked out of the first glyph. In the last case, the rectangle beside the
    // glyph shows that mode 7 made no clip.
    for (auto& one : kCases) EXPECT_EQ(PictureOf(one.text, {Type3(one.glyphs)}), one.picture) << one.what;
}

// Letters such as l are often plain rectangles. They must not look bolder than the others. But the lines of a
// table are whole pixels wide, even if they follow a text object that the page has not ended.
TEST_F(DrawnText, RectanglesInType3FontsHaveTheirOwnWidth) {
    for (const std::string start : {"5", "5.3", "5.7"}) {
        const auto widthOf = [&](const std::string& contents) {
            PictureOf(contents, {Type3({"10 0 d0 0 0 1.2 20 re f"})});
            double ink = 0;
            // Each pixel of row 20 adds the share that is covered. At 5.3 the stem covers .7 of
            // one pixel and .5 of the next, together 1.2.
            for (int x = 0; x < 60; x++) ink += 1 - double(port->At(x, 20) & 0xFF) / 255;
            return ink;
        };
        EXPECT_NEAR(widthOf("BT /F 10 Tf " + start + " 5 Td (a) Tj ET"), 1.2, 0.05) << start;
        // The second BT is never ended, yet the rectangle belongs to the page. It touches two
        // pixels from each start, for example 5.7 to 6.9, and fills both.
        EXPECT_EQ(widthOf("BT BT " + start + " 5 1.2 20 re f"), 2) << start;
    }
}

TEST_F(DrawnText, GlyphsOfType3FontsCanShowOthersOfTheirFont) {
    SetPort(12, 3);
    // Within a glyph, "10 Tf" shows another glyph at the same scale, and "10 0 Td" puts it one em,
    // here 2 pixels, to the right.
    const std::string square = "0 0 10 10 re f", showA = " BT /F 10 Tf 10 0 Td (a) Tj ET",
                      showB = " BT /F 10 Tf 10 0 Td (b) Tj ET";
    struct {
        std::initializer_list<std::string> glyphs;
        const char *picture, *reports;
    } const kCases[] = {
        {{showB, square}, "............|..KK........|..KK........", ""},
        {{square + showA}, "............|KK..........|KK..........", "20070032()"}, // the glyph shows itself
        {{square + showB, square + showA}, "............|KKKK........|KKKK........", "20070032()"},
    };
    for (const auto& one : kCases) {
        const LumObj font = Type3(one.glyphs);
        LumDictRemove(font, atom::Resources); // the font now uses the resources of the page
        EXPECT_EQ(PictureOf("BT /F 2 Tf (a) Tj ET", {font}), one.picture);
        EXPECT_EQ(reports, one.reports);
    }
}

} // namespace
