// Tests the application's documents, tools and preferences.
#include "viewer/app/app.h"

#include "docmodel/drawing/page_cache.h"
#include "docmodel/startup.h"
#include "shell/test_viewer.h"
#include "support/atom.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/base/calls.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc.h"
#include "viewer/menus/menus.h"
#include "viewer/menus/toolbar.h"
#include "viewer/tools/tool.h"

using namespace viewer;
using Texts = std::vector<std::string>;

namespace {

// Listeners and tool callbacks append short marks here. The tests compare the whole string, so
// they check the number and the order of the calls as well.
std::string events;

// The parameter type follows from `notification`, so a lambda without captures converts to the
// plain function pointer that UIListener expects. Such a lambda can only report through globals
// and statics, hence `events`.
template <UINotification notification> void Listen(typename UIListenerOf<notification>::Type listener) {
    UIExtensionMgrRegisterNotification(notification, gRTExtension, UIListener<notification>(listener), 0);
}

class AppTest : public ViewerTest {
protected:
    // The name matters only because it becomes the title in the Window menu. The file has a single
    // empty page.
    UIDoc* OpenNamed(const std::string& name) { return OpenFile(Write(name, FileText(Pages({""})))); }

    // Returns the titles in the Window menu, from the separator on. The marked item ends with an asterisk.
    static Texts WindowMenu() {
        const UIMenuPtr menu(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Window"));
        const UIMenuItemPtr separator(UIMenuAcquireMenuItemByName(menu.get(), "WindowMenuSeparator"));
        Texts titles;
        // The item is declared in the condition, so the loop ends at the first index for which no
        // item is acquired.
        for (int32_t i = UIMenuGetMenuItemIndex(menu.get(), separator.get());
             const UIMenuItemPtr item{UIMenuAcquireMenuItemByIndex(menu.get(), i)}; i++) {
            char title[300];
            UIMenuItemGetTitle(item.get(), title, sizeof title);
            titles.push_back(title + std::string(UIMenuItemIsMarked(item.get()) ? "*" : ""));
        }
        return titles;
    }
};

} // namespace

TEST_F(AppTest, APushedDocumentIsActiveUntilItIsPoppedOrClosed) {
    UIDoc *first = OpenNamed("a.pdf"), *second = OpenNamed("b.pdf");
    // Ten pushes fill the slots 0 to 9 of pushedDocs exactly.
    for (int i = 0; i < 10; i++) UIAppPushActiveDoc(first);
    EXPECT_EQ(UIAppGetActiveDoc(), first);
    // UIAppGetFrontDoc ignores the pushed documents, so it still returns the one that was opened
    // last.
    EXPECT_EQ(UIAppGetFrontDoc(), second);
    // The eleventh push raises the depth to 11 without storing anything. The top is then slot 10,
    // which does not exist, so no document is active, and the matching pop returns null.
    UIAppPushActiveDoc(first);
    EXPECT_EQ(UIAppGetActiveDoc(), nullptr);
    EXPECT_EQ(UIAppPopActiveDoc(), nullptr);
    // Nine pops leave the depth at 1, with `first` still in slot 0 for the next step.
    for (int i = 0; i < 9; i++) EXPECT_EQ(UIAppPopActiveDoc(), first);

    // Closing `first` empties its slot but does not pop it. The empty slot hides even a document
    // that is set explicitly, until the last pop uncovers `second`.
    UIDocClose(first, true);
    UIAppSetActiveDoc(second);
    EXPECT_EQ(UIAppGetActiveDoc(), nullptr);
    UIAppPopActiveDoc();
    EXPECT_EQ(UIAppGetActiveDoc(), second);
}

TEST_F(AppTest, ActivationIsAnnouncedAndRemembered) {
    UIDoc* first = OpenNamed("a.pdf");
    // Time passes between the two openings so that the activation ticks differ.
    Pass(100);
    UIDoc* second = OpenNamed("b.pdf");
    EXPECT_EQ(UIAppGetLeastRecentlyUsedDoc(), first);
    Listen<kUIDocDidDeactivate>([](UIDoc*, RTWord) { events += "-"; });
    Listen<kUIDocDidActivate>([](UIDoc*, RTWord) { events += "+"; });
    Listen<kUIAppFrontDocDidChange>([](UIDoc* doc, RTWord) { events += doc ? "F" : "0"; });
    // Without this pause, the activation of `first` below might get the same tick as that of
    // `second`, and the last check on the least recently used document would prove nothing.
    Pass(100);
    // Opening `second` has already made it the set document, so the first call does nothing.
    // Switching to `first` gives "-+F", and switching to null gives "-0", because there is nothing
    // to activate.
    for (UIDoc* doc : {second, first, static_cast<UIDoc*>(nullptr)}) UIAppSetActiveDoc(doc);
    EXPECT_EQ(events, "-+F-0");
    EXPECT_EQ(UIAppGetLeastRecentlyUsedDoc(), second);

    // No document is set now. The lookup goes by the view under the mouse and finds `second` all
    // the same.
    Move(Middle(ViewOfType("UIPageView")));
    int16_t pane;
    EXPECT_EQ(UIAppGetDocFromMousePosition(&pane), second);
    EXPECT_EQ(pane, kPanePage);
}

TEST_F(AppTest, TheWindowMenuNumbersTheDocuments) {
    std::vector<UIDoc*> docs;
    for (char name = 'a'; name <= 'j'; name++) docs.push_back(OpenNamed(name + std::string(".pdf")));
    // The tenth item is numbered 10 with 0 as its access key, since 1 already belongs to the first
    // item.
    EXPECT_EQ(WindowMenu().back(), "1&0 j.pdf*");
    // Only a.pdf and c.pdf remain, with the numbers 1 and 3.
    for (size_t i : {1, 3, 4, 5, 6, 7, 8, 9}) UIDocClose(docs[i], true);
    // The new document takes the lowest free number, 2, while c.pdf keeps its 3. The ampersand of
    // the name is doubled so that it does not mark an access key.
    OpenNamed("R&D.pdf");
    EXPECT_EQ(WindowMenu(), (Texts{"-", "&1 a.pdf", "&2 R&&D.pdf*", "&3 c.pdf"}));

    Key("Alt+w");
    Key("3");
    EXPECT_EQ(UIAppGetActiveDoc(), docs[2]);
    EXPECT_TRUE(UIAppCloseAllDocs(false));
    // The separator disappears together with the last document.
    EXPECT_EQ(WindowMenu(), Texts{});
}

TEST_F(AppTest, QuittingClosesEveryDocumentButNotWhilePrinting) {
    for (const char* name : {"a.pdf", "b.pdf", "c.pdf"}) OpenNamed(name);
    Listen<kUIDocDidClose>([](UIDoc*, RTWord) { events += "x"; });
    // While printing, UIAppQuit must return before it closes anything, so no close is recorded.
    UIAppBeginPrinting();
    UIAppQuit();
    UIAppEndPrinting();
    EXPECT_EQ(events, "");
    Start(UIAppQuit);
    EXPECT_EQ(events, "xxx");
    EXPECT_FALSE(Running());
}

TEST_F(AppTest, AToolThatBecomesDisabledGivesWayToTheHand) {
    static bool enabled = false;
    // The registry keeps the pointer and not a copy, so the record must outlive the test body.
    static UITool tool = {.activate = [](UITool*, RTBool) { events += "on "; },
                          .deactivate =
                              [](UITool*) {
                                  events += "off";
                                  // The error comes after the mark. The switch to the hand must be
                                  // completed in spite of it.
                                  Raise(kErrorBadParameter);
                              },
                          .getType = [](UITool*) { return RTAtomFromString("Zoom"); },
                          .computeEnabled = [](RTWord) -> RTBool {
                              // An error while computing the state must count as disabled. The
                              // `true` after Raise only gives the expression its type.
                              return enabled ? true : (Raise(kErrorBadParameter), true);
                          }};
    UIAppRegisterTool(&tool);
    EXPECT_EQ(UIAppGetToolByName(RTAtomFromString("Zoom")), &tool);
    // The tool is disabled here, so the call changes nothing, and "on " is missing from the events
    // for this attempt.
    UIAppSetActiveTool(&tool, true);
    EXPECT_EQ(UIAppGetActiveTool(), UIAppGetDefaultTool());

    enabled = true;
    UIAppSetActiveTool(&tool, true);
    enabled = false;
    // The tool is replaced only if a document is active, so disabling it has no effect until this
    // file is open.
    OpenNamed("a.pdf");
    EXPECT_EQ(events, "on off");
    EXPECT_EQ(UIToolGetType(UIAppGetActiveTool()), atom::Hand);
    EXPECT_EQ(UIAppGetLastActiveTool(), &tool);
}

TEST_F(AppTest, ANewAnnotationHandlerTakesOverOnOpenPages) {
    OpenPages({""}, "", "/Annots [<</Subtype /Novel /Rect [50 50 90 90]>>]");
    const RTAtom novel = RTAtomFromString("Novel");
    // Nothing handles "Novel" yet, so the lookup falls back to the handler for "Unknown".
    EXPECT_EQ(UIAppGetAnnotHandlerByName(novel), UIAppGetAnnotHandlerByName(atom::Unknown));
    static UIAnnotHandler handler = {.Draw = [](UIAnnotHandler*, PDAnnot, UIPageView*) { events = "drawn"; },
                                     .GetType = [](UIAnnotHandler*) { return RTAtomFromString("Novel"); }};
    // The page is already open, so registering must itself cause the redraw that Idle then carries
    // out.
    UIAppRegisterAnnotHandler(&handler);
    Idle();
    EXPECT_EQ(events, "drawn");
}

// --- Preferences --------------------------------------------------------------------

TEST_F(AppTest, APreferenceForDrawingFlushesAndRedrawsOnceAndOnlyWhenItChanges) {
    UIAppSetPreference(kPrefUsePageCache, true);
    UIAppSetPreference(kPrefMinPageCacheTicks, 0);
    PDDoc* doc = UIDocGetPDDoc(OpenPages({"0 0 99 99 re f"}));
    Pass(3000);
    // The page must be cached first. Otherwise the later check that it was flushed would pass for
    // the wrong reason.
    ASSERT_TRUE(PDPageCacheIsPageCached(doc, 0, kFixedOne));
    Listen<kUIPageViewDidDraw>([](UIPageView*, RTWord) { events += "d"; });

    // Neither this call nor confirming the unaltered dialog may count as a change, so the page
    // stays cached.
    UIAppSetPreference(kPrefGreekText, true);
    Menu("GeneralPrefs");
    Key("Enter");
    EXPECT_EQ(events, "");
    EXPECT_TRUE(PDPageCacheIsPageCached(doc, 0, kFixedOne));

    UIAppSetPreference(kPrefGreekText, false);
    // The flush happens at once, whereas the redraw is only seen after some time has passed.
    EXPECT_FALSE(PDPageCacheIsPageCached(doc, 0, kFixedOne));
    EXPECT_EQ(PDPrefGetGreekLevel(), 0);
    Pass(500);
    // The events are collected since the listener was added, so a single "d" stands for the whole
    // sequence.
    EXPECT_EQ(events, "d");

    UIAppSetPreference(kPrefUsePageCache, false);
    EXPECT_TRUE(PDPageCacheIsOff());
}

TEST_F(AppTest, TheBarsFollowTheirPreferencesAndReturnAfterTheLastDocument) {
    UIAppSetPreference(kPrefShowToolbar, false);
    EXPECT_FALSE(UIToolBarIsVisible(UIAppGetToolBar()));
    UIAppSetPreference(kPrefShowToolbar, true);
    // The document hides both bars although the preference shows the toolbar. Closing it must
    // bring both back.
    UIDoc* doc = OpenPages({""}, "/ViewerPreferences <</HideToolbar true /HideMenubar true>>");
    EXPECT_FALSE(UIToolBarIsVisible(UIAppGetToolBar()) || UIMenubarIsVisible(UIAppGetMenubar()));
    UIDocClose(doc, true);
    EXPECT_TRUE(UIToolBarIsVisible(UIAppGetToolBar()) && UIMenubarIsVisible(UIAppGetMenubar()));
}

TEST_F(AppTest, TextsThatAreTooLongForADialogAreCut) {
    const std::string text(5000, 'x');
    for (UIAppPrefIndex index : {kPrefNoteLabel, kPrefNoteFontName, kPrefFullScreenTransition})
        UIAppSetPreference(index, ToWord(text.c_str()));
    // Esc comes first. The check at the start of the second round then proves that cancelling left
    // all 5000 characters in place.
    for (const char* key : {"Esc", "Enter"}) {
        EXPECT_EQ(PrefText(kPrefNoteLabel), text);
        for (auto command : {UIAppDoNotePrefs, UIAppDoFullScreenPrefs}) {
            Start(command);
            Key(key);
            // A dialog that stayed open would swallow the keys meant for the next one, so the test
            // stops here.
            ASSERT_FALSE(Dialog());
        }
    }
    // Enter stores the text as the dialog holds it, so the label shrinks from 5000 characters to
    // 31.
    EXPECT_EQ(PrefText(kPrefNoteLabel), text.substr(0, 31));
}
