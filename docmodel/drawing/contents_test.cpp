/*
 * Tests how page contents are drawn, measured and changed, using small documents written out in
 * the tests. OpenPage takes a content stream, entries for the page's dictionary and further
 * objects, which are numbered from 5. The drawing goes to a port of 100 by 100 pixels, and single
 * pixels are then read back; plain colors tell which object lies on top or where a clip ends. The
 * last part changes pages that are already open and checks that contents, resources and boxes
 * follow.
 */
#include "docmodel/drawing/test_contents.h"
#include "docmodel/errors.h"
#include "docmodel/navigation/annotations.h"
#include "docmodel/records.h"
#include "fonts/glyphs/text_server.h"
#include "objects/containers.h"
#include "platform/windows/drawing/surface.h"
#include "platform/windows/message.h"
#include "platform/windows/paint.h"
#include "platform/windows/queue.h"
#include "platform/windows/window.h"
#include "support/notifications.h"

namespace {

using Contents = ContentsTest;

// Two users at once get separate records, because a run changes the state of its record. After the
// release the page keeps one for the next user, until memory is purged.
TEST_F(Contents, AreKeptButNotShared) {
    const PDPagePtr page = OpenPage(Stream("0 0 10 10 re f"));
    PDContent* first = PDPageAcquireContent(page.get());
    PDContent* second = PDPageAcquireContent(page.get());
    EXPECT_NE(first, second);
    PDContentRelease(second);
    PDContentRelease(first);
    EXPECT_EQ(PDPageAcquireContent(page.get()), first);
    PDContentRelease(first);
    RTDebug(kRTDebugPurgeAll, 0, 0);
    // The page itself survives the purge: it still knows its number, and the drawing below has to
    // compile the contents anew.
    EXPECT_EQ(page->content, nullptr);
    EXPECT_EQ(PDPageGetNumber(page.get()), 0);
    EXPECT_EQ(Draw(page.get(), 0, 5, 5), kBlack);
}

// The red square is the last of 20,001, so a red pixel proves that the slices together got through
// to the end.
TEST_F(Contents, AreDrawnInSlices) {
    std::string squares = "0 g ";
    for (int i = 0; i < 20000; i++) squares += "0 0 10 10 re f ";
    const PDPagePtr page = OpenPage(Stream(squares + "1 0 0 rg 0 0 10 10 re f"));
    TestPort port(100, 100);
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    // Asks for a stop at every question, so a slice ends long before its budget of 1000 is used
    // up. Each slice must still make some progress, or the loop below would not end.
    const PDPollProc stopAtOnce = [](RTWord) -> RTBool { return true; };
    int slices = 1;
    // The budget must not be 0 here, because then each call would start over.
    while (!PDContentDraw(content.get(), port.port, nullptr, kFixedOne, kDrawErase, 1000, nullptr, nullptr, 0,
                          stopAtOnce, 0))
        slices++;
    EXPECT_GT(slices, 5);
    EXPECT_EQ(port.At(5, 5), kRed); // the port has no matrix, so the page is upside down
}

// A page turned by 90 degrees is drawn through a presentation space, with and without its window.
// Both ways must give the same picture.
TEST_F(Contents, GoOntoWindowsAndBitmaps) {
    const PDPagePtr page =
        OpenPage(Stream("1 0 0 rg 0 0 50 50 re f 0 1 0 rg BT /F 99 Tf 50 0 Td (I) Tj ET"), "/Rotate 90",
                 {"null", "null", "null", "null", "<< /Subtype /Type1 /BaseFont /Helvetica >>"});
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page.get(), &matrix);
    setenv("PM_SCREEN", "640x480", 1);
    const HAB thread = WinInitialize();
    const HMQ queue = WinCreateMsgQueue();
    WinRegisterClass("page", WinDefWindowProc, 0, 0);
    const HWND window = WinCreateWindow(HWND_DESKTOP, "page", "", WS_VISIBLE, 0, 0, 100, 100, 0, HWND_TOP, 1);
    const HPS space = WinGetPS(window);
    const auto draw = [&](HWND onto) {
        PDPageDrawContentsToWindow(page.get(), RTWord(onto), RTWord(space), false, &matrix, nullptr, nullptr,
                                   0);
    };
    for (const HWND onto : {HWND(0), window}) {
        const platform::Pixels pixels = platform::SurfaceOf(space)->Map();
        const auto at = [&](int x, int y) {
            // The mask keeps the color and drops the remaining byte of the pixel.
            return reinterpret_cast<const uint32_t*>(pixels.data + y * pixels.rowBytes)[x] & kWhite;
        };
        // Starts from black, so that the white pixel checked below must come from the drawing.
        memset(pixels.data, 0, size_t(100 * pixels.rowBytes));
        draw(onto);
        EXPECT_EQ(at(20, 20), kRed); // turned into the upper left corner
        EXPECT_EQ(at(20, 64), kGreen);
        EXPECT_EQ(at(20, 90), kWhite);
    }
    WinReleasePS(space);
    // The space has been released, and without a window there is nothing else to draw on.
    EXPECT_RAISES(kErrorNoPort, draw(0));
    WinDestroyMsgQueue(queue);
    WinTerminate(thread);
}

// Contents can be missing or be an empty array. Both count as empty, and the page still has to be
// painted white.
TEST_F(Contents, OfAPageWithNoneAreWhite) {
    for (const char* contents : {"null", "[ ]"}) {
        const PDPagePtr page = OpenPage(contents);
        TestPort port(100, 100);
        // Black at first, so that white can't be left over from the new port.
        port.bytes.assign(port.bytes.size(), 0);
        EXPECT_EQ(Draw(page.get(), 0, 50, 50, port), kWhite);
        EXPECT_EQ(PDPageGetFlags(page.get()), kPageEmpty);

        // While this user holds the contents, the drawing needs a second record, which has to
        // treat the empty page in the same way.
        const PDContentPtr inUse(PDPageAcquireContent(page.get()));
        port.bytes.assign(port.bytes.size(), 0);
        EXPECT_EQ(Draw(page.get(), 0, 50, 50, port), kWhite);
    }
}

TEST_F(Contents, AnnotationsLieOnTop) {
    const std::string form =
        Stream("0 1 0 rg 0 0 9 9 re f", "/Subtype /Form /BBox [0 0 2 2] /Matrix [2 0 0 2 0 0]");
    // `/F` is a set of bits: 2 hides an annotation and 4 lets it be printed. With 6 it is allowed
    // to print but stays hidden.
    const struct {
        const char *annot, *what;
        uint32_t screen, print;
    } cases[] = {
        {"/F 4 /AP << /N 6 0 R >>", "shown", kGreen, kGreen},
        {"/AP << /N 6 0 R >>", "not printed", kGreen, kRed},
        {"/F 6 /AP << /N 6 0 R >>", "hidden", kRed, kRed},
        {"/F 4 /AP << /N << /On 6 0 R >> >> /AS /On", "in a state", kGreen, kGreen},
        {"/F 4 /AP << /N << /On 6 0 R >> >> /AS /Off", "in another state", kRed, kRed},
        {"/F (x) /AP << /N 6 0 R >>", "damaged", kRed, kRed},
    };
    for (const auto& each : cases) {
        // Object 7 comes first in the list and is a string. It must be skipped without keeping the
        // annotation after it from being drawn.
        const PDPagePtr page =
            OpenPage(Stream("1 0 0 rg 0 0 100 100 re f"), "/Annots [7 0 R 5 0 R]",
                     {std::string("<< /Rect [40 40 60 60] ") + each.annot + " >>", form, "(no annotation)"});
        // The page is red and the appearance green, so red means that no annotation was drawn.
        EXPECT_EQ(Draw(page.get(), kDrawErase, 50, 50), kRed) << each.what;
        EXPECT_EQ(Draw(page.get(), kDrawErase | kDrawAnnots, 50, 50), each.screen) << each.what;
        EXPECT_EQ(Draw(page.get(), kDrawErase | kDrawAnnots | kDrawPrinting, 50, 50), each.print)
            << each.what;
        // The form's box of 2 units is doubled by its matrix and then fitted to 20 pixels, so one
        // unit of the form takes 10 pixels. Its 9 units would reach from 40 to 130, but the box
        // ends at 60, and the pixel at 62 must stay red.
        EXPECT_EQ(Draw(page.get(), kDrawAnnots, 62, 50), kRed) << each.what;
    }
}

// Text with thin stems is drawn darker if the page is shown small, whether or not a content stream scales its
// own coordinates down.
TEST_F(Contents, TheWeightOfTextFollowsFromTheScaleOfThePage) {
    const FSTextServerPtr server(FSTextServerCreateBitmap());
    std::string subtype = "/Type1";
    // Draws a page with the given contents and, on top, an annotation with the given form, both
    // using the same font. The font is object 9, after two unused objects, because the page's
    // inherited resources refer to that number.
    const auto draw = [&](const std::string& contents, int stem, double scale, const std::string& form = "") {
        const std::string font = "<< /Subtype " + subtype +
                                 " /BaseFont /Helvetica /FontDescriptor << /FontName /Helvetica /Flags 32 "
                                 "/FontBBox [-166 -225 1000 931] /StemV " +
                                 std::to_string(stem) + " >> >>";
        const PDPagePtr page =
            OpenPage(Stream(contents), "/Annots [5 0 R]",
                     {"<< /Rect [0 0 100 100] /AP << /N 6 0 R >> >>",
                      Stream(form, "/Subtype /Form /BBox [0 0 2000 2000]"), "null", "null", font});
        auto port = std::make_unique<TestPort>(100, 100);
        FixedMatrix matrix;
        PDPageGetFlippedMatrix(page.get(), &matrix);
        // Scales the page on its way to the port. This is the scale that the weight should follow,
        // unlike scales within a content stream.
        FixedMatrixPostScale(&matrix, DoubleToFixed(scale), DoubleToFixed(scale));
        DRWSetMatrix(port->port, &matrix);
        DRWSetAntiAliasPolicy(port->port, 1, 1);
        PDPageDrawContents(page.get(), port->port, server.get(), kFixedOne, kDrawErase | kDrawAnnots, nullptr,
                           nullptr, 0);
        return port;
    };
    // Adds up the darkness of one color channel, which is enough for black text on white.
    const auto inkOf = [](const TestPort& port) {
        int ink = 0;
        for (int y = 0; y < 100; y++)
            for (int x = 0; x < 100; x++) ink += 255 - int(port.At(x, y) & 255);
        return ink;
    };
    // The preference is shared by all drawings, so the old level is put back at the end. The
    // checks in between are EXPECTs, which go on after a failure and thus don't skip that.
    const Fixed level = std::exchange(PDGetDrawPreferences()->antialiasLevel, 25);
    // Three ways to the same text. A factor of .05 turns 240, 200 and 800 into 12, 10 and 40. In
    // `shrunk` the factor is in the stream; for `enlarged` it comes from fitting the form's box of
    // 2000 units to a rectangle of 100.
    const std::string text = "BT /F 12 Tf 10 40 Td (mill) Tj ET",
                      shrunk = ".05 0 0 .05 0 0 cm BT /F 240 Tf 200 800 Td (mill) Tj ET",
                      enlarged = "BT /F 240 Tf 200 800 Td (mill) Tj ET";
    for (const double scale : {.5, 1.}) {
        const auto usual = draw(text, 50, scale);
        EXPECT_EQ(Differences(*draw(shrunk, 50, scale), *usual), 0) << scale;
        EXPECT_EQ(Differences(*draw("", 50, scale, enlarged), *usual), 0) << scale;
        // Stems of 1 and 40 give the same pixels. They are darker than a stem of 50, and that is
        // darker than a stem of 0.
        EXPECT_EQ(Differences(*draw(text, 1, scale), *draw(text, 40, scale)), 0) << scale;
        EXPECT_LT(inkOf(*draw(text, 0, scale)), inkOf(*usual)) << scale;
        EXPECT_LT(inkOf(*usual), inkOf(*draw(text, 40, scale))) << scale;
    }
    // A stem of 80 gets more ink than one of 0 at half size, but the same at full size. So it
    // depends on the scale whether the stem makes a difference.
    EXPECT_LT(inkOf(*draw(text, 0, .5)), inkOf(*draw(text, 80, .5)));
    EXPECT_EQ(inkOf(*draw(text, 0, 1)), inkOf(*draw(text, 80, 1)));
    // `draw` captures the subtype by reference, so the calls below use the new one. Here the stem
    // width in the descriptor must have no effect.
    subtype = "/TrueType";
    EXPECT_EQ(Differences(*draw(text, 50, .5), *draw(text, 80, .5)), 0) << "an invented width";
    PDGetDrawPreferences()->antialiasLevel = level;
}

// The matrix turns the form's unit square into a diamond, which touches the middle of each side of
// the rectangle. The form paints beyond its box, so the corner stays white only if the clip
// follows the diamond and not its bounding rectangle.
TEST_F(Contents, ATiltedAppearanceEndsAtItsBox) {
    const PDPagePtr page = OpenPage("null", "/Annots [<< /Rect [0 0 100 100] /AP << /N 5 0 R >> >>]",
                                    {Stream("-9 -9 20 20 re f", "/BBox [0 0 1 1] /Matrix [1 1 -1 1 0 0]")});
    EXPECT_EQ(Draw(page.get(), kDrawAnnots, 50, 10), kBlack);
    EXPECT_EQ(Draw(page.get(), kDrawAnnots, 10, 10), kWhite);
}

// The box is 60,000 units wide, although each of its edges fits into a 16.16 number, which ends
// below 32,768. A width computed in that format would overflow.
TEST_F(Contents, AnAppearanceCanBeLargerThanANumber) {
    const PDPagePtr page = OpenPage("null", "/Annots [<< /Rect [-30000 0 30000 100] /AP << /N 5 0 R >> >>]",
                                    {Stream("0 0 20000 1 re f", "/BBox [-30000 0 30000 1]")});
    EXPECT_EQ(Draw(page.get(), kDrawAnnots, 50, 50), kBlack);
}

// User space is larger than the range of 16.16 numbers.
TEST_F(Contents, LookTheSameFarAway) {
    // The first case lies at the origin and serves as the model; the others must give the same
    // bytes.
    const struct {
        int64_t x, y; // the corner of the page
        int64_t far;  // how far from the page a form and a line are, before a matrix moves them onto it
    } cases[] = {{0, 0, 0}, {0, 0, 9'000'000}, {40'000, -80'000, 0}, {3'000'000, 70'000, -50'000}};
    std::vector<uint8_t> near;
    for (const auto& each : cases) {
        // Puts a space after each number, so that an operator or a bracket can follow directly.
        const auto numbers = [](std::initializer_list<int64_t> all) {
            std::string text;
            for (const int64_t number : all) text += std::to_string(number) + ' ';
            return text;
        };
        const auto box = [&](int64_t x, int64_t y, int64_t size) {
            return '[' + numbers({x, y, x + size, y + size}) + ']';
        };
        const int64_t x = each.x, y = each.y, far = each.far;
        // Cancels the distance again. With x = 0 and `far` = 9,000,000, the line starts at
        // 9,000,009 and lands at 9. Both the large coordinates and the large translation have to
        // survive with enough precision for that.
        const std::string moved = "1 0 0 1 " + numbers({-far, -far});
        const std::string contents = "1 0 0 rg " + numbers({x + 5, y + 5, 20, 20}) + "re f q " + moved +
                                     "cm /X Do 9 w " + numbers({x + far + 9, y + far + 60}) + "m " +
                                     numbers({x + far + 30, y + far + 90}) + "l S Q";
        const PDPagePtr page =
            OpenPage(Stream(contents),
                     "/MediaBox " + box(x, y, 100) +
                         "/Resources << /XObject << /X 6 0 R >> >>"
                         "/Annots [<< /Subtype /Stamp /Rect " +
                         box(x + 60, y + 10, 20) + "/AP << /N 5 0 R >> >>]",
                     {Stream("0 1 0 rg " + numbers({x + 60, y + 10, 15, 15}) + "re f",
                             "/Subtype /Form /BBox " + box(x + 60, y + 10, 20)),
                      Stream("0 0 1 rg " + numbers({x + far + 60, y + far + 60, 30, 30}) + "re f",
                             "/Subtype /Form /BBox " + box(x + far + 50, y + far + 50, 30))});
        TestPort port(100, 100);
        EXPECT_EQ(Draw(page.get(), kDrawAnnots, 20, 20, port), kRed);
        // At counts rows from the top, so this is (70, 20) from the page's corner, within the
        // stamp. The next pixel is (70, 70), within the form that the matrix brought back.
        EXPECT_EQ(port.At(70, 80), kGreen);
        EXPECT_EQ(port.At(70, 30), 0xFFu);
        if (near.empty()) near = port.bytes;
        EXPECT_TRUE(port.bytes == near) << x << ' ' << y << ' ' << far;
    }
}

// Three unknown words lead to two entries: one names the first word, the other reports that there
// are many. The missing XObject adds no entry, and neither does drawing the page again. The
// rectangle after the unknown words is still drawn.
TEST_F(Contents, ProblemsAreReportedOnce) {
    const PDPagePtr page = OpenPage(Stream("strange words here 0 0 10 10 re f /Missing Do"));
    for (int i = 0; i < 3; i++) EXPECT_EQ(Draw(page.get(), 0, 5, 5), kBlack);
    RTErrorCode code;
    char text[20];
    ASSERT_EQ(PDDocGetNumErrors(doc.get()), 2);
    PDDocGetNthError(doc.get(), 0, &code, text, sizeof text);
    EXPECT_EQ(code, kContentUnknownOperator);
    EXPECT_STREQ(text, "strange");
    PDDocGetNthError(doc.get(), 1, &code, text, sizeof text);
    EXPECT_EQ(code, kContentManyUnknown);
}

TEST_F(Contents, MarksHaveABox) {
    const PDPagePtr page = OpenPage(Stream("10 20 30 40 re f"), "/Annots [5 0 R 6 0 R]",
                                    {"<< /Rect [5 5 12 200] >>", "<< /Rect [0 0 90 90] /F 2 >>"});
    FixedRect box;
    const auto rounded = [&] {
        Rect16 result;
        FixedRectRoundToRect16(&box, &result);
        return result;
    };
    PDPageGetBBox(page.get(), &box);
    // The path covers 10 to 40 and 20 to 60, and its box is one unit larger on each side.
    EXPECT_EQ(rounded(), (Rect16{9, 19, 41, 61}));
    PDPageGetBBoxWithAnnots(page.get(), &box, false);
    // The visible annotation extends the box to 5 at the left and at the bottom. Its top of 200 is
    // cut off at the page's edge, 100.
    EXPECT_EQ(rounded(), (Rect16{5, 5, 41, 100}));
    PDPageGetBBoxWithAnnots(page.get(), &box, true);
    // With true, the hidden annotation counts as well and extends the box to 0 and 90.
    EXPECT_EQ(rounded(), (Rect16{0, 0, 90, 100}));
}

// The second image spans 80 to 90. It must count for the box even if the run was told to stop at
// the first image or to skip XObjects.
TEST_F(Contents, TheMarksIncludeXObjectsThatWereNotDrawnYet) {
    const std::string contents = "5 5 10 10 re f q 10 0 0 10 30 30 cm /A Do Q q 10 0 0 10 80 80 cm /A Do Q";
    const std::string image = Stream("x", "/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 "
                                          "/ColorSpace /DeviceGray");
    for (const uint8_t flags : {uint8_t(0), kDrawSkipXObjects}) {
        for (const int32_t lastXObject : {-1, 0}) {
            const PDPagePtr page =
                OpenPage(Stream(contents), "/Resources << /XObject << /A 5 0 R >> >>", {image});
            TestPort port(100, 100);
            // The temporary pointer releases the contents at the end of this statement, so the box
            // is asked for when the page has its contents back.
            PDContentDrawForXObject(PDContentPtr(PDPageAcquireContent(page.get())).get(), lastXObject,
                                    port.port, nullptr, kFixedOne, flags, 0, nullptr, nullptr, 0, nullptr, 0,
                                    nullptr, nullptr);
            FixedRect box;
            PDPageGetBBox(page.get(), &box);
            EXPECT_EQ(box.right, IntToFixed(90)) << int(flags) << ' ' << lastXObject;
        }
    }
}

TEST_F(Contents, TellWhereXObjectsAre) {
    const PDPagePtr page = OpenPage(Stream("q 10 0 0 10 5 5 cm /A Do Q /B Do q 20 0 0 20 50 50 cm /A Do Q"),
                                    "/Resources << /XObject << /A 5 0 R >> >>",
                                    {Stream("x", "/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 "
                                                 "/ColorSpace /DeviceGray")});
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    // Counts the uses in the stream, including the one of B, for which there is no resource.
    ASSERT_EQ(PDContentGetNumXObjects(content.get()), 3);
    FixedRect boxes[3], last;
    EXPECT_EQ(PDContentGetXObjectRects(content.get(), boxes), 2); // the XObject B is missing
    EXPECT_EQ(boxes[0].right, IntToFixed(15));
    EXPECT_EQ(boxes[1].left, IntToFixed(50));
    // The index counts the XObjects that were found, so 1 is the second image and 2 is already
    // past the end.
    PDContentGetXObjectRect(content.get(), 1, &last);
    EXPECT_EQ(last, boxes[1]);
    PDContentGetXObjectRect(content.get(), 2, &last);
    EXPECT_EQ(last, FixedRect());

    TestPort port(100, 100);
    // Here, too, B takes no index. If it did, the second image would have the index 2 and be left
    // out.
    PDContentDrawForXObject(content.get(), 1, port.port, nullptr, kFixedOne, 0, 0, nullptr, nullptr, 0,
                            nullptr, 0, nullptr, nullptr);
    EXPECT_NE(port.At(60, 60), kWhite);
}

// Plug-ins can also open a file without the document model.
TEST_F(Contents, AFormWithoutAPDDocCannotBeDrawn) {
    LumDoc* lone = LumDocCreate(0);
    const LumObj form = LumNewDict(lone, true, 1);
    EXPECT_RAISES(kErrorBadParameter, PDLumObjDraw(form, nullptr, nullptr, kFixedOne, nullptr, nullptr, 0));
    LumDocClose(lone);
}

// --- Changes ---------------------------------------------------------------------------------

std::string changes;

TEST_F(Contents, CanBeChanged) {
    PDPagePtr page = OpenPage(Stream("0 0 50 50 re f"), "", {Stream("1 0 0 rg 0 0 50 50 re f")});
    const LumObj other = LumDocGetObject(doc->lumDoc, 5);
    // The listener has no captures and writes to a global string, which may still hold text from
    // an earlier run.
    changes.clear();
    const auto listener = [](PDDoc*, int16_t kind, int32_t first, int32_t last, RTErrorCode error, RTWord) {
        // A question mark in the result would show that the notification named another page than
        // the first or carried an error.
        changes += std::to_string(kind) + (first == 0 && last == 0 && error == 0 ? " " : "? ");
    };
    UIExtensionMgrRegisterNotification(kPDDocDidChangePages, nullptr,
                                       UIListener<kPDDocDidChangePages>(listener), 0);

    EXPECT_EQ(Draw(page.get(), 0, 40, 40), kBlack);
    EXPECT_TRUE(PDPageRemoveLumContents(page.get()));
    // There is nothing left to remove, so the result is false.
    EXPECT_FALSE(PDPageRemoveLumContents(page.get()));
    EXPECT_EQ(Draw(page.get(), 0, 40, 40), kWhite);
    PDPageAddLumContents(page.get(), other);
    EXPECT_EQ(Draw(page.get(), 0, 40, 40), kRed);

    // The page gets its own copy of the inherited resources.
    PDPageAddLumResource(page.get(), "XObject", "X", other);
    const LumObj own = LumDictGet(PDPageGetLumObj(page.get()), atom::Resources);
    // The copy has to keep the inherited fonts, and the next line checks that the parent's
    // dictionary did not get the new entry.
    EXPECT_TRUE(LumDictKnown(own, atom::Font));
    EXPECT_FALSE(LumDictKnown(LumDictGet(doc->pagesRoot, atom::Resources), atom::XObject));
    EXPECT_TRUE(PDPageRemoveLumResource(page.get(), "XObject", "X"));
    EXPECT_FALSE(PDPageRemoveLumResource(page.get(), "Pattern", "X"));
    EXPECT_TRUE(PDPageRemoveAllLumResources(page.get()));
    EXPECT_FALSE(PDPageRemoveAllLumResources(page.get()));
    // Five calls changed something: contents removed (9) and added (8), a resource added (6) and
    // removed (7), and all resources removed (7). The three calls that returned false must not
    // notify anyone.
    EXPECT_EQ(changes, "9 8 6 7 7 ");
    UIExtensionMgrUnregisterNotification(kPDDocDidChangePages, nullptr,
                                         UIListener<kPDDocDidChangePages>(listener), 0);

    PDDocRemovePermissions(doc.get(), kMayChange);
    EXPECT_RAISES(kErrorNoPermission, PDPageRemoveLumContents(page.get()));
}

TEST_F(Contents, LoseAResourceThatOtherPagesKeep) {
    // The font dictionary can be shared in three ways: through inherited resources, through a
    // resource dictionary that is an object of its own, and through a font dictionary referred to
    // by the page's own resources. In each case the page needs a copy before the entry is removed.
    for (const char* entries : {"", "/Resources 5 0 R", "/Resources << /Font 6 0 R >>"}) {
        const PDPagePtr page = OpenPage(
            "null", entries, {"<< /Font 6 0 R >>", "<< /F 9 0 R >>", "null", "null", "<< /Type /Font >>"});
        const RTAtom name = RTAtomFromString("F");
        EXPECT_TRUE(PDPageRemoveLumResource(page.get(), "Font", "F"));
        EXPECT_FALSE(LumDictKnown(LumDictGet(PDPageGetLumResources(page.get()), atom::Font), name))
            << entries;
        const LumObj inherited = LumDictGet(doc->pagesRoot, atom::Resources);
        // Both the font dictionary of the parent and object 6 must still have the entry.
        for (const LumObj shared : {LumDictGet(inherited, atom::Font), LumDocGetObject(doc->lumDoc, 6)})
            EXPECT_TRUE(LumDictKnown(shared, name)) << entries;
    }
}

TEST_F(Contents, FollowANewCropBox) {
    const PDPagePtr page = OpenPage(Stream("60 60 40 40 re f"), "/CropBox [0 0 80 80]");
    // The order of a FixedRect is left, top, right, bottom, so the new right edge is 95. The
    // square reaches from 60 to 100 and is cut off there.
    FixedRect box, wider = {0, IntToFixed(90), IntToFixed(95), 0};
    PDPageGetBBox(page.get(), &box);
    EXPECT_EQ(box.right, IntToFixed(80));
    LumPutRect(doc->lumDoc, page->dict, atom::CropBox, &wider);
    // The dictionary was changed directly, so the page has to be told to read its boxes again; the
    // box measured before must not be returned any more.
    PDPageReloadAttributes(doc.get(), page->dict);
    PDPageGetBBox(page.get(), &box);
    EXPECT_EQ(box.right, IntToFixed(95));
}

// The contents are acquired once, before the changes. They have to notice each change and compile
// again at the next run.
TEST_F(Contents, InUseFollowTheChange) {
    const PDPagePtr page =
        OpenPage("null", "", {Stream("1 0 0 rg 0 0 50 50 re f"), Stream("0 0 50 50 re f")});
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    TestPort port(100, 100);
    const auto draw = [&] {
        // The budget of 0 makes each call run the contents from the start.
        PDContentDraw(content.get(), port.port, nullptr, kFixedOne, 0, 0, nullptr, nullptr, 0, nullptr, 0);
        return port.At(40, 40);
    };
    EXPECT_EQ(draw(), kWhite);
    PDPageAddLumContents(page.get(), LumDocGetObject(doc->lumDoc, 6));
    EXPECT_EQ(draw(), kBlack);
    PDPageAddLumContents(page.get(), LumDocGetObject(doc->lumDoc, 5));
    // Both streams fill the same square, so red shows that the stream added last is run last.
    EXPECT_EQ(draw(), kRed);
}

} // namespace
