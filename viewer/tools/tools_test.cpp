// Tests the hand, the zoom tool and the selection of graphics under the mouse.
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/surface.h"
#include "platform/windows/pointer.h"
#include "support/atom.h"
#include "support/error.h"
#include "viewer/annots/articles.h"
#include "viewer/base/system.h"
#include "viewer/doc/selection.h"
#include "viewer/tools/graphics_selection.h"
#include "viewer/tools/test_tools.h"
#include "viewer/tools/tool.h"

namespace {

// Drives the viewer with menu commands and mouse input, and checks where points of the page end
// up, the zoom, the cursor and the pixels. Most tests turn a page position into a screen position
// with At, act there, and call At again, because scrolling and zooming make earlier results stale.
// OpenSpots provides a red spot as a landmark for this. The last test needs no document and passes
// a hand-made tool record straight to the UITool functions.
class ToolsTest : public SelectionTest {
protected:
    // Opens large pages with a red spot around (1000, 1000).
    void OpenSpots(const char* layout = "SinglePage", const std::string& page = "") {
        // The square reaches from 995 to 1005 in both directions, so its middle is (1000, 1000).
        OpenPages(std::vector<std::string>(3, "1 0 0 rg 995 995 10 10 re f"), "",
                  "/MediaBox [0 0 2000 2000]" + page);
        Menu(layout);
        ZoomTo(100);
        UIPageViewScrollTo(View(), 700, 800);
        Idle();
    }
    static Point Center() { return Middle(UIPageViewGetUIView(View())); }
    static Point Off(Point at, int dx, int dy) { return {at.x + dx, at.y + dy}; }
    static void ExpectNear(Point a, Point b, int tolerance = 2) {
        // The larger of the two distances counts: with a tolerance of 2, an offset of (2, 2)
        // passes and (3, 0) fails.
        EXPECT_LE(std::max(std::abs(a.x - b.x), std::abs(a.y - b.y)), tolerance)
            << a.x << "," << a.y << " and " << b.x << "," << b.y;
    }
    static bool CursorIs(int32_t id) { return UISysGetCursor() == UISysGetStandardCursor(id); }
};

TEST_F(ToolsTest, TheHandKeepsThePointThatItGrabbedUnderThePointer) {
    OpenSpots("OneColumn");
    const Point spot = At(0, 1000, 1000);
    // A movement of 8 pixels each way is still no drag, so the page must stay exactly where it
    // was.
    Drag(spot, Off(spot, 8, -8));
    ExpectNear(At(0, 1000, 1000), spot, 0);

    Move(spot);
    Down();
    // The 9 pixels of the first step start the drag. After that the page follows every step, even
    // back to (2, 1), which is nearer than the start distance.
    for (const Point to : {Off(spot, 9, 0), Off(spot, 2, 1), Off(spot, 200, 150), Off(spot, -100, -50)}) {
        Move(to);
        ExpectNear(At(0, 1000, 1000), to, 0);
        EXPECT_EQ(Pixel(to), kRed);
    }
    EXPECT_TRUE(CursorIs(1012));
    Up();
    EXPECT_TRUE(CursorIs(1002));
    // Redrawing everything must change no pixel, so scrolling has left no wrong remains on the
    // screen.
    EXPECT_EQ(ChangedByRedrawing(), 0);
    // One step back undoes the whole drag, not just its last movement.
    Menu("GoBack");
    ExpectNear(At(0, 1000, 1000), spot, 0);
}

TEST_F(ToolsTest, InAnArticleTheHandMovesOnlyAlongTheBead) {
    Objects objects = Pages({"1 0 0 rg 50 0 100 200 re f"}, "/Threads [3 0 R]", "/B [4 0 R]");
    objects.push_back({3, "<</F 4 0 R>>"});
    // The article has a single bead, which is therefore its own next (N) and previous (V) one.
    objects.push_back({4, "<</T 3 0 R /N 4 0 R /V 4 0 R /P 10 0 R /R [30 60 170 190]>>"});
    Open(objects);
    Move(At(0, 100, 100));
    EXPECT_TRUE(CursorIs(1210));
    Click(At(0, 100, 100));
    Pass(5000);
    ASSERT_EQ(UIPageViewGetThreadIndex(View()), 0);

    // This point is on the lower edge of the bead, whose rectangle spans 60 to 190 vertically.
    const Point before = At(0, 100, 60);
    Drag(Off(Center(), 0, 280), Off(Center(), 100, -280));
    EXPECT_EQ(UIPageViewGetThreadIndex(View()), 0);
    // The pointer moved 100 pixels to the right and 560 up, but x is unchanged, and the lower edge
    // of the bead stops at the bottom of the window.
    ExpectNear(At(0, 100, 60), {before.x, ViewBounds().bottom}, 8);
    Move(Center());
    EXPECT_TRUE(CursorIs(1208));
}

TEST_F(ToolsTest, AClickDoublesOrHalvesTheZoomAroundThePointer) {
    OpenSpots("OneColumn");
    Menu("ZoomIn");
    Click(At(0, 1000, 1000));
    EXPECT_EQ(Percent(), 200);
    ExpectNear(At(0, 1000, 1000), Center());
    EXPECT_EQ(Pixel(Center()), kRed);

    // The zoom goes from 200 to 400 and 800. The third click is at the limit and changes nothing.
    for (int percent : {400, 800, 800}) {
        Click(Center());
        EXPECT_EQ(Percent(), percent);
    }
    Move(Off(Center(), 1, 0));
    EXPECT_TRUE(CursorIs(1005));
    // Ctrl acts as the Option key here and reverses Zoom In, so 800 becomes 400.
    Hold("Ctrl");
    Click(Center());
    Release("Ctrl");
    EXPECT_EQ(Percent(), 400);
    EXPECT_EQ(Pixel(Center()), kRed);

    // This click is on another page than the current one.
    ZoomTo(20);
    UIPageViewGoTo(View(), 0);
    Idle();
    Click(At(1, 1000, 1000));
    EXPECT_EQ(Percent(), 40);
    ExpectNear(At(1, 1000, 1000), Center());
    Menu("ZoomOut");
    // Half of 20 would be 10, which is below the smallest zoom and is raised to 12.
    for (int percent : {20, 12}) {
        Click(Center());
        EXPECT_EQ(Percent(), percent);
    }
}

TEST_F(ToolsTest, ADraggedRectangleBecomesTheViewOrTakesItIn) {
    OpenSpots();
    const UIRect32 view = ViewBounds();
    const int width = view.right - view.left, height = view.bottom - view.top;
    const Point spot = At(0, 1000, 1000);
    Menu("ZoomIn");
    // The width decides: a quarter of it allows 400 percent, while a fifth of the height would
    // allow 500.
    Drag(spot, Off(spot, width / 4, height / 5));
    EXPECT_NEAR(Percent(), 400, 4); // a quarter of the width is no whole number of pixels
    ExpectNear(At(0, 1000, 1000), {view.left, view.top});

    const int before = Percent();
    Menu("ZoomOut");
    // Zooming out must fit the visible part into the rectangle by the larger ratio, here half the
    // width. The height of 20 pixels would give far less than half the zoom.
    Drag(spot, Off(spot, width / 2, 20));
    EXPECT_NEAR(Percent(), before / 2, 1);
    // The spot was at the top left corner of the window, which now lands on the corner where the
    // drag began.
    ExpectNear(At(0, 1000, 1000), spot);
}

TEST_F(ToolsTest, ALinkTakesTheClickOfEveryTool) {
    OpenPages(ColoredPages(2), "",
              "/Annots [<</Subtype /Link /Rect [50 50 150 150] /Dest [12 0 R /XYZ null null null]>>]");
    ZoomTo(100);
    for (const char* tool : {"Hand", "ZoomIn", "SelectText", "SelectGraphics"}) {
        Menu("FirstPage");
        Menu(tool);
        Click(At(0, 100, 100));
        // The link leads to the second page and keeps the zoom. A zoom of 200 would show that Zoom
        // In had acted on the click too.
        EXPECT_EQ(std::pair(PageNum(), Percent()), std::pair(1, 100)) << tool;
    }
}

TEST_F(ToolsTest, AGraphicsSelectionIsCopiedAsThePixelsOfThePage) {
    OpenPages({"", "0 0 1 rg 40.3 60 70.5 55.4 re f 1 0 0 rg " + Words(50, 100, "Picture", 24)});
    Menu("OneColumn");
    ZoomTo(150);
    const Point from = At(1, 30, 150), to = At(1, 140, 70);
    // The pixels are taken before the selection exists, so its highlight is not among them.
    const auto plain = Picture(), part = Pixels({from.x, from.y, to.x, to.y});
    Menu("SelectGraphics");
    Drag(from, to);
    EXPECT_GT(Changed(plain), 200);
    EXPECT_EQ(ChangedByRedrawing(), 0);

    Menu("Copy");
    const HDC device = DevOpenDC(OD_MEMORY);
    const HPS space = GpiCreatePS(device);
    BITMAPINFO2 info;
    ASSERT_TRUE(GpiQueryBitmapInfoHeader(HBITMAP(OnClipboard(CF_BITMAP)), &info.header));
    ASSERT_EQ(std::pair(info.header.cx, info.header.cy), std::pair(to.x - from.x, to.y - from.y));
    info.header.cBitCount = 24;
    GpiSetBitmap(space, HBITMAP(OnClipboard(CF_BITMAP)));
    // The 3 extra bytes leave room for padding a row to a multiple of 4: 110 pixels take 330
    // bytes, padded to 332.
    std::vector<uint8_t> row(size_t(info.header.cx) * 3 + 3);
    int different = 0;
    auto shown = part.begin();
    // Row 0 of the bitmap is the bottom one, so counting down matches the screen pixels, which
    // start at the top.
    for (int32_t y = info.header.cy - 1; y >= 0; y--) {
        GpiQueryBitmapBits(space, y, 1, row.data(), &info);
        // The bytes of a pixel are in the order blue, green, red, and are put together as
        // 0xRRGGBB.
        for (size_t x = 0; x < size_t(info.header.cx) * 3; x += 3)
            different += *shown++ != uint32_t(row[x + 2] << 16 | row[x + 1] << 8 | row[x]);
    }
    // The picture on the clipboard has one pixel for each unit, so it can be compared only with such a
    // screen.
    if (platform::ScreenScale() == 1) {
        EXPECT_EQ(different, 0);
    }
    // The bitmap belongs to the clipboard, so it is taken out of the space before the space is
    // destroyed.
    GpiSetBitmap(space, 0);
    GpiDestroyPS(space);
    DevCloseDC(device);

    Click(from);
    EXPECT_EQ(UIDocGetSelectionType(Doc()), kNoAtom);
    EXPECT_EQ(Changed(plain), 0);
}

TEST_F(ToolsTest, SelectAllWithTheGraphicsToolTakesWhatIsDrawn) {
    OpenPages({"40 60 100 30 re f"});
    Menu("SelectGraphics");
    Menu("SelectAll");
    FixedRect rect;
    UIGrafSelectGetBoundingRect(reinterpret_cast<UIGrafSelect*>(UIDocGetSelectionByType(Doc(), atom::Bitmap)),
                                &rect);
    EXPECT_NEAR(FixedRound(rect.left), 40, 1);
    // The rectangle starts at y = 60 and is 30 high. Page coordinates grow upwards, so its top is
    // 90.
    EXPECT_NEAR(FixedRound(rect.top), 90, 1);
    EXPECT_EQ(UIGrafSelectCreate(View(), &emptyFixedRect), nullptr);
}

TEST_F(ToolsTest, AnOldOrFailingToolDoesNoHarm) {
    // The size ends where doLeave begins, so the procedure must not run although the field is
    // filled in.
    UITool tool = {.size = offsetof(UITool, doLeave),
                   .getType = [](UITool*) -> RTAtom { Raise(kErrorBadParameter); },
                   .isPersistent = [](UITool*) -> RTBool { Raise(kErrorBadParameter); },
                   .doLeave = [](UITool*, UIPageView*) { ADD_FAILURE() << "lies beyond its size"; }};
    UIToolDoLeave(&tool, nullptr);
    EXPECT_EQ(UIToolGetType(&tool), kNoAtom);
    EXPECT_FALSE(UIToolIsPersistent(&tool));
}

} // namespace
