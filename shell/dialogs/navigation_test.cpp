/*
 * Drives the dialogs for a page, a zoom and a file with keys and menu commands, as a user would,
 * and then checks the page view, the window title or the dialog's bounds. The tests first make
 * their own small documents, because the permitted page numbers depend on the page count. Two of
 * them move a dialog and open it again to see which position it has kept.
 */
#include "shell/dialogs/test_dialogs.h"
#include "viewer/app/app.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

#include "platform/control/files/drives.h"

#include <filesystem>

namespace {

constexpr uint32_t kPage = 222, kPageCount = 223, kZoom = 224;

TEST_F(DialogTest, GoToPageRefusesWhatIsNoPage) {
    UIPageView* pageView = UIDocGetPageView(OpenPages({"", "", ""}));
    Key("Ctrl+l");
    EXPECT_EQ(Shown(kPage), "1");
    EXPECT_EQ(Shown(kPageCount), "3");
    // With three pages, 0 and 4 lie just outside the range. The last text does not fit in 32 bits
    // and must be refused, not wrapped to another number.
    for (const char* wrong : {"0", "4", "two", "", "99999999999"}) {
        Enter(kPage, wrong);
        ExpectRefusal("page number is not valid.\nEnter a number from 1 to 3.", kPage);
    }
    Type("3"); // replaces the wrong text, which is selected
    Key("Enter");
    EXPECT_FALSE(Dialog());
    EXPECT_EQ(UIPageViewGetPageNum(pageView), 2);
}

TEST_F(DialogTest, ZoomTakesPercentagesAndNames) {
    UIPageView* pageView = UIDocGetPageView(OpenPages({""}));
    Menu("ZoomTo");
    for (const char* wrong : {"11", "801", "large", "-50"}) {
        Enter(kZoom, wrong);
        ExpectRefusal("from 12 to 800", kZoom);
    }
    // The refusals leave the dialog open, so it is closed here before the loop below opens it
    // again.
    Key("Esc");

    const struct {
        const char *typed, *shown;
        UIZoomType type;
    } cases[] = {{"800", "800", kZoomFixed},
                 {"12", "12", kZoomFixed},
                 {"133%", "133", kZoomFixed},
                 {"Fit Page", "Fit Page", kZoomFitPage},
                 {"Fit Height", "Fit Height", kZoomFitHeight}};
    for (const auto& each : cases) {
        Menu("ZoomTo");
        Type(each.typed);
        Key("Enter");
        EXPECT_EQ(UIPageViewGetZoomType(pageView), each.type) << each.typed;
        // The second opening shows how the stored zoom is turned back into text: 133% returns
        // without its sign, and a named zoom returns as its name.
        Menu("ZoomTo");
        EXPECT_EQ(Shown(kZoom), each.shown);
        Key("Esc");
    }
}

TEST_F(DialogTest, OnlyOKRemembersThePlaceAndItLastsOverARestart) {
    OpenPages({"", ""});
    auto moveDialog = [this](const char* key) {
        Menu("GoToPage");
        WinSetWindowPos(Dialog(), 0, 40, 50, 0, 0, SWP_MOVE);
        const UIRect32 moved = Bounds(Dialog());
        Key(key);
        return moved;
    };
    // A move that ends with Esc must be forgotten, so the next dialog is centered again, around
    // 512, 384.
    moveDialog("Esc");
    Menu("GoToPage");
    EXPECT_NEAR(Middle(Dialog()).x, 512, 1);
    EXPECT_NEAR(Middle(Dialog()).y, 384, 1);
    Key("Esc");

    const UIRect32 moved = moveDialog("Enter");
    Quit();
    Launch();
    OpenPages({"", ""});
    Menu("GoToPage");
    EXPECT_EQ(Bounds(Dialog()), moved);
}

TEST_F(DialogTest, APlaceBeyondTheScreenIsNotUsed) {
    OpenPages({"", ""});
    Menu("GoToPage");
    // SWP_MOVE alone changes the position and ignores the two zeros for the size. Enter then
    // confirms a place far to the right of the 1024 pixels that are checked below.
    WinSetWindowPos(Dialog(), 0, 3000, 2000, 0, 0, SWP_MOVE);
    Key("Enter");
    Menu("GoToPage");
    EXPECT_LE(Bounds(Dialog()).right, 1024);
    EXPECT_GE(Bounds(Dialog()).top, 0);
}

TEST_F(DialogTest, OpenBeginsInTheLastFolder) {
    std::filesystem::create_directory(folder + "/inner");
    const std::string first = Write("inner/first.pdf", FileText(Pages({""})));
    Write("inner/second.pdf", FileText(Pages({"", ""})));
    Key("Ctrl+o");
    Type(platform::DrivePath(first));
    Key("Enter");
    EXPECT_NE(Title().find("first.pdf"), std::string::npos);
    Key("Ctrl+o");
    // A name without a folder finds the file only if the dialog starts in the folder of the first
    // one.
    Type("second.pdf");
    Key("Enter");
    EXPECT_NE(Title().find("second.pdf"), std::string::npos);
}

} // namespace
