// Tests what the screen shows during a slide show, and when.
#include "viewer/doc/full_screen.h"

#include "objects/progress.h"
#include "viewer/base/system.h"
#include "viewer/doc/info/doc_info.h"
#include "viewer/doc/test_docs.h"
#include "viewer/doc/view_def.h"
#include "viewer/menus/toolbar.h"

namespace {

// These tests run slide shows on a simulated screen of 1024 x 768 pixels and judge them mainly by
// the color at its middle, since each page is filled with one color. Show opens three pages with a
// catalog that asks for full-screen mode, so the show begins without a command. Time advances
// through Pass, which lets the timers for pages and cursor run between the checks.
class FullScreen : public DocTest {
protected:
    static constexpr Point kMiddle = {512, 384};
    // A tick counts as 16 milliseconds here, so this is slightly less than a real second.
    static constexpr int kSecond = 960; // 60 ticks

    UIDoc* Show(const std::string& catalog = "", const std::string& page = "") {
        return OpenPages({redPage, greenPage, bluePage}, "/PageMode /FullScreen " + catalog, page);
    }
    static bool CursorIsHidden() { return UISysGetCursor() == UISysGetStandardCursor(1203); }
};

TEST_F(FullScreen, ShowsOnlyThePageUntilEscape) {
    UIDoc* doc = OpenPages({redPage, greenPage}, "/PageLayout /OneColumn");
    const UIRect32 frame = Bounds(Frame());
    RTWord bar = 0;
    const RTProgressMonitor* monitor = UIDocGetProgressMonitor(doc, &bar);
    RTProgress(monitor, bar, 1).Set(1); // it gives the status row back a second later
    Menu("FullScreen");
    // Two seconds are longer than the status row needs to return, so a bar that reappeared over
    // the page would spoil the pixel counts below.
    Pass(2 * kSecond);
    EXPECT_FALSE(UIAppBeginFullScreen(nullptr));
    EXPECT_EQ(UIDocGetViewMode(doc), kViewFullScreen);
    const UIRect32 screen = {0, 0, 1024, 768};
    EXPECT_GT(Count(screen, kRed), 750 * 750);
    // Apart from the page there is only black background. At most 4 * 768 = 3072 pixels may have
    // another color.
    EXPECT_GT(Count(screen, kRed) + Count(screen, 0x000000), 1024 * 768 - 4 * 768);

    UIAppSetPreference(kPrefFullScreenClick, true);
    Click(kMiddle);
    EXPECT_EQ(Pixel(kMiddle), kGreen);
    // With Shift held down, a click turns back, even beside the page.
    Hold("Shift");
    Click({1020, 300});
    Release("Shift");
    EXPECT_EQ(Pixel(kMiddle), kRed);

    Key("Esc");
    EXPECT_FALSE(UIAppDoingFullScreen());
    EXPECT_EQ(Bounds(Frame()), frame);
    EXPECT_TRUE(UIMenubarIsVisible(UIAppGetMenubar()) && UIToolBarIsVisible(UIAppGetToolBar()));
}

TEST_F(FullScreen, NoDocumentCanPreventEscape) {
    Show("/ViewerPreferences << /DisableFullscreen true /DisableKeyboard true >>");
    EXPECT_TRUE(UIAppDoingFullScreen());
    Key("Esc");
    EXPECT_FALSE(UIAppDoingFullScreen());
}

TEST_F(FullScreen, TheTimerTurnsPagesAndWrapsIfAskedTo) {
    UIAppSetPreference(kPrefUseSlideTimer, true);
    UIAppSetPreference(kPrefSlideTimer, 5);
    UIDoc* doc = Show();
    Pass(3 * kSecond); // drawing takes time, too
    EXPECT_EQ(Pixel(kMiddle), kRed);
    // In total 5 * 960 + 200 = 5000 milliseconds have passed, just more than the five seconds of
    // the timer.
    Pass(2 * kSecond + 200);
    EXPECT_EQ(Pixel(kMiddle), kGreen);
    // This is time for four turns, but only one page is left. Without wrapping, the show stays on
    // the last page.
    Pass(20 * kSecond);
    EXPECT_EQ(Pixel(kMiddle), kBlue);

    Key("Esc");
    UIAppSetPreference(kPrefWrapSlideShowPages, true);
    // Outside full-screen mode the timer turns no pages, although wrapping is now on.
    Pass(20 * kSecond);
    EXPECT_EQ(PageNum(doc), 2);
    Menu("FullScreen");
    Pass(5 * kSecond + 200);
    EXPECT_EQ(Pixel(kMiddle), kRed);
}

TEST_F(FullScreen, APageKeepsItsOwnTime) {
    UIAppSetPreference(kPrefUseSlideTimer, false);
    UIAppSetPreference(kPrefUsePageDurations, true);
    UIDoc* doc = Show("", "/Dur 2.5");
    Pass(1000);
    EXPECT_EQ(PageNum(doc), 0);
    // After 2600 milliseconds, the 2.5 seconds of the page are over, even though the general timer
    // is off.
    Pass(1600);
    EXPECT_EQ(PageNum(doc), 1);
    UIDocClose(doc, false);
    EXPECT_FALSE(UIAppDoingFullScreen());
    // A timer that outlived the document would fire during this time.
    Pass(5000);
    EXPECT_TRUE(UIMenubarIsVisible(UIAppGetMenubar()));
}

TEST_F(FullScreen, AStillCursorHides) {
    Show();
    Move(kMiddle);
    EXPECT_FALSE(CursorIsHidden());
    Pass(3 * kSecond + 200);
    EXPECT_TRUE(CursorIsHidden());
    // Two pixels are too little to bring the cursor back, and so is a key. The next move goes only
    // one pixel further, so the distance must count from where the cursor came to rest.
    Move({kMiddle.x + 2, kMiddle.y});
    Key("Right");
    EXPECT_TRUE(CursorIsHidden());
    Move({kMiddle.x + 3, kMiddle.y});
    EXPECT_FALSE(CursorIsHidden());
    // At the right edge the cursor hides at once, without the wait of three seconds.
    Move({1020, 300});
    EXPECT_TRUE(CursorIsHidden());
    Key("Esc");
    EXPECT_FALSE(CursorIsHidden());
}

TEST_F(FullScreen, AnotherDocumentJoinsTheShow) {
    Show();
    UIDoc* second = OpenPages({greenPage});
    EXPECT_EQ(UIDocGetViewMode(second), kViewFullScreen);
    EXPECT_EQ(Pixel(kMiddle), kGreen);
    Key("Esc");
    EXPECT_EQ(UIDocGetViewMode(second), kViewPagesOnly);
}

TEST_F(FullScreen, EndsWithTheDocumentThatIsShown) {
    UIDoc* behind = OpenPages({greenPage});
    OpenPages({greenPage});
    Show();
    // Closing a document in the background does not end the show. Closing the shown one does,
    // although another document remains open.
    UIDocClose(behind, false);
    EXPECT_TRUE(UIAppDoingFullScreen());
    Key("Ctrl+w");
    EXPECT_EQ(UIAppGetNumDocs(), 1);
    EXPECT_FALSE(UIAppDoingFullScreen());
    EXPECT_TRUE(UIMenubarIsVisible(UIAppGetMenubar()));
}

} // namespace
