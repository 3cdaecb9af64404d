// Tests alerts, preferences, the records of dialogs and auxiliary data, together with the shell's servers.
#include "viewer/base/alerts.h"

#include "docmodel/navigation/articles.h"
#include "shell/test_viewer.h"
#include "support/atom.h"
#include "viewer/base/aux_data.h"
#include "viewer/base/calls.h"
#include "viewer/base/dialog_server.h"
#include "viewer/base/preferences.h"
#include "viewer/base/strings.h"
#include "viewer/base/system.h"
#include "viewer/base/texts.h"
#include "viewer/doc/doc.h"

using namespace viewer;
using Texts = std::vector<std::string>;

static std::string TextOfError(RTErrorCode error) {
    char text[256];
    RTGetErrorString(error, text, sizeof text);
    return text;
}

// Four errors give only three alerts, because the silent one is not shown. With kAlertContextNone,
// the text of the error stands alone. The error without a text is shown with that of 0x40000001.
TEST_F(ViewerTest, AnErrorIsShownWithItsContextUnlessItIsSilent) {
    char context[256];
    UISysGetContext(1, context, sizeof context);
    const std::string text = TextOfError(kErrorBadParameter);
    ASSERT_TRUE(context[0] && !text.empty());
    UIAlertError(1, kErrorBadParameter);
    UIAlertError(kAlertContextNone, kErrorBadParameter);
    UIAlertError(1, RTMakeError(kSeveritySilent, 10, 20));
    UIAlertError(kAlertContextPlain, RTMakeError(kSeverityError, 3, 240)); // an error without a text
    // The context text is expected to begin with the placeholder NAME.pdf, whose eight characters
    // are cut off here.
    const std::string sentence =
        // No document is open, so the text names no file.
        "The document" + std::string(context).substr(strlen("NAME.pdf"));
    EXPECT_EQ(TakeAlerts(), (Texts{sentence + text, text, TextOfError(0x40000001)}));
}

TEST_F(ViewerTest, AFaultOfTheFileIsGivenByNumberAndExplainedWithTheOptionKey) {
    const RTErrorCode syntax = RTMakeError(kSeverityContent, 2, 9);
    const std::string numbered = Format(Text(kTextErrorNumber), {109}) + "\n\nCtrl+C copies this command.";
    UIAlertError(kAlertContextNone, syntax);
    EXPECT_EQ(TakeAlerts(), Texts{numbered});
    Hold("Ctrl");
    // The alert is opened through Start, so that the test can go on to read and click it. With
    // Ctrl held, the numbered text comes first and the full explanation follows in a second alert.
    Start([&] { UIAlertError(kAlertContextNone, syntax); });
    for (const std::string& text : {numbered, TextOfError(syntax)}) {
        EXPECT_EQ(AlertText(), text);
        ClickControl(1);
    }
    Release("Ctrl");
    EXPECT_FALSE(Dialog());
}

// The first %s receives the whole argument in quotes, and the percent signs in it are not
// interpreted again. The second %s and the %n find no argument and print nothing, which leaves "no
// ." at the end. The name of 120 letters is shortened to its first 57 and last 40 with three dots
// between, 100 characters in all.
TEST_F(ViewerTest, TextsFromOutsideAreNeitherFormatsNorOfAnyLength) {
    UIAlertNoteCodeAndString(RTRegisterErrorString(kSeverityError, "No %s, no %s%n."), "%s%s%n");
    UIAlertMissing(kTextNoActionHandler, RTAtomFromString(std::string(120, 'x').c_str()));
    EXPECT_EQ(TakeAlerts(), (Texts{"No \"%s%s%n\", no .",
                                   Format(Text(kTextNoActionHandler), {'"' + std::string(57, 'x') + "..." +
                                                                       std::string(40, 'x') + '"'})}));
}

TEST_F(ViewerTest, AConfirmationTellsTheButton) {
    EXPECT_TRUE(UIAlertConfirm("Go on?"));
    Answer("Esc");
    EXPECT_FALSE(UIAlertConfirm("Go on?"));
}

// The first cases show the widths: a byte keeps the low 8 bits, a flag reads back unsigned and a
// short reads back with its sign. The indexes 5 and 55 are gaps in UIAppPrefIndex, 67 is the first
// one past the record, and 255 is the largest possible.
TEST_F(ViewerTest, APreferenceHoldsWhatItsFieldHasRoomFor) {
    const struct {
        int index;
        RTWord set, read;
    } cases[] = {
        {kPrefDefaultZoomType, 0x102, 2},
        {kPrefWholeWords, -1, 0xFFFF},
        {kPrefDefaultOverviewType, 0xFFFF, -1},
        {kPrefMaxThreadZoom, 0x12345678, 0x12345678},
        {kPrefThumbViewScale, 0x100, 0x100},
        {kPrefReadOnly1, 7, 1024},
        {5, 7, 0},
        {55, 7, 0},
        {67, 7, 0},
        {255, 7, 0},
    };
    for (const auto& c : cases) {
        UIAppSetPreference(c.index, c.set);
        EXPECT_EQ(UIAppGetPreference(c.index), c.read) << c.index;
    }
}

TEST_F(ViewerTest, APreferenceKeepsItsOwnCopyOfAText) {
    for (UIAppPrefIndex index : {kPrefNoteLabel, kPrefDefaultFitType, kPrefNoteFontName, kPrefRecentFile4}) {
        // The string passed here is gone at the end of the statement, so the record needs its own
        // copy.
        UIAppSetPreference(index, ToWord(std::string(100, 'x').c_str()));
        // The new value points into the stored text itself, at its middle. This fails if the old
        // text is released before the new one is copied.
        UIAppSetPreference(index, ToWord(PrefText(index) + 50));
        EXPECT_EQ(PrefText(index), std::string(50, 'x'));
        UIAppSetPreference(index, 0);
        // Null clears each of these texts except the font name, which keeps its 50 letters.
        EXPECT_EQ(PrefText(index) != nullptr, index == kPrefNoteFontName);
    }
}

TEST_F(ViewerTest, ThePropertiesOfAnArticleAreCutToTheirLimit) {
    Objects objects = Pages({""}, "/Threads [3 0 R]", "/B [4 0 R]");
    objects.push_back({3, "<</F 4 0 R /I <</Title (" + std::string(300, 't') + ") /Author (Me)>> >>"});
    // The article has a single bead, which is its own next and previous one.
    objects.push_back({4, "<</T 3 0 R /N 4 0 R /V 4 0 R /P 10 0 R /R [0 0 9 9]>>"});
    UIThreadPropsRec record;
    UIDlgFillThreadPropsFromThread(&record, PDDocGetThread(UIDocGetPDDoc(Open(objects)), 0));
    // The title of 300 letters is cut to 260, and the missing subject becomes an empty text, not
    // null.
    EXPECT_EQ((Texts{record.title, record.author, record.subject}), (Texts{std::string(260, 't'), "Me", ""}));
    UIDlgDisposeThreadPropFields(&record);
    EXPECT_EQ(record.title, nullptr);
}

// The two handlers accept different lengths, so the result of a call tells which of them was
// asked. While the first is registered, the second can neither join it nor be removed. Once the
// first is gone, the same type is free for the second.
TEST_F(ViewerTest, AuxiliaryDataGoesToTheFirstHandlerOfItsType) {
    UIAuxDataHandler first = {
        .perform = [](RTAtom, void*, int32_t length, UIDoc*) -> RTBool { return length == 1; }};
    UIAuxDataHandler second = {
        .perform = [](RTAtom, void*, int32_t length, UIDoc*) -> RTBool { return length == 2; }};
    const RTAtom type = RTAtomFromString("Sample");
    EXPECT_FALSE(UIDocSendAuxData(nullptr, type, nullptr, 1));
    EXPECT_TRUE(UIRegisterAuxDataHandler(nullptr, type, &first));
    EXPECT_FALSE(UIRegisterAuxDataHandler(nullptr, type, &second));
    EXPECT_FALSE(UIUnregisterAuxDataHandler(nullptr, type, &second));
    EXPECT_TRUE(UIDocSendAuxData(nullptr, type, nullptr, 1));
    EXPECT_TRUE(UIUnregisterAuxDataHandler(nullptr, type, &first));
    EXPECT_FALSE(UIHasAuxDataHandler(type));
    EXPECT_TRUE(UIRegisterAuxDataHandler(nullptr, type, &second));
    EXPECT_TRUE(UIDocSendAuxData(nullptr, type, nullptr, 2));
}
