// Tests going back and forward in the history.
#include "viewer/app/app.h"
#include "viewer/doc/view_def.h"
#include "viewer/page/test_page_view.h"

#include <filesystem>

namespace {

// Drives the application's history with real documents and compares the view before and after each
// step. Back and Forward run the command and then hand the active document to Use, because a step
// may have opened or activated another document. StepsBack goes back until nothing is left, so it
// both counts the entries and leaves the history at its oldest one. View bundles title, page,
// zoom, layout and position, so that one comparison covers them all.
class HistoryTest : public PageViewTest {
protected:
    void Back() {
        Start(UIAppGoBack);
        Use(UIAppGetActiveDoc());
    }
    void Forward() {
        Start(UIAppGoForward);
        Use(UIAppGetActiveDoc());
    }
    int StepsBack() {
        int steps = 0;
        for (; UIAppCanGoBack(); steps++) UIAppGoBack();
        return steps;
    }
    std::string OpenNamed(const std::string& name) {
        const std::string path = Write(name, FileText(Pages({"", "", ""}, "", kLetter)));
        Use(OpenFile(path));
        return path;
    }
    void Close() {
        Start([this] { UIDocClose(doc, true); });
    }
    auto View() const {
        return std::tuple(Title(), Page(), UIPageViewGetZoom(pageView), UIPageViewGetLayoutMode(pageView),
                          std::max<int>(Seen().left, 0), Seen().top);
    }
};

TEST_F(HistoryTest, KeepsTheLast64Views) {
    OpenBlank(70);
    for (int page = 1; page <= 65; page++) UIPageViewGoTo(pageView, page);
    // Opening and 65 moves make 66 views. The two oldest, pages 0 and 1, fall out, so 63 steps
    // lead from page 65 to page 2.
    EXPECT_EQ(StepsBack(), 63);
    EXPECT_EQ(Page(), 2);
    Forward();
    EXPECT_EQ(Page(), 3);
    // Going to a new page from page 3 drops everything ahead. Pages 2, 3 and 69 remain.
    UIPageViewGoTo(pageView, 69);
    EXPECT_FALSE(UIAppCanGoForward());
    EXPECT_EQ(StepsBack(), 2);
}

TEST_F(HistoryTest, AnOperationOrAStretchOfScrollingIsOneStepAndResizingIsNone) {
    OpenBlank(9);
    const auto opened = View();
    UIPageViewBeginOperation(pageView);
    UIPageViewGoTo(pageView, 3);
    UIPageViewZoomTo(pageView, kZoomFitWidth, 0);
    UIPageViewEndOperation(pageView);
    for (int i = 0; i < 5; i++) Key("Shift+Down");
    Play("screen 900 700");
    Play("screen 1024 768");
    // Three entries remain: the opened view, the finished operation, and the five scrolling steps
    // merged into one.
    EXPECT_EQ(StepsBack(), 2);
    EXPECT_EQ(View(), opened);
}

// In a continuous layout, a page larger than those before changes the places of all pages.
TEST_F(HistoryTest, ALargerPageThatComesIntoSightLeavesTheCurrentOneThereAndIsNoStep) {
    Objects objects = Pages(std::vector<std::string>(9, ""));
    objects[2 + 2 * 7].second.insert(2, "/MediaBox [0 0 200 1500]");
    Use(Open(objects));
    Arrange(kLayoutOneColumn, kZoomFixed);
    const auto before = View();
    Key("End");
    EXPECT_EQ(Page(), 8);
    EXPECT_LT(Seen().top, 200);
    EXPECT_GT(Seen().bottom, 0);
    // One step must reach the view before the End key. An entry made by the growth of the cells
    // would stop it short.
    Back();
    EXPECT_EQ(View(), before);
}

TEST_F(HistoryTest, ReturnsToAPageBesideAnother) {
    OpenBlank(4, "/MediaBox [0 0 400 2000]");
    Arrange(kLayoutTwoColumnsLeft, kZoomFixed);
    UIPageViewGoTo(pageView, 3);
    UIDocViewDef lower;
    // Pages 2 and 3 share a row. The lower view makes a second entry for page 3, and going back
    // must not settle on page 2.
    UIDocGetViewDef(doc, &lower);
    lower.originY += 500;
    UIDocUseViewDef(doc, &lower);
    EXPECT_EQ(Page(), 3);
    Back();
    Idle();
    EXPECT_EQ(Page(), 3);
    EXPECT_TRUE(UIAppCanGoForward());
}

TEST_F(HistoryTest, ReturnsToAClosedDocumentAndStepsOverOneThatIsGone) {
    OpenNamed("first.pdf");
    UIPageViewGoTo(pageView, 1);
    Arrange(kLayoutOneColumn, kZoomFixed, 300);
    UIPageViewScrollTo(pageView, 77, 555);
    const auto first = View();
    Close();
    const std::string second = OpenNamed("second.pdf");
    UIPageViewGoTo(pageView, 1);
    Close();
    // Opening the file a second time gives its entries a second record with another serial number,
    // so the records must be matched by path.
    OpenNamed("second.pdf");
    Close();
    std::filesystem::remove(second);
    OpenNamed("third.pdf");
    const auto third = View();

    UIAppGoBack();
    Idle();
    Use(UIAppGetActiveDoc());
    // Several entries belong to the deleted file, but the first failure clears the file of them
    // all, so only one alert appears.
    EXPECT_EQ(TakeAlerts().size(), 1u);
    EXPECT_EQ(View(), first);
    Forward();
    EXPECT_EQ(View(), third);
}

TEST_F(HistoryTest, NeedsNoFileWhileTheDocumentIsOpen) {
    const std::string path = OpenNamed("open.pdf");
    UIPageViewGoTo(pageView, 2);
    OpenNamed("other.pdf");
    // The entries still find the open document itself, so its path is not used.
    std::filesystem::remove(path);
    Back();
    EXPECT_EQ(Page(), 2);
    Back();
    EXPECT_EQ(Page(), 0);
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(HistoryTest, GoingBackFromNoDocumentLeavesNothingToGoForwardTo) {
    OpenNamed("only.pdf");
    UIPageViewGoTo(pageView, 2);
    Close();
    Back();
    EXPECT_EQ(Page(), 2);
    // Going back from a placeholder cuts it off, so no empty entry lies ahead.
    EXPECT_FALSE(UIAppCanGoForward());
}

} // namespace
