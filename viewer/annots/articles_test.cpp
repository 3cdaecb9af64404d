#include "viewer/annots/articles.h"

#include "viewer/annots/test_annots.h"

namespace {

using namespace viewer;

class ArticleTest : public AnnotTest {
protected:
    struct Bead {
        int page; // -1 if it has none
        const char* rect;
        int next = -1; // the next bead, if not the one that follows in the list
    };

    // Shows a document with an article. A click on the link starts the article.
    void ShowThread(const std::vector<Bead>& beads) {
        const int count = int(beads.size());
        const auto ref = [&](int bead) { return std::to_string(60 + (bead + count) % count) + " 0 R"; };
        Objects objects = {{50, "<< /F 60 0 R /I << /Title (Story) >> >>"}};
        for (int i = 0; i < count; i++) {
            const Bead& bead = beads[size_t(i)];
            const std::string page = bead.page < 0 ? "" : "/P " + std::to_string(10 + 2 * bead.page) + " 0 R";
            objects.push_back({60 + i, "<< /T 50 0 R /R [" + std::string(bead.rect) + "] /V " + ref(i - 1) +
                                           " /N " + ref(bead.next < 0 ? i + 1 : bead.next) + page + " >>"});
        }
        Show({"/Subtype /Link /Rect [350 0 400 50] /A << /S /Thread /D 0 >>"}, objects, "/Threads [50 0 R]");
    }
    void ShowStory() {
        ShowThread({{0, "20 100 220 380"}, {1, "20 360 60 380"}, {1, "20 330 60 350"}, {2, "0 0 400 50"}});
    }

    int ActiveBead() const { return LumObjGetID(UIPageViewGetActiveBead(pageView)) - 60; }
    bool Reading() const { return UIPageViewGetThreadIndex(pageView) != kNoThread; }
    void Step(bool forward) {
        UIPageViewFollowThread(pageView, forward);
        Idle();
    }
    void ExpectViewFromBefore() {
        EXPECT_FALSE(Reading());
        EXPECT_EQ(Page(), 0);
        EXPECT_EQ(UIPageViewGetZoom(pageView), kFixedOne);
    }
};

TEST_F(ArticleTest, IsReadToItsEndByClicksInEachLayout) {
    for (const UILayoutMode layout : {kLayoutSinglePage, kLayoutOneColumn}) {
        ShowStory();
        UIPageViewSetLayoutMode(pageView, layout);
        Idle();
        Click(At(100, 100));
        ASSERT_TRUE(Reading());
        const UIRect first = Aperture();
        EXPECT_NEAR(FixedToDouble(UIPageViewGetZoom(pageView)), Width(first) / 200.0, 0.01);
        EXPECT_NEAR(first.top, FixedToDouble(UIPageViewGetZoom(pageView)) * 20, 1);

        Click(Middle(UIPageViewGetUIView(pageView)));
        EXPECT_EQ(Aperture().top, first.bottom - 16);
        EXPECT_EQ(Count(Bounds(UIPageViewGetUIView(pageView)), 0), 0); // the arrow has gone again
        while (Reading() && ActiveBead() == 0) Step(true);
        EXPECT_EQ(ActiveBead(), 1);
        EXPECT_EQ(UIPageViewGetZoom(pageView), 8 * kFixedOne);
        Step(true); // the third bead is in sight already
        EXPECT_EQ(ActiveBead(), 3);
        Step(true);
        ExpectViewFromBefore();
    }
}

TEST_F(ArticleTest, IsReadBackToItsBeginning) {
    ShowStory();
    Click(At(370, 370));
    while (Reading() && ActiveBead() == 0) Step(true);
    Step(false);
    EXPECT_EQ(ActiveBead(), 0);
    EXPECT_NEAR(Aperture().bottom, FixedToDouble(UIPageViewGetZoom(pageView)) * 300, 1);
    for (int i = 0; i < 4 && Reading(); i++) Step(false);
    ExpectViewFromBefore();
}

TEST_F(ArticleTest, StartingAnewStillEndsAtTheEnd) {
    ShowThread({{0, "20 360 60 380"}, {1, "20 360 60 380"}});
    StartThisThread(doc, "Story");
    Step(true);
    StartThisThread(doc, "Story");
    Step(true);
    Step(true);
    EXPECT_FALSE(Reading());
}

TEST_F(ArticleTest, MovingByHandLeavesIt) {
    ShowStory();
    const std::function<void()> moves[] = {[&] { UIPageViewScroll(pageView, 0, 50); },
                                           [&] { Menu("FitPage"); }, [&] { Menu("LastPage"); }};
    for (const auto& move : moves) {
        StartThisThread(doc, "Story");
        Idle();
        ASSERT_TRUE(Reading());
        move();
        EXPECT_FALSE(Reading());
    }
}

TEST_F(ArticleTest, ReopeningItsDocumentLeavesIt) {
    ShowStory();
    StartThisThread(doc, "Story");
    Start([this] { UIDocClose(doc, true); });
    ShowStory(); // another document, whose objects can have the handles of the closed one
    UIAppGoBack();
    Idle();
    pageView = UIDocGetPageView(UIAppGetActiveDoc());
    EXPECT_FALSE(Reading());
}

TEST_F(ArticleTest, DamagedRingsEnd) {
    // The last bead leads back to the second, and all are in sight.
    ShowThread({{0, "20 370 60 380"}, {0, "20 360 60 370"}, {0, "20 350 60 360", 1}});
    Click(At(370, 370));
    Step(true);
    ExpectViewFromBefore();

    ShowThread({{-1, "0 0 9 9"}, {2, "20 360 60 380"}});
    Click(At(370, 370));
    EXPECT_EQ(Page(), 2);

    ShowThread({{-1, "0 0 9 9"}, {-1, "0 0 9 9"}, {-1, "0 0 9 9", 1}});
    StartThisThread(doc, "Story");
    EXPECT_EQ(TakeAlerts().size(), 1u);
    ExpectViewFromBefore();
}

TEST_F(ArticleTest, ThreadsWithoutTitlesGetNumbers) {
    Show({}, {{50, "<< /I << /Title (Story) >> >>"}, {51, "<< >>"}}, "/Threads [50 0 R 51 0 R]");
    EXPECT_EQ(GetThreadIndexByTitle(doc, "Story"), 0);
    EXPECT_EQ(GetThreadIndexByTitle(doc, "Article 2"), 1);
    EXPECT_EQ(GetThreadIndexByTitle(doc, "story"), kNoThread);
}

TEST_F(ArticleTest, TitlesAreInTheEncodingOfTheSystem) {
    Show({}, {{50, "<< /I << /Title (Caf\\351) >> >>"}, {51, "<< /I << /Title <FEFF00540068 00E9> >> >>"}},
         "/Threads [50 0 R 51 0 R]");
    EXPECT_EQ(GetThreadIndexByTitle(doc, "Caf\x82"), 0);
    EXPECT_EQ(GetThreadIndexByTitle(doc, "Th\x82"), 1);
}

} // namespace
