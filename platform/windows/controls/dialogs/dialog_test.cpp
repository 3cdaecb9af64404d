/*
 * Opens dialogs, message boxes and the file and color dialogs, and works them with simulated keys
 * and mouse clicks. A modal call blocks until its dialog is closed, so a test first puts an action
 * into `acts`. A timer of the owner window then hands the front action to the active dialog from
 * inside that dialog's message loop, and this action or a later one has to close the dialog before
 * the call returns. `acts` and `told` are shared by the tests and are emptied before each one.
 */
#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/color_dialog.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/dialogs/file_dialog.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/controls/look.h"
#include "platform/windows/controls/test_controls.h"

#include "platform/control/files/drives.h"

#include <filesystem>
#include <fstream>
#include <functional>

using platform::DialogItem;

namespace {

constexpr char kText[] = R"(
dialog 9 "Print"
  grid 2
    text "~Name:"
    entry 10 "abc"
    text "Cop~ies:"
    spin 11
  group "Pages"
    radio 20 "~All" checked
    radio 21 "~Current"
    radio 22 "~Range" disabled
  group "Further"
    check 30 "~Shrink"
    radio 31 "Other group"
  buttons
    button 1 "OK" default
    button 2 "Cancel"
    button 3 "~More"
)";

// The actions of the simulated user. Each open dialog gets the next one.
std::vector<std::function<void(HWND)>> acts;
// The notifications seen by Procedure as "id:code ", for example "30:1 " for a click on the check
// box 30.
std::string told;

} // namespace

class Dialogs : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        // Both outlive a test, so an action left over from a failed one would otherwise run in the
        // next.
        acts.clear(), told.clear();
        // A timer runs the actions even in the message loop of a dialog.
        before_ = WinSubclassWindow(owner, Act);
        WinStartTimer(owner, 9, 2);
    }
    // Opens a dialog, lets `act` work in it and returns the answer. The action is queued first
    // because WinProcessDlg returns only after the dialog is dismissed; an action that does not
    // lead to this leaves the test waiting. The dismissed dialog is merely hidden, so it is
    // destroyed here.
    static uint32_t Run(const char* text, std::function<void(HWND)> act) {
        acts.push_back(std::move(act));
        HWND dialog = WinCreateDlg(HWND_DESKTOP, owner, Procedure, text, nullptr);
        uint32_t answer = WinProcessDlg(dialog);
        WinDestroyWindow(dialog);
        return answer;
    }
    static MRESULT Procedure(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
        if (message == WM_CONTROL)
            told += std::to_string(LowWord(mp1)) + ":" + std::to_string(HighWord(mp1)) + " ";
        return WinDefDlgProc(dialog, message, mp1, mp2);
    }
    static uint32_t FocusId() { return uint32_t(WinQueryWindowULong(WinQueryFocus(), QWL_ID)); }

private:
    // Replaces the owner's window procedure. A tick of the timer runs the front action if a window
    // other than the owner is active and the running action is not already at work in it.
    // Otherwise the tick goes on to the earlier procedure, and a later one tries again.
    static MRESULT Act(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
        HWND active = WinQueryActiveWindow();
        // While an action runs, the next one is run only in another dialog, which the first action has
        // opened.
        static HWND actedOn = 0;
        if (message == WM_TIMER && !acts.empty() && active && active != window && active != actedOn) {
            auto act = acts.front();
            // Removed before it runs, because an action may open another dialog, whose loop
            // delivers ticks to this procedure again and must get the next action.
            acts.erase(acts.begin());
            // Actions can nest: while one works in a file dialog, another may answer a message box
            // above it. The outer dialog is put back afterwards, so that it gets no second action
            // until its own one ends.
            const HWND outer = std::exchange(actedOn, active);
            act(active);
            actedOn = outer;
            return 0;
        }
        return before_(window, message, mp1, mp2);
    }
    inline static PFNWP before_;
};

TEST_F(Dialogs, AreWalkedThroughAndAnsweredByKeyboard) {
    uint32_t answer = Run(kText, [](HWND dialog) {
        EXPECT_FALSE(WinIsWindowEnabled(owner));
        const HWND other =
            WinCreateWindow(HWND_DESKTOP, "Recorder", "", WS_VISIBLE, 0, 0, 9, 9, 0, HWND_TOP, 1);
        WinSetActiveWindow(other);
        // The owner is disabled while the dialog is open, so activating it has to lead back to the
        // dialog.
        WinSetActiveWindow(owner); // as the window list does it
        EXPECT_EQ(WinQueryActiveWindow(), dialog);
        WinDestroyWindow(other);
        std::string walk;
        // Each id is noted before Tab is pressed, so eight presses list eight stops and end on the
        // first again. The radio buttons 20 to 22 count as one stop, at the checked one.
        for (int i = 0; i < 8; i++) walk += std::to_string(FocusId()) + " ", Key(VK_TAB, {}, '\t');
        EXPECT_EQ(walk, "10 28673 20 30 31 1 2 3 "); // 28673: the field of the spin button
        EXPECT_EQ(FocusId(), 10u);
        Key(VK_BACKTAB, {VK_SHIFT}, '\t');
        EXPECT_EQ(FocusId(), 3u);

        Letter('c', {VK_ALT}); // marks this radio button instead of "All"
        EXPECT_TRUE(DialogItem(dialog, 21).Checked());
        EXPECT_FALSE(DialogItem(dialog, 20).Checked());
        Key(VK_DOWN); // skips the disabled radio button
        EXPECT_TRUE(DialogItem(dialog, 20).Checked());
        EXPECT_EQ(FocusId(), 20u);
        told.clear();
        // The focus is on a radio button here, so the bare letter marks the check box 30, and the
        // space bar then clears it. Each of the two is told as 30:1.
        Letter('s'); // without Alt where the user cannot type
        EXPECT_TRUE(DialogItem(dialog, 30).Checked());
        Key(VK_SPACE, {}, ' ');
        EXPECT_FALSE(DialogItem(dialog, 30).Checked());
        EXPECT_EQ(told, "30:1 30:1 ");
        // Alt+N goes to the field behind the label "~Name:" and selects its text "abc". There the
        // same letter s is typed and no longer acts on the check box.
        Letter('n', {VK_ALT});
        Type("s");
        EXPECT_EQ(DialogItem(dialog, 10).Text(), "s"); // replaces the selected text
        Key(VK_NEWLINE, {}, '\r');
    });
    EXPECT_EQ(answer, uint32_t(DID_OK));
    EXPECT_TRUE(WinIsWindowEnabled(owner));
    EXPECT_EQ(WinQueryActiveWindow(), owner);
    EXPECT_EQ(Run(kText, [](HWND) { Key(VK_ESC); }), uint32_t(DID_CANCEL));
    EXPECT_EQ(Run("dialog \"\"\n button 9 \"Setup\"\n entry 10\n button 1 \"OK\" default",
                  [](HWND) { Key(VK_NEWLINE, {}, '\r'); }),
              uint32_t(DID_OK)); // not the first button
    EXPECT_EQ(Run(kText, [](HWND) { Letter('m', {VK_ALT}); }), 3u);
    EXPECT_EQ(Run(kText, [](HWND) { Key(VK_F4, {VK_ALT}); }), uint32_t(DID_CANCEL));
    EXPECT_EQ(Run(kText, [](HWND dialog) { Click(WinWindowFromID(dialog, 3), 20, 10); }), 3u);
}

TEST_F(Dialogs, OnASmallScreenTheControlWithTheFocusIsVisible) {
    // 80 check boxes in two columns make 40 rows, which leaves at most 12 pixels for each on a
    // screen 480 pixels high, so the dialog cannot show them all at once.
    std::string large = "dialog \"\"\n grid 2\n";
    for (int i = 0; i < 80; i++)
        large += "  check " + std::to_string(100 + i) + " \"" + std::string(60, 'm') + "\"\n";
    Run(large.c_str(), [](HWND) {
        // One step more than there are check boxes, so that the way from the last one back to the
        // first is covered too.
        for (int i = 0; i < 81; i++) {
            RECTL rect;
            WinQueryWindowRect(WinQueryFocus(), &rect);
            POINTL corners[] = {{rect.xLeft, rect.yBottom}, {rect.xLeft, rect.yTop}};
            WinMapWindowPoints(WinQueryFocus(), HWND_DESKTOP, corners, 2);
            EXPECT_TRUE(corners[0].x >= 0 && corners[0].x < 640 && corners[0].y >= 0 && corners[1].y <= 480)
                << i;
            Key(VK_TAB, {}, '\t');
        }
        Key(VK_ESC);
    });
}

TEST_F(Dialogs, NotebookPagesBelongToTheWalk) {
    Run("dialog \"Book\"\n notebook 33\n buttons\n  button 1 \"OK\" default", [](HWND dialog) {
        HWND book = WinWindowFromID(dialog, 33);
        for (const char* tab : {"~One", "~Two"}) {
            MRESULT page = WinSendMsg(book, BKM_INSERTPAGE, BKA_LAST, WordOf(tab));
            std::string text = "dialog \"\" untitled\n check 50 \"On " + std::string(tab + 1) + "\"";
            HWND inner = WinCreateDlg(book, dialog, nullptr, text.c_str(), nullptr);
            WinSendMsg(book, BKM_SETPAGEWINDOW, page, MPARAM(inner));
        }
        WinSetFocus(book);
        std::string walk;
        for (int i = 0; i < 3; i++) Key(VK_TAB, {}, '\t'), walk += TextOf(WinQueryFocus()) + ", ";
        // The walk goes from the page to the button and ends on the notebook, whose own text is
        // empty.
        EXPECT_EQ(walk, "On One, OK, , ");
        Key(VK_TAB, {}, '\t');
        Key(VK_PAGEDOWN, {VK_CTRL}); // works while the focus is on a page
        Key(VK_TAB, {}, '\t');
        EXPECT_EQ(WinSendMsg(book, BKM_QUERYPAGEID, -1, 0), 2);
        EXPECT_EQ(TextOf(WinQueryFocus()), "On Two");
        Key(VK_F4, {VK_ALT}); // closes the dialog, even while the focus is on a page
    });
}

TEST_F(Dialogs, GrowWithTheirTexts) {
    std::string longer = kText;
    for (const char* word : {"~Name:", "~Shrink", "Cancel", "Pages"})
        longer.replace(longer.find(word), std::string(word).size(),
                       std::string(word) + " in a much longer language");
    for (const std::string& text : {std::string(kText), longer}) {
        HWND dialog = WinCreateDlg(HWND_DESKTOP, owner, nullptr, text.c_str(), nullptr);
        platform::TextSize size(dialog);
        std::vector<RECTL> places;
        for (HWND control = WinQueryWindow(dialog, QW_TOP); control;
             control = WinQueryWindow(control, QW_NEXT)) {
            SWP place;
            WinQueryWindowPos(control, &place);
            std::string shown = platform::WithoutMnemonic(TextOf(control));
            EXPECT_GE(place.cx, size.Width(shown)) << shown;
            EXPECT_GE(place.cy, size.height) << shown;
            RECTL rect = {place.x, place.y, place.x + place.cx, place.y + place.cy}, inside;
            WinQueryWindowRect(dialog, &inside);
            EXPECT_TRUE(rect.xLeft >= 0 && rect.yBottom >= 0 && rect.xRight <= inside.xRight &&
                        rect.yTop <= inside.yTop)
                << shown;
            // Compares the control with those before it, so each pair is checked once. Edges may
            // touch: a control ending at 50 and one starting at 50 do not overlap.
            for (const RECTL& other : places)
                EXPECT_TRUE(rect.xRight <= other.xLeft || other.xRight <= rect.xLeft ||
                            rect.yTop <= other.yBottom || other.yTop <= rect.yBottom)
                    << shown;
            places.push_back(rect);
        }
        WinDestroyWindow(dialog);
    }
}

TEST_F(Dialogs, LoopRunsAgainWhenTheDismissalIsTakenBack) {
    HWND dialog = WinCreateDlg(HWND_DESKTOP, owner, nullptr, kText, nullptr);
    // Two actions serve three runs: the second run finds the dialog still dismissed and returns 7
    // without taking an action, and the third takes the one that answers 8.
    acts = {[](HWND window) { WinDismissDlg(window, 7); }, [](HWND window) { WinDismissDlg(window, 8); }};
    EXPECT_EQ(WinProcessDlg(dialog), 7u);
    EXPECT_FALSE(WinIsWindowVisible(dialog));
    EXPECT_EQ(WinProcessDlg(dialog), 7u); // still dismissed
    WinSetWindowULong(dialog, QWL_FLAGS, WinQueryWindowULong(dialog, QWL_FLAGS) & ~intptr_t(FF_DLGDISMISSED));
    EXPECT_EQ(WinProcessDlg(dialog), 8u);
    WinDestroyWindow(dialog);

    EXPECT_EQ(
        Run(kText,
            [](HWND window) { WinPostQueueMsg(HMQ(WinQueryWindowULong(window, QWL_HMQ)), WM_QUIT, 0, 0); }),
        uint32_t(DID_CANCEL));
    QMSG message;
    // The loop of the dialog ends but leaves WM_QUIT for the loop around it. Taking it out here
    // also keeps it from ending a later loop.
    EXPECT_TRUE(WinPeekMsg(&message, 0, WM_QUIT, WM_QUIT, PM_REMOVE));
}

TEST_F(Dialogs, ButtonsTellClicksAndAreDrawnByTheirOwner) {
    HWND own = Make(WC_BUTTON, "", BS_USERBUTTON, 60, 20, 6);
    Pump();
    EXPECT_EQ(Heard(), "6:3 ");
    MoveTo(own, 10, 10);
    Button(true);
    EXPECT_EQ(WinSendMsg(own, BM_QUERYHILITE, 0, 0), 1);
    MoveTo(owner, 500, 400); // no click, because the button is released elsewhere
    Button(false);
    EXPECT_EQ(Heard().find("6:1"), std::string::npos);
    HWND check = Make(WC_BUTTON, "Three", BS_AUTO3STATE, 90, 20, 7);
    Click(owner, 500, 400); // prevents a double click
    Heard();
    Click(check, 10, 10);
    Click(check, 10, 10);
    // Two clicks lead from 0 over 1 to 2, the third state. The second one follows quickly and is
    // therefore told as a double click (7:2) as well as a click.
    EXPECT_EQ(WinSendMsg(check, BM_QUERYCHECK, 0, 0), 2);
    EXPECT_EQ(Heard(), "7:1 7:2 7:1 ");
    HWND push = Make(WC_BUTTON, "Help", BS_PUSHBUTTON | BS_HELP, 90, 30, 8);
    Click(push, 10, 10);
    WinSendMsg(push, BM_CLICK, 0, 0);
    Pump();
    // With BS_HELP the button posts WM_HELP instead of WM_COMMAND, once for the mouse click and
    // once for BM_CLICK.
    EXPECT_EQ(Heard(), "h8 h8 ");
}

TEST_F(Dialogs, GroundAndFontCanBeChanged) {
    HWND dialog = WinCreateDlg(HWND_DESKTOP, owner, Procedure, kText, nullptr);
    SWP before, after;
    WinQueryWindowPos(dialog, &before);
    // The length 8 counts the 7 characters of "16.Helv" and the null. The larger font must also
    // make the dialog larger in both directions.
    WinSetPresParam(dialog, PP_FONTNAMESIZE, "16.Helv", 8);
    WinQueryWindowPos(dialog, &after);
    EXPECT_GT(after.cx, before.cx);
    EXPECT_GT(after.cy, before.cy);
    uint32_t white = 0xFFFFFF;
    WinSetPresParam(dialog, PP_BACKGROUNDCOLOR, &white, 4);
    WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_MOVE | SWP_SHOW | SWP_ACTIVATE);
    Pump();
    EXPECT_EQ(Pixel(5, 470), white);
    // The replacement fills the ground itself and does not pass the message on, so its color must
    // win over the white set above.
    WinSubclassWindow(dialog, [](HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) -> MRESULT {
        if (message != WM_ERASEBACKGROUND) return Procedure(window, message, mp1, mp2);
        return WinFillRect(HPS(mp1), AddressOf<const RECTL>(mp2), 0x123456);
    });
    WinInvalidateRect(dialog, nullptr, false);
    Pump();
    EXPECT_EQ(Pixel(5, 470), 0x123456u);
    WinDestroyWindow(dialog);
}

TEST_F(Dialogs, MessageBoxesAnswerTheirButtons) {
    // A box with the single button OK answers with it even to Esc. With Yes and No as the choice,
    // MB_DEFBUTTON2 turns the answer to Enter from Yes to No.
    constexpr struct {
        uint32_t style;
        uint16_t key;
        uint32_t answer;
    } kCases[] = {{MB_OK, VK_NEWLINE, MBID_OK},
                  {MB_OK, VK_ESC, MBID_OK},
                  {MB_YESNO, VK_NEWLINE, MBID_YES},
                  {MB_YESNO | MB_DEFBUTTON2, VK_NEWLINE, MBID_NO},
                  {MB_YESNO | MB_DEFBUTTON2, VK_ESC, MBID_NO},
                  {MB_YESNOCANCEL, VK_ESC, MBID_CANCEL},
                  {MB_ENTER | MB_ERROR, VK_NEWLINE, MBID_ENTER}};
    for (const auto& box : kCases) {
        acts.push_back([&](HWND) { Key(box.key, {}, box.key == VK_NEWLINE ? '\r' : 0); });
        EXPECT_EQ(
            WinMessageBox(HWND_DESKTOP, owner, "A \"question\"\nwith two lines?", "Title", 222, box.style),
            box.answer);
    }
    acts.push_back([&](HWND box) {
        EXPECT_EQ(WinQuerySysModalWindow(), box);
        Key(VK_ESC);
    });
    WinMessageBox(HWND_DESKTOP, HWND_DESKTOP, "Close it?", "Title", 1, MB_SYSTEMMODAL | MB_OKCANCEL);
    EXPECT_TRUE(WinIsWindowEnabled(owner));
    EXPECT_EQ(WinQuerySysModalWindow(), 0u);

    // Without a screen, nobody would see the box.
    unsetenv("PM_SCREEN");
    EXPECT_EQ(WinMessageBox(HWND_DESKTOP, HWND_DESKTOP, "Text", nullptr, 1, MB_INFORMATION),
              uint32_t(MBID_ERROR));
    setenv("PM_SCREEN", "640x480", 1);

    // Here the caller chooses the ids of the buttons, so the mnemonic of "~Never" gives 5,
    // whatever its position and though "~Leave" is the default.
    MB2INFO own = {0, 3, MB_QUERY, 0, {{"~Open", 6, 0}, {"~Leave", 7, BS_DEFAULT}, {"~Never", 5, 0}}};
    acts.push_back([](HWND) { Letter('n'); });
    EXPECT_EQ(WinMessageBox2(HWND_DESKTOP, owner, "Open?", nullptr, 300, &own), 5u);

    own = {0, 2, MB_WARNING | MB_NONMODAL, owner, {{"OK", 1, BS_DEFAULT}, {"Cancel", 2, 0}}};
    // A box with MB_NONMODAL returns 0 at once and stays open. The owner hears of the choice later
    // by a WM_COMMAND with the button's id, here 1, and the box is then gone.
    EXPECT_EQ(WinMessageBox2(HWND_DESKTOP, owner, "Wait", nullptr, 300, &own), 0u);
    HWND box = WinQueryActiveWindow();
    EXPECT_NE(box, owner);
    Heard();
    Key(VK_NEWLINE, {}, '\r');
    EXPECT_EQ(Heard(), "c1 ");
    EXPECT_FALSE(WinIsWindow(box));
}

// After a press that came too early, the buttons look disabled for some time. This must end even if they were
// painted for another reason.
TEST_F(Dialogs, TheButtonsOfAQuestionLookUsableAgainAfterALostPress) {
    const HWND question = WinCreateDlg(HWND_DESKTOP, HWND_DESKTOP, WinDefDlgProc,
                                       "dialog \"Title\" question\n  buttons\n    button 1 \"Yes\"\n"
                                       "    button 2 \"No\" default\n",
                                       nullptr);
    const auto lookAfter = [](uint32_t milliseconds) {
        Pump(), platform::Wait(milliseconds), Pump();
        return Screen();
    };
    WinSetWindowPos(question, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ACTIVATE | SWP_ZORDER);
    const std::vector<uint32_t> usable = lookAfter(0);
    // A press right after the box has appeared counts as too early. It does not answer the
    // question but changes the look of the buttons, which has to be as before after a second.
    for (const bool isDown : {true, false}) platform::KeyChanged(0, 'x', isDown, false);
    EXPECT_NE(lookAfter(0), usable);
    EXPECT_EQ(lookAfter(1000), usable);

    WinSetActiveWindow(owner);
    Pump();
    WinSetActiveWindow(question);
    EXPECT_EQ(lookAfter(1000), usable);
    WinDestroyWindow(question);
}

TEST_F(Dialogs, ABoxWithAChoiceIsNotAnsweredByWhatWasMeantForAnotherWindow) {
    const auto press = [](uint16_t key, uint16_t character) {
        platform::KeyChanged(key, character, true, false);
        platform::KeyChanged(key, character, false, false);
        Pump();
    };
    for (const uint32_t style : {MB_OK, MB_OKCANCEL}) {
        bool isOpen = false;
        acts.push_back([&](HWND box) {
            Pump();
            const std::vector<uint32_t> before = Screen();
            press(VK_NEWLINE, '\r');
            isOpen = WinIsWindowVisible(box);
            // MB_OK offers no choice, so the early Enter closes it and nothing is left to check.
            // MB_OKCANCEL stays open and is closed by the Enter of the next lines.
            if (!isOpen) return;
            EXPECT_NE(Screen(), before); // the buttons look disabled
            Key(VK_NEWLINE, {}, '\r');
        });
        EXPECT_EQ(WinMessageBox(HWND_DESKTOP, owner, "Delete it?", "Title", 1, style), MBID_OK);
        EXPECT_EQ(isOpen, style == MB_OKCANCEL);
    }
}

TEST_F(Dialogs, FileDialogWalksTheDrives) {
    std::string root = std::filesystem::temp_directory_path() / ("files" + std::to_string(getpid()));
    std::filesystem::create_directories(root + "/inner");
    std::ofstream(root + "/inner/letter.pdf") << "x";
    std::ofstream(root + "/inner/notes.txt") << "x";
    platform::MapDrive('T', {root});
    auto ask = [](uint32_t kind, const char* first, std::function<void(HWND)> act) {
        FILEDLG record = {sizeof(FILEDLG), FDS_CENTER | kind, 0,  "Title", "~Take",
                          nullptr,         nullptr,           "", 0,       0};
        // copy_n leaves out the null, which the zeroed rest of the array provides. `first` must
        // therefore be shorter than szFullFile.
        std::copy_n(first, std::string(first).size(), record.szFullFile);
        // At the front, because `acts` may already hold the actions for the boxes and steps that
        // follow this one.
        acts.insert(acts.begin(), std::move(act));
        EXPECT_TRUE(WinFileDlg(HWND_DESKTOP, owner, &record));
        return record.lReturn == DID_OK ? std::string(record.szFullFile) : "none";
    };
    auto type = [](const char* name) {
        Letter('a', {VK_CTRL});
        Type(name);
        Key(VK_NEWLINE, {}, '\r');
    };
    EXPECT_EQ(ask(FDS_OPEN_DIALOG, "T:\\*.pdf",
                  [](HWND dialog) {
                      HWND list = WinWindowFromID(dialog, 104);
                      WinSetFocus(list);
                      Key(VK_HOME);
                      Key(VK_NEWLINE, {}, '\r'); // opens the only folder
                      EXPECT_EQ(WinSendMsg(list, LM_QUERYITEMCOUNT, 0, 0), 1);
                      Key(VK_HOME);
                      Key(VK_NEWLINE, {}, '\r');
                  }),
              "T:\\inner\\letter.pdf");
    for (const char* name : {"Z.pdf", "b10.pdf", "B9.pdf", "a.pdf"}) std::ofstream(root + '/' + name) << "x";
    ask(FDS_OPEN_DIALOG, "T:\\*.pdf", [](HWND dialog) {
        std::string names;
        for (int i = 0; i < 5; i++) {
            char name[20];
            WinSendMsg(WinWindowFromID(dialog, 104), LM_QUERYITEMTEXT, Words(i, sizeof name), WordOf(name));
            names += std::string(name) + ' ';
        }
        // Folders come first. Files are sorted without regard to case and by the value of their
        // numbers, so B9 stands before b10 although '1' comes before '9'.
        EXPECT_EQ(names, "inner\\ a.pdf B9.pdf b10.pdf Z.pdf ");
        Key(VK_ESC);
    });
    // If the file does not exist, the dialog remains open.
    acts = {[](HWND) { Key(VK_NEWLINE, {}, '\r'); }, [&](HWND) { type("..\\inner\\notes.txt"); }};
    // Three actions in turn: a missing name brings up a message, Enter closes it, and the dialog
    // then takes a path relative to its folder, from T:\inner up to the root and down again.
    EXPECT_EQ(ask(FDS_OPEN_DIALOG, "T:\\inner\\*.*", [&](HWND) { type("missing.txt"); }),
              "T:\\inner\\notes.txt");
    acts = {[](HWND) { Letter('n'); }, [&](HWND) { type("new.txt"); }};
    EXPECT_EQ(ask(FDS_SAVEAS_DIALOG, "T:\\inner\\notes.txt", [&](HWND) { Key(VK_NEWLINE, {}, '\r'); }),
              "T:\\inner\\new.txt");
    // The path has 9 characters and the name 250, which makes 259 and, with the null, 260.
    const std::string longest = "T:\\inner\\" + std::string(250, 'n'); // fills FILEDLG::szFullFile
    EXPECT_EQ(ask(FDS_SAVEAS_DIALOG, "T:\\inner\\notes.txt", [&](HWND) { type(longest.c_str()); }), longest);
    EXPECT_EQ(ask(FDS_OPEN_DIALOG, "", [](HWND) { Key(VK_ESC); }), "none");
    platform::UnmapDrive('T');
    std::filesystem::remove_all(root);
}

TEST_F(Dialogs, APathThatAnotherProgramHasCopiedLeadsToItsFile) {
    namespace fs = std::filesystem;
    const fs::path root =
        fs::canonical(fs::temp_directory_path()) / ("Мои документы " + std::to_string(getpid()));
    const std::string file = root / "Счёт за сентябрь (Dvořák).pdf";
    fs::create_directories(root);
    std::ofstream(file) << "x";
    platform::SetHostUtf8(file + '\n'); // as terminals copy a line
    acts.push_back([](HWND) {
        Letter('v', {VK_CTRL});
        Key(VK_NEWLINE, {}, '\r');
    });
    FILEDLG record = {.cbSize = sizeof record, .fl = FDS_OPEN_DIALOG | FDS_CENTER};
    EXPECT_TRUE(WinFileDlg(HWND_DESKTOP, owner, &record));
    // The record holds a path on a drive of the program, so it is turned back into a host path
    // before the comparison.
    EXPECT_EQ(platform::HostPath(record.szFullFile), file);
    fs::remove_all(root);
}

TEST_F(Dialogs, FileDialogOpensBeforeTheDriveAnswers) {
    namespace fs = std::filesystem;
    const fs::path root = fs::canonical(fs::temp_directory_path()) / ("remote" + std::to_string(getpid()));
    const fs::path silence = root.string() + ".silent"; // makes the drive silent
    fs::create_directories(root);
    std::ofstream(root / "letter.pdf") << "x";
    std::ofstream(silence).close();
    setenv("PM_REMOTE_DRIVE", root.c_str(), 1);
    platform::MapDrive('T', {root});
    acts.push_back([&](HWND dialog) {
        const auto count = [&] { return WinSendMsg(WinWindowFromID(dialog, 104), LM_QUERYITEMCOUNT, 0, 0); };
        EXPECT_EQ(count(), 0);
        // The list was empty while the drive was silent. Now it answers, and the loop handles
        // messages until the file appears in the list.
        fs::remove(silence);
        while (count() == 0) Pump();
        Key(VK_ESC);
    });
    FILEDLG record = {.cbSize = sizeof record, .fl = FDS_OPEN_DIALOG | FDS_CENTER, .szFullFile = "T:\\*.pdf"};
    EXPECT_TRUE(WinFileDlg(HWND_DESKTOP, owner, &record));
    platform::UnmapDrive('T');
    unsetenv("PM_REMOTE_DRIVE");
    fs::remove_all(root);
}

TEST_F(Dialogs, ColorDialogTakesFieldsAndNumbers) {
    COLORDLG record = {sizeof(COLORDLG), 0, 0x000000, nullptr};
    acts.push_back([](HWND) {
        Key(VK_RIGHT); // from black to the next gray
        Letter('r', {VK_ALT});
        Type("255");
        Key(VK_NEWLINE, {}, '\r');
    });
    EXPECT_EQ(WinColorDlg(HWND_DESKTOP, owner, &record), 1u);
    // The gray field gave 0x202020, and 255 typed as red replaces the first byte by FF.
    EXPECT_EQ(record.color, 0xFF2020u);
    acts.push_back([](HWND) {
        Key(VK_RIGHT);
        Key(VK_ESC);
    });
    EXPECT_EQ(WinColorDlg(HWND_DESKTOP, owner, &record), 0u);
    EXPECT_EQ(record.color, 0xFF2020u);
}
