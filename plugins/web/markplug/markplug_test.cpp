/*
 * Drives the plug-in from outside and judges it by what appears on the screen. Highlights arrive
 * as XML through the document's auxiliary data or through numbered entries of the table "VelxHLS",
 * and Marked reads them back as pixel colours. Within the fixture, Begin must run before the other
 * helpers, because it sets the document, page view and table that they use. One test does without
 * the fixture: it loads the module and calls its entry point directly.
 */
#include "docmodel/navigation/annotations.h"
#include "platform/control/files/drives.h"
#include "plugins/web/markplug/velxhls.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/preferences.h"
#include "plugins/web/support/test_plug_ins.h"
#include "plugins/web/support/texts.h"
#include "shell/plug_in_files.h"
#include "support/atom.h"
#include "viewer/app/app.h"
#include "viewer/base/aux_data.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/toolbar.h"
#include "viewer/page/page_view.h"

namespace {

constexpr uint32_t kYellow = 0xFFFF00;

// Tests highlights in a document of three pages, each with "one two" at the top and "three" at the bottom.
class Highlights : public UnstartedViewerTest {
protected:
    void SetUp() override { InstallPlugIn(*this, "markplug"); }

    // The launch is here and not in SetUp, so a test can still write preferences between the
    // installation and the start of the viewer.
    void Begin() {
        Launch();
        const std::string page =
            "BT /F 20 Tf 10 170 Td (one) Tj 100 0 Td (two) Tj -100 -160 Td (three) Tj ET";
        doc = OpenPages({page, page, page});
        pageView = UIDocGetPageView(doc);
        table = RTGetHFTByNameAndVersion(RTAtomFromString("VelxHLS"), kVelxHLSVersion);
        UIPageViewZoomTo(pageView, kZoomFitPage, 0);
    }

    void Send(const std::string& locations, const std::string& body = "") {
        std::string text =
            "<XML> <Body " + body + "> <Highlight> " + locations + " </Highlight> </Body> </XML>";
        EXPECT_TRUE(UIDocSendAuxData(doc, RTAtomFromString("xml"), text.data(), int32_t(text.size())));
        Idle();
    }

    // Returns the current page's number and its words that are highlighted in `color`.
    std::string Marked(uint32_t color = kYellow) {
        // The coordinates repeat the Td steps in Begin: (10, 170), then 100 to the right gives
        // (110, 170), then -100 and -160 give (10, 10). Change both together.
        constexpr std::tuple<const char*, int, int> kWords[] = {
            {"one", 10, 170}, {"two", 110, 170}, {"three", 10, 10}};
        std::string marked = std::to_string(UIPageViewGetPageNum(pageView));
        UIView* window = UIPageViewGetUIView(pageView);
        UIRect aperture;
        UIPageViewGetAperture(pageView, &aperture);
        for (const auto& [word, left, bottom] : kWords) {
            // This point is just below the baseline, where the word has no pixels.
            const FixedPoint point = {IntToFixed(left + 5), IntToFixed(bottom - 1)};
            int16_t x, y;
            UIPagePointToDevice(pageView, &point, &x, &y);
            // A word scrolled out of view counts as not marked. The range is checked first, so
            // that Pixel is asked only about points inside the aperture.
            if (y >= aperture.top && y < aperture.bottom && x >= aperture.left && x < aperture.right &&
                Pixel(In(window, x - aperture.left, y - aperture.top)) == color)
                marked += std::string(" ") + word;
        }
        return marked;
    }

    static UIToolButton* Button(const char* name) {
        return UIToolBarGetButtonByName(UIAppGetToolBar(), RTAtomFromString(name));
    }

    // Presses a toolbar button and returns Marked(), or "disabled" if the button is disabled.
    std::string Press(const char* name) {
        if (!UIToolButtonIsEnabled(Button(name))) return "disabled";
        UIToolButtonExecute(Button(name));
        Idle();
        return Marked();
    }
    std::string Next() { return Press("VelxHLS:Next"); }
    std::string Previous() { return Press("VelxHLS:Prev"); }

    UIDoc* doc = nullptr;
    UIPageView* pageView = nullptr;
    HFT table = nullptr;
};

TEST_F(Highlights, AreWalkedPageByPageInTheOrderOfTheData) {
    Begin();
    EXPECT_EQ(Next(), "disabled");
    // Pages and words count from 0. Page 2 comes first in the data, so it is shown first; page 0
    // follows with words 0 and 2. The document has no page 3, so there is no third step.
    Send("<loc pg=2 pos=1> <loc pg=0 pos=0> <loc pg=0 pos=2> <loc pg=3 pos=0>");
    EXPECT_EQ(Marked(), "2 two");
    EXPECT_EQ(Next(), "0 one three");
    EXPECT_EQ(Next(), "disabled");
    EXPECT_EQ(Previous(), "2 two");

    Send("<loc pg=1 pos=3 len=3>", "units=characters color=#00FF00");
    EXPECT_EQ(Marked(0x00FF00), "1 two");
    Key("End");
    // Page 2 had a yellow word before. That it has none now shows that the second data replaced
    // the first.
    EXPECT_EQ(Marked(), "2");
    Previous();
    EXPECT_EQ(Marked(0x00FF00), "1 two");
}

TEST_F(Highlights, AreWalkedHitByHitAndScrolledIntoView) {
    Begin();
    // At this zoom Marked finds one word at a time, so its result tells which hit the view was
    // scrolled to, although page 1 has two.
    UIPageViewZoomTo(pageView, kZoomFixed, 8 * kFixedOne);
    // The order of the data also holds within a page: "three" precedes "two" on page 1, so the
    // first Next leads to "two" and the last successful Previous back to "three".
    Send("<loc pg=1 pos=2> <loc pg=1 pos=1> <loc pg=2 pos=0>", "mode=active");
    PlugSupEntry<decltype(VelxHLSSetMode)>(table, 7)(doc, kHLSModeHit);
    EXPECT_EQ(Next(), "1 two");
    EXPECT_EQ(Next(), "2 one");
    EXPECT_EQ(Previous(), "1 two");
    EXPECT_EQ(Previous(), "1 three");
    EXPECT_EQ(Previous(), "disabled");
}

TEST_F(Highlights, LeaveAContinuousViewWhereTheUserPutsIt) {
    Begin();
    UIPageViewSetLayoutMode(pageView, kLayoutOneColumn);
    UIPageViewZoomTo(pageView, kZoomFixed, 2 * kFixedOne);
    Send("<loc pg=0 pos=2> <loc pg=1 pos=0>");
    // The bottom of page 0 and the top of page 1 are in view together, so this counts the pixels
    // of both highlights. The count must fall once the data leave out page 1.
    const int both = Count(Bounds(UIPageViewGetUIView(pageView)), kYellow);
    EXPECT_EQ(Marked(), "0 three");
    Send("<loc pg=0 pos=2>");
    EXPECT_LT(Count(Bounds(UIPageViewGetUIView(pageView)), kYellow), both);
}

TEST_F(Highlights, TellTheirClientOfMovesAndOfTheirEnd) {
    Begin();
    // Plain function pointers can't carry captures, so the procedures below reach the test's
    // variables through statics.
    static std::string told;
    static HFT functions;
    functions = table;
    VelxHLSList* list = PlugSupEntry<decltype(VelxHLSNewList)>(table, 1)(7);
    for (int page : {0, 1, 99}) PlugSupEntry<decltype(VelxHLSAddEntry)>(table, 17)(list, page, 0, 1);
    PlugSupEntry<decltype(VelxHLSSetDocHighlights)>(table, 4)(
        doc, list, kHLSWords,
        [](UIDoc*, VelxHLSList*, VelxHLSMove move, RTWord) { told += std::to_string(move); },
        [](UIDoc* its, VelxHLSList*, RTWord value) {
            int32_t page = -1, hit = -1;
            PlugSupEntry<decltype(VelxHLSGetPosition)>(functions, 9)(its, &page, &hit);
            told += " cleared " + std::to_string(value) + " at " + std::to_string(page);
            Raise(kErrorOutOfMemory); // must not keep the highlights alive
        },
        false, nullptr);
    PlugSupEntry<decltype(VelxHLSDestroyList)>(table, 3)(list);
    Key("End"); // a step back from the last page passes two pages
    PlugSupEntry<decltype(VelxHLSGoTo)>(table, 11)(doc, kHLSPrevious);
    EXPECT_EQ(std::exchange(told, ""), "00");
    Idle();
    EXPECT_EQ(Marked(), "1 one");
    PlugSupEntry<decltype(VelxHLSSetMode)>(table, 7)(doc, kHLSModeHit);
    for (VelxHLSMove move : {kHLSNext, kHLSNext, kHLSFirst, kHLSPrevious})
        PlugSupEntry<decltype(VelxHLSGoTo)>(table, 11)(doc, move);
    Idle();
    EXPECT_EQ(Marked(), "0 one");
    Menu("Close");
    // The digits are values of VelxHLSMove. From page 1, the first Next steps to the entry for
    // page 99 (0), and the second finds no further hit and is told as kHLSNextDoc (1). Then come
    // kHLSFirst (4) and a step back from the first hit, told as kHLSPreviousDoc (3). The clear
    // procedure can still read the position.
    EXPECT_EQ(told, "0143 cleared 7 at 0");
    EXPECT_FALSE(PlugSupEntry<decltype(VelxHLSGetDocList)>(table, 8)(doc));
}

TEST_F(Highlights, CanBeReplacedByAClientThatIsToldOfTheirEnd) {
    Begin();
    static HFT functions;
    functions = table;
    static RTWord valueOfOld = 0;
    static const auto highlight = [](UIDoc* its, RTWord value, VelxHLSClearProc clear) {
        VelxHLSList* list = PlugSupEntry<decltype(VelxHLSNewList)>(functions, 1)(value);
        PlugSupEntry<decltype(VelxHLSAddEntry)>(functions, 17)(list, 0, 0, 1);
        PlugSupEntry<decltype(VelxHLSSetDocHighlights)>(functions, 4)(its, list, kHLSWords, nullptr, clear,
                                                                      false, nullptr);
        PlugSupEntry<decltype(VelxHLSDestroyList)>(functions, 3)(list);
    };
    // Runs while the first highlights are being removed, removes the same list again, sets new
    // highlights and then still reads `old`. So the list must live until this procedure returns,
    // the nested removal must not call the procedure again, and the outer removal must spare the
    // new highlights.
    highlight(doc, 1, [](UIDoc* its, VelxHLSList* old, RTWord) {
        PlugSupEntry<decltype(VelxHLSRemoveDocHighlights)>(functions, 5)(its, old);
        highlight(its, 2, nullptr);
        valueOfOld = PlugSupEntry<decltype(VelxHLSGetClientValue)>(functions, 12)(old);
    });
    const auto current = PlugSupEntry<decltype(VelxHLSGetDocList)>(table, 8);
    PlugSupEntry<decltype(VelxHLSRemoveDocHighlights)>(table, 5)(doc, current(doc));
    EXPECT_EQ(valueOfOld, 1);
    ASSERT_TRUE(current(doc));
    EXPECT_EQ(PlugSupEntry<decltype(VelxHLSGetClientValue)>(table, 12)(current(doc)), 2);
}

TEST_F(Highlights, OfAnotherVersionNeedConsentInTheChosenLanguage) {
    PlugSupPrefs(kPlugSupGeneral).Write("Language", "s", {"DEU"});
    Begin();
    Send("<loc pg=1 pos=0>", "version=99");
    EXPECT_EQ(Marked(), "0");
    Answer("Tab"); // moves to the first button, which accepts the data
    Send("<loc pg=1 pos=0>", "version=99");
    EXPECT_EQ(Marked(), "1 one");
    EXPECT_TRUE(TakeAlerts().at(0).ends_with("Trotzdem anzeigen?"));
}

TEST(Entry, RefusesAnOlderHostAndMeetsANewerOne) {
    platform::Module* module = platform::LoadModule(platform::DrivePath(PROGRAMS "/plug_ins/markplug.api"));
    ASSERT_TRUE(module);
    const auto entry =
        reinterpret_cast<decltype(UILPlugInFile::entry)>(platform::ModuleEntry(module, "PlugInMain"));
    int32_t version = 0;
    RTSetupProc setup = nullptr;
    EXPECT_TRUE(entry(0x30000, &version, &setup, nullptr));
    EXPECT_EQ(version, kHandshakeVersion);
    // PlugInMain still returns true here and hands back the host's own 0x10000. The refusal comes
    // from Setup, which compares this with kHandshakeVersion before it uses the data.
    EXPECT_TRUE(entry(0x10000, &version, &setup, nullptr));
    RTSetupData data = {version};
    EXPECT_FALSE(setup(version, &data));
}

TEST_F(Highlights, MayBeVeryMany) {
    Begin();
    std::string locations;
    // The pages alternate, and the positions run from 0 to 49999 on each: i = 5 gives page 1,
    // position 2. No page gets a position twice, so no hit is dropped as a duplicate.
    for (int i = 0; i < 100000; i++) locations += PlugSupFormat("<loc pg=%d pos=%d> ", {i % 2, i / 2});
    Send(locations);
    EXPECT_EQ(Marked(), "0 one two three");
    EXPECT_EQ(PlugSupEntry<decltype(VelxHLSGetCount)>(table, 14)(
                  PlugSupEntry<decltype(VelxHLSGetDocList)>(table, 8)(doc)),
              100000);
}

} // namespace
