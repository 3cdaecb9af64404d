/*
 * Posts messages to the viewer's frame and then calls the cancel functions directly. The results
 * therefore depend on what is waiting in the queue, and the order of the posts matters. The tests
 * also check what each call leaves behind, in the queue or in the dialog.
 */
#include "shell/dialogs/cancel.h"

#include "platform/windows/message.h"
#include "shell/dialogs/page_progress.h"
#include "shell/dialogs/test_dialogs.h"

namespace {

void PostKey(uint16_t key, bool released) {
    WinPostMsg(TestViewer::Frame(), WM_CHAR, KC_VIRTUALKEY | (released ? KC_KEYUP : 0), Words(0, key));
}

TEST_F(DialogTest, OnlyTheReleaseOfEscapeCancelsAndOtherKeysAreKept) {
    PostKey(VK_ENTER, true);
    PostKey(VK_ESC, false);
    // This call removes both the release of Enter and the press of Esc, and finds nothing that
    // cancels.
    EXPECT_FALSE(WIN_EscapeOnlyCancelProc(0));
    PostKey(VK_ESC, true);
    PostKey(VK_PAGEDOWN, false);
    EXPECT_TRUE(WIN_EscapeOnlyCancelProc(0));
    // The press of Page Down is now first in the queue. It ends the search but stays there.
    EXPECT_FALSE(WIN_EscapeOnlyCancelProc(0));
    QMSG message;
    EXPECT_TRUE(WinPeekMsg(&message, 0, WM_CHAR, WM_CHAR, PM_REMOVE));
}

TEST_F(DialogTest, TheWishToEndTheProgramCancelsAndIsKept) {
    WinPostMsg(TestViewer::Frame(), WM_CLOSE, 0, 0);
    EXPECT_TRUE(WIN_EscapeOnlyCancelProc(0));
    QMSG message;
    EXPECT_TRUE(WinPeekMsg(&message, 0, WM_CLOSE, WM_CLOSE, PM_REMOVE));
    EXPECT_FALSE(WIN_EscapeOnlyCancelProc(0));
}

TEST_F(DialogTest, KeysThatLeaveThePageCancelWorkWithADialog) {
    const struct {
        uint16_t key;
        bool shift, cancels;
    } cases[] = {
        {VK_END, false, true}, {VK_LEFT, false, true}, {VK_LEFT, true, false}, {VK_F3, false, false}};
    for (const auto& each : cases) {
        if (each.shift) Hold("Shift");
        shell::PageProgressWindow window;
        PostKey(each.key, true);
        EXPECT_EQ(WIN_EscapeAndClickCancelProc(WordOf(&window)), each.cancels) << each.key;
        // The first call took the key, so a second true can come only from the state of the
        // dialog.
        EXPECT_EQ(WIN_EscapeAndClickCancelProc(WordOf(&window)), each.cancels) << "it stays canceled";
        if (each.shift) Release("Shift");
    }
}

} // namespace
