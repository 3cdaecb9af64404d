// Tests searching as the user does it, and the selection that results.
#include "viewer/doc/find.h"

#include "docmodel/text/text_find.h"
#include "support/atom.h"
#include "viewer/base/app_server.h"
#include "viewer/doc/selection.h"
#include "viewer/doc/test_docs.h"
#include "viewer/page/annotations.h"

namespace {

// These tests search small documents through the direct calls, the menu and the keys, and compare
// the resulting selection, page and alerts with what a user would expect. The fixture Find turns
// each string into one page of text and reads a hit back as page number and word. The fixture
// Selection registers servers whose callbacks write to `log`, so that a single string shows which
// callbacks ran, in which order and with which data. `log` is shared: Hit overwrites it, whereas
// the servers append to it until TakeLog fetches the text.
std::string Line(const std::string& words) { return "BT /F 10 Tf 10 100 Td (" + words + ") Tj ET"; }

class Find : public DocTest {
protected:
    UIDoc* OpenWords() { return OpenPages({Line("one cat"), Line("none"), Line("Cat and catalog")}); }

    // Returns the page and the selected word, such as "2 Cat".
    static std::string Hit(UIDoc* doc) {
        PDTextSelect* selection = UIPageViewGetTextSelection(UIDocGetPageView(doc));
        if (!selection) return "";
        // The callback below captures nothing, so it can only collect the pieces of text in the
        // static `log`. The page number is put in front first, counted from 0.
        log = std::to_string(PageNum(doc)) + " ";
        PDTextSelectEnumText(
            selection,
            [](RTWord, PDFont*, Fixed, const PDStyleColor*, const char* text, int32_t length) -> RTBool {
                return log.append(text, size_t(length)), true;
            },
            0);
        // The page number ensures that a character other than a blank is found, so only the end of
        // the text is cut off.
        return log.erase(log.find_last_not_of(" \r\n") + 1);
    }
};

// The expected words are longer than the search text where it is only a part of them: a hit on
// "cat" within "catalog" selects the whole word. Matching the case drops "2 Cat", and matching
// whole words drops "2 catalog".
TEST_F(Find, StepsThroughTheHitsOfItsOptions) {
    const struct {
        uint32_t flags;
        int32_t start;
        std::vector<std::string> hits;
    } cases[] = {
        {0, 0, {"0 cat", "2 Cat", "2 catalog"}},
        {PDFindMatchCase, 0, {"0 cat", "2 catalog"}},
        {PDFindMatchWholeWord, 0, {"0 cat", "2 Cat"}},
        {PDFindReverse, 2, {"2 catalog", "2 Cat", "0 cat"}},
    };
    UIDoc* doc = OpenWords();
    for (const auto& each : cases) {
        // Without this, the selection left by the previous case could decide where the search
        // starts, instead of the page in `start`.
        UIDocClearSelection(doc, true);
        UIPageViewGoTo(UIDocGetPageView(doc), each.start);
        std::vector<std::string> hits;
        // The longest list has three hits. The limit of five ends the loop if a search keeps
        // running in circles.
        for (bool found = UIDocDoFind(doc, each.flags, "cat"); found && hits.size() < 5;
             found = UIDocDoFindAgain(doc)) {
            hits.push_back(Hit(doc));
            // The answer must be ready before the next UIDocDoFindAgain, because that call asks
            // the question. It then returns false and ends the loop.
            if (hits.size() == each.hits.size()) Answer("Esc"); // do not continue at the other end
        }
        EXPECT_EQ(hits, each.hits) << each.flags;
        // The one alert is the question at the end. Taking the alerts also empties the list for
        // the next case.
        EXPECT_EQ(TakeAlerts().size(), 1u);
    }
}

TEST_F(Find, WrapsAndTellsWhenThereIsNothing) {
    UIDoc* doc = OpenWords();
    EXPECT_FALSE(UIDocDoFind(doc, 0, ""));
    // The percent sign has to appear unchanged in the alert, so the text must not be used as a
    // format.
    EXPECT_FALSE(UIDocDoFind(doc, 0, "100%s"));
    EXPECT_TRUE(Alerted("\"100%s\" was not found"));

    // The only hit is on page 1, so a search from page 2 must pass the end. No answer is prepared,
    // and the search still continues from the beginning.
    UIPageViewGoTo(UIDocGetPageView(doc), 2);
    EXPECT_TRUE(UIDocDoFind(doc, 0, "none"));
    EXPECT_TRUE(Alerted("Continue from the beginning?"));
    EXPECT_EQ(Hit(doc), "1 none");
}

TEST_F(Find, AgainGoesOnInAnotherDocument) {
    UIDoc* first = OpenWords();
    Menu("Find");
    Type("cat");
    Key("Enter");
    EXPECT_EQ(Hit(first), "0 cat");
    EXPECT_TRUE(UIAppGetFindAgainFlag());

    UIDoc* second = OpenPages({Line("dog"), Line("wildcat")});
    EXPECT_FALSE(UIAppGetFindAgainFlag());
    // The text "cat" comes from the search in the first document. The hit lies on page 1, inside
    // "wildcat".
    UIDocDoFindAgain(second);
    EXPECT_EQ(Hit(second), "1 wildcat");
    Menu("SelectAll");
    EXPECT_FALSE(UIAppGetFindAgainFlag());
}

TEST_F(Find, EndsAtEscapeOrWhenTheDocumentCloses) {
    // Only the last of the 30 pages has a hit, so a search that is not interrupted would return
    // true.
    std::vector<std::string> pages(30, Line("nothing"));
    pages.back() = Line("cat");
    UIDoc* doc = OpenPages(pages);
    RTWord cancelData = 0;
    const UICancelProc cancel = UIAppGetFindCancelProc(&cancelData);
    // Both are static because the callbacks capture nothing. The document gets the address of
    // `procs`, so the second callback below takes effect without another call to
    // UIDocSetFindStuff.
    static int32_t lastPage;
    static UIDocFindClientProcs procs;
    UIDocSetFindStuff(doc, &procs, RTWord(doc), nullptr, 0, cancel, cancelData);

    procs.reportPage = [](int32_t page, RTWord) {
        lastPage = std::max(lastPage, page);
        // The key is posted, not sent, so the search notices it only when it next looks for
        // messages. The test therefore allows a few more pages after page 5.
        if (page == 5) WinPostMsg(Frame(), WM_CHAR, KC_VIRTUALKEY, VK_ESC << 16);
    };
    EXPECT_FALSE(UIDocDoFind(doc, 0, "cat"));
    EXPECT_LT(lastPage, 10);

    procs.reportPage = [](int32_t page, RTWord searched) {
        // The document disappears in the middle of its own search. From here on `doc` is no longer
        // valid, and the checks below do not use it.
        if (page == 5) UIDocClose(reinterpret_cast<UIDoc*>(searched), false);
    };
    EXPECT_FALSE(UIDocDoFind(doc, 0, "cat"));
    EXPECT_EQ(OpenPDDocs(), 0);
    EXPECT_TRUE(NoAlerts());
}

TEST_F(Find, NextNoteSelectsOneAfterTheOther) {
    // Both pages get the same entry, and so one note each. The third search passes the end and
    // returns to page 0.
    UIDoc* doc =
        OpenPages({"", ""}, "", "/Annots [<< /Subtype /Text /Rect [10 100 40 130] /Contents (a) >>]");
    for (int32_t page : {0, 1, 0}) {
        EXPECT_TRUE(UIDocFindNextTextNote(doc));
        EXPECT_EQ(PageNum(doc), page);
        EXPECT_EQ(UIDocGetSelectionType(doc), atom::Annotation);
    }
    EXPECT_TRUE(Alerted("Continue from the beginning?"));
    EXPECT_FALSE(UIDocFindNextTextNote(OpenPages({"", ""})));
    EXPECT_TRUE(Alerted("has no notes"));
}

// If a note at the foot of a visible page is selected, the next page can already be the current one.
TEST_F(Find, NextNoteGoesOnFromThePageOfTheSelectedOne) {
    // Each page has one note near its top and one near its foot, so six steps give each page
    // number twice.
    UIDoc* doc = OpenPages({"", "", ""}, "",
                           "/MediaBox [0 0 600 1200] /Annots [<< /Subtype /Text /Rect [10 1100 40 1130] >> "
                           "<< /Subtype /Text /Rect [10 10 40 40] >>]");
    UIPageView* pageView = UIDocGetPageView(doc);
    UIPageViewSetLayoutMode(pageView, kLayoutOneColumn);
    UIPageViewZoomTo(pageView, kZoomFixed, kFixedOne);
    for (int32_t page : {0, 0, 1, 1, 2, 2}) {
        Menu("FindNextNote");
        EXPECT_EQ(UIPageViewGetSelectedAnnotPageNum(pageView), page);
        // Scrolling after each hit changes the visible part, so the order has to follow from the
        // selected note.
        Wheel(Middle(UIPageViewGetUIView(pageView)), -32);
    }
}

// --- A selection server, as a plug-in would bring one ----------------------------------------------

class Selection : public DocTest {
protected:
    static RTAtom Type() { return RTAtomFromString("Sum"); }
    static void Log(const char* what, RTWord data) { log += what + std::to_string(data) + " "; }
    // The data of this selection is a plain number, and adding an item returns the sum as the new
    // data. Callbacks that are not named here are null.
    static inline const UIDocSelectionServer server = {
        .getType = Type,
        .gainSelection = [](UIDoc*, RTWord data, RTBool) { Log("gain", data); },
        .addToSelection = [](UIDoc*, RTWord data, RTWord item, RTBool) { return data + item; },
        .loseSelection = [](UIDoc*, RTWord data, RTBool) { Log("lose", data); },
        .copy = [](UIDoc*, RTWord data) -> RTBool {
            // The comma applies to the whole conditional expression. The data 13 raises an error,
            // and other data is logged before the result true.
            return data == 13 ? Raise(kErrorOutOfMemory) : Log("copy", data), true;
        },
        .paste = [](UIDoc*) { Log("paste", 0); },
        .keyDown = [](UIDoc*, RTWord, uint16_t key, int16_t) -> RTBool { return key == kKeyRight; },
    };
};

TEST_F(Selection, BelongsToItsServerUntilTheDocumentCloses) {
    UIDoc* doc = OpenPages({redPage, greenPage});
    EXPECT_FALSE(UIDocSetSelection(doc, Type(), 1, true));
    UIDocRegisterSelectionServer(&server);
    UIDocSetSelection(doc, Type(), 1, true);
    // A new selection of the same type first ends the old one, hence "lose1 gain2" in the log.
    UIDocSetSelection(doc, Type(), 2, true);
    // An item of another type is refused and leaves the data at 2. The next call makes it 2 + 10 =
    // 12, without another gain or lose.
    EXPECT_FALSE(UIDocAddToSelection(doc, atom::Text, 100, true));
    EXPECT_TRUE(UIDocAddToSelection(doc, Type(), 10, true));
    Menu("Copy");
    EXPECT_FALSE(IsEnabled("Cut") || IsEnabled("Clear"));
    Key("Right"); // would turn the page otherwise
    EXPECT_EQ(PageNum(doc), 0);
    EXPECT_EQ(TakeLog(), "gain1 lose1 gain2 copy12 ");

    // 12 + 1 = 13 is the value for which copying fails. The selection survives the error, and is
    // lost only when the document closes.
    UIDocAddToSelection(doc, Type(), 1, true);
    EXPECT_EQ(RTTry([&] { UIDocCopySelection(doc); }), kErrorOutOfMemory);
    UIDocClose(doc, false);
    EXPECT_EQ(TakeLog(), "lose13 ");
}

TEST_F(Selection, CanEndWhileItsServerIsAskedWhetherACommandIsPossible) {
    // Each question clears the selection and returns the result of doing so. The log must stay
    // empty, because a command may not run for a selection that ended during the question.
    static const UIDocSelectionServer fleeting = {
        .getType = Type,
        .canShowProperties = [](UIDoc* doc, RTWord) { return UIDocClearSelection(doc, true); },
        .showProperties = [](UIDoc*, RTWord) { Log("show", 1); },
        .canCopy = [](UIDoc* doc, RTWord) { return UIDocClearSelection(doc, true); },
        .copy = [](UIDoc*, RTWord) -> RTBool { return Log("copy", 1), true; },
    };
    UIDocRegisterSelectionServer(&fleeting);
    UIDoc* doc = OpenPages({redPage});
    for (const auto command : {UIDocCopySelection, UIDocDoSelectionProperties}) {
        UIDocSetSelection(doc, Type(), 1, true);
        command(doc);
    }
    EXPECT_EQ(TakeLog(), "");
}

} // namespace
