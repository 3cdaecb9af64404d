// Tests the menu items and their dialogs, and the progress of other plug-ins' requests.
#include "docmodel/pdmodel.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "plugins/web/urlplug/test_links.h"
#include "support/startup.h"
#include "viewer/annots/action_handler.h"
#include "viewer/menus/toolbar.h"

namespace {

// Reads the stored text of a preference whatever type it was written with, so the tests compare
// strings: a flag shows up as "Y" or "N", a number as its digits.
std::string Pref(const char* section, const char* key) {
    std::string text;
    PlugSupPrefs(section).Read(key, "s", {&text});
    return text;
}

bool HasButton() { return UIToolBarGetButtonByName(UIAppGetToolBar(), RTAtomFromString("Netjump:Mosaic")); }

// The preference "Create" is on here, yet the item "Links" must stay away: the preference alone is
// not enough, and EditedWebLinks also sets atom::CanEdit before the launch.
TEST_F(WebLinks, OfferOnlyWhatAViewerCanDo) {
    PlugSupPrefs(kPlugSupGeneral).Write("Create", "b", {true});
    Launch();
    StartBrowser();
    for (const char* name : {"Netjump:OpenURL", "Netjump:Base", "Links", "Netjump:Visit1", "Netjump:Visit2"})
        EXPECT_FALSE(HasItem(name)) << name;

    Menu("Netjump:About");
    EXPECT_EQ(TextOf(Dialog()), "About Netjump");
    ClickControl(1012);
    EXPECT_TRUE(WinIsWindowVisible(WinWindowFromID(Dialog(), 1253)));
    EXPECT_EQ(TextOf(WinWindowFromID(Dialog(), 1019)), "");
    // The same button fills control 1019 only while Ctrl is down. The key is released before the
    // next click, so that Cancel is tested without it.
    Hold("Ctrl");
    ClickControl(1012);
    Release("Ctrl");
    EXPECT_EQ(TextOf(WinWindowFromID(Dialog(), 1019)), "RC1");
    ClickControl(DID_CANCEL);
    EXPECT_FALSE(Dialog());
}

TEST_F(WebLinks, KeepTheirPreferences) {
    // Written before the launch, so that the button is missing at first. Its presence after OK
    // then proves that the dialog applies the setting at once.
    PlugSupPrefs(kPlugSupGeneral).Write("ToolButton", "b", {false});
    Launch();
    EXPECT_FALSE(HasButton());
    // The table is static because the registry keeps only a pointer to it. The procedures left out
    // are null, and NetJumpDriver::Call answers 0 for them.
    static const NetJumpDriverProcs procs = {
        .openURL = [](RTWord, UIDoc*, const char*, const char*) -> RTBool {
            requests.push_back("\"another driver\"");
            return true;
        }};
    Entry<decltype(NetJumpRegisterDriver)>(kNetJumpRegisterDriver)("Another", 0, &procs);

    // This is written after the launch. The "N" expected at the end therefore means that
    // confirming the dialog must not bring back the value known at launch.
    PlugSupPrefs(kPlugSupGeneral).Write("ProgressDialog", "b", {false}); // as another viewer would do
    Menu("Netjump:Prefs");
    // The dialog opens with the focus on the list for the link information. One step down goes
    // from row 0 to row 1, and the row number is what gets stored, hence the "1" below.
    Key("Down");
    ClickControl(1102);
    platform::DialogItem(Dialog(), 1104).SetText("C:\\MY BROWSER.EXE");
    // 1107 is the list of drivers. Registration puts a new driver at the front, so "Another"
    // stands above the preselected driver and one step up reaches it.
    WinSetFocus(WinWindowFromID(Dialog(), 1107));
    Key("Up");
    ClickControl(DID_OK);
    EXPECT_TRUE(HasButton());
    // The new driver must be in charge without a restart, because OK also makes the chosen driver
    // the current one.
    EXPECT_EQ(Follow(nullptr, "http://h/"), "another driver");
    for (const auto& [key, value] : {std::pair{"LinkInfo", "1"},
                                     {"ToolButton", "Y"},
                                     {"ProgressDialog", "N"},
                                     {"Driver", "Another"},
                                     {"Application", "C:\\MY BROWSER.EXE"}})
        EXPECT_EQ(Pref("General", key), value);
}

TEST_F(WebLinks, ThatAreTypedAreRememberedUpToALimit) {
    PlugSupPrefs("OpenURL").Write("Enabled", "b", {true});
    PlugSupPrefs("OpenURL").Write("URLLimit", "d", {2});
    Launch();
    StartBrowser();
    for (const std::string url : {"http://a/", "http://b/", "http://B/", "http://b/"}) {
        Menu("Netjump:OpenURL");
        // The added space must neither reach the browser nor the remembered list, because the
        // dialog trims the text before it uses it.
        Type(url + " ");
        Key("Enter");
        EXPECT_EQ(Outcome(), url);
    }
    EXPECT_EQ(Pref("OpenURL", "NumURLs"), "2");
    EXPECT_EQ(Pref("OpenURL", "URL-0") + Pref("OpenURL", "URL-1"), "http://B/http://b/");
}

TEST_F(WebLinks, ShowProgressThatCanBeCanceled) {
    Launch();
    const auto begin = Entry<decltype(NetJumpBeginProgress)>(kNetJumpBeginProgress);
    const auto update = Entry<decltype(NetJumpUpdateProgress)>(kNetJumpUpdateProgress);
    NetJumpProgress* progress = begin("Connecting", 0, 0);
    // Half of the total, in numbers so large that multiplying them by the width of the bar would
    // overflow 32 bits. The result is false as long as the user has not canceled.
    EXPECT_FALSE(update(progress, "Sending", 0, 1 << 29, 1 << 30, false));
    Idle();
    EXPECT_EQ(TextOf(WinWindowFromID(Dialog(), 1192)), "Sending");
    const UIRect32 track = Bounds(WinWindowFromID(Dialog(), 1007));
    // A strip one pixel high along the top of the bar. Its leftmost pixel has the colour of the
    // finished part, so counting that colour gives the filled width: 100 of 200 pixels at one
    // half.
    const UIRect32 row = {track.left, track.top, track.right, track.top + 1};
    EXPECT_EQ(Count(row, Pixel({track.left, track.top})), (track.right - track.left) / 2);

    ClickControl(DID_CANCEL);
    // Beginning again while a request is in progress returns the same object and does not forget
    // the cancel. The next update therefore returns true and keeps the cancelling text instead of
    // "Sending".
    EXPECT_EQ(begin("Again", 0, 0), progress);
    EXPECT_TRUE(update(progress, "Sending", 0, 2, 2, true));
    EXPECT_EQ(TextOf(WinWindowFromID(Dialog(), 1192)), "Cancelling request...");
    // One call closes the dialog, although there were two calls to begin.
    Entry<decltype(NetJumpEndProgress)>(kNetJumpEndProgress)(progress);
    EXPECT_FALSE(Dialog());
    // A link that fails later is reported, because the user has not canceled that one.
    StartBrowser();
    // An address of this length makes the request fail although the browser is running. The
    // message appears because opening a link first forgets the earlier cancel.
    EXPECT_EQ(Follow(nullptr, "http://h/" + std::string(70000, 'x')),
              "The Web browser would not open this link. It may be busy performing other tasks.");
    // A new request starts without the old cancel. The total of 0 also checks that no fraction is
    // computed from it.
    EXPECT_FALSE(update(begin("Anew", 0, 0), "Sending", 0, 0, 0, false));
}

TEST_F(WebLinks, OutliveTheDocumentThatShowsTheirProgress) {
    PlugSupPrefs(kPlugSupGeneral).Write("ProgressDialog", "b", {false});
    Launch();
    OpenPages({""});
    const auto update = Entry<decltype(NetJumpUpdateProgress)>(kNetJumpUpdateProgress);
    NetJumpProgress* progress = Entry<decltype(NetJumpBeginProgress)>(kNetJumpBeginProgress)("", 0, 0);
    EXPECT_FALSE(update(progress, "", 0, 1, 3, false));
    EXPECT_FALSE(Dialog());
    // The request began while this document was open. The update after closing it must still work,
    // and so must not depend on the document.
    Menu("Close");
    EXPECT_FALSE(update(progress, "", 0, 3, 3, true));
}

// --- In a host that edits documents -----------------------------------------------------

class EditedWebLinks : public WebLinks {
protected:
    void SetUp() override {
        WebLinks::SetUp();
        PlugSupPrefs(kPlugSupGeneral).Write("Create", "b", {true});
        // Both this and "Create" are set before Launch, so that the plug-in finds them when it
        // starts.
        RTSetConfiguration(atom::CanEdit, 1);
        Launch();
        StartBrowser();
        // The entries that create, change and remove links are replaced by functions that work
        // directly on the page's objects. An entry must have the parameters its callers expect,
        // since the casts hide any mismatch.
        HFT model = RTGetHFTByNameAndVersion(RTAtomFromString("PDModel"), 0x20002);
        model[1] = reinterpret_cast<void*>(NewAction);
        model[33] = reinterpret_cast<void*>(+[](PDAnnot, const PDLinkBorder*) {});
        model[34] = reinterpret_cast<void*>(
            +[](PDAnnot link, PDAction action) { LumDictPut(link, atom::A, action); });
        model[153] = reinterpret_cast<void*>(AddAnnot);
        model[155] = reinterpret_cast<void*>(+[](PDPage* page, int32_t index) {
            LumArrayRemove(Annots(page), LumArrayGet(Annots(page), index));
        });
    }

    static LumObj Annots(PDPage* page) { return LumDictGet(PDPageGetLumObj(page), atom::Annots); }

    static LumObj NewDict(PDDoc* doc, RTAtom key, RTAtom type) {
        const LumObj dict = LumNewDict(PDDocGetLumDoc(doc), true, 4);
        LumDictPut(dict, key, LumNewName(PDDocGetLumDoc(doc), false, type));
        return dict;
    }

    static PDAction NewAction(PDDoc* doc, RTAtom type) { return NewDict(doc, atom::S, type); }

    // Ignores the wanted position and appends the annotation. The page needs an Annots array for
    // this, which is why the tests pass "/Annots" to OpenPages. The broadcast comes last, when the
    // annotation is already on the page.
    static PDAnnot AddAnnot(PDPage* page, int32_t, RTAtom subtype, const FixedRect* rect) {
        const LumObj annot = NewDict(PDPageGetDoc(page), atom::Subtype, subtype);
        LumPutRect(LumObjGetDoc(annot), annot, atom::Rect, rect);
        LumArrayInsert(Annots(page), INT16_MAX, annot);
        PDPageDidAddAnnotBROADCAST(page, annot, 0);
        return annot;
    }
};

TEST_F(EditedWebLinks, AreMadeFromTheTextAndRemovedAgain) {
    const std::string text =
        "BT /F 10 Tf 5 150 Td (See http://a.org/b.pdf or ab//c) Tj 0 -100 Td (ftp://c.org/, note:this) Tj ET";
    UIDoc* doc = OpenPages({text, text}, "",
                           "/Annots [<< /Subtype /Link /Rect [0 0 9 9] /A << /S /Named /N /Find >> >>]");
    Menu("Netjump:CreateURLs");
    // 1025 chooses a range instead of all pages, which enables the fields. The document has 2
    // pages, so 3 is refused and the dialog stays open for another try. Ending at page 1 leaves
    // out the same text on page 2.
    ClickControl(1025);
    platform::DialogItem(Dialog(), 1022).SetText("3");
    Key("Enter");
    EXPECT_EQ(Outcome(), "Please enter a valid page range.");
    platform::DialogItem(Dialog(), 1022).SetText("1");
    Key("Enter");
    EXPECT_EQ(Outcome(), "A total of 2 WWW links were added to the document.");

    // The points lie before, at the start of, near the end of and after the first URL, and on the
    // second one. Only the text of the URL itself may react.
    for (const auto& [x, y, outcome] : {std::tuple{10, 153, "nothing"},
                                        {30, 153, "http://a.org/b.pdf"},
                                        {95, 153, "http://a.org/b.pdf"},
                                        {108, 153, "nothing"},
                                        {20, 53, "ftp://c.org/"}}) {
        Click(OnPage(doc, x, y));
        EXPECT_EQ(Outcome(), outcome) << x;
    }

    Menu("Netjump:RemoveURLs");
    Key("Enter");
    EXPECT_EQ(Outcome(), "A total of 2 WWW links were removed from the document.");
    // The link with the action Find was there before and is no web link, so it must survive the
    // removal.
    EXPECT_EQ(PDPageGetNumAnnots(UIPageViewGetPage(UIDocGetPageView(doc))), 1);
}

TEST_F(EditedWebLinks, AreNoLongerMadeAfterEscape) {
    const std::string text = "BT /F 10 Tf 5 150 Td (http://a.org/ and http://b.org/) Tj ET";
    OpenPages({text, text, text}, "", "/Annots []");
    // Replaces the entry from SetUp. Escape is posted, not sent, so it waits in the queue until
    // the plug-in looks at its messages. Of six URLs on three pages, only the first becomes a
    // link, so the check must come between links and not just between pages.
    RTGetHFTByNameAndVersion(RTAtomFromString("PDModel"), 0x20002)[153] =
        reinterpret_cast<void*>(+[](PDPage* page, int32_t index, RTAtom subtype, const FixedRect* rect) {
            WinPostMsg(Frame(), WM_CHAR, KC_VIRTUALKEY | KC_KEYUP, VK_ESC << 16);
            return AddAnnot(page, index, subtype, rect);
        });
    Menu("Netjump:CreateURLs");
    Key("Enter");
    EXPECT_EQ(Outcome(), "A total of 1 WWW links were added to the document.");
}

TEST_F(EditedWebLinks, GetANewAddressAndANewBase) {
    UIDoc* doc = Open(WithLink("/A << /S /URI /URI (old) >>"));
    const PDAction action = PDLinkAnnotGetAction(PDPageGetAnnot(UIPageViewGetPage(UIDocGetPageView(doc)), 0));
    // The procedure runs a modal dialog, so it goes through Start, and the test can type into the
    // dialog meanwhile.
    Start([=] {
        UIActionHandlerGetProcs(UIAppGetActionHandlerByType(RTAtomFromString("URI")))
            ->properties(action, doc);
    });
    Type("new");
    Key("Enter");
    Menu("Netjump:Base");
    Type("http://h/");
    Key("Enter");
    Click(OnPage(doc, 100, 100));
    EXPECT_EQ(Outcome(), "http://h/new");
}

} // namespace
