// Tests performing chains of actions.
#include "viewer/app/app.h"

#include "docmodel/navigation/actions.h"
#include "objects/containers.h"
#include "objects/document.h"
#include "shell/test_viewer.h"
#include "support/atom.h"
#include "support/extensions/extension.h"
#include "support/notifications.h"
#include "viewer/annots/action_handler.h"
#include "viewer/base/cause.h"
#include "viewer/base/preferences.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

namespace {

// Global because the handler and the listeners are plain functions without captures, which cannot
// reach the test object.
std::string performed;

// The handler of the actions of the type "Say". It adds the name in the entry N to `performed`. The names
// "Fail" and "Close" also do what they say.
void Say(RTWord, PDAction action, UIDoc* doc) {
    const std::string name = LumNameString(LumDictGet(action, atom::N));
    performed += name;
    if (name == "Fail") Raise(kErrorBadParameter);
    if (name == "Close") UIDocClose(doc, true);
}

std::string Saying(const std::string& name, const std::string& next = "null") {
    return "<</S /Say /N /" + name + " /Next " + next + ">>";
}

class ActionTest : public ViewerTest {
protected:
    void SetUp() override {
        ViewerTest::SetUp();
        static const UIActionHandlerProcs procs = {.perform = Say};
        UIAppRegisterActionHandler(&procs, 0, "Say", "Say a word");
    }

    // Opens a document with `actions` as its objects from number 100 on, and returns the first of them.
    PDAction Load(const std::vector<std::string>& actions) {
        // The entry A of the catalog refers to object 100, which makes the first action reachable
        // from the root.
        Objects objects = Pages({"", ""}, "/A 100 0 R");
        for (size_t i = 0; i < actions.size(); i++) objects.push_back({100 + int(i), actions[i]});
        doc = Open(objects);
        return LumDictGet(LumDocGetRoot(PDDocGetLumDoc(UIDocGetPDDoc(doc))), atom::A);
    }

    RTErrorCode Perform(const std::vector<std::string>& actions) {
        const PDAction action = Load(actions);
        // Cleared after loading, so that only the chain itself is recorded.
        performed.clear();
        // Makes the chain count as caused by the user while it runs. Without it,
        // TellOfMissingHandler would show no alert.
        const viewer::ByUser cause;
        return RTTry([&] { UIDocPerformAction(doc, action); });
    }

    UIDoc* doc = nullptr;
};

} // namespace

TEST_F(ActionTest, AChainRunsInOrderUntilSomethingStopsIt) {
    // A nested array runs where it stands, after the Next of the entry before it, hence "abcde".
    // Object 101 may occur twice side by side ("abb"), since a ring is only an object that occurs
    // again on its own path. The number 5 ends a chain after "ab". Closing the document is an
    // error only if another action is due: Close before b gives kErrorBadAction, while "aClose"
    // ends with 0.
    const struct {
        std::vector<std::string> objects;
        const char* performed;
        RTErrorCode error;
    } cases[] = {
        {{Saying("a", "[" + Saying("b", Saying("c")) + "[" + Saying("d") + "]" + Saying("e") + "]")},
         "abcde",
         0},
        {{Saying("a", "[101 0 R 101 0 R]"), Saying("b")}, "abb", 0},
        {{"<</Next " + Saying("a") + ">>"}, "a", 0},
        {{"null"}, "", 0},
        {{Saying("Fail", Saying("b"))}, "Fail", kErrorBadParameter},
        {{Saying("a", "[" + Saying("b") + " 5 " + Saying("c") + "]")}, "ab", kErrorBadAction},
        {{Saying("a", "100 0 R")}, "a", kErrorBadAction},
        {{Saying("a", "101 0 R"), Saying("b", "[" + Saying("c", "100 0 R") + "]")}, "abc", kErrorBadAction},
        {{Saying("a", "101 0 R"), "[101 0 R]"}, "a", kErrorBadAction},
        {{Saying("Close", "[" + Saying("b") + "]")}, "Close", kErrorBadAction},
        {{Saying("a", Saying("Close"))}, "aClose", 0},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(Perform(c.objects), c.error) << c.objects[0];
        EXPECT_EQ(performed, c.performed) << c.objects[0];
    }
}

TEST_F(ActionTest, ATreeThatDoublesAtEveryStepComesToAnEnd) {
    std::vector<std::string> objects;
    // Objects 100 to 128 each name the next one twice, so z in object 129 would be reached 2^29
    // times. Its nesting of 29 is within the limit of 32, which leaves the limit of 1000 steps to
    // end the chain. Arrays count as steps too, so fewer than 1000 letters are added.
    for (int number = 101; number < 130; number++) {
        const std::string next = std::to_string(number) + " 0 R ";
        objects.push_back(Saying("a", "[" + next + next + "]"));
    }
    objects.push_back(Saying("z"));
    EXPECT_EQ(Perform(objects), kErrorBadAction);
    EXPECT_LE(performed.size(), 1000u);
}

TEST_F(ActionTest, AnArrayAloneIsADestination) {
    EXPECT_EQ(Perform({"[12 0 R /Fit]"}), 0u);
    // Object 12 is the second page, and page numbers start at 0.
    EXPECT_EQ(UIPageViewGetPageNum(UIDocGetPageView(doc)), 1);
}

TEST_F(ActionTest, ListenersHearOfEveryActionEvenWithoutAHandler) {
    auto will = [](UIDoc*, LumObj, RTWord) { performed += "<"; };
    auto did = [](UIDoc*, LumObj, RTErrorCode error, RTWord) { performed += error ? "!>" : ">"; };
    UIExtensionMgrRegisterNotification(kUIDocWillPerformAction, gRTExtension,
                                       UIListener<kUIDocWillPerformAction>(will), 0);
    UIExtensionMgrRegisterNotification(kUIDocDidPerformAction, gRTExtension,
                                       UIListener<kUIDocDidPerformAction>(did), 0);
    Perform({"<</S /Unheard /Next " + Saying("Fail") + ">>"});
    // Unheard has no handler but ends without an error, so the chain goes on to Fail, whose error
    // reaches the second listener.
    EXPECT_EQ(performed, "<><Fail!>");
    EXPECT_NE(TakeAlerts().at(0).find("Unheard"), std::string::npos);
}

TEST_F(ActionTest, ANewHandlerTakesThePlaceOfTheOldOne) {
    // It has no perform procedure, so the action succeeds and does nothing.
    static const UIActionHandlerProcs nothing;
    UIAppRegisterActionHandler(&nothing, 0, "Say", "Say nothing");
    EXPECT_EQ(UIAppGetActionTypeByUIName("Say a word"), kNoAtom);
    EXPECT_EQ(UIAppGetActionTypeByUIName("Say nothing"), RTAtomFromString("Say"));
    EXPECT_EQ(Perform({Saying("a")}), 0u);
    EXPECT_EQ(performed, "");
}

TEST_F(ActionTest, TheActionOverrulesThePreferenceForOpeningInPlaceAndTheOptionKeyBoth) {
    // NewWindow decides if it is a boolean. If it is absent or the number 1, or if the action is
    // no dictionary, the preference counts. The pressed key then reverses the result, whichever of
    // the two it came from.
    const struct {
        const char* action;
        bool preferred, inPlace;
    } cases[] = {
        {"<</S /GoToR>>", true, true},
        {"<</S /GoToR /NewWindow 1>>", false, false},
        {"<</S /GoToR /NewWindow true>>", true, false},
        {"<</S /GoToR /NewWindow false>>", false, true},
        {"(name)", true, true},
    };
    for (const auto& c : cases) {
        const PDAction action = Load({c.action});
        UIAppSetPreference(kPrefOpenInPlace, c.preferred);
        EXPECT_EQ(UIAppGetOpenInPlacePref(action), c.inPlace) << c.action;
        Hold("Ctrl");
        EXPECT_EQ(UIAppGetOpenInPlacePref(action), !c.inPlace) << c.action;
        Release("Ctrl");
    }
}
