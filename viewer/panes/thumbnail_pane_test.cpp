/*
 * Checks the thumbnail pane in a running viewer by reading pixels and moving the mouse. Show opens
 * the document and sets the pane and page view that the other helpers use, so it has to come
 * before them. The tests act on points from At and read the result with Seen, in pixels of the
 * page view, or with Pixel and Count on the screen. ExpectSameAsRepainted then compares what was
 * drawn step by step with a complete new drawing.
 */
#include "viewer/panes/thumbnail_pane.h"

#include "shell/test_viewer.h"
#include "viewer/base/geometry.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/page_view.h"
#include "viewer/panes/thumbnail_record.h"
#include "viewer/view/view.h"

namespace {

using namespace viewer;

// No page has blue contents, so blue pixels inside a picture come from a stored thumbnail.
constexpr uint32_t kRed = 0xFF0000, kGreen = 0x00FF00, kBlue = 0x0000FF;

class ThumbnailTest : public ViewerTest {
protected:
    // Opens a document whose pages are red and green in turn, and have 100 x 100 pixels in the thumbnail
    // pane.
    void Show(int count, const std::string& page = "", const Objects& more = {}) {
        std::vector<std::string> contents;
        // Page 0 gets "1 0 0 rg", which is red, and page 1 gets "0 1 0 rg", which is green. The
        // rectangle fills the 800 x 800 points of the MediaBox, so 100 pixels mean a scale of 1/8.
        for (int i = 0; i < count; i++)
            contents.push_back((i % 2 ? "0 1" : "1 0") + std::string(" 0 rg 0 0 800 800 re f"));
        Objects objects = Pages(contents, "/PageMode /UseThumbs", "/MediaBox [0 0 800 800] " + page);
        objects.insert(objects.end(), more.begin(), more.end());
        doc = Open(objects);
        pane = UIDocGetThumbView(doc);
        // A failure here leaves only Show, not the test that called it.
        ASSERT_TRUE(pane);
        pageView = UIDocGetPageView(doc);
    }

    // Converts an offset within a page's picture to a point for the mouse or for Pixel. The grid's
    // positions do not depend on scrolling, so the top of the visible part is subtracted. The
    // result is right only while pictures have 100 x 100 pixels.
    Point At(int page, int x = 50, int y = 50) const {
        const UIRect32 picture = pane->grid.Picture(page, 100, 100);
        return In(pane->view, picture.left + x, picture.top + y - Aperture(pane->view).top);
    }
    UIRect Seen() const {
        UIRect aperture;
        UIPageViewGetAperture(pageView, &aperture);
        return aperture;
    }
    // Scrolling to (0, 0) puts the frame at the upper left corner of the picture, where the tests
    // grab it at fixed offsets. Idle lets the pane catch up before a test reads its frame.
    void ZoomIn() {
        UIPageViewZoomTo(pageView, kZoomFixed, 4 * kFixedOne);
        UIPageViewScrollTo(pageView, 0, 0);
        Idle();
    }
    // Checks that painting everything again changes nothing. The frame is drawn by inverting pixels, so a
    // mistake would leave a trace.
    void ExpectSameAsRepainted() {
        // Inverting twice restores a pixel. So an inversion that is missing or done once too often
        // stays visible until the picture is painted again, and makes the two copies differ.
        const std::vector<uint32_t> before = Pixels(Bounds(pane->view));
        UIThumbViewInvalidateAll(pane);
        Idle();
        EXPECT_TRUE(Pixels(Bounds(pane->view)) == before);
    }

    UIDoc* doc = nullptr;
    UIThumbView* pane = nullptr;
    UIPageView* pageView = nullptr;
};

TEST_F(ThumbnailTest, DrawsPagesOrPlaceholders) {
    Show(3);
    EXPECT_EQ(Pixel(At(1)), kGreen);
    // Only page 1 of the three pages is green, so the count is the area of exactly one picture.
    EXPECT_EQ(Count(Bounds(pane->view), kGreen), 100 * 100);
    EXPECT_EQ(Pixel(At(2)), kRed);
    UIAppSetPreference(kPrefDrawMissingThumbs, false);
    UIThumbViewInvalidateAll(pane);
    Idle();
    EXPECT_EQ(Pixel(At(1)), 0xC0C0C0u);
}

TEST_F(ThumbnailTest, StoredPicturesKeepTheirSizeOrShrinkToFit) {
    // The picture of 40 x 30 fits into 100 x 100 and keeps its 1200 pixels. The one of 200 x 100
    // is halved to 100 x 50, which leaves 5000.
    for (const auto& [width, height, pixels] : {std::tuple(40, 30, 40 * 30), {200, 100, 100 * 50}}) {
        std::string blue;
        for (int i = 0; i < width * height; i++) blue += "0000FF";
        Show(2, "/Thumb 90 0 R",
             {{90, Stream(blue + ">",
                          "/Filter /ASCIIHexDecode /ColorSpace /DeviceRGB /BitsPerComponent 8 /Width " +
                              std::to_string(width) + " /Height " + std::to_string(height))}});
        EXPECT_EQ(Count({At(1, 0, 0).x, At(1, 0, 0).y, At(1, 100, 100).x, At(1, 100, 100).y}, kBlue), pixels);
    }
}

TEST_F(ThumbnailTest, FollowsThePageViewThroughALongDocument) {
    Show(300);
    Click(At(2));
    EXPECT_EQ(UIPageViewGetPageNum(pageView), 2);
    ExpectSameAsRepainted();
    for (const char* item : {"LastPage", "PrevPage", "FirstPage"}) {
        // The pages reached are 299, 298 and 0. Their colors can be read only if the pane has
        // scrolled to them.
        Menu(item);
        const int page = UIPageViewGetPageNum(pageView);
        EXPECT_EQ(Pixel(At(page)), page % 2 ? kGreen : kRed);
        ExpectSameAsRepainted();
    }
}

TEST_F(ThumbnailTest, OpensAtThePageBeingRead) {
    Show(50);
    Menu("ShowBookmarks");
    UIPageViewGoTo(pageView, 41);
    Menu("ShowThumbs");
    // The pane is fetched again, because the bookmarks were shown in between.
    pane = UIDocGetThumbView(doc);
    EXPECT_EQ(Pixel(At(41)), kGreen);
    ExpectSameAsRepainted();
}

TEST_F(ThumbnailTest, ScrollingLeavesNoTraceOfTheFrame) {
    Show(20);
    ZoomIn();
    // The steps add up to 15, 11, 0 and 7, so the pane moves both ways by less than a picture's
    // height, and parts of the old drawing can be reused.
    for (const int dy : {15, -4, -11, 7}) {
        UIViewScroll(pane->view, 0, dy);
        Idle();
        UIPageViewScroll(pageView, 100, 100);
        Idle();
        ExpectSameAsRepainted();
    }
}

TEST_F(ThumbnailTest, DraggingTheFrameScrollsAsFarAsThePageGoes) {
    Show(2);
    UIDocSetSplitterPosition(doc, 150); // the second page lies below the first
    ZoomIn();                           // one pixel of the pane is now 32 pixels of the page view
    // The mouse moves by 20 and 10 pixels of the pane, so the page view must scroll by 640 and
    // 320.
    Drag(At(0, 5, 5), At(0, 25, 15));
    EXPECT_EQ(std::pair(int(Seen().left), int(Seen().top)), std::pair(20 * 32, 10 * 32));
    // This goes far beyond the first page. At zoom 4 the page ends at 800 * 4 = 3200 pixels, and
    // the view must stop there instead of moving on to page 1.
    Drag(At(0, 25, 15), At(1, 100, 50));
    EXPECT_NEAR(Seen().right, 3200, 32);
    EXPECT_NEAR(Seen().bottom, 3200, 32);
    EXPECT_EQ(UIPageViewGetPageNum(pageView), 0);
    ExpectSameAsRepainted();
}

TEST_F(ThumbnailTest, AClickCentersTheSpotAndADragZoomsToTheArea) {
    Show(2);
    ZoomIn();
    Click(At(1, 60, 40));
    EXPECT_EQ(UIPageViewGetPageNum(pageView), 1);
    EXPECT_NEAR((Seen().left + Seen().right) / 2, 60 * 32, 1);
    EXPECT_NEAR((Seen().top + Seen().bottom) / 2, 40 * 32, 1);

    // Page 1 is current after the click, so there is no frame on page 0, and the drag draws a new
    // one.
    Drag(At(0, 10, 20), At(0, 60, 99));
    EXPECT_EQ(UIPageViewGetPageNum(pageView), 0);
    // Dividing by the zoom gives points, and dividing by 8 gives pixels of the thumbnail. At zoom
    // 4, for example, 320 pixels become 10.
    const auto inPane = [&](int pixels) { return pixels / 8 / FixedToDouble(UIPageViewGetZoom(pageView)); };
    EXPECT_NEAR(inPane(Seen().left), 10, 1);
    EXPECT_NEAR(inPane(Seen().top), 20, 1);
    EXPECT_NEAR(inPane(Seen().right), 60, 1.5);

    // Reduce the frame to half the width.
    const int bottom = 20 + Height(pane->frame);
    // The drag starts 2 pixels inside the lower right corner and goes 25 pixels to the left. The
    // right edge moves from 60 to 35, and the left edge stays at 10.
    Drag(At(0, 58, bottom - 2), At(0, 33, bottom - 2));
    EXPECT_NEAR(inPane(Seen().left), 10, 1);
    EXPECT_NEAR(inPane(Seen().right), 35, 1.5);
    ExpectSameAsRepainted();
}

TEST_F(ThumbnailTest, TheDocumentCanBeClosedDuringADrag) {
    for (const char* grabbed : {"picture", "frame", "corner of the frame"}) {
        SCOPED_TRACE(grabbed);
        Show(2);
        ZoomIn();
        const UIRect32 frame = pane->frame;
        // The first letter selects the place. Page 1 is not current, so a drag there starts a new
        // frame. The point (3, 3) is inside the frame, and the last one is near its lower right
        // corner.
        const Point from = *grabbed == 'p'   ? At(1)
                           : *grabbed == 'f' ? At(0, 3, 3)
                                             : At(0, Width(frame) - 2, Height(frame) - 2);
        Move(from);
        Down();
        // From here on, only the copied point is used, because the pane's data may be gone with
        // the document.
        UIDocClose(doc, true);
        Move({from.x + 20, from.y + 20});
        Up();
        EXPECT_TRUE(Running());
    }
}

TEST_F(ThumbnailTest, NewColumnsOrANewScaleKeepThePageAtTheTop) {
    Show(100);
    UIDocSetSplitterPosition(doc, 100);
    // Page 30 is the first of its row with three columns too, since 30 is divisible by 3, so its
    // cell can be exactly at the top again.
    UIViewScrollTo(pane->view, 0, pane->grid.Cell(30).top);
    UIDocSetSplitterPosition(doc, 370);
    Idle();
    EXPECT_EQ(pane->grid.columns, 3);
    EXPECT_EQ(Aperture(pane->view).top, pane->grid.Cell(30).top);
    EXPECT_EQ(Pixel(At(31)), kGreen);

    Menu("NextPage");
    // The scale is limited to 1, so the page of 800 points becomes 800 pixels wide, not 4000.
    UIAppSetPreference(kPrefThumbViewScale, 5 * kFixedOne);
    Idle();
    EXPECT_EQ(Width(pane->current.picture), 800);
    ExpectSameAsRepainted();
}

} // namespace
