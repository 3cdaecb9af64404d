// Tests what a document may do: each kind of trigger with each kind of effect, and what the user sees.
#include "objects/containers.h"
#include "objects/document.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/queue.h"
#include "support/atom.h"
#include "support/util.h"
#include "viewer/annots/action_handler.h"
#include "viewer/annots/annot_handler.h"
#include "viewer/base/aux_data.h"
#include "viewer/base/idle.h"
#include "viewer/doc/full_screen.h"
#include "viewer/doc/test_docs.h"
#include "viewer/menus/toolbar.h"

#include <functional>

namespace {

// Drives the viewer with simulated clicks, keys and pointer moves, and checks which actions of a
// document get past the gate. Actions of the type "Test" carry the number of an effect, and
// performing one adds this number to `performed`, so the string tells what ran and in which order.
// A blocked action shows itself by a missing number, by the text in the status row or by the
// question in an alert. SetUp does not clear `performed`, so a test must do so before the step
// that it measures. The last test runs the viewer's own actions instead and compares its state
// before and after.
std::string performed;
std::string pending;

LumObj EntryOf(LumObj dict, const char* key) { return LumDictGet(dict, RTAtomFromString(key)); }

// Performs the action that the document's catalog holds under "Pending". Opening the document does
// not run this entry, so a test can start the action later from a callback, a timer or a menu
// command.
void PerformPending(UIDoc* doc) {
    UIDocPerformAction(doc, EntryOf(LumDocGetRoot(PDDocGetLumDoc(UIDocGetPDDoc(doc))), "Pending"));
}

// The handler of the actions of the type "Test". Such an action has the effect E on the target T. Performing
// it adds the number of the effect to `performed`.
const UIActionHandlerProcs kTestAction = {
    .perform = [](RTWord, PDAction action,
                  UIDoc*) { performed += std::to_string(LumIntegerValue(EntryOf(action, "E"))); },
    .effect = [](PDAction action, UIDoc*, char* target, int32_t size) -> UIActionEffect {
        // T is optional, and `length` stays 0 without it. For a string, the precision in the
        // format ends the copy after `length` bytes, and snprintf cuts off what does not fit in
        // `size`.
        const LumObj text = EntryOf(action, "T");
        int32_t length = 0;
        const uint8_t* bytes = LumObjIs(text, kLumString) ? LumStringValue(text, &length) : nullptr;
        snprintf(target, size_t(size), "%.*s", length, reinterpret_cast<const char*>(bytes));
        return UIActionEffect(LumIntegerValue(EntryOf(action, "E")));
    }};

// Builds the text of a "Test" action: Doing(kEffectReads, "/T (x)") gives "<< /S /Test /E 6 /T (x)
// >>". The text must end in ">>", because `chain` cuts off these two characters to add a /Next
// entry.
std::string Doing(UIActionEffect effect, const std::string& more = "") {
    return "<< /S /Test /E " + std::to_string(effect) + " " + more + " >>";
}

class Gate : public DocTest {
protected:
    void SetUp() override {
        DocTest::SetUp();
        UIAppRegisterActionHandler(&kTestAction, 0, "Test", "Test");
        // Entering an annotation of the subtype Spot performs the pending action. This gives the
        // tests a trigger that needs the pointer but no click. The record is static so that it
        // still exists after SetUp returns.
        static UIAnnotHandler spot = {
            .GetViewBBox = DefaultAnnotHandlerGetViewBBox,
            .GetType = [](UIAnnotHandler*) { return RTAtomFromString("Spot"); },
            .CursorEnter = [](UIAnnotHandler*, PDAnnot,
                              UIPageView* pageView) { PerformPending(UIPageViewGetUIDoc(pageView)); }};
        UIAppRegisterAnnotHandler(&spot);
    }

    // Returns a document with two pages, whose dictionaries are the objects 10 and 12.
    static Objects Document(const std::string& catalog, const std::string& first = "",
                            const std::string& second = "") {
        // The entries go before the last ">>" of a page object, which closes the page's own
        // dictionary. An earlier ">>" could close a dictionary nested in it, such as the
        // resources, and the entries would then end up there.
        Objects objects = Pages({redPage, greenPage}, catalog);
        for (auto& [number, text] : objects) {
            const std::string& entries = number == 10 ? first : second;
            if (number == 10 || number == 12) text.insert(text.rfind(">>"), " " + entries + " ");
        }
        return objects;
    }
    // The rectangle is large so that a click in the middle of the page view hits the annotation.
    static std::string Annot(const std::string& entries) {
        return "/Annots [<< /Rect [0 0 200 200] " + entries + " >>]";
    }
    static std::string Link(const std::string& action) { return Annot("/Subtype /Link /A " + action); }

    // Leaves the click to the caller, who can first clear `performed` or read the state of the
    // viewer.
    UIDoc* OpenWithLink(const std::string& action) {
        UIDoc* doc = Open(Document("", Link(action)));
        Move({5, 5});
        return doc;
    }
    void ClickPage() {
        Pass(600); // long enough not to count as a double click
        Click(Middle(ViewOfType("UIPageView")));
    }
    // The status text can be null, from which no std::string may be made, so null becomes an empty
    // string.
    static std::string Status(UIDoc* doc) {
        const char* text = UIDocGetStatusText(doc);
        return text ? text : "";
    }
};

// Runs each trigger with each effect. What a document does by itself must stay inside it, even if
// a click led to the page or document that contains the action.
TEST_F(Gate, ADocumentStaysWithinItselfUnlessTheUserClicks) {
    const struct {
        // `trigger` names the case in failure messages, `byUser` says whether the action itself is
        // what the user clicked or chose, and `run` opens a document with the given action and
        // sets the trigger off.
        const char* trigger;
        bool byUser;
        std::function<void(const std::string& action)> run;
    } triggers[] = {
        {"opening", false, [&](const std::string& a) { Open(Document("/OpenAction " + a)); }},
        {"after going to a page", false,
         [&](const std::string& a) {
             // The action under test follows a jump to a page, so this covers actions later in a
             // chain and not just the first one.
             Open(Document("/OpenAction << /S /GoTo /D [10 0 R /Fit] /Next [" + a + "] >>"));
         }},
        {"a page that opens", false,
         [&](const std::string& a) { Open(Document("", "/AA << /O " + a + " >>")); }},
        {"a page that closes", false,
         [&](const std::string& a) {
             // The action belongs to the first page, so it runs when the key leads to the second
             // one.
             Open(Document("", "/AA << /C " + a + " >>"));
             Key("Right");
         }},
        {"a page to which a click leads", false,
         [&](const std::string& a) {
             // The click permits the link's own jump. The action that the second page runs on
             // opening is not what the user clicked, so it is treated like one without a click.
             Open(Document("", Link("<< /S /GoTo /D [12 0 R /Fit] >>"), "/AA << /O " + a + " >>"));
             ClickPage();
         }},
        {"a document that a click opens", false,
         [&](const std::string& a) {
             // The click opens a second file, whose opening action is the one under test. The
             // check of the title proves that this file did open. Otherwise an empty `performed`
             // could just mean that the link had failed.
             Write("other.pdf", FileText(Document("/OpenAction " + a)));
             OpenWithLink("<< /S /GoToR /F (other.pdf) /D [0 /Fit] >>");
             ClickPage();
             EXPECT_TRUE(Title().ends_with("other.pdf")) << Title();
         }},
        {"the pointer", false,
         [&](const std::string& a) {
             Open(Document("/Pending " + a, Annot("/Subtype /Spot")));
             // The pointer starts in the corner and then moves to the middle, so that it crosses
             // into the annotation and CursorEnter runs.
             Move({5, 5});
             Move(Middle(ViewOfType("UIPageView")));
         }},
        {"data that arrives", false,
         [&](const std::string& a) {
             // The handler is static because the viewer gets its address, and the lambda captures
             // nothing so that it converts to a plain function pointer.
             static UIAuxDataHandler handler = {.perform = [](RTAtom, void*, int32_t, UIDoc* doc) -> RTBool {
                 return PerformPending(doc), true;
             }};
             UIRegisterAuxDataHandler(gRTExtension, RTAtomFromString("Test"), &handler);
             UIDocSendAuxData(Open(Document("/Pending " + a)), RTAtomFromString("Test"), nullptr, 0);
         }},
        {"time", false,
         [&](const std::string& a) {
             UIDoc* doc = Open(Document("/Pending " + a));
             // The action runs from a delayed procedure, while no click or command is in progress.
             // Pass then lets enough time go by for the procedure to come due.
             UIAppRegisterDelayedProc([](RTWord word) { PerformPending(reinterpret_cast<UIDoc*>(word)); },
                                      reinterpret_cast<RTWord>(doc), 10);
             Pass(1000);
         }},
        {"a link", true, [&](const std::string& a) { OpenWithLink(a), ClickPage(); }},
        {"a bookmark", true,
         [&](const std::string& a) {
             // Object 100 is the only bookmark, so it is both /First and /Last, and a click near
             // the top left corner of the pane hits it.
             Objects objects =
                 Document("/PageMode /UseOutlines /Outlines << /First 100 0 R /Last 100 0 R /Count 1 >>");
             objects.push_back({100, "<< /Title (Here) /A " + a + " >>"});
             Open(objects);
             const UIRect32 pane = Bounds(ViewOfType("UIBookmarkView"));
             Click({pane.left + 40, pane.top + 10});
         }},
        {"a command", true,
         [&](const std::string& a) {
             Open(Document("/Pending " + a));
             // A menu command counts as the user's act, just as a click in the document does. The
             // item is removed at the end, because each effect adds a new one and Menu("Do") must
             // find the current one.
             const UIMenuPtr menu(UIMenubarAcquireMenuByName(UIAppGetMenubar(), "Tools"));
             const UIMenuItemPtr item(UIMenuItemNew("Do", "Do", nullptr, false, 0, 0, 0, gRTExtension));
             UIMenuItemSetExecuteProc(
                 item.get(), [](RTWord) { PerformPending(UIAppGetActiveDoc()); }, 0);
             UIMenuAddMenuItem(menu.get(), item.get(), kMenuAppend);
             Menu("Do");
             UIMenuItemRemove(item.get());
         }},
    };
    for (const auto& [trigger, byUser, run] : triggers) {
        // Depends on the effects being numbered without gaps. An effect added after
        // kEffectClipboard would not be tested until this bound is changed.
        for (int effect = kEffectUnknown; effect <= kEffectClipboard; effect++) {
            SCOPED_TRACE(trigger + std::string(", effect ") + std::to_string(effect));
            performed.clear();
            // Each effect gets the same web address as its target. It decides the result just for
            // kEffectSends, where the gate compares servers.
            run(Doing(UIActionEffect(effect), "/T (http://h/)"));
            Idle();
            // kEffectInside needs no click, and kEffectClipboard is refused even with one. The
            // others depend on the click, including kEffectUnknown, whose rule sets no limit for
            // each click.
            const bool expected = effect == kEffectInside || (byUser && effect != kEffectClipboard);
            // The document is a local file, so every server is a different one.
            if (byUser && effect == kEffectSends) {
                // The question puts the server's name in quotes. Enter declines, so nothing may be
                // performed although the user did click.
                EXPECT_NE(AlertText().find("\"h\""), std::string::npos) << AlertText();
                Key("Enter");
                EXPECT_EQ(performed, "");
            } else {
                EXPECT_EQ(performed, expected ? std::to_string(effect) : "");
                EXPECT_EQ(AlertText(), "");
            }
            while (UIDoc* doc = UIAppGetActiveDoc()) UIDocClose(doc, true);
        }
    }
}

// Checks how far one click reaches along a chain of actions. `performed` lists the numbers of the
// effects that ran, in order.
TEST_F(Gate, AClickDoesEachThingOnceAndTheStatusRowNamesWhatWasBlocked) {
    // Makes `next`, which is one action or an array of them, follow `first`: the closing ">>" is
    // cut off, /Next is added, and the dictionary is closed again.
    const auto chain = [](const std::string& first, const std::string& next) {
        return first.substr(0, first.size() - 2) + "/Next " + next + " >>";
    };
    // The address contains a line break. The status row must show a space in its place, so that
    // the message stays on one line.
    const std::string address = Doing(kEffectOpens, "/T (http://h/a\nb)"), inside = Doing(kEffectInside);
    const struct {
        // The first chain gives "31": one address opens (3), its two repetitions are blocked, and
        // the inside action (1) still runs, so a blocked action does not end the chain. In the
        // second, Print and Quit both run, because a command is counted together with its target,
        // and the second Print is blocked. Reading has no limit for local files, hence "66".
        std::string action;
        // A null `status` means that the status row is not checked.
        const char *performed, *status;
    } cases[] = {
        {chain(address, "[" + address + address + inside + "]"), "31",
         "Blocked: the document tried to open \"http://h/a b\""},
        {chain(Doing(kEffectCommand, "/T (Print)"),
               "[" + Doing(kEffectCommand, "/T (Quit)") + Doing(kEffectCommand, "/T (Print)") + "]"),
         "22", "Blocked: the document tried to run \"Print\""},
        {chain(Doing(kEffectReads), Doing(kEffectReads)), "66", nullptr},
        {Doing(kEffectClipboard), "", "Blocked: the document tried to use the clipboard"},
    };
    for (const auto& [action, expected, status] : cases) {
        UIDoc* doc = OpenWithLink(action);
        performed.clear();
        ClickPage();
        // Report leaves the message to a procedure that runs at idle time, so the status row can
        // be read only after this.
        Idle();
        EXPECT_EQ(performed, expected) << action;
        EXPECT_EQ(status ? Status(doc) : "", status ? status : "");
        performed.clear();
        // The allowance belongs to a single click, so a second one must give the same result
        // again, without reopening the document.
        ClickPage(); // another click
        EXPECT_EQ(performed, expected) << action;
    }
}

TEST_F(Gate, AnOpeningActionThatFailsShowsNoMessage) {
    Objects objects = Document("/OpenAction 100 0 R");
    // The action names itself as its successor. The test therefore also checks that opening the
    // document comes to an end, which it would not if the chain were followed forever.
    objects.push_back({100, "<< /S /Hide /Next 100 0 R >>"});
    Open(objects);
    Idle();
    EXPECT_EQ(AlertText(), "");
}

// Neither type has a handler here. Although both actions of the chain fail, the user gets one
// message, which names the first type. No second one may appear after Enter has closed it.
TEST_F(Gate, AClickTellsOfOneMissingPlugIn) {
    OpenWithLink("<< /S /One /Next << /S /Two >> >>");
    ClickPage();
    EXPECT_NE(AlertText().find("\"One\""), std::string::npos) << AlertText();
    Key("Enter");
    EXPECT_EQ(AlertText(), "");
}

TEST_F(Gate, ADocumentFromTheWebGetsNothingOfThisMachineAndAsksBeforeItSendsElsewhere) {
    // IsFromWeb compares the address of the file system with that of the default one. A copy is
    // therefore enough to make a local file count as a document from the web, while reading still
    // works as usual.
    static RTFileSys web = *RTGetDefaultFileSys();
    static const char* address;
    // AddressOf gets the document's web address through this function. The lambda must convert to
    // a plain function pointer and can't capture anything, so `address` is static.
    web.diPathFromPath = [](RTPathName, RTPathName) { return RTallocstrcpy(address); };
    const struct {
        UIActionEffect effect;
        const char* target;
        // For a case with a question, this is the result after the user has agreed to send.
        bool isPerformed;
        // Null means that no question may appear.
        const char* question; // the server or address that the question names
        // The usual address of the document has a capital letter, the standard port and a second
        // address in its query. None of these may change which server counts as its own. The last
        // case replaces it with an encrypted address, so that sending to the same server without
        // encryption leads to a question.
        const char* form = "http://Bank.example:80/form.pdf?http://evil/";
    } cases[] = {
        {kEffectStarts, "touch", false, nullptr},
        {kEffectReads, "data.fdf", false, nullptr},
        {kEffectOpens, "http://other/", true, nullptr},
        {kEffectSends, "http://bank.example/a", true, nullptr},
        {kEffectSends, "https://BANK.example:443/a", true, nullptr},
        {kEffectSends, "http://bank.example:81/a", true, "\"bank.example:81\""},
        {kEffectSends, "http://evil/bank.example/", true, "\"evil\""},
        {kEffectSends, "http://bank.example@evil/", true, "\"evil\""},
        {kEffectSends, "http://bank.example\\\\@evil/", false, nullptr}, // programs disagree on the server
        {kEffectSends, "mailto:a@bank.example", true, "\"mailto:"},
        {kEffectSends, "http://bank.example/a", true, "\"http://bank.example\"", "HTTPS://bank.example/"},
    };
    for (const auto& [effect, target, isPerformed, question, form] : cases) {
        // Must be set before the document opens, because the web file system reports whatever
        // `address` holds at that moment.
        address = form;
        const std::string action = Doing(effect, std::string("/T (") + target + ")");
        const std::string file = Write("form.pdf", FileText(Document("", Link(action))));
        ASSERT_TRUE(UIDocOpenFromFile(Path(file).get(), &web, nullptr));
        Idle();
        Move({5, 5});
        // Clears what earlier cases have added, so that just the effects of the following clicks
        // count.
        performed.clear();
        ClickPage();
        if (question) {
            EXPECT_NE(AlertText().find(question), std::string::npos) << target << ": " << AlertText();
            Key("Enter"); // chooses not to send
            EXPECT_EQ(performed, "") << target;
            // A new click is needed after the refusal. The gate uses up the click's allowance for
            // sending before it asks, so the first click can't send any more. Alt+s then chooses
            // to send.
            ClickPage();
            Key("Alt+s");
        }
        EXPECT_EQ(AlertText(), "") << target;
        // Where the servers match, this shows that data is sent without a question. With the
        // backslash in the address, nothing is sent and nothing is asked, because no valid server
        // can be found.
        EXPECT_EQ(performed, isPerformed ? std::to_string(effect) : "") << target;
        UIDocClose(UIAppGetActiveDoc(), true);
    }
}

// Runs the viewer's own commands and links, first when a document opens, and then after a click.
TEST_F(Gate, AnOpeningLeavesTheClipboardTheWindowsAndTheProgramsAlone) {
    Write("other.pdf", FileText(Document("")));
    // Returns whether the clipboard holds text. AtExit closes the clipboard after the result has
    // been worked out. If it stayed open, a later attempt to copy could fail for that reason and
    // the test would prove nothing.
    const auto copied = [] {
        WinOpenClipbrd();
        const AtExit close(WinCloseClipbrd);
        return WinQueryClipbrdData(CF_TEXT) != 0;
    };
    const auto countDocs = [] { return UIAppGetNumDocs(); };
    const struct {
        const char* action;
        // Reads one piece of the viewer's state as a number. A difference from the value before
        // means that the action had its effect.
        std::function<int()> see;
        // False just for copying, which stays blocked even after a click.
        bool isDoneByClick;
    } cases[] = {
        {"<< /S /Named /N /ShowHideToolBar >>", [] { return int(UIAppGetPreference(kPrefShowToolbar)); },
         true},
        {"<< /S /Named /N /FullScreen >>", [] { return int(UIAppDoingFullScreen()); }, true},
        {"<< /S /Named /N /Close >>", countDocs, true},
        {"<< /S /GoToR /F (other.pdf) /D [0 /Fit] >>", [] { return int(Title().ends_with("other.pdf")); },
         true},
        {"<< /S /Thread /F (other.pdf) /D 0 >>", [] { return int(Title().ends_with("other.pdf")); }, true},
        {"<< /S /Launch /F (other.pdf) >>", countDocs, true},
        {"<< /S /Launch /Win << /F (touch) /P (This file is safe) >> >>", [] { return int(Dialog() != 0); },
         true},
        {"<< /S /Named /N /Print >>", [] { return int(Dialog() != 0); }, true},
        {"<< /S /Named /N /SelectAll /Next << /S /Named /N /Copy >> >>", copied, false},
        {"<< /S /Named /N /NextPage >>", [] { return int(PageNum(UIAppGetActiveDoc())); }, true},
    };
    for (const auto& [action, see, isDoneByClick] : cases) {
        SCOPED_TRACE(action);
        // This document stays open below the others. The number of documents is thus the same when
        // `before` is read and when the action runs: two, if nothing was closed or launched.
        OpenPages({""});
        Open(Document(""));
        // Read anew for each case, because an earlier one can leave a lasting change, such as a
        // toggled toolbar.
        const int before = see();
        UIDocClose(UIAppGetActiveDoc(), true);
        const bool staysInside = std::string_view(action).find("NextPage") != std::string_view::npos;
        // The action is given twice, as the opening action of the document and as that of its
        // first page, so that both ways are covered at once.
        UIDoc* doc =
            Open(Document(std::string("/OpenAction ") + action, "/AA << /O " + std::string(action) + " >>"));
        // Going to the next page is the one action here that a document may do by itself. Each of
        // the others must change nothing and be named in the status row.
        EXPECT_EQ(see() != before, staysInside);
        EXPECT_EQ(Status(doc).starts_with("Blocked: "), !staysInside) << Status(doc);
        UIDocClose(doc, true);

        OpenWithLink(action);
        ClickPage();
        Idle();
        // Read before the dialogs are closed, because for some cases the open dialog is the effect
        // that is looked for.
        EXPECT_EQ(see() != before, isDoneByClick);
        while (Dialog()) Key("Esc");
        // Full screen must end here, or the next case would start in it.
        if (UIAppDoingFullScreen()) Key("Esc");
        while (UIDoc* open = UIAppGetActiveDoc()) UIDocClose(open, true);
    }
}

} // namespace
