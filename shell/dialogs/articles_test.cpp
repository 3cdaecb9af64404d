#include "viewer/annots/articles.h"

#include "shell/dialogs/test_dialogs.h"
#include "support/memory.h"
#include "viewer/doc/doc.h"

namespace {

constexpr uint32_t kCloseAfterStart = 372, kList = 397, kProperties = 399;

TestViewer::Objects TwoArticlesOfOneTitle() {
    TestViewer::Objects objects = TestViewer::Pages({""}, "/Threads [50 0 R 52 0 R]", "/B [51 0 R 53 0 R]");
    for (int thread : {50, 52}) {
        const std::string self = std::to_string(thread) + " 0 R", bead = std::to_string(thread + 1) + " 0 R";
        objects.emplace_back(thread, "<< /F " + bead + " /I << /Title (News) /Author (" +
                                         std::to_string(thread) + ") >> >>");
        objects.emplace_back(thread + 1, "<< /T " + self + " /N " + bead + " /V " + bead +
                                             " /P 10 0 R /R [10 10 150 150] >>");
    }
    return objects;
}

TEST_F(DialogTest, TheArticleThatIsSelectedIsRead) {
    UIPageView* pageView = UIDocGetPageView(Open(TwoArticlesOfOneTitle()));
    Menu("ArticleThreads");
    const HWND list = Dialog();
    ClickControl(kProperties);
    EXPECT_EQ(Shown(245) + Shown(116), "News52");
    Key("Enter");
    ASSERT_EQ(Dialog(), list);

    ClickControl(kCloseAfterStart);
    ClickControl(DID_OK);
    EXPECT_EQ(UIPageViewGetThreadIndex(pageView), 1);
    EXPECT_TRUE(WinIsWindowVisible(list) && WinQueryActiveWindow() == Frame());

    Menu("ArticleThreads");
    EXPECT_FALSE(WinIsWindow(list));
    Key("Up");
    Key("Enter");
    EXPECT_EQ(UIPageViewGetThreadIndex(pageView), 0);
    EXPECT_FALSE(Dialog());
}

TEST_F(DialogTest, TheListOfArticlesFollowsTheFrontDocument) {
    Open(TwoArticlesOfOneTitle());
    Menu("ArticleThreads");
    const HWND list = Dialog();
    OpenPages({""});
    EXPECT_EQ(platform::DialogItem(list, kList).Count(), 0);
    EXPECT_FALSE(WinIsWindowEnabled(WinWindowFromID(list, DID_OK)));
    Menu("CloseAll"); // closes the list together with its frame
}

TEST_F(DialogTest, ATitleIsChosenFromTheCallersList) {
    UIListSelectionRec request = {.title = "Pick", .kind = kListFilledByProcedure};
    request.enumerate = [](RTWord, UIListSelectionRec::AddProc add, RTWord list) {
        for (const char* title : {"one", "two"}) add(title, list);
    };
    for (auto [key, chosen] : {std::pair("Down", "two"), {"Tab", "two"}, {"Up", "one"}}) {
        Run([&] { return UIDlgListSelection(&request); });
        EXPECT_EQ(TextOf(Dialog()), "Pick");
        Key(key);
        Key("Enter");
        EXPECT_STREQ(request.result, chosen);
    }
    RTfree(request.result);
}

TEST_F(DialogTest, NotePropertiesChangeUnlessTheyAreReadOnly) {
    constexpr uint32_t kColor = 266;
    UINotePropsRec note = {.author = "Ann", .label = "old", .color = {1, {0x8000, 0, 0}}};
    Run([&] { return UIDlgNoteProps(nullptr, &note); });
    EXPECT_EQ(Shown(kColor), "Other...");
    Type(std::string(40, 'n'));
    Choose(kColor, "Cyan");
    Key("Enter");
    EXPECT_EQ(note.label, std::string(31, 'n'));
    EXPECT_EQ(std::tuple(note.color.value[0], note.color.value[2]), std::tuple(0, 0x10000));

    note.readOnly = true;
    Run([&] { return UIDlgNoteProps(nullptr, &note); });
    EXPECT_FALSE(Enabled(kColor));
    Type("new");
    Key("Enter");
    EXPECT_EQ(note.label, std::string(31, 'n'));
}

TEST_F(DialogTest, TheRowForOtherColorsOpensTheColorDialog) {
    constexpr uint32_t kColor = 266, kGreen = 104;
    UINotePropsRec note = {.color = {1, {0x10000, 0, 0}}};
    Run([&] { return UIDlgNoteProps(nullptr, &note); });
    Choose(kColor, "Other...");
    Key("Esc");
    EXPECT_EQ(Shown(kColor), "Red");
    Choose(kColor, "Other...");
    Enter(kGreen, "51");
    Key("Enter");
    EXPECT_EQ(Shown(kColor), "Other...");
    EXPECT_EQ(std::tuple(note.color.value[0], note.color.value[1]), std::tuple(0x10000, 0x3333));
}

} // namespace
