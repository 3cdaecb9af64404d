// Tests links, and the actions that they perform.
#include "viewer/annots/action_handler.h"
#include "viewer/annots/test_annots.h"
#include "viewer/tools/tool.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFF, kBlack = 0;

// Returns a link that covers the pixels from (20, 20) to (120, 60).
std::string Link(const std::string& entries) { return "/Subtype /Link /Rect [20 340 120 380] " + entries; }

class LinkTest : public AnnotTest {
protected:
    void Follow(const std::string& action, const Objects& more = {}) {
        Show({Link("/A " + action)}, more);
        Click(At(50, 40));
    }
    std::vector<uint32_t> Picture() const { return Pixels(Area(0, 0, 200, 100)); }
};

TEST_F(LinkTest, ActsOnlyWhenTheButtonComesUpInside) {
    Show({Link("/Dest [14 0 R /Fit]")});
    Drag(At(50, 40), At(50, 200));
    EXPECT_EQ(Page(), 0);

    Move(At(50, 40));
    Down();
    Move(At(50, 200));
    Move(At(60, 40));
    Up();
    EXPECT_EQ(Page(), 2);
    EXPECT_EQ(UIPageViewGetZoomType(pageView), kZoomFitPage);
    Menu("GoBack"); // the jump and its zoom are one step
    EXPECT_EQ(Page(), 0);
    EXPECT_EQ(UIPageViewGetZoom(pageView), kFixedOne);
}

TEST_F(LinkTest, ThoseOfTheOldestFilesHaveOtherNamesForTheirActions) {
    Show({Link("/Action << /Subtype /GoTo /D [14 0 R /Fit] >>")});
    Click(At(50, 40));
    EXPECT_EQ(Page(), 2);
    Show({Link("/A 100 0 R")}); // the link itself, whose Subtype is not that of an action
    Click(At(50, 40));
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(LinkTest, EachKindOfFeedbackShowsAndLeavesNothingBehind) {
    const struct {
        const char* mode;
        int leastChanged, mostChanged;
    } cases[] = {{"I", 4000, 4000}, {"O", 804, 804}, {"P", 200, 400}, {"N", 0, 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.mode);
        Show({Link("/Border [0 0 3] /C [1 0 0] /H /" + std::string(each.mode))});
        const std::vector<uint32_t> before = Picture();
        EXPECT_EQ(std::ranges::count(before, 0xFF0000u), 804);
        Move(At(50, 40));
        Down();
        const std::vector<uint32_t> pressed = Picture();
        int changed = 0;
        for (size_t i = 0; i < before.size(); i++) changed += before[i] != pressed[i];
        EXPECT_GE(changed, each.leastChanged);
        EXPECT_LE(changed, each.mostChanged);
        Move(At(50, 200));
        EXPECT_TRUE(Picture() == before);
        Up();
        EXPECT_TRUE(Picture() == before);
    }
}

TEST_F(LinkTest, InvisibleOnesShowOnlyToALinkTool) {
    Show({Link("/F 1 /Border [0 0 0] /Dest [12 0 R /Fit]"),
          "/Subtype /Link /Rect [20 20 120 60] /Dest [14 0 R /Fit]"});
    Click(At(50, 40));
    EXPECT_EQ(Page(), 0);
    EXPECT_EQ(Pixel(At(20, 30)), kWhite);

    static UITool editor = {.getType = [](UITool*) -> RTAtom { return atom::Link; }};
    UIAppRegisterTool(&editor);
    UIAppSetActiveTool(&editor, true);
    UIPageViewInvalidateAll(pageView);
    Idle();
    EXPECT_EQ(Pixel(At(20, 30)), kBlack);
    Click(At(50, 360));
    EXPECT_EQ(Page(), 0);
}

TEST_F(LinkTest, NamedActionsRunMenuItems) {
    Follow("<< /S /Named /N /LastPage >>");
    EXPECT_EQ(Page(), 2);
    Follow("<< /S /Named /N /NoSuchItem >>");
    EXPECT_EQ(Page(), 0);
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(LinkTest, SurvivesAnActionThatClosesItsDocument) {
    Follow("<< /S /Named /N /Close /Next << /S /Named /N /NextPage >> >>");
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(LinkTest, ItsDocumentCanBeClosedWhileItIsPressed) {
    for (const bool moves : {false, true}) {
        Show({Link("/Dest [14 0 R /Fit]")});
        const Point outside = At(50, 200);
        Move(At(50, 40));
        Down();
        UIDocClose(doc, true);
        if (moves) Move(outside);
        Up();
        EXPECT_TRUE(Running());
    }
}

TEST_F(LinkTest, HidingIsNoChangeToTheFile) {
    const std::string box = "/Subtype /Link /Border [0 0 1] /Rect [20 20 120 60] ";
    Show({Link("/A << /S /Hide /T [101 0 R (field) 102 0 R] >>"), box, box + "/F 2",
          "/Subtype /Link /Rect [200 340 300 380] /A << /S /Hide /H false /T 102 0 R >>"});
    const uint32_t flags = PDDocGetFlags(UIDocGetPDDoc(doc));
    EXPECT_EQ(Pixel(At(20, 360)), kBlack);
    Click(At(50, 40));
    EXPECT_EQ(Pixel(At(20, 360)), kWhite);
    Click(At(250, 40));
    EXPECT_EQ(Pixel(At(20, 360)), kBlack);
    EXPECT_EQ(PDAnnotGetFlags(Annot(1)), kAnnotHidden);
    EXPECT_EQ(PDDocGetFlags(UIDocGetPDDoc(doc)), flags);
    EXPECT_FALSE(LumDocIsDirty(PDDocGetLumDoc(UIDocGetPDDoc(doc))));
}

TEST_F(LinkTest, OpensAFileBesideItsOwnInPlaceOrInANewWindow) {
    Write("other.pdf", FileText(Pages({"", "", "", ""}, "/Dests << /end [16 0 R /Fit] >>")));
    Show({Link("/A << /S /GoToR /F (other.pdf) /D [1 /XYZ null null null] >>")});
    Zoom(2 * kFixedOne);
    Click(At(100, 80));
    ASSERT_EQ(UIAppGetNumDocs(), 1);
    pageView = UIDocGetPageView(UIAppGetActiveDoc());
    EXPECT_EQ(PDDocGetNumPages(UIPageViewGetDoc(pageView)), 4);
    EXPECT_EQ(Page(), 1);
    EXPECT_EQ(UIPageViewGetZoom(pageView), 2 * kFixedOne);

    Menu("ShowThumbs"); // the side pane now belongs to the new document
    EXPECT_LT(viewer::Width(Bounds(UIPageViewGetUIView(pageView))), 900);

    Menu("Close");
    Follow("<< /S /GoToR /F (other.pdf) /D /end /NewWindow true >>");
    ASSERT_EQ(UIAppGetNumDocs(), 2);
    pageView = UIDocGetPageView(UIAppGetActiveDoc());
    EXPECT_EQ(Page(), 3);
}

TEST_F(LinkTest, WhatLeadsNowhereLeavesTheViewAlone) {
    const struct {
        const char* action;
        size_t alerts;
        const char* words = "";
    } cases[] = {
        {"<< /S /GoTo /D /nowhere >>", 0},
        {"<< /S /GoTo /D [99 0 R /Fit] >>", 0},
        {"<< /S /GoToR /D [0 /Fit] >>", 0},
        {"<< /S /GoToR /F (absent.pdf) /D [0 /Fit] >>", 1, "\"absent.pdf\""},
        {"<< /S /Thread /D 3 >>", 1},
        {"<< /S /Hide /T 7 >>", 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.action);
        Follow(each.action);
        if (Dialog()) Key("Enter");
        const std::vector<std::string> alerts = TakeAlerts();
        EXPECT_EQ(alerts.size(), each.alerts);
        for (const std::string& alert : alerts) EXPECT_NE(alert.find(each.words), alert.npos) << alert;
        ASSERT_EQ(UIAppGetActiveDoc(), doc);
        EXPECT_EQ(Page(), 0);
        Menu("Close");
    }
}

TEST_F(LinkTest, ARingOfActionsEnds) {
    Follow("50 0 R", {{50, "<< /S /GoTo /D [12 0 R /Fit] /Next 51 0 R >>"},
                      {51, "<< /S /GoTo /D [14 0 R /Fit] /Next 50 0 R >>"}});
    if (Dialog()) Key("Enter");
    EXPECT_EQ(Page(), 2);
}

TEST_F(LinkTest, ReadsWhatALaunchActionSaysForThePlatform) {
    Show({Link("/A << /S /Launch /Win << /F (a long name.exe) /P (-x) >> >>"),
          Link("/A << /S /Launch /Win << /F /name >> >>"), Link("/A << /S /Launch /F (a) >>")});
    char file[7], directory[8] = "old", operation[8], parameters[8];
    const auto read = [&](int link) {
        return GetWinOpenFileInfo(doc, PDLinkAnnotGetAction(Annot(link)), file, sizeof file, directory,
                                  sizeof directory, operation, sizeof operation, parameters,
                                  sizeof parameters);
    };
    ASSERT_TRUE(read(0));
    EXPECT_EQ(std::string(file) + "|" + directory + "|" + operation + "|" + parameters, "a long||open|-x");
    EXPECT_FALSE(read(1));
    EXPECT_EQ(TakeAlerts().size(), 1u);
    EXPECT_FALSE(read(2));
    EXPECT_TRUE(TakeAlerts().empty());
}

TEST_F(ViewerTest, ShortensPaths) {
    const struct {
        const char* path;
        int most;
        char separator;
        int start;
        const char* expected;
    } cases[] = {
        {R"(C:\a\b\c\file.pdf)", 17, '\\', 0, R"(C:\a\b\c\file.pdf)"},
        {R"(C:\a\b\c\file.pdf)", 16, '\\', 0, R"(C:\...\file.pdf)"},
        {R"(C:\a\b\c\file.pdf)", 12, '\\', 0, R"(C:\...le.pdf)"},
        {R"(1 C:\aa\bb\c\file.pdf)", 18, '\\', 2, R"(1 C:\...\file.pdf)"},
        {"//host/share/folder/file.pdf", 20, '/', 0, "//.../file.pdf"},
        {"/home/someone/folder/file.pdf", 20, '/', 0, "/home/.../file.pdf"},
        {"abc", 2, '/', 0, ".."},
    };
    for (const auto& each : cases) {
        std::string path = each.path;
        ShortenPath(path.data(), each.most, each.separator, each.start);
        EXPECT_STREQ(path.c_str(), each.expected);
    }
}

} // namespace
