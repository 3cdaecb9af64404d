// Tests how a search goes through a document.
#include "viewer/tools/find.h"

#include "docmodel/navigation/annotations.h"
#include "docmodel/text/text_find.h"
#include "viewer/doc/find.h"
#include "viewer/doc/selection.h"
#include "viewer/tools/test_tools.h"

namespace {

// Records what a search reports and asks: page numbers, "?" for the question whether to continue at the other
// end, and how the search ends.
struct Listener {
    bool agrees = true;
    // The default matches no page, so the search is not canceled.
    int cancelsOnPage = -1;
    std::string heard = {};
    // The page reported last. It is 0 before the first report, wherever the search begins.
    int page = 0;

    static Listener& Of(RTWord data) { return *reinterpret_cast<Listener*>(data); }
    static RTBool Cancel(RTWord data) { return Of(data).page == Of(data).cancelsOnPage; }
    static const UIFindMonitor kMonitor;
};

const UIFindMonitor Listener::kMonitor = {
    .reportPage = [](int32_t number,
                     RTWord data) { Of(data).heard += std::to_string(Of(data).page = number); },
    .askWrap = [](RTBool, RTWord data) -> RTBool { return Of(data).heard += "?", Of(data).agrees; },
    .searchEnded = [](RTBool nothing, RTWord data) { Of(data).heard += nothing ? " nothing" : " no more"; }};

class FindTest : public SelectionTest {
protected:
    // Opens a document in which every page has the word "hay". The pages in `needles` also have the word
    // "needle".
    void OpenHay(size_t count, std::initializer_list<size_t> needles) {
        // The word "hay" gives PDFindText something to look at on pages without a needle.
        std::vector<std::string> pages(count, Words(20, 180, "hay"));
        int line = 0;
        for (size_t page : needles) pages[page] += Words(20, 150 - 20 * line++, "needle");
        OpenPages(pages);
    }

    void Search(const std::string& text) {
        Key("Ctrl+f");
        Type(text);
        Key("Enter");
    }
};

TEST_F(FindTest, EveryPageIsSearchedOnce) {
    // The only needle is on page 1. Searching for "straw" from page 2 reports 3 and 4, asks,
    // reports 0 and 1, and then restores 2: "34?012 nothing". Backward from page 0, the question
    // comes first. Start page 5 does not exist, but equals the number of pages, so that search
    // begins on page 4. A canceled search ends by reporting the page in view, which is 0.
    OpenHay(5, {1});
    const struct {
        int start;
        uint32_t flags;
        const char* text;
        Listener listener;
        const char* heard;
    } cases[] = {
        {0, 0, "straw", {}, "12340 nothing"},
        {2, 0, "straw", {}, "34?012 nothing"},
        {2, 0, "straw", {.agrees = false}, "34?2"},
        {2, 0, "needle", {}, "34?01 hit"},
        {4, PDFindReverse, "straw", {}, "32104 nothing"},
        {0, PDFindReverse, "needle", {}, "?4321 hit"},
        {5, PDFindReverse, "needle", {}, "321 hit"},
        {1, 0, "straw", {.cancelsOnPage = 3}, "230"},
        {0, 0, "needle", {.cancelsOnPage = 0}, "0"},
    };
    UIFind* find = UIFindCreate(Doc());
    // A copy, because the table is const and the listener has to record.
    for (auto each : cases) {
        const auto word = reinterpret_cast<RTWord>(&each.listener);
        // Also forgets the hits of earlier cases. Without this, a later search for "straw" would
        // end with " no more".
        UIFindReset(find, each.start);
        if (PDTextSelectPtr(UIFindText(find, each.text, each.flags, &Listener::kMonitor, word, 0, 0,
                                       Listener::Cancel, word)))
            each.listener.heard += " hit";
        EXPECT_EQ(each.listener.heard, each.heard);
    }
    // Without a monitor nobody is asked, so the search runs from page 3 past the end to page 1.
    UIFindReset(find, 3);
    const PDTextSelectPtr withoutMonitor(UIFindText(find, "needle", 0, nullptr, 0, 0, 0, nullptr, 0));
    EXPECT_EQ(PDTextSelectGetPage(withoutMonitor.get()), 1);
    UIFindDestroy(find);
}

TEST_F(FindTest, FindAgainGoesRoundALongDocumentAndHighlightsEachHit) {
    OpenHay(500, {7, 250, 250, 480});
    UIPageViewGoTo(View(), 100);
    Search("needle");
    for (auto [page, line] : {std::pair(250, 1), {250, 2}, {480, 3}}) {
        ASSERT_EQ(PageNum(), page);
        // This point lies 1.5 units below the origin of the needle. No letter of the word reaches
        // below its baseline, so the color there has to come from the highlight.
        EXPECT_NE(Pixel(At(page, 21, 148.5 - 20 * line)), 0xFFFFFFu);
        EXPECT_EQ(Copied(), "needle");
        EXPECT_EQ(ChangedByRedrawing(), 0);
        // The third time, this leads past page 480 and brings up the question.
        Key("Ctrl+g");
    }
    EXPECT_NE(AlertText().find("end of the document"), std::string::npos);
    Key("Enter");
    EXPECT_EQ(PageNum(), 7);

    // The text differs in case and still has to match. Ctrl+g then keeps the backward direction:
    // it asks at the beginning and goes on to page 480.
    Start([] { UIDocDoFind(Doc(), PDFindReverse, "NEEDLE"); });
    Key("Ctrl+g");
    EXPECT_NE(AlertText().find("beginning of the document"), std::string::npos);
    Key("Enter");
    EXPECT_EQ(PageNum(), 480);
}

TEST_F(FindTest, TheUserIsToldWhenThereIsNothingOrNoMore) {
    OpenHay(1, {0});
    Search("straw");
    EXPECT_EQ(AlertText(), "\"straw\" was not found.");
    while (Dialog()) Key("Esc");

    Search("needle");
    // With one page, the next page is the start page itself, so the search ends without asking.
    // The earlier hit turns "not found" into "no more".
    Key("Ctrl+g");
    EXPECT_EQ(AlertText(), "There are no more matches for \"needle\".");
    Key("Enter");
    Key("Ctrl+g");
    EXPECT_EQ(AlertText(), "") << "it begins anew";
}

TEST_F(FindTest, ATextThatTheCodePageCannotHoldMatchesNoOtherLetters) {
    // If a question mark stood for any letter, "one" and "two" would match. If a single one were
    // enough, "who?" would.
    OpenPages({Words(20, 100, "one two who?")});
    Search("???"); // as such a text is pasted
    EXPECT_EQ(AlertText(), "\"???\" was not found.");
}

TEST_F(FindTest, EscapeEndsASearchSilentlyAndTheNextOneStartsAnew) {
    OpenHay(5, {3});
    Start([] {
        // Escape is posted first, so that it is already waiting when the search begins.
        PostEscape(Frame());
        UIDocDoFind(Doc(), 0, "needle");
    });
    EXPECT_EQ(PageNum(), 0);
    EXPECT_TRUE(TakeAlerts().empty());
    EXPECT_TRUE(UIDocDoFind(Doc(), 0, "needle"));
    EXPECT_EQ(PageNum(), 3);
}

TEST_F(FindTest, TheDocumentMayCloseDuringASearch) {
    OpenHay(5, {0});
    // The needle lies behind the start page, so the search has to ask at the end of the document.
    // The document is then closed while that question is open.
    UIPageViewGoTo(View(), 3);
    Search("needle");
    ASSERT_NE(AlertText(), "");
    Start([doc = Doc()] { UIDocClose(doc, true); });
    while (Dialog()) Key("Enter");
    EXPECT_EQ(UIAppGetNumDocs(), 0);

    OpenHay(6, {0});
    // Closes the document from within the search. The result is false after a successful close, so
    // the search has to stop because its UIFind is destroyed, not because of a cancellation.
    const UIFindCancelTest close = [](RTWord) -> RTBool { return Doc() && !UIDocClose(Doc(), true); };
    UIDocSetFindStuff(Doc(), nullptr, 0, nullptr, 0, close, 0);
    EXPECT_FALSE(UIDocDoFind(Doc(), 0, "needle"));
    EXPECT_EQ(UIAppGetNumDocs(), 0);
}

TEST_F(FindTest, NotesAreVisitedInReadingOrderAndAroundTheEnd) {
    auto note = [](int left, int top, const char* text) {
        return "<</Subtype /Text /Contents (" + std::string(text) + ") /Rect [" + std::to_string(left) +
               " 10 190 " + std::to_string(top) + "]>>";
    };
    auto page = [](const std::string& annots) {
        return "<</Type /Page /Parent 2 0 R /MediaBox [0 0 200 200] /Annots [" + annots + "]>>";
    };
    // On the first page, a and b share the top 180 and are ordered by their left edges, and c, e
    // and f follow at 100. Notes e and f have the same rectangle, so their order in the list
    // decides. Note e is listed twice, but must not come up again after f. The second page has
    // only a link, a null and a hidden note, and is passed over.
    Open({{1, "<</Type /Catalog /Pages 2 0 R>>"},
          {2, "<</Type /Pages /Count 3 /Kids [3 0 R 4 0 R 5 0 R]>>"},
          {3, page("8 0 R" + note(10, 100, "c") + note(90, 180, "b") + "9 0 R 8 0 R" + note(20, 180, "a"))},
          {4, page("<</Subtype /Link /Rect [0 0 9 9]>> 7 null <</Subtype /Text /F 2 /Rect [10 10 40 40]>>")},
          {5, page(note(50, 50, "d"))},
          {8, note(90, 100, "e")},
          {9, note(90, 100, "f")}});
    std::string visited;
    for (int i = 0; i < 7; i++) {
        Menu("FindNextNote");
        if (Dialog()) visited += "?", Key("Enter");
        char text[8] = "";
        const auto* selected = reinterpret_cast<PDAnnot*>(UIDocGetSelection(Doc()));
        if (selected) PDTextAnnotGetContents(*selected, text, sizeof text);
        visited += text + std::to_string(PageNum());
    }
    EXPECT_EQ(visited, "a0b0c0e0f0d2?a0");
}

} // namespace
