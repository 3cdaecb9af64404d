/*
 * Checks how page contents are parsed, drawn, measured and changed, using one-page documents built
 * from short texts. A test usually opens a page with OpenPage, draws it into a port of 100 by 100
 * pixels and compares single pixels with the expected color. The fixture owns the document, so the
 * pages and contents that a test holds are released before it. Changes are followed through a
 * listener that writes to a global string.
 */
#include "docmodel/annotations.h"
#include "docmodel/errors.h"
#include "docmodel/page_contents.h"
#include "docmodel/records.h"
#include "docmodel/test_model.h"
#include "graphics/testport.h"
#include "objects/containers.h"
#include "platform/windows/surface.h"
#include "support/notifications.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFF, kBlack = 0, kRed = 0xFF0000, kGreen = 0x00FF00;

class Contents : public ModelTest {
protected:
    static std::string Stream(const std::string& data, const std::string& entries = "") {
        return "<< " + entries + " /Length " + std::to_string(data.size()) + " >>\nstream\n" + data +
               "\nendstream";
    }
    // A page of 100 x 100 points with these contents as object 4, and more objects from 5 on.
    PDPagePtr OpenPage(const std::string& contents, const std::string& entries = "",
                       const std::vector<std::string>& more = {}) {
        // The extra objects are numbered by their place in the list: four are there already, so
        // the first of them becomes 5, which the entries can refer to.
        Objects objects = {
            {1, "<< /Pages 2 0 R >>"},
            {2, "<< /Kids [3 0 R] /Count 1 /MediaBox [0 0 100 100] /Resources << /Font << /F 9 0 R >> "
                ">> >>"},
            {3, "<< /Parent 2 0 R /Contents 4 0 R " + entries + " >>"},
            {4, contents}};
        for (const std::string& object : more) objects.push_back({int(objects.size()) + 1, object});
        // This closes the document of an earlier call, so its page must be released by then. Tests
        // that loop keep the page inside the loop body for this reason.
        doc.reset(Open(FileText(objects)));
        return PDPagePtr(PDDocAcquirePage(doc.get(), 0));
    }
    // The pixels of the page, one for each point.
    static uint32_t Draw(PDPage* page, uint8_t flags, int x, int y, TestPort& port) {
        FixedMatrix matrix;
        PDPageGetFlippedMatrix(page, &matrix);
        DRWSetMatrix(port.port, &matrix);
        PDPageDrawContents(page, port.port, nullptr, kFixedOne, flags, nullptr, nullptr, 0);
        // The flipped matrix puts the top of the page into row 0, so the point y = 5 is found in
        // row 94.
        return port.At(x, 99 - y);
    }
    static uint32_t Draw(PDPage* page, uint8_t flags, int x, int y) {
        TestPort port(100, 100);
        return Draw(page, flags, x, y, port);
    }

    PDDocPtr doc;
};

// Two users at the same time get separate contents, but released ones are kept for the next user.
// After a purge the page must parse its contents again without the caller noticing.
TEST_F(Contents, AreKeptButNotShared) {
    const PDPagePtr page = OpenPage(Stream("0 0 10 10 re f"));
    PDContent* first = PDPageAcquireContent(page.get());
    PDContent* second = PDPageAcquireContent(page.get());
    EXPECT_NE(first, second);
    // The first is released last, and it is the one that the next call must return.
    PDContentRelease(second);
    PDContentRelease(first);
    EXPECT_EQ(PDPageAcquireContent(page.get()), first);
    PDContentRelease(first);
    RTDebug(12, 0, 0); // all that can be purged
    EXPECT_EQ(page->content, nullptr);
    EXPECT_EQ(PDPageGetNumber(page.get()), 0);
    EXPECT_EQ(Draw(page.get(), 0, 5, 5), kBlack);
}

TEST_F(Contents, AreDrawnInSlices) {
    std::string squares = "0 g ";
    for (int i = 0; i < 20000; i++) squares += "0 0 10 10 re f ";
    // The red square comes last and covers the black ones, so a red pixel proves that the drawing
    // reached the end.
    const PDPagePtr page = OpenPage(Stream(squares + "1 0 0 rg 0 0 10 10 re f"));
    TestPort port(100, 100);
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    // Asks for a stop at every poll, so each call of PDContentDraw does as little as it can and
    // the next one must go on from there.
    const PDPollProc stopAtOnce = [](RTWord) -> RTBool { return true; };
    int slices = 1;
    while (!PDContentDraw(content.get(), port.port, nullptr, kFixedOne, kDrawErase, 1000, nullptr, nullptr, 0,
                          stopAtOnce, 0))
        slices++;
    EXPECT_GT(slices, 5);
    EXPECT_EQ(port.At(5, 5), kRed); // no matrix: upside down
}

// A surface in plain memory, whose pixels the test can read directly. Map hands out pointers to
// the pixels and to the box, so both must be members that outlive the call.
struct MemorySurface : platform::Surface {
    // The pixels start as 0, which is black; a white one later shows that the background was
    // painted.
    std::vector<uint32_t> pixels = std::vector<uint32_t>(100 * 100);
    platform::Box all = {0, 0, 100, 100};
    platform::Pixels Map() override {
        // A row is 400 bytes long: 100 pixels of 4 bytes.
        return {
            reinterpret_cast<uint8_t*>(pixels.data()), 400, 100, 100, platform::PixelFormat::Rgb32, &all, 1};
    }
    void Changed(const platform::Box&) override {}
};

TEST_F(Contents, GoOntoWindowsAndBitmaps) {
    constexpr RTWord kSpace = 99, kWindow = 1;
    const PDPagePtr page = OpenPage(Stream("1 0 0 rg 0 0 50 50 re f"), "/Rotate 90");
    FixedMatrix matrix;
    PDPageGetFlippedMatrix(page.get(), &matrix);
    for (const RTWord window : {RTWord(0), kWindow}) {
        const auto surface = std::make_shared<MemorySurface>();
        platform::SetSurface(kSpace, surface);
        PDPageDrawContentsToWindow(page.get(), window, kSpace, false, &matrix, nullptr, nullptr, 0);
        // Without a surface the same space can no longer be drawn to, which the last check relies
        // on.
        platform::SetSurface(kSpace, nullptr);
        // The mask removes the top byte, which is not part of the color.
        EXPECT_EQ(surface->pixels[100 * 20 + 20] & kWhite, kRed); // turned into the upper left corner
        EXPECT_EQ(surface->pixels[100 * 80 + 20] & kWhite, kWhite);
    }
    EXPECT_RAISES(kErrorNoPort,
                  PDPageDrawContentsToWindow(page.get(), 0, kSpace, false, &matrix, nullptr, nullptr, 0));
}

TEST_F(Contents, OfAPageWithNoneAreWhite) {
    for (const char* contents : {"null", "[ ]"}) {
        const PDPagePtr page = OpenPage(contents);
        TestPort port(100, 100);
        // Makes the port black first, so that white can only come from drawing the page.
        port.bytes.assign(port.bytes.size(), 0);
        EXPECT_EQ(Draw(page.get(), 0, 50, 50, port), kWhite);
        EXPECT_EQ(PDPageGetFlags(page.get()), kPageEmpty);
    }
}

// The form covers 9 by 9 units but its box only 2 by 2. The box becomes 4 by 4 through the matrix
// and is scaled by 5 onto the rectangle of 20 by 20 points. Each case is drawn without
// annotations, for the screen and for printing, over a red page.
TEST_F(Contents, AnnotationsLieOnTop) {
    const std::string form =
        Stream("0 1 0 rg 0 0 9 9 re f", "/Subtype /Form /BBox [0 0 2 2] /Matrix [2 0 0 2 0 0]");
    // In the flags, 4 allows printing and 6 also hides the annotation. A string in place of the
    // number spoils only the annotation, not the page.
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
        // Object 7, the first in the list, is a string; it must not keep object 5 behind it from
        // being drawn.
        const PDPagePtr page =
            OpenPage(Stream("1 0 0 rg 0 0 100 100 re f"), "/Annots [7 0 R 5 0 R]",
                     {std::string("<< /Rect [40 40 60 60] ") + each.annot + " >>", form, "(no annotation)"});
        EXPECT_EQ(Draw(page.get(), kDrawErase, 50, 50), kRed) << each.what;
        EXPECT_EQ(Draw(page.get(), kDrawErase | kDrawAnnots, 50, 50), each.screen) << each.what;
        EXPECT_EQ(Draw(page.get(), kDrawErase | kDrawAnnots | kDrawPrinting, 50, 50), each.print)
            << each.what;
        // Unclipped, the form would reach from 40 to 40 + 9 * 10 = 130, so red at 62 shows that
        // its box cuts it off.
        EXPECT_EQ(Draw(page.get(), kDrawAnnots, 62, 50), kRed) << each.what;
    }
}

TEST_F(Contents, ProblemsAreReportedOnce) {
    const PDPagePtr page = OpenPage(Stream("strange words here 0 0 10 10 re f /Missing Do"));
    // Three drawings must not add the same problems three times, and the square is painted in
    // spite of the unknown words before it.
    for (int i = 0; i < 3; i++) EXPECT_EQ(Draw(page.get(), 0, 5, 5), kBlack);
    RTErrorCode code;
    char text[20];
    ASSERT_EQ(PDDocGetNumErrors(doc.get()), 2);
    PDDocGetNthError(doc.get(), 0, &code, text, sizeof text);
    EXPECT_EQ(code, kContentUnknownOperator);
    EXPECT_STREQ(text, "strange");
    PDDocGetNthError(doc.get(), 1, &code, text, sizeof text);
    // The first unknown operator is recorded by name, and one further entry stands for the others.
    // The missing XObject adds none.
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
    // The marks reach from 10 to 40 and from 20 to 60; the expected box is one point larger on
    // each side.
    EXPECT_EQ(rounded(), (Rect16{9, 19, 41, 61}));
    PDPageGetBBoxWithAnnots(page.get(), &box, false);
    // Joined with the first annotation, whose top of 200 is cut to the page height of 100. The
    // hidden one, with /F 2, does not count here.
    EXPECT_EQ(rounded(), (Rect16{5, 5, 41, 100}));
    PDPageGetBBoxWithAnnots(page.get(), &box, true);
    // Now the hidden annotation counts too and stretches the box to 0 and 90.
    EXPECT_EQ(rounded(), (Rect16{0, 0, 90, 100}));
}

TEST_F(Contents, TellWhereXObjectsAre) {
    const PDPagePtr page = OpenPage(Stream("q 10 0 0 10 5 5 cm /A Do Q /B Do q 20 0 0 20 50 50 cm /A Do Q"),
                                    "/Resources << /XObject << /A 5 0 R >> >>",
                                    {Stream("x", "/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 "
                                                 "/ColorSpace /DeviceGray")});
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    // Counts the uses, not the objects: A is drawn twice and B once.
    ASSERT_EQ(PDContentGetNumXObjects(content.get()), 3);
    FixedRect boxes[3], last;
    EXPECT_EQ(PDContentGetXObjectRects(content.get(), boxes), 2); // one is missing
    EXPECT_EQ(boxes[0].right, IntToFixed(15));
    EXPECT_EQ(boxes[1].left, IntToFixed(50));
    PDContentGetXObjectRect(content.get(), 1, &last);
    // The index runs over the uses that were found, so 1 is the second A and not the missing B. An
    // index past those gives an empty rectangle.
    EXPECT_EQ(last, boxes[1]);
    PDContentGetXObjectRect(content.get(), 2, &last);
    EXPECT_EQ(last, FixedRect());
}

// --- Changes ---------------------------------------------------------------------------------

std::string changes;

TEST_F(Contents, CanBeChanged) {
    PDPagePtr page = OpenPage(Stream("0 0 50 50 re f"), "", {Stream("1 0 0 rg 0 0 50 50 re f")});
    const LumObj other = LumDocGetObject(doc->lumDoc, 5);
    changes.clear();
    const auto listener = [](PDDoc*, int16_t kind, int32_t first, int32_t last, RTErrorCode error, RTWord) {
        // A question mark marks a notification that names another page than 0 or carries an error,
        // so the comparison at the end checks these too.
        changes += std::to_string(kind) + (first == 0 && last == 0 && error == 0 ? " " : "? ");
    };
    UIExtensionMgrRegisterNotification(kPDDocDidChangePages, nullptr,
                                       UIListener<kPDDocDidChangePages>(listener), 0);

    EXPECT_EQ(Draw(page.get(), 0, 40, 40), kBlack);
    EXPECT_TRUE(PDPageRemoveLumContents(page.get()));
    // Nothing is left to remove, so the answer is false and no notification goes out.
    EXPECT_FALSE(PDPageRemoveLumContents(page.get()));
    EXPECT_EQ(Draw(page.get(), 0, 40, 40), kWhite);
    PDPageAddLumContents(page.get(), other);
    EXPECT_EQ(Draw(page.get(), 0, 40, 40), kRed);

    // The inherited resources become the page's own, and stay those of other pages.
    PDPageAddLumResource(page.get(), "XObject", "X", other);
    const LumObj own = LumDictGet(PDPageGetLumObj(page.get()), atom::Resources);
    EXPECT_TRUE(LumDictKnown(own, atom::Font));
    EXPECT_FALSE(LumDictKnown(LumDictGet(doc->pagesRoot, atom::Resources), atom::XObject));
    EXPECT_TRUE(PDPageRemoveLumResource(page.get(), "XObject", "X"));
    EXPECT_FALSE(PDPageRemoveLumResource(page.get(), "Pattern", "X"));
    EXPECT_TRUE(PDPageRemoveAllLumResources(page.get()));
    EXPECT_FALSE(PDPageRemoveAllLumResources(page.get()));
    // One number for each call that changed something: contents removed, contents added, a
    // resource added, one removed, all removed. The three calls that returned false left no trace.
    EXPECT_EQ(changes, "9 8 6 7 7 ");
    UIExtensionMgrUnregisterNotification(kPDDocDidChangePages, nullptr,
                                         UIListener<kPDDocDidChangePages>(listener), 0);

    // Comes last, since the document refuses changes from here on.
    PDDocRemovePermissions(doc.get(), kMayChange);
    EXPECT_RAISES(kErrorNoPermission, PDPageRemoveLumContents(page.get()));
}

// Contents acquired before a change must show it without being acquired again. The squares reach
// from 0 to 50 both ways, so the pixel at 40, 40 lies inside them even without a matrix.
TEST_F(Contents, InUseFollowTheChange) {
    const PDPagePtr page = OpenPage(Stream("0 0 50 50 re f"), "", {Stream("1 0 0 rg 0 0 50 50 re f")});
    const PDContentPtr content(PDPageAcquireContent(page.get()));
    TestPort port(100, 100);
    const auto draw = [&] {
        PDContentDraw(content.get(), port.port, nullptr, kFixedOne, 0, 0, nullptr, nullptr, 0, nullptr, 0);
        return port.At(40, 40);
    };
    EXPECT_EQ(draw(), kBlack);
    PDPageAddLumContents(page.get(), LumDocGetObject(doc->lumDoc, 5));
    EXPECT_EQ(draw(), kRed);
}

} // namespace
