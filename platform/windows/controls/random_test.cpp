// Sends random input to all kinds of controls. The sanitizers find the errors. PM_ROUNDS sets the number of
// actions.
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/frames/menu.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/controls/test_controls.h"

#include <random>

using platform::DialogItem;

namespace {

// Procedure and the test rely on these numbers: 12, 13 and 21 get items, 22 gets columns and
// records, 3 opens a box, and 32 can destroy the dialog.
constexpr char kEverything[] = R"(
dialog "Everything" sizable
  row
    column
      text "~Text"
      entry 10 "some text"
      entry 11 "secret" password
      combo 12 "combo"
      choice 13
      spin 14
      hscroll 15
    column
      edit 20 "one\ntwo three" lines 3
      list 21 extended lines 3
      container 22 lines 3
    column
      radio 30 "~A"
      radio 31 "~B"
      check3 32 "~C"
      notebook 33
      colors 34
  buttons
    button 1 "OK" default
    button 2 "Cancel"
    button 3 "~Box"
)";

// Counts the message boxes that are open. Each runs its own message loop, in which Procedure can
// be called again before WinMessageBox returns. The limit of 3 keeps this nesting, and so the
// stack, small.
int depth = 0;

MRESULT Procedure(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_INITDLG) {
        for (uint32_t id : {12, 13, 21})
            for (const char* text : {"one", "two", "three", "four", "five", "six", "seven"})
                DialogItem(dialog, id).Append(text);
        const CONTAINERCOLUMN columns[] = {{"A", DT_LEFT}, {"B", DT_RIGHT}};
        const char* const record[] = {"left", "right"};
        DialogItem(dialog, 22).Send(CM_SETCOLUMNS, WordOf(columns), 2);
        for (int i = 0; i < 9; i++) DialogItem(dialog, 22).Send(CM_INSERTRECORD, LIT_END, WordOf(record));
    }
    if (message == WM_COMMAND && LowWord(mp1) == 3 && depth < 3) {
        depth++;
        WinMessageBox(HWND_DESKTOP, dialog, "A box over the dialog", "Box", 1, MB_YESNO | MB_QUERY);
        depth--;
        return 0;
    }
    // An owner may destroy the dialog while it handles a notification.
    if (message == WM_CONTROL && LowWord(mp1) == 32 && HighWord(mp1) == 2) return WinDestroyWindow(dialog);
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

void DoSomething(std::mt19937& random) {
    // Returns a number from 0 to `count` - 1, so `count` must be positive.
    auto pick = [&](int count) { return int(random() % uint32_t(count)); };
    constexpr uint16_t keys[] = {VK_TAB,       VK_BACKTAB, VK_UP,     VK_DOWN,   VK_LEFT,   VK_RIGHT,
                                 VK_HOME,      VK_END,     VK_PAGEUP, VK_DELETE, VK_ESC,    VK_SPACE,
                                 VK_BACKSPACE, VK_NEWLINE, VK_F10,    VK_F4,     VK_INSERT, VK_PAGEDOWN};
    constexpr uint16_t modifiers[] = {VK_SHIFT, VK_CTRL, VK_ALT};
    switch (pick(10)) {
    case 0:
    case 1:
    case 2: platform::PointerMoved(pick(640), pick(480)); break;
    case 3: platform::ButtonChanged(1, true); break;
    case 4:
    case 5: platform::ButtonChanged(1, false); break;
    case 6: platform::WheelTurned(pick(7) - 3); break;
    // Modifiers are released twice as often as pressed, but one that is down stays down for the
    // following actions. This is how combinations with other keys arise.
    case 7: platform::KeyChanged(modifiers[pick(3)], 0, pick(3) == 0, false); break;
    case 8: platform::KeyChanged(0, uint16_t('a' + pick(26)), true, false); break;
    case 9: {
        uint16_t key = keys[pick(int(std::size(keys)))];
        platform::KeyChanged(key, 0, true, false);
        platform::KeyChanged(key, 0, false, false);
    }
    }
    if (pick(20) == 0) platform::Wait(platform::UntilQuestionsTakeInput());
    if (pick(50) == 0) platform::ButtonChanged(2, true), platform::ButtonChanged(2, false); // context menus
}

} // namespace

class RandomInput : public ControlTest {};

TEST_F(RandomInput, NeverBreaksADialog) {
    const char* rounds = getenv("PM_ROUNDS");
    // The input comes from a timer, so that it continues while a dialog runs its own message loop.
    static int left;
    left = rounds ? atoi(rounds) : 2000;
    // The number of actions is also the seed, so the same PM_ROUNDS starts the same random
    // sequence, and another value starts a different one. Both variables are static because a
    // window procedure cannot be a lambda with captures.
    static std::mt19937 random{uint32_t(left)};
    WinSubclassWindow(owner, [](HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) -> MRESULT {
        if (message == WM_TIMER && left > 0) {
            // An action may run a message loop that handles this timer again. If the inner call
            // brings `left` to 0, the outer one still subtracts 1, so the conditions must also
            // accept negative values.
            for (int i = 0; i < 8 && left > 0; i++, left--) DoSomething(random);
            // Ends the message loop of the dialog even if no input has closed it. Otherwise
            // WinProcessDlg would wait forever, since no more input comes.
            if (left <= 0) WinPostQueueMsg(HMQ(WinQueryWindowULong(window, QWL_HMQ)), WM_QUIT, 0, 0);
        }
        return WinDefWindowProc(window, message, mp1, mp2);
    });
    WinStartTimer(owner, 1, 1);
    int dialogs = 0;
    while (left > 0) {
        HWND dialog = WinCreateDlg(HWND_DESKTOP, owner, Procedure, kEverything, nullptr);
        ASSERT_NE(dialog, 0u);
        WinProcessDlg(dialog);
        // Procedure may have destroyed the dialog already.
        if (WinIsWindow(dialog)) WinDestroyWindow(dialog);
        dialogs++;
    }
    // The final WM_QUIT ends only the last dialog, so a second one shows that the random input
    // itself closed a dialog.
    EXPECT_GT(dialogs, 1);
    // Keys and buttons may still be down after the last action, and would affect whatever runs
    // next.
    for (uint16_t key : {VK_SHIFT, VK_CTRL, VK_ALT}) platform::KeyChanged(key, 0, false, false);
    platform::ButtonChanged(1, false);
    // A modal dialog disables its owner, which must be usable again no matter how the dialog
    // ended.
    EXPECT_TRUE(WinIsWindowEnabled(owner));
    Pump();
}
