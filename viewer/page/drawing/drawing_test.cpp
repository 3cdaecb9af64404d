// Tests what the page view shows on the screen, and when.
#include "docmodel/drawing/page_cache.h"
#include "objects/containers.h"
#include "objects/test_arriving.h"
#include "platform/control/clock.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/host/user.h"
#include "support/atom.h"
#include "support/files/read_mode.h"
#include "viewer/annots/action_handler.h"
#include "viewer/app/app.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/selection.h"
#include "viewer/page/embedded_page.h"
#include "viewer/page/test_page_view.h"
#include "viewer/transitions/transition.h"

#include <filesystem>
#include <fstream>

namespace {

using PageDrawingTest = PageViewTest;

// --- The pixels --------------------------------------------------------------------------------

struct Arrangement {
    UILayoutMode layout;
    // Degrees, written into the /Rotate entry of every page of the document. PDF allows multiples
    // of 90 there.
    int rotation;
};
class ArrangementTest : public PageViewTest, public testing::WithParamInterface<Arrangement> {};

TEST_P(ArrangementTest, ShowsThePagesAtEveryZoomAlsoAfterScrolling) {
    Use(OpenPages(RichPages(5), "", kLetter + (" /Rotate " + std::to_string(GetParam().rotation))));
    UIPageViewGoTo(pageView, 1);
    // At 12 percent, a Letter page of 612 x 792 points shrinks to about 73 x 95 pixels; at 800
    // percent, it grows to 4896 x 6336. 137 percent gives a fractional width of 838.44.
    for (int percent : {12, 50, 100, 137, 800}) {
        SCOPED_TRACE(percent);
        Arrange(GetParam().layout, kZoomFixed, percent);
        EXPECT_EQ(WrongPixels(), 0);
        // The first pair names its type because the nested braces take theirs from it. The steps
        // mix small and large, forward and backward moves, so strips of very different sizes come
        // into sight.
        for (const auto& [dx, dy] : {std::pair(0, 37), {13, 1}, {301, 433}, {-7, -211}, {-1, 0}}) {
            UIPageViewScroll(pageView, int16_t(dx), int16_t(dy));
            if (dx != 13) Idle(); // the next strip must appear before this one is drawn
        }
        EXPECT_EQ(WrongPixels(), 0);
    }
}

// Each layout is paired with one rotation, which gives four runs and not all sixteen combinations.
// 90 and 270 degrees also swap the width and the height of the pages.
INSTANTIATE_TEST_SUITE_P(, ArrangementTest,
                         testing::Values(Arrangement{kLayoutSinglePage, 0}, Arrangement{kLayoutOneColumn, 90},
                                         Arrangement{kLayoutTwoColumnsLeft, 180},
                                         Arrangement{kLayoutTwoColumnsRight, 270}));

TEST_F(PageDrawingTest, APageIsSharpAtEveryScaleOfTheScreen) {
    Use(OpenPages(RichPages(3), "", kLetter));
    Arrange(kLayoutOneColumn, kZoomFixed);
    // The list ends with 1, so a change from a large scale back to a small one is tested, too.
    for (const char* scale : {"1.25", "1.5", "1.75", "2", "3", "1"}) {
        SCOPED_TRACE(scale);
        Play(std::string("scale ") + scale); // the scale changes while the page is visible
        EXPECT_EQ(WrongPixels(), 0);
        for (const auto& [dx, dy] : {std::pair(0, 37), {13, 1}, {-12, 601}, {-1, -2}}) {
            UIPageViewScroll(pageView, int16_t(dx), int16_t(dy));
            Idle();
        }
        EXPECT_EQ(WrongPixels(), 0);
    }
}

TEST_F(PageDrawingTest, APartOfAPageLooksTheSameWhereverItLiesInTheWindow) {
    Use(OpenPages({RichPage(1)}, "", kLetter));
    Arrange(kLayoutSinglePage, kZoomFixed, 800);
    std::vector<uint32_t> pictures[2];
    for (int i = 0; i < 2; i++) {
        // The compared part begins at (510, 2400). That is 210 and 400 beyond the first scroll
        // position (300, 2000), but just 9 and 1 beyond the second one (501, 2399). So the same
        // part is drawn at two different places of the window.
        UIPageViewScrollTo(pageView, int16_t(300 + 201 * i), int16_t(2000 + 399 * i));
        Idle();
        pictures[i] = Pixels(OnScreen({510, 2400, 780, 2650}));
    }
    EXPECT_TRUE(pictures[0] == pictures[1]);
}

TEST_F(PageDrawingTest, APageHasABorderAndAShadow) {
    OpenBlank(1, "");
    Arrange(kLayoutSinglePage, kZoomFixed);
    // Takes the color from a point well outside the page, so the test doesn't depend on a
    // particular gray.
    const uint32_t gray = Pixel(At(-20, -20));
    // The page covers 0 to 199. The points fit a black frame from -1 to 200, and a shadow that is
    // the same square moved by 2, from 1 to 202. So (201, 0) and (0, 201) lie just before the
    // start of the shadow and are gray, and (203, 50) lies just past its end.
    const struct {
        int x, y;
        uint32_t color;
    } points[] = {{0, 0, kWhite},    {199, 199, kWhite}, {-1, -1, kBlack}, {-2, 50, gray},
                  {200, -1, kBlack}, {201, 0, gray},     {202, 1, kBlack}, {202, 202, kBlack},
                  {203, 50, gray},   {0, 201, gray},     {1, 202, kBlack}};
    for (const auto& point : points)
        EXPECT_EQ(Pixel(At(point.x, point.y)), point.color) << point.x << " " << point.y;
}

TEST_F(PageDrawingTest, APageFollowsTheHandWithoutBlankStrips) {
    Use(OpenPages(RichPages(3), "", kLetter));
    Arrange(kLayoutOneColumn, kZoomFixed, 60);
    platform::ManualClock clock; // keeps the drawing quick even if the machine is busy
    // Brings the manual clock up to the present time before it is installed, so that time doesn't
    // jump back for the viewer.
    clock.Wait(uint32_t(platform::Milliseconds()));
    platform::Clock* usual = platform::SetClock(&clock);
    // Declared after `clock`, so it is destroyed first. The usual clock is back in place before
    // the manual one ceases to exist.
    const AtExit restore([&] { platform::SetClock(usual); });
    const int top = Seen().top;
    Move(Middle(view));
    Down();
    Move({Middle(view).x, Middle(view).y - 100});
    // Dragging the page up by 100 pixels moves the visible part down by 100. This and the pixels
    // are checked before the button is released, because the page has to be complete during the
    // drag.
    EXPECT_EQ(Seen().top, top + 100);
    EXPECT_EQ(WrongPixels(), 0);
    Up();
}

TEST_F(PageDrawingTest, ALargerPageMakesRoomWhenItComesIntoSight) {
    Objects objects = Pages(RichPages(12), "", "");
    // Each page takes two entries, its dictionary and then its contents, and the first page is at
    // index 2. So this is the dictionary of page 8, counted from 0. Position 2 is just behind the
    // opening "<<".
    objects[2 + 2 * 8].second.insert(2, kLetter);
    Use(Open(objects));
    Arrange(kLayoutOneColumn, kZoomFixed);
    for (int i = 0; i < 8; i++) {
        Key("PageDown");
        EXPECT_EQ(WrongPixels(), 0) << i;
    }
    UIRect32 cell;
    UIPageViewGetCellRect(pageView, 0, &cell);
    // All cells have room for the largest page loaded so far. So even the cell of the small first
    // page has grown to the height of a Letter page, 792, plus the margins.
    EXPECT_EQ(viewer::Height(cell), 792 + 2 * kMargin);
}

TEST_F(PageDrawingTest, TheCacheShowsTheSamePixels) {
    UIAppSetPreference(kPrefUsePageCache, true);
    // With a minimum of 0, quick pages are kept as well. Otherwise the simple pages of this test
    // might never get into the cache.
    UIAppSetPreference(kPrefMinPageCacheTicks, 0);
    Use(OpenPages(RichPages(3), "", kLetter));
    Arrange(kLayoutSinglePage, kZoomFixed, 90);
    Pass(3000);
    // The view is still on page 0, so page 1 must have been drawn ahead. Without this check, the
    // test could pass although the cache was never used.
    ASSERT_TRUE(PDPageCacheIsPageCached(UIDocGetPDDoc(doc), 1, Percent(90)));
    Key("Right");
    Key("Shift+Down");
    EXPECT_EQ(WrongPixels(), 0);
}

TEST_F(PageDrawingTest, AHiddenPageIsCrossedOut) {
    UIAppSetPreference(kPrefHonorHiddenPages, true);
    OpenBlank(1, "/Hid true");
    Arrange(kLayoutSinglePage, kZoomFixed);
    // (100, 100) is the center of the 200 x 200 page, where both diagonals meet. (100, 30) lies on
    // neither of them.
    EXPECT_EQ(Pixel(At(100, 100)), kRed);
    EXPECT_EQ(Pixel(At(100, 30)), kWhite);
}

TEST_F(PageDrawingTest, AnyViewCanShowAPageStretched) {
    // The red square fills the upper left quarter of the page, because y grows upward in PDF.
    // Shown in 400 x 100 pixels, the page is twice as wide and half as high, so the quarter
    // becomes 200 x 50 pixels.
    Use(OpenPages({"1 0 0 rg 0 100 100 100 re f"}));
    const UIRect32 seen = viewer::Aperture(view),
                   place = viewer::Moved({0, 0, 400, 100}, seen.left, seen.top);
    EXPECT_TRUE(UIViewDrawPage(view, UIPageViewGetPage(pageView), &place, &seen, kDrawFresh, 12, nullptr, 0,
                               nullptr, 0));
    const UIRect32 window = Bounds(view);
    EXPECT_EQ(Count(viewer::Moved({0, 0, 200, 50}, window.left, window.top), kRed), 200 * 50);
    EXPECT_EQ(Count(viewer::Moved({0, 0, 400, 100}, window.left, window.top), kWhite), 400 * 100 - 200 * 50);
}

// --- Slices --------------------------------------------------------------------------------------

// Makes every page slow: a millisecond passes with every second look at the clock.
class SlowPagesTest : public PageViewTest, platform::Clock {
protected:
    void SetUp() override {
        PageViewTest::SetUp();
        // Starts at the present time, read before this object replaces the usual clock.
        now_ = platform::Milliseconds();
        usual_ = platform::SetClock(this);
    }
    void TearDown() override { platform::SetClock(usual_); }

    // Draws 2000 short strokes, then `rest`. Stroke 100, for example, runs from x = 700 % 612 = 88
    // to 1300 % 612 = 76. After each stroke, "cm" moves the origin up by 0.3, so the last one
    // starts about 600 points above the first. The q and Q around the strokes give `rest` the
    // original coordinates again.
    void OpenBusyPages(int count, const std::string& rest = RichPage(1)) {
        std::string strokes;
        for (int i = 0; i < 2000; i++)
            strokes += std::to_string(i * 7 % 612) + " 0 m " + std::to_string(i * 13 % 612) +
                       " 30 l S 1 0 0 1 0 .3 cm ";
        Use(OpenPages(std::vector(size_t(count), "q " + strokes + "Q " + rest), "", kLetter));
    }
    // Draws one slice and makes sure that the view is not complete afterwards. A failed ASSERT
    // leaves just this function, not the test that called it.
    void BeginDrawing() {
        UIPageViewInvalidateAll(pageView);
        UIViewUpdate(view);
        ASSERT_FALSE(UIViewIsValid(view));
    }

    // Odd looks return the time unchanged, even looks advance it first. From 1000, the results are
    // 1000, 1001, 1001, 1002. So the length of a slice depends on how often the drawing looks at
    // the clock, not on the speed of the machine.
    uint64_t Milliseconds() override { return ++looks_ % 2 ? now_ : ++now_; }
    int64_t Seconds() override { return 0; }
    // Returns at once; the waiting time passes on this clock alone.
    void Wait(uint32_t milliseconds) override { now_ += milliseconds; }

private:
    platform::Clock* usual_ = nullptr;
    uint64_t now_ = 0, looks_ = 0;
};

TEST_F(SlowPagesTest, SlicesJoinAlsoWhenTheViewMovesBetweenThem) {
    OpenBusyPages(4);
    for (UILayoutMode layout : {kLayoutSinglePage, kLayoutTwoColumnsRight}) {
        // At 60 percent, a page is about 367 x 475 pixels, so that several pages can take part in
        // one drawing. At 150 percent, the single page is 918 x 1188.
        Arrange(layout, kZoomFixed, layout == kLayoutSinglePage ? 150 : 60);
        BeginDrawing();
        EXPECT_TRUE(UIPageViewIsSuspended(pageView));
        UIViewDrawOneTick(view);
        // Scrolls while the drawing is suspended. The finished part moves, and the next slices
        // must continue at the new position without a seam.
        UIPageViewScroll(pageView, 0, 45);
        UIViewDrawOneTick(view);
        Idle();
        EXPECT_FALSE(UIPageViewIsSuspended(pageView));
        EXPECT_EQ(WrongPixels(), 0) << layout;
    }
}

TEST_F(SlowPagesTest, AWaitingKeyEndsTheSliceAndEscapeTheDrawing) {
    OpenBusyPages(2);
    Arrange(kLayoutSinglePage, kZoomFitPage);
    platform::PlayLine("key a");
    const uint64_t start = platform::Milliseconds();
    BeginDrawing();
    // On this clock, 80 milliseconds are about 160 looks, so the limit is the same on every
    // machine.
    EXPECT_LT(platform::Milliseconds() - start, 80u);
    Idle();
    EXPECT_EQ(WrongPixels(), 0);

    BeginDrawing();
    // The next call of UIPageViewDraw finds the request for a redraw in GetReady, invalidates the
    // whole view and draws nothing. Then Idle must draw the page from the beginning.
    UIPageViewSetUserCanceledDrawing(pageView, true);
    UIViewDrawOneTick(view);
    Idle();
    EXPECT_EQ(WrongPixels(), 0);
}

TEST_F(SlowPagesTest, TheDocumentCanBeClosedBetweenTwoSlices) {
    OpenBusyPages(2);
    BeginDrawing();
    EXPECT_TRUE(UIDocClose(doc, true));
    Idle();
    // The suspended drawing was waiting for its next slice. A view that stayed in the idle list
    // would be drawn after it was destroyed.
    EXPECT_TRUE(UIViewIdleListIsEmpty());
}

TEST_F(PageDrawingTest, ADrawingProcedureCanCloseTheDocumentAlsoBeforeATransition) {
    const UIPageViewDrawProc close = [](UIPageView*, const UIRect*, RTWord) {
        UIDocClose(UIAppGetActiveDoc(), true);
    };
    for (const char* transition : {"R", "Dissolve"}) {
        OpenPages({"", ""}, "", std::string("/Trans << /S /") + transition + " >>");
        // Registered after the document has opened, so that the second page triggers the closing.
        // It is unregistered in each round, or it would also close the document of the next round.
        UIPageViewRegisterForDrawing(close, 0);
        Key("Right");
        UIPageViewUnregisterForDrawing(close);
        EXPECT_EQ(UIAppGetNumDocs(), 0) << transition;
    }
}

TEST_F(PageDrawingTest, OnlyANewPageIsShownWithATransition) {
    // Lambdas without captures can use static variables but not local ones. The handler is static
    // as well, because it stays registered after the test.
    static int count;
    static UITransHandler wipe = {
        .GetType = [](UITransHandler*) { return RTAtomFromString("Wipe"); },
        .Execute = [](UITransHandler*, PDTrans, UITransitionPort*, UITransitionPort*, Fixed) { count++; }};
    UIAppRegisterTransHandler(&wipe);
    Use(OpenPages({"", ""}, "", "/Trans << /S /Wipe >>"));
    Arrange(kLayoutOneColumn, kZoomFitPage);
    Key("Right");
    count = 0;
    // The reader stays on the same page and just the layout changes, so no transition is due. The
    // key after it leads to another page and must give exactly one.
    Arrange(kLayoutSinglePage, kZoomFitPage);
    EXPECT_EQ(count, 0);
    Key("Left");
    EXPECT_EQ(count, 1);
}

// --- Pages that are damaged or late -----------------------------------------------------------------

TEST_F(PageDrawingTest, ADamagedPageIsReportedOnceAndTheOthersStayReadable) {
    Objects objects = Pages({RichPage(1), "", RichPage(3)}, "", kLetter);
    // Index 5 holds the contents of page 1. They claim to be deflated but are plain text, so
    // decoding them fails.
    objects[5].second = Stream("no deflated data", "/Filter /FlateDecode");
    Use(Open(objects));
    size_t alerts = 0;
    // The keys lead to pages 1, 2, 1 and 2. The damaged page is visited twice, but one message is
    // allowed.
    for (const char* key : {"Right", "Right", "Left", "Right"}) {
        for (Key(key); Dialog(); Key("Enter")) alerts++;
    }
    EXPECT_EQ(alerts, 1u);
    EXPECT_EQ(Page(), 2);
    EXPECT_EQ(WrongPixels(), 0);
}

// Returns the contents of a red page that fails halfway.
static std::string TooDeepPage() {
    std::string page = "1 0 0 rg 0 0 612 792 re f";
    // The saved graphics states are never restored, so they nest 999 deep. The red area is painted
    // before them and is therefore on the page when the drawing fails.
    for (int i = 0; i < 999; i++) page += " q";
    return page;
}

TEST_F(PageDrawingTest, APageThatFailsHalfwayIsDrawnSoFarEachTimeAndReportedOnce) {
    Use(OpenPages({"", TooDeepPage()}, "", kLetter));
    size_t alerts = 0;
    const auto closeAlerts = [&] {
        for (; Dialog(); Key("Enter")) alerts++;
    };
    for (const char* key : {"Right", "Left", "Right"}) {
        Key(key);
        closeAlerts();
    }
    EXPECT_EQ(Pixel(At(50, 50)), kRed);
    for (const int percent : {60, 150}) {
        Arrange(kLayoutSinglePage, kZoomFixed, percent);
        closeAlerts();
        EXPECT_EQ(Pixel(At(50, 50)), kRed) << percent;
    }
    EXPECT_EQ(alerts, 1u);
}

TEST_F(SlowPagesTest, APageIsDrawnAgainBehindTheMessagesAboutIt) {
    OpenBusyPages(1, TooDeepPage());
    ASSERT_TRUE(Dialog());
    // At 12 percent, the page is about 73 pixels wide and leaves this point uncovered; at 200
    // percent, it covers it. So the point turns red only if the page is drawn again while the
    // message is open.
    const Point corner = In(view, 10, 10);
    Arrange(kLayoutSinglePage, kZoomFixed, 12);
    EXPECT_NE(Pixel(corner), kRed);
    Arrange(kLayoutSinglePage, kZoomFixed, 200);
    EXPECT_EQ(Pixel(corner), kRed);
    EXPECT_TRUE(Dialog());
}

TEST_F(PageDrawingTest, AMessageIsNotCoveredByThatOfAnotherPage) {
    Use(OpenPages({TooDeepPage(), TooDeepPage()}, "", kLetter));
    const HWND first = Dialog();
    ASSERT_TRUE(first);
    Start([&] { UIPageViewGoTo(pageView, 1); });
    EXPECT_EQ(Dialog(), first);
    Key("Enter");
    // UIPageViewReportProblems removes the view from `unreported` before the first message
    // appears. Drawing page 1 behind the message adds the view again, and the loop reports it once
    // the first message is closed.
    EXPECT_TRUE(Dialog());
}

TEST_F(PageDrawingTest, EachPageThatFailsIsReportedEvenIfThePagesAreTurnedQuickly) {
    Use(OpenPages({"", TooDeepPage(), TooDeepPage(), ""}, "", kLetter));
    Start([&] {
        for (const int page : {1, 2, 3}) {
            UIPageViewGoTo(pageView, page);
            // Draws each page before the next turn. The errors of pages 1 and 2 gather in the same
            // view, kept apart by their page numbers, until they are reported.
            UIPageViewDrawNow(pageView);
        }
    });
    while (Dialog()) Key("Enter");
    EXPECT_EQ(TakeAlerts().size(), 2u);
}

TEST_F(PageDrawingTest, AFileThatIsCutWhileItIsOpenCanStillBeLeafedThrough) {
    const std::string path = Write("cut.pdf", FileText(Pages(RichPages(300), "", kLetter)));
    Use(OpenFile(path));
    Arrange(kLayoutOneColumn, kZoomFixed, 30);
    std::filesystem::resize_file(path, 100000);
    // There may be two messages: whether to show the new version, and why a page is white.
    size_t alerts = 0;
    for (const char* key : {"End", "PageUp", "PageUp", "Shift+Up", "Left", "PageDown", "Home"}) {
        // The limit of 20 ends the loop if messages keep coming back, so the test fails instead of
        // hanging.
        for (Key(key); Dialog() && alerts < 20; Key("Esc")) alerts++;
    }
    EXPECT_LE(alerts, 2u);
    EXPECT_EQ(Page(), 0);
    EXPECT_EQ(WrongPixels(), 0);
}

// Tests with pages that have an image, an embedded font and perhaps a stamp. On the second page, the image is
// in a form. The second half of the image, the font, the stamp and the contents of the last page is held back
// until the test releases it. The font has other widths than its substitute. So when the font arrives, the
// text that follows on the same line moves.
class ArrivingTest : public PageViewTest {
protected:
    void OpenArriving(const std::string& imageFilter = "", const std::string& annots = "") {
        std::ifstream fontFile("/usr/share/fonts/opentype/urw-base35/Z003-MediumItalic.otf",
                               std::ios::binary);
        const std::string font(std::istreambuf_iterator<char>(fontFile), {}), padding(70000, ' ');
        std::string image, stamp;
        // Appends three bytes for each pixel, 270000 in all. A list of characters is needed
        // because a string literal would end at the first zero byte.
        for (int i = 0; i < 300 * 300; i++) image += {'\xFF', 0, 0};
        for (int i = 0; i < 100 * 100; i++) stamp += {0, '\xFF', '\xFF'};
        // The image fills the upper left quarter of the page, with a blue square of 20 x 20 in its
        // middle. The line of text has its baseline 20 points above the lower edge.
        std::vector<std::string> contents(5, "q 100 0 0 100 0 100 cm /I Do Q 0 0 1 rg 40 140 20 20 re f"
                                             " BT /E 40 Tf 10 20 Td (mmm) Tj /H 20 Tf (HH) Tj ET");
        contents[1].replace(0, contents[1].find("0 0 1 rg"), "/F Do ");
        // The operators are at the start, so the half that is held back consists of spaces. Still,
        // the stream is incomplete until they arrive.
        contents.back() += padding;
        Objects objects = Pages(
            contents, "",
            "/Resources << /XObject << /I 31 0 R /F 39 0 R >> /Font << /E 3 0 R /H 4 0 R >> >>" + annots);
        const std::string rgb = "/Subtype /Image /BitsPerComponent 8 /ColorSpace /DeviceRGB";
        objects.insert(
            objects.end(),
            {{3, "<< /Type /Font /Subtype /Type1 /BaseFont /Script /FontDescriptor << /Flags 32 /FontFile3 "
                 "33 0 R >> >>"},
             {4, "<< /Subtype /Type1 /BaseFont /Helvetica >>"},
             {30, Stream(padding)},
             {31, Stream(image, rgb + " /Width 300 /Height 300" + imageFilter)},
             {32, Stream(padding)},
             {33, Stream(font, "/Subtype /OpenType")},
             {34, Stream(padding)},
             {35, "<< /Subtype /Stamp /Rect [120 120 180 180] /AP << /N 36 0 R >> >>"},
             {36, Stream("60 0 0 60 0 0 cm /I Do",
                         "/Subtype /Form /BBox [0 0 60 60] /Resources << /XObject << /I 37 0 R >> >>")},
             {37, Stream(stamp, rgb + " /Width 100 /Height 100")},
             {38, Stream(padding)},
             {39, Stream("q 100 0 0 100 0 0 cm /I Do Q",
                         "/Subtype /Form /BBox [0 0 100 100] /Matrix [1 0 0 1 0 100] /Resources << /XObject "
                         "<< /I 31 0 R >> >>")}});
        const std::string text = FileText(objects);
        // Finds the bytes in the finished file. For the image of 270000 bytes, the range starts
        // 135000 bytes after its beginning and is 135000 long.
        const auto laterHalf = [&](const std::string& bytes) {
            return RTByteRange{int32_t(text.find(bytes) + bytes.size() / 2), int32_t(bytes.size() / 2)};
        };
        // The tests rely on this order: image, font, contents of the last page, stamp. They pick
        // entries by position.
        heldBack = {laterHalf(image), laterHalf(font), laterHalf(contents.back()), laterHalf(stamp)};
        source = {.text = text, .length = int32_t(text.size())};
        fileSys_.yield = [](RTMDFile) { Deliver(); };
        Start([&] {
            file_ = RTFileOpen(&fileSys_, nullptr, kFileRead);
            // Opening needs data that may not have arrived, and then fails with kErrorNotThereYet.
            // It is tried again until it succeeds or fails for another reason.
            while (RTTry([&] { Use(UIDocOpenFromRTFileWithParams(file_, "Arriving", nullptr)); }) ==
                   kErrorNotThereYet)
                continue;
            UIPageViewZoomTo(pageView, kZoomFixed, kFixedOne);
        });
    }
    void TearDown() override { CloseArriving(); }
    // Can be called repeatedly, by a test and again by TearDown, since each step checks whether
    // there is still something to close. The document goes first because it reads from the file.
    void CloseArriving() {
        if (viewer::IsOpenDoc(doc)) UIDocClose(doc, true);
        if (file_) RTFileClose(std::exchange(file_, nullptr));
    }

    static inline std::vector<RTByteRange> heldBack;
    static inline std::function<void()> meanwhile; // called when the viewer waits for data

private:
    static void Deliver() {
        constexpr int32_t kPiece = 1024;
        // Called before the requests are sorted, so data that the callback releases is delivered
        // in this same round.
        if (meanwhile) meanwhile();
        // The setting is read by changing it, then put back by the next call. The viewer is really
        // blocked if it neither raises an error for missing data nor has the mode kFileNeverWait.
        const bool raises = RTFileRaiseIfBusy(source.file, true);
        RTFileRaiseIfBusy(source.file, raises);
        const bool isWaiting = !raises && !(RTFileSetMode(source.file, 0, 0) & kFileNeverWait);
        std::vector<RTByteRange> now, later;
        for (const auto& [offset, length] : source.waiting) {
            // Cuts each request into pieces. A request for 2500 bytes at 3000 becomes 1024 bytes
            // at 3000, 1024 at 4024 and 452 at 5048. The first byte of a piece decides whether the
            // whole piece is held back.
            for (int32_t at = offset; at < offset + length; at += kPiece) {
                const auto holds = [=](const RTByteRange& range) {
                    return at >= range.offset && at < range.offset + range.length;
                };
                (std::ranges::any_of(heldBack, holds) ? later : now)
                    .push_back({at, std::min(kPiece, offset + length - at)});
            }
        }
        // The viewer may also be blocked because it asks for the same data again and again.
        constexpr int kMostVainRequests = 2000;
        vainRequests_ = now.empty() ? vainRequests_ + 1 : 0;
        // Nothing can be delivered, and the viewer can't go on without it. After the failure is
        // noted, everything is released so that the test run doesn't hang.
        if (now.empty() && (isWaiting || vainRequests_ > kMostVainRequests)) {
            ADD_FAILURE() << "the viewer is blocked";
            heldBack.clear();
            now.swap(later);
        }
        source.waiting = now;
        source.Deliver();
        // Puts the pieces that are held back into the queue again, to be sorted anew in the next
        // round.
        source.waiting = later;
    }

    static inline int vainRequests_ = 0; // the successive requests that have brought no data
    RTFileSys fileSys_ = served;
    RTFile* file_ = nullptr;
};

TEST_F(ArrivingTest, ThePageComesFirstThenItsImageThenItsFont) {
    OpenArriving();
    const UIRect32 text = OnScreen({0, 130, 200, 200});
    Pass(1000);
    EXPECT_EQ(Pixel(At(50, 50)), 0x0000FFu);
    EXPECT_EQ(Pixel(At(5, 5)), kRed);
    // The missing half of the image is its lower 150 rows, which cover rows 50 to 99 of the page.
    // So (5, 5) is red already, but (95, 95) is not.
    EXPECT_NE(Pixel(At(95, 95)), kRed);
    const std::vector<uint32_t> substitute = Pixels(text);
    EXPECT_LT(Count(text, kWhite), int(substitute.size()));

    heldBack.erase(heldBack.begin());
    Pass(3000);
    // The image covers 100 x 100 pixels, less the blue square of 20 x 20. The view stays invalid
    // because the font is still missing.
    EXPECT_EQ(Count(OnScreen({0, 0, 100, 100}), kRed), 100 * 100 - 20 * 20);
    EXPECT_FALSE(UIViewIsValid(view));

    heldBack.clear();
    Pass(3000);
    EXPECT_TRUE(UIViewIsValid(view));
    EXPECT_NE(Pixels(text), substitute);
    EXPECT_TRUE(TakeAlerts().empty());
    EXPECT_EQ(WrongPixels(), 0);
}

TEST_F(ArrivingTest, AFormIsDrawnAgainWhenItsImageHasArrived) {
    OpenArriving();
    UIPageViewGoToNextAtIdle(pageView);
    Pass(3000);
    EXPECT_EQ(Page(), 1);
    EXPECT_NE(Pixel(At(95, 95)), kRed);
    heldBack.clear();
    Pass(3000);
    EXPECT_EQ(Pixel(At(95, 95)), kRed);
    EXPECT_EQ(WrongPixels(), 0);
}

TEST_F(ArrivingTest, TextCanBeSelectedBeforeItsPageIsComplete) {
    OpenArriving();
    Menu("SelectText");
    Drag(At(15, 175), At(60, 175));
    EXPECT_EQ(UIDocGetSelectionType(doc), atom::Text);
    EXPECT_FALSE(UIViewIsValid(view));
    heldBack.clear();
    Pass(5000);
    EXPECT_TRUE(UIViewIsValid(view));
    // The highlighted text would differ from the plain page, so the selection is removed before
    // the pixels are compared.
    UIDocClearSelection(doc, true);
    EXPECT_EQ(WrongPixels(), 0);
}

TEST_F(ArrivingTest, ADragCanScrollTheViewBeforeItsPageIsComplete) {
    OpenArriving();
    UIPageViewZoomTo(pageView, kZoomFixed, 8 * kFixedOne);
    Menu("SelectText");
    Move(Middle(view));
    const int top = Seen().top;
    Down();
    Move({Middle(view).x, Bounds(view).bottom + 5});
    Pass(1000);
    Up();
    EXPECT_GT(Seen().top, top);
    EXPECT_EQ(UIDocGetSelectionType(doc), atom::Text);

    heldBack.clear();
    Pass(5000);
    EXPECT_TRUE(UIViewIsValid(view));
    // What was put together while scrolling and waiting must equal a complete new drawing. Both
    // pictures include the selection.
    const std::vector<uint32_t> shown = Picture();
    UIPageViewInvalidateAll(pageView);
    Pass(5000);
    EXPECT_EQ(Picture(), shown);
}

TEST_F(ArrivingTest, TheDocumentCanBeClosedWhileSomethingIsSelected) {
    for (const char* tool : {"Hand", "SelectText", "SelectGraphics", "ZoomIn"}) {
        bool wasClosed = true;
        // Closes the document at the first wait during Down, in the next round at the second, and
        // so on. The loop ends when Down finishes with fewer waits than `moment` and the document
        // is still open.
        for (int moment = 0; wasClosed; moment++) {
            SCOPED_TRACE(std::string(tool) + ", wait " + std::to_string(moment));
            OpenArriving();
            if (moment == 0) Menu(tool), Move(At(15, 175));
            int left = moment;
            meanwhile = [&] {
                if (left-- == 0) UIDocClose(doc, true);
            };
            Down();
            // The function refers to the local variable `left`, but `meanwhile` is static and
            // would outlive it.
            meanwhile = nullptr;
            wasClosed = !viewer::IsOpenDoc(doc);
            if (!wasClosed) UIDocClose(doc, true); // during the drag
            Move({100, 100});                      // with the button still pressed
            Up();
            CloseArriving();
            ASSERT_TRUE(Running());
            EXPECT_TRUE(TakeAlerts().empty());
        }
    }
}

TEST_F(ArrivingTest, TheDocumentCanBeClosedWhileADragScrollsIt) {
    OpenArriving();
    UIPageViewZoomTo(pageView, kZoomFixed, 4 * kFixedOne);
    Menu("SelectText");
    Move(Middle(view));
    Down();
    meanwhile = [&] {
        if (viewer::IsOpenDoc(doc)) UIDocClose(doc, true);
    };
    Move({Middle(view).x, Bounds(view).bottom + 5});
    meanwhile = nullptr;
    EXPECT_FALSE(viewer::IsOpenDoc(doc));
    Up();
    EXPECT_TRUE(Running());
}

TEST_F(ArrivingTest, TheDocumentCanBeClosedWhileADragWaitsForTheWordsOfAPage) {
    OpenArriving();
    Arrange(kLayoutOneColumn, kZoomFixed, 25);
    Menu("SelectText");
    const int middle = Seen().right / 2;
    Move(At(middle, 45));
    Down();
    meanwhile = [&] {
        // Releases the data in the same wait that closes the document, so the interrupted request
        // can finish and return to a drag without a document.
        heldBack.clear();
        if (viewer::IsOpenDoc(doc)) UIDocClose(doc, true);
    };
    Move(At(middle, 265)); // on the last page
    meanwhile = nullptr;
    EXPECT_FALSE(viewer::IsOpenDoc(doc));
    Up();
    EXPECT_TRUE(Running());
}

TEST_F(ArrivingTest, ThePageDoesNotBlinkWhileAStampArrives) {
    OpenArriving("", " /Annots [35 0 R]");
    heldBack = {heldBack.back()};
    Pass(5000);
    static int drawings;
    drawings = 0;
    const UIPageViewDrawProc count = [](UIPageView*, const UIRect*, RTWord) { drawings++; };
    UIPageViewRegisterForDrawing(count, 0);
    const AtExit unregister([=] { UIPageViewUnregisterForDrawing(count); });
    Pass(5000);
    // The page was complete except for the stamp before the counting began. Waiting for the stamp
    // must not draw the page over and over.
    EXPECT_EQ(drawings, 0);
    // The stamp lies between 120 and 180 points from the lower edge. On a page 200 high, that is
    // 20 to 80 from the top.
    const UIRect32 stamp = OnScreen({120, 20, 180, 80});
    EXPECT_LT(Count(stamp, 0x00FFFF), 60 * 60);

    heldBack.clear();
    Pass(5000);
    EXPECT_EQ(Count(stamp, 0x00FFFF), 60 * 60);
    EXPECT_TRUE(UIViewIsValid(view));
}

TEST_F(ArrivingTest, AnImageThatCannotBeDrawnIsReported) {
    OpenArriving(" /Filter /DCTDecode");
    heldBack.clear();
    Pass(3000);
    EXPECT_NE(AlertText().find("JPEG"), std::string::npos);
    Key("Ctrl+c"); // copies only the command that the message suggests
    EXPECT_TRUE(platform::ClipboardText().starts_with("gs -o NEW.pdf "));
    Key("Enter");
}

TEST_F(ArrivingTest, QuickCommandsMakeOneChangeOfPage) {
    OpenArriving();
    heldBack.clear();
    for (int i = 0; i < 3; i++) UIPageViewGoToNextAtIdle(pageView);
    // The commands have no effect until the viewer is idle. Then three steps forward add up to
    // page 3, while one forward and one back cancel out.
    EXPECT_EQ(Page(), 0);
    Pass(3000);
    EXPECT_EQ(Page(), 3);
    EXPECT_EQ(WrongPixels(), 0);
    UIPageViewGoToNextAtIdle(pageView);
    UIPageViewGoToPrevAtIdle(pageView);
    Pass(3000);
    EXPECT_EQ(Page(), 3);
    EXPECT_EQ(WrongPixels(), 0);
}

TEST_F(ArrivingTest, APageWhoseContentsAreFittedIsShownWhenTheyHaveArrived) {
    OpenArriving();
    UIPageViewZoomTo(pageView, kZoomFitVisible, 0);
    // Keeps back just the contents of the last page. The zoom depends on them, so the view stays
    // on page 0 until they are there.
    heldBack = {heldBack[2]};
    UIPageViewGoToLastAtIdle(pageView);
    Pass(3000);
    EXPECT_EQ(Page(), 0);
    heldBack.clear();
    Pass(3000);
    EXPECT_EQ(Page(), 4);
}

// --- The actions of pages ------------------------------------------------------------------------------

class PageActionTest : public PageViewTest {
protected:
    void OpenWithActions() {
        static const UIActionHandlerProcs procs = {
            .perform =
                [](RTWord, PDAction action, UIDoc*) {
                    performed +=
                        RTAtomGetString(LumNameValue(LumDictGet(action, atom::N))) + std::string(" ");
                },
            .effect = Inside};
        UIAppRegisterActionHandler(&procs, 0, "Tell", "Tell");
        Objects objects = Pages({"", "", ""}, "", kLetter);
        for (size_t i = 0; i < 3; i++) {
            const std::string number = std::to_string(i);
            objects[2 + 2 * i].second.insert(2, "/AA << /O << /S /Tell /N /open" + number +
                                                    " >> /C << /S /Tell /N /close" + number + " >> >>");
        }
        Use(Open(objects));
    }
    static UIActionEffect Inside(PDAction, UIDoc*, char*, int32_t) { return kEffectInside; }
    static inline std::string performed;
};

TEST_F(PageActionTest, RunOnceForEachVisitOfASinglePage) {
    OpenWithActions();
    Key("Right");
    Arrange(kLayoutSinglePage, kZoomFixed, 200);
    Key("Shift+Down");
    Key("Left");
    UIDocClose(doc, true);
    // Zooming and scrolling add nothing, because the page stays the same. The last "close0" comes
    // from closing the document.
    EXPECT_EQ(performed, "open0 close0 open1 close1 open0 close0 ");

    OpenWithActions();
    Arrange(kLayoutOneColumn, kZoomFitPage);
    // Removes what was noted while the document opened in the single-page layout. In a continuous
    // layout, neither opening nor closing actions run.
    performed.clear();
    Key("End");
    EXPECT_EQ(performed, "");
}

TEST_F(PageActionTest, MayTurnThePageOrCloseTheDocument) {
    Objects objects = Pages({"", "", RichPage(3), ""}, "", kLetter);
    // The dictionary of page n has the object number 10 + 2n, so "14 0 R" is page 2. Page 1 leads
    // there as soon as it is shown, and page 3 closes the document.
    objects[4].second.insert(2, "/AA << /O << /S /GoTo /D [14 0 R /Fit] >> >>");
    objects[8].second.insert(2, "/AA << /O << /S /Shut >> >>");
    static const UIActionHandlerProcs procs = {
        .perform = [](RTWord, PDAction, UIDoc* own) { UIDocClose(own, true); }, .effect = Inside};
    UIAppRegisterActionHandler(&procs, 0, "Shut", "Shut");
    Use(Open(objects));
    Key("Right");
    EXPECT_EQ(Page(), 2);
    EXPECT_EQ(WrongPixels(), 0);
    Key("Right");
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(PageActionTest, DoNotLeadInACircle) {
    Objects objects = Pages({"", "", ""}, "", kLetter);
    objects[4].second.insert(2, "/AA << /O << /S /GoTo /D [14 0 R /Fit] >> >>");
    objects[6].second.insert(2, "/AA << /O << /S /GoTo /D [12 0 R /Fit] >> >>");
    Use(Open(objects));
    Key("Right");
    // Page 1 leads to page 2, and page 2 back to page 1. There the chain must stop, without
    // running the action of page 1 again.
    EXPECT_EQ(Page(), 1);
}

} // namespace
