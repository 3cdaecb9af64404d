// Tests the start and the end of the viewer, and plug-ins.
#include "viewer/app/startup.h"

#include "shell/test_viewer.h"
#include "support/atom.h"
#include "support/extensions/test_plugin.h"
#include "viewer/app/pdscreen.h"
#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/strings.h"

#include <dlfcn.h>

using namespace viewer;
using Texts = std::vector<std::string>;

// Replaces DRWInit, which starts the graphics library, so that a test can make the start fail.
static bool graphicsFail;
// This definition is found before the one in the shared graphics library, and RTLD_NEXT then looks
// up the library's own. If graphicsFail is set, the library is not called at all.
VELX_API uint8_t DRWInit() {
    return !graphicsFail && reinterpret_cast<uint8_t (*)()>(dlsym(RTLD_NEXT, "DRWInit"))();
}

namespace {

// The word that identifies a plug-in is a C string with its name, so getName only has to copy it.
RTExtensionHandler plugInHandler = {
    .load = LoadPlugIn, .getName = [](RTExtensionHandler*, RTWord name, char* buffer, int32_t size) {
        return CopyText(FromWord<const char*>(name), buffer, size);
    }};

HFT PdScreen(int32_t version = 0x20002) {
    return RTGetHFTByNameAndVersion(RTAtomFromString("PdScreen"), version);
}

bool HasMenu(const char* name) {
    return UIMenuPtr(UIMenubarAcquireMenuByName(UIAppGetMenubar(), name)) != nullptr;
}

// The viewer without a shell. RegisterServers gives it simple servers for alerts, texts, the Shift key and
// two plug-ins.
class StartupTest : public UnstartedViewerTest {
protected:
    // The tables are static because registration keeps a pointer to them, as UIAlertRegisterServer
    // does.
    static void RegisterServers() {
        static const UIAlertServer alerts = {
            .alert = [](UIDoc*, int32_t, const char* message, const char*, const char*, const char*, RTBool) {
                // Each alert is recorded and answered at once with 1, the first button, so no test
                // waits for a user.
                shown.push_back(message);
                return 1;
            }};
        // Texts are made from their numbers, so the tests do not depend on wording. Text 144
        // becomes "144 %s ", and with a name filled in "144 SurveyPlugin ". An error's text is its
        // code in hexadecimal.
        static const UISystemServer system = {
            .getModifiers = [] { return modifiers; },
            .getErrorString = [](RTErrorCode error, char* buffer, int32_t size) -> RTBool {
                return CopyText(Format("%x", {error}), buffer, size) != 0;
            },
            .getString = [](int32_t id, char* buffer,
                            int32_t size) { CopyText(Format("%d %%s ", {id}), buffer, size); }};
        static const UIAppServer app = {
            .getPlugInFileHandler = [] { return &plugInHandler; },
            .enumPlugInFiles = [](UIPlugInFileEnumProc procedure, RTWord data) -> RTBool {
                // The second name belongs to no plug-in, so that a failing load is covered too.
                return procedure(ToWord("SurveyPlugin"), data) && procedure(ToWord("Missing"), data);
            }};
        UIAlertRegisterServer(&alerts);
        UISystemRegisterServer(&system);
        UIAppRegisterServer(&app);
    }

    static bool Init(UIStartupProc replaceServers = nullptr) {
        auto progress = [](const char* message) { reported.push_back(message); };
        return UIAppInit(nullptr, 0, 1 << 20, progress, 0, replaceServers, nullptr);
    }

    // These are static because the procedures that use them are plain function pointers and have
    // no test object to refer to.
    static inline Texts shown, reported;
    static inline int32_t modifiers;
};

} // namespace

TEST_F(StartupTest, StartsAndEndsTwiceWithoutAnyServer) {
    // The second round shows that nothing survives the shutdown: the preference is 10 again,
    // although the first round set it to 3.
    for (int round = 0; round < 2; round++) {
        ASSERT_TRUE(Init());
        EXPECT_EQ(UIToolGetType(UIAppGetActiveTool()), atom::Hand);
        EXPECT_EQ(UIAppGetName(), kNoAtom);
        EXPECT_EQ(UIAppGetPreference(kPrefMaxOpenDocuments), 10);
        EXPECT_EQ(UIDlgGoTo(nullptr, nullptr), kDialogMissing);
        EXPECT_EQ(UIDlgFindAgain(nullptr), kDialogRefused);
        EXPECT_TRUE(HasMenu("Window") && !HasMenu("Extensions"));
        EXPECT_NE(PdScreen(), nullptr);
        UIAppSetPreference(kPrefMaxOpenDocuments, 3);
        UIAppQuit();
        UIAppShutdown();
        EXPECT_EQ(UIAppIdle(), kNeverDue);
    }
}

TEST_F(StartupTest, AFailedStartIsReportedAndUndone) {
    RegisterServers();
    graphicsFail = true;
    EXPECT_FALSE(Init());
    // The start failed in its first step, so no flag is set and the shutdown must cope with a
    // viewer of which nothing was started.
    UIAppShutdown();
    graphicsFail = false;
    // This error comes from replaceServers, when the libraries are running but the application has
    // not been begun.
    EXPECT_FALSE(Init([] { Raise(kErrorBadParameter); }));
    UIAppShutdown();
    EXPECT_EQ(shown, (Texts{"40090001", "40000003"}));
    EXPECT_TRUE(Init());
    UIAppShutdown();
}

TEST_F(StartupTest, PlugInsStartUnlessShiftIsHeld) {
    RegisterServers();
    ASSERT_TRUE(Init());
    // Both files are loaded before either goes on. "Missing" fails there, so the later stages name
    // only SurveyPlugin. The empty message at the end comes from StartPlugIns.
    EXPECT_EQ(reported,
              (Texts{"144 SurveyPlugin ", "144 Missing ", "142 SurveyPlugin ", "141 SurveyPlugin ", ""}));
    EXPECT_EQ(shown, Texts{"140 \"Missing\" 400b0008"});
    EXPECT_TRUE(HasMenu("Extensions"));
    UIAppShutdown();

    reported.clear();
    modifiers = kModifierShift;
    ASSERT_TRUE(Init());
    // The placeholder is still there because the text about skipped plug-ins is reported without
    // being formatted.
    EXPECT_EQ(reported, (Texts{"145 %s ", ""}));
    EXPECT_FALSE(HasMenu("Extensions"));
    UIAppShutdown();
}

TEST_F(ViewerTest, TheTableHasAllButFiveEntriesAndFiveMayBeReplaced) {
    const HFT table = PdScreen();
    ASSERT_NE(table, nullptr);
    EXPECT_EQ(PdScreen(0x20000), table);
    EXPECT_EQ(PdScreen(0x20003), nullptr);
    // The entries run from 1 to 249, so 250 is the first selector past the end.
    EXPECT_FALSE(HFTSelectorIsValid(table, 250));

    std::vector<int> empty, replaceable;
    for (int entry = 1; entry <= 249; entry++) {
        void* procedure = table[entry];
        if (procedure == reinterpret_cast<void*>(CallObsoleteProc)) {
            empty.push_back(entry);
            continue;
        }
        // Each entry is replaced by its own procedure, which shows whether replacing is allowed
        // and leaves the table working as before.
        const RTErrorCode error = RTTry([&] { HFTReplaceEntry(table, entry, procedure, 0); });
        if (!error) replaceable.push_back(entry);
        EXPECT_TRUE(!error || error == kErrorNotReplaceable) << entry;
    }
    EXPECT_EQ(empty, (std::vector{125, 208, 210, 239, 243}));
    // Entries 4 and 11 are those that the plug-in Survey replaces. Entry 5, which it tries in
    // vain, must not be in this list.
    EXPECT_EQ(replaceable, (std::vector{4, 11, 44, 47, 234}));
}

static void StartSurveyPlugIn() {
    const RTAtom kind = RTAtomFromString("Module");
    RTRegisterExtensionHandlerByName(kind, &plugInHandler);
    RTExtensionNew(kind, ToWord("SurveyPlugin"));
    RTExtensionMgrInitAllExtensions(nullptr, nullptr, 0);
}

TEST_F(ViewerTest, TheErrorOfAPlugInsItemOrButtonIsAlertedAndLeavesTheViewerIdle) {
    StartSurveyPlugIn();
    // Covers four cases: the menu item and the button, each without and with a document. The item
    // raises kErrorBadParameter, while the C++ exception of the button arrives as kErrorForeign.
    for (bool withDocument : {false, true}) {
        if (withDocument) OpenPages({""});
        for (bool byButton : {false, true}) {
            char text[256];
            UIGetErrorString(byButton ? kErrorForeign : kErrorBadParameter, text, sizeof text);
            byButton ? Click(In(ViewOfType("UIToolBarView"), 15, 15)) : Menu("Stumble");
            EXPECT_EQ(AlertText(), std::string("Survey: ") + text);
            Key("Enter");
            EXPECT_TRUE(UIAppIsIdle());
        }
    }
}

TEST_F(ViewerTest, APlugInSteersTheViewerAndReplacesItsOperations) {
    StartSurveyPlugIn();
    // The first page is red and the second green, so the colour on the screen tells which page is
    // shown.
    OpenPages({"1 0 0 rg 0 0 200 200 re f", "0 1 0 rg 0 0 200 200 re f"});
    Menu("Survey");
    EXPECT_EQ(AlertText(), "Survey: Quillbox 3.0, page 1 at 2, Zoom, greeking 9, Surveyed");
    Key("Enter");
    // The square of 200 units is shown at zoom 2, which gives 400 by 400 pixels, or 160000. The
    // tolerance of 1600 allows for about one row of pixels along each side.
    EXPECT_NEAR(Count(Bounds(ViewOfType("UIPageView")), 0x00FF00), 400 * 400, 4 * 400);

    TakeAlerts();
    // The file is not a PDF, so the viewer itself raises the alert. The signature shows that the
    // replacement also applies to the viewer's own calls.
    OpenFile(Write("text.pdf", "This is none."));
    EXPECT_TRUE(AlertText().starts_with("Survey: ")) << AlertText();
    Key("Enter");

    // The plug-in's CanQuit refuses while a document is open, so the document must still be there
    // afterwards.
    Start(UIAppQuit);
    EXPECT_EQ(UIAppGetNumDocs(), 1);
}
