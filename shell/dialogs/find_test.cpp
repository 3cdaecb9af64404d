/*
 * Drives the Find dialog with keys and clicks, and judges each search by the page that the view
 * shows afterwards. The fixture's five pages differ in case, word length and letters, so the page
 * number tells which options took effect. Page numbers start at 0.
 */
#include "platform/control/files/shown_names.h"
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/message.h"
#include "shell/dialogs/test_dialogs.h"
#include "shell/preferences_file.h"
#include "viewer/doc/doc.h"
#include "viewer/page/page_view.h"

namespace {

constexpr uint32_t kText = 255, kWholeWords = 256, kMatchCase = 258, kBackwards = 374;

class FindTest : public DialogTest {
protected:
    void SetUp() override {
        DialogTest::SetUp();
        std::vector<std::string> pages;
        for (const char* text : {"start", "Catalog", "cat", "Cat", "Gr\\373e"})
            pages.push_back(std::string("BT /F 12 Tf 20 100 Td (") + text + ") Tj ET");
        doc = OpenPages(pages);
    }
    int Page() { return UIPageViewGetPageNum(UIDocGetPageView(doc)); }

    UIDoc* doc;
};

TEST_F(FindTest, TheOptionsChooseTheHitAndAreOfferedAgain) {
    Key("Ctrl+f");
    EXPECT_FALSE(Enabled(DID_OK));
    Type("Cat");
    ClickControl(kWholeWords);
    ClickControl(kMatchCase);
    Key("Enter");
    // Page 1 has no whole word "Cat" and page 2 differs in case, so page 3 is the first hit.
    EXPECT_EQ(Page(), 3);
    EXPECT_FALSE(Dialog());

    Key("Ctrl+f");
    EXPECT_EQ(Shown(kText) + ", " + Shown(DID_OK), "Cat, Find Again");
    EXPECT_TRUE(Checked(kWholeWords) && Checked(kMatchCase));
    Type("catal");
    EXPECT_EQ(Shown(DID_OK), "Find");
    // Clears the two options that were kept and sets the backward search, which goes from page 3
    // back to "Catalog".
    for (uint32_t box : {kWholeWords, kMatchCase, kBackwards}) ClickControl(box);
    Key("Enter");
    EXPECT_EQ(Page(), 1);
}

TEST_F(FindTest, LettersBeyondAsciiAreFound) {
    Key("Ctrl+f");
    Type("Grße");
    Key("Enter");
    EXPECT_EQ(Page(), 4) << AlertText();
}

TEST_F(FindTest, ANameThatWasCopiedFromANoteIsFound) {
    platform::PutClipboardText(platform::Spelled(platform::TextShownAs("Čat")));
    Key("Ctrl+f");
    Key("Ctrl+v");
    Key("Enter");
    EXPECT_EQ(Page(), 1) << AlertText();
}

TEST_F(FindTest, ADialogThatStaysOpenFindsOneHitAfterTheOther) {
    // The terminator of the literal is the fourth byte of the number 0.
    UILPrefSetData("HideFindDialog", "\0\0\0", 4);
    Quit();
    // Starts the viewer again with the new setting, and replaces `doc`, which belonged to the old
    // run.
    SetUp();
    Key("Ctrl+f");
    Type("cat");
    for (int page : {1, 2, 3}) {
        Key("Enter");
        EXPECT_EQ(Page(), page);
    }
    const HWND first = Dialog();
    ASSERT_TRUE(first);
    Key("Enter");
    EXPECT_FALSE(AlertText().empty());
    // Cancels the dialog while its search still waits for an answer to the alert. Enter then gives
    // the answer.
    Start([first] { WinSendMsg(first, WM_COMMAND, DID_CANCEL, 0); });
    Key("Enter");
    EXPECT_FALSE(WinIsWindow(first));
}

} // namespace
