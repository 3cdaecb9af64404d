// Tests how a window is arranged when a document opens, and which messages appear.
#include "docmodel/security/security.h"
#include "platform/control/files/shown_names.h"
#include "platform/windows/window.h"
#include "viewer/base/alerts.h"
#include "viewer/doc/test_docs.h"
#include "viewer/doc/view_def.h"
#include "viewer/menus/toolbar.h"
#include "viewer/view/window.h"

namespace {

// Opens small generated documents in a running viewer and checks what appears: the pane and
// layout, the bars, the window's frame, the first page, the status panel and the alerts. The first
// group of tests writes a three-page file whose catalog each test supplies, and so drives the
// steps of the initial view through their inputs: the file, the open parameters and the
// preferences. The second group leaves an alert waiting while it closes, covers or minimizes
// documents, and reads the alerts afterwards. Reading the alerts also takes them away, so a later
// check counts only the new ones.
class InitialView : public DocTest {
protected:
    // The title is raw PDF syntax with its delimiters, so a test can pass a literal string in
    // parentheses or a hexadecimal one in angle brackets. The pages are the objects 10, 12 and 14,
    // and object 5 is the information dictionary. The counter gives each file a new name, because
    // some tests keep several documents open.
    UIDoc* OpenThree(const std::string& catalog, UIDocOpenParams* params = nullptr,
                     const std::string& title = "(The Title)") {
        Objects objects = Pages({redPage, greenPage, bluePage}, catalog);
        objects.push_back({5, "<< /Title " + title + " >>"});
        return OpenWith(
            Write(std::to_string(++files_) + ".pdf", FileText(objects, "/Root 1 0 R /Info 5 0 R")), params);
    }

private:
    int files_ = 0;
};

TEST_F(InitialView, FollowsTheCatalog) {
    // The array destination is followed before the window is shown, the named action only as the
    // last step. An invalid open action, such as 7, is ignored, and the first page appears. With
    // HideWindowUI, the step that opens the side pane returns early, so /UseThumbs has no effect.
    const struct {
        const char* catalog;
        UIDocViewMode mode;
        UILayoutMode layout;
        // Counted from 0: object 12 is the second page and gives 1, and /LastPage gives 2.
        int32_t page;
    } cases[] = {
        {"", kViewPagesOnly, kLayoutSinglePage, 0},
        {"/PageMode /UseThumbs /PageLayout /OneColumn", kViewThumbs, kLayoutOneColumn, 0},
        {"/PageMode /UseOutlines /PageLayout /TwoColumnRight", kViewBookmarks, kLayoutTwoColumnsRight, 0},
        {"/OpenAction [12 0 R /Fit]", kViewPagesOnly, kLayoutSinglePage, 1},
        {"/OpenAction << /S /Named /N /LastPage >>", kViewPagesOnly, kLayoutSinglePage, 2},
        {"/OpenAction 7", kViewPagesOnly, kLayoutSinglePage, 0},
        {"/PageMode /UseThumbs /ViewerPreferences << /HideWindowUI true >>", kViewNoWindowUI,
         kLayoutSinglePage, 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.catalog);
        UIDoc* doc = OpenThree(each.catalog);
        ASSERT_TRUE(doc);
        EXPECT_EQ(UIDocGetViewMode(doc), each.mode);
        EXPECT_EQ(UIPageViewGetLayoutMode(UIDocGetPageView(doc)), each.layout);
        EXPECT_EQ(PageNum(doc), each.page);
        EXPECT_TRUE(NoAlerts());
        UIDocClose(doc, false);
    }
}

TEST_F(InitialView, BarsThatAFileHidesComeBack) {
    const char* hiding = "/ViewerPreferences << /HideMenubar true /HideToolbar true >>";
    // The number of visible bars, from 0 to 2.
    const auto shown = [] {
        return UIMenubarIsVisible(UIAppGetMenubar()) + UIToolBarIsVisible(UIAppGetToolBar());
    };
    UIDoc* doc = OpenThree(hiding);
    EXPECT_EQ(shown(), 0);
    UIDocClose(doc, false);
    EXPECT_EQ(shown(), 2);
    // The first document stays open here. The bars must follow the document opened last, not the
    // one that hides them.
    OpenThree(hiding);
    OpenThree("");
    EXPECT_EQ(shown(), 2);

    // The preference outranks the file, which does not ask to hide anything, so only the menu bar
    // remains.
    UIAppSetPreference(kPrefShowToolbar, false);
    OpenThree("");
    EXPECT_EQ(shown(), 1) << "the user wants no toolbar";
}

TEST_F(InitialView, AFittedWindowHoldsJustThePageAndBearsItsTitle) {
    const std::string fitted =
        "/OpenAction [10 0 R /XYZ 0 200 2.5] /ViewerPreferences << /FitWindow true /CenterWindow true >>";
    UIDoc* doc = OpenThree(fitted);
    const UIRect32 pages = Bounds(ViewOfType("UIPageView"));
    // At zoom 2.5, 200 units of the page become 500 pixels. The page margin is then added on both
    // sides.
    EXPECT_NEAR(pages.right - pages.left, 510, 10);
    EXPECT_NEAR(pages.bottom - pages.top, 510, 10);
    // Half of the screen's width of 1024.
    EXPECT_NEAR(Middle(Frame()).x, 512, 1);
    EXPECT_TRUE(UIWindowIsVisible(UIDocGetUIWindow(doc)));
    EXPECT_TRUE(Title().ends_with(" - The Title")) << Title();

    // A frame from the caller switches off fitting, so the width stays 640 although the file asks
    // for FitWindow. The caller's wish for a hidden window is also kept.
    UIDocOpenParams params = {
        .useFrame = true, .frame = {0, 0, 640, 400}, .useVisible = true, .visible = false};
    UIWindow* window = UIDocGetUIWindow(OpenThree("/ViewerPreferences << /FitWindow true >>", &params));
    UIRect frame;
    UIWindowGetFrame(window, &frame);
    EXPECT_EQ(frame.right - frame.left, 640);
    EXPECT_FALSE(UIWindowIsVisible(window));
}

// The last characters of the title are not in the code page. Each of them takes nine bytes.
TEST_F(InitialView, ATitleIsNotCutInsideACharacter) {
    // FEFF marks the string as UTF-16. It holds 13 one-byte letters and 27 long characters, so 13
    // + 27 * 9 = 256 bytes. A cut at a length other than 13 plus a multiple of 9 would split a
    // long character.
    std::string title = "<FEFF";
    for (int i = 0; i < 40; i++) title += i < 13 ? "0061" : "0436";
    OpenThree("/ViewerPreferences << /FitWindow true >>", nullptr, title + ">");
    EXPECT_TRUE(platform::ShownUtf8(Title()).ends_with("жж")) << Title();
}

TEST_F(InitialView, AFittedWindowIsNoLargerThanTheScreen) {
    // At zoom 8, 200 units need 1600 pixels, more than the screen has in either direction.
    OpenThree(
        "/OpenAction [10 0 R /XYZ 0 200 8] /ViewerPreferences << /FitWindow true /CenterWindow true >>");
    EXPECT_EQ(Bounds(Frame()), (UIRect32{0, 0, 1024, 768}));
}

TEST_F(InitialView, TheSidePaneRemembersItsWidth) {
    UIDoc* doc = OpenThree("");
    Menu("ShowThumbs");
    EXPECT_EQ(UIDocGetSplitterPosition(doc), UIAppGetPreference(kPrefDefaultSplitterPos));
    EXPECT_TRUE(UIDocGetThumbView(doc));
    UIDocSetSplitterPosition(doc, 222);
    Menu("PageOnly");
    // A closed pane reports 0, but the 222 must survive this and apply to the next pane, even one
    // of another kind.
    EXPECT_EQ(UIDocGetSplitterPosition(doc), 0);
    Menu("ShowBookmarks");
    EXPECT_EQ(UIDocGetSplitterPosition(doc), 222);
    EXPECT_TRUE(UIDocGetBookmarkView(doc) && !UIDocGetThumbView(doc));
}

TEST_F(InitialView, AViewDefinitionComesBeforeTheOpenAction) {
    UIDoc* first = OpenThree("/PageMode /UseThumbs /OpenAction [14 0 R /XYZ 50 150 6]");
    UIDocViewDef saved, shown;
    UIDocGetViewDef(first, &saved);
    UIDocClose(first, false);

    saved.threadIndex = 3; // the file has no such article
    UIDocOpenParams params = {.useViewDef = true, .viewDef = &saved};
    // The second file names another page and no pane, so page 2, the zoom and the thumbnails can
    // only come from the saved view.
    UIDocGetViewDef(OpenThree("/OpenAction [12 0 R /Fit]", &params), &shown);
    EXPECT_EQ(shown.pageNum, 2);
    EXPECT_EQ(shown.zoom, 6 * kFixedOne);
    EXPECT_EQ(std::pair(shown.originX, shown.originY), std::pair(saved.originX, saved.originY));
    EXPECT_EQ(shown.viewMode, kViewThumbs);
    // The invalid index is corrected in the caller's own record, not in a copy.
    EXPECT_EQ(saved.threadIndex, -1);
}

using Telling = DocTest;

TEST_F(Telling, WarningsOfANewerFileCanBeSilenced) {
    constexpr RTErrorCode kWarning = 0x20030009, kError = 0x40030025, kSilent = 0x300A0014;
    // The version follows the five characters "%PDF-", so this replaces just the digits.
    UIDoc* doc = OpenWith(Write("new.pdf", FileText(Pages({redPage})).replace(5, 3, "1.4")));
    const auto alertsOf = [&](RTErrorCode code) {
        UIDocAlertError(doc, kAlertContextPlain, code);
        return TakeAlerts().size();
    };
    EXPECT_EQ(alertsOf(0) + alertsOf(kSilent), 0u);

    for (RTErrorCode code : {kWarning, kWarning + 1}) PDDocAddError(UIDocGetPDDoc(doc), code, "");
    // Enter closes the first warning, "n" declines to silence the warnings, and Enter closes the
    // second warning.
    for (const char* key : {"Enter", "n", "Enter"}) Answer(key);
    UIDocReportPDErrors(doc);
    EXPECT_EQ(TakeAlerts().size(), 3u); // the user is asked only once whether to silence the warnings
    EXPECT_EQ(PDDocGetNumErrors(UIDocGetPDDoc(doc)), 0);

    // The warning and the question make two.
    EXPECT_EQ(alertsOf(kWarning), 2u); // this time, the user silences the warnings
    EXPECT_EQ(alertsOf(kWarning), 0u);
    EXPECT_EQ(alertsOf(kError), 1u);

    PDDocRemovePermissions(UIDocGetPDDoc(doc), kMayPrint);
    EXPECT_FALSE(UIDocDoCheckPermission(doc, kMayPrint));
    EXPECT_TRUE(Alerted("do not allow"));

    // Only a newer major version brings this message.
    EXPECT_TRUE(OpenWith(Write("newer.pdf", FileText(Pages({redPage})).replace(5, 3, "2.0"))));
    EXPECT_TRUE(Alerted("later version"));
}

TEST_F(Telling, AnAlertCanOutliveItsDocument) {
    UIDoc* doc = OpenWith(File("red.pdf"));
    Start([=] { UIDocAlertNote(doc, "First"); });
    UIDocClose(doc, true);
    UIAlertNote("Second");
    EXPECT_EQ(TakeAlerts(), (std::vector<std::string>{"First", "Second"}));
}

TEST_F(Telling, AnAlertAppearsOverTheDocumentThatItIsAbout) {
    UIDoc* doc = OpenWith(File("red.pdf"));
    OpenWith(File("other.pdf"));
    EXPECT_NE(UIAppGetActiveDoc(), doc);
    Start([=] { UIDocAlertNote(doc, "First"); });
    EXPECT_EQ(UIAppGetActiveDoc(), doc);
}

TEST_F(Telling, AnAlertLeavesItsDocumentMinimized) {
    UIDoc* doc = OpenWith(File("red.pdf"));
    // Fetched while red.pdf is the only document, before other.pdf comes to the front.
    const HWND frame = Frame();
    OpenWith(File("other.pdf"));
    Menu("Cascade");
    WinSetWindowPos(frame, 0, 0, 0, 0, 0, SWP_MINIMIZE);
    Start([=] { UIDocAlertNote(doc, "First"); });
    EXPECT_EQ(AlertText(), "First");
    EXPECT_NE(UIAppGetActiveDoc(), doc);
}

TEST_F(Telling, ADialogOfAnotherDocumentDoesNotCoverAnAlert) {
    UIDoc* doc = OpenWith(File("red.pdf"));
    OpenWith(File("other.pdf"));
    Menu("GoToPage");
    Start([=] { UIDocAlertNote(doc, "First"); });
    EXPECT_EQ(AlertText(), "First");
}

TEST_F(Telling, TheStatusPanelBelongsToWhoeverSetIt) {
    UIAppSetPreference(kPrefPageUnits, 1);
    UIDoc* doc = OpenWith(File("red.pdf"));
    EXPECT_STREQ(UIDocGetStatusText(doc), "2.78 x 2.78 in");
    UIDocSetStatusPanel(
        doc, "Mine", [](UIDoc*, RTWord) {}, 1, 0);
    // Owner 2 did not set the text, so it stays. Owner 1 did, and its call brings back the page
    // size, now in millimetres: 2.78 * 25.4 is about 71.
    UIDocClearStatusPanel(doc, 2);
    EXPECT_STREQ(UIDocGetStatusText(doc), "Mine");
    UIAppSetPreference(kPrefPageUnits, 2);
    UIDocClearStatusPanel(doc, 1);
    EXPECT_STREQ(UIDocGetStatusText(doc), "71 x 71 mm");
}

} // namespace
