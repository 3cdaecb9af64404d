// Tests which virtual functions of a DialogWindow the user's actions call, and how long the object lives.
#include "platform/windows/controls/dialogs/dialog_window.h"

#include "platform/windows/controls/dialogs/notebook.h"
#include "platform/windows/controls/test_controls.h"

using platform::DialogWindow;

namespace {

// Shared by the recorders and the tests. It lies outside the objects because a destructor also
// adds a word to it, which a test reads when the object is gone.
std::string told;

// Each override adds a word and a space, so that one comparison shows which functions were called
// and in which order. OK and Cancel do not dismiss the dialog here, so a test can go on using it
// afterwards.
class Recorder : public DialogWindow {
public:
    ~Recorder() override { told += "gone "; }
    void Init() override { Item(10).Focus(); }
    void Command(uint32_t id) override { told += "command" + std::to_string(id) + ' '; }
    void OK() override { told += "ok "; }
    void Cancel() override { told += "cancel "; }
    void TextChanged(uint32_t id) override { told += Item(id).Text() + ' '; }
    void ButtonClicked(uint32_t id) override { told += Item(id).Checked() ? "on " : "off "; }
    void ListSelect(int row, uint32_t id) override { told += Item(id).RowText(row) + ' '; }
    void ListEnter(int row, uint32_t) override { told += "enter" + std::to_string(row) + ' '; }
};

// An object that destroys its window while it handles a command.
class ClosingView : public Recorder {
    // This needs a shared_ptr to the object, so a ClosingView must come from make_shared and
    // cannot be a local variable like the other dialogs.
    void Init() override { LiveWithWindow(); }
    void Command(uint32_t) override {
        WinDestroyWindow(Window());
        told += "still there, without a window: " + std::to_string(Window()) + ' ';
    }
};

} // namespace

class DialogWindows : public ControlTest {
protected:
    void SetUp() override {
        ControlTest::SetUp();
        told.clear();
    }
    // The parameter is a DialogWindow*, not a pointer to the derived class, because Procedure
    // takes the creation data for exactly that type.
    static HWND Open(DialogWindow* dialog, const char* text) {
        const HWND window = WinCreateDlg(HWND_DESKTOP, owner, DialogWindow::Procedure, text, dialog);
        dialog->BringToFront();
        return window;
    }
    // Also empties the record, so each expectation sees only what happened since the one before.
    static std::string Told() { return std::exchange(told, ""); }
};

TEST_F(DialogWindows, WhatTheUserDoesBecomesOperations) {
    {
        Recorder dialog;
        const HWND window =
            Open(&dialog, "dialog \"\"\n entry 9\n entry 10\n check 11 \"~Mark\"\n list 12\n buttons\n"
                          "  button 1 \"OK\" default\n  button 13 \"~More\"");
        Type("ab"); // Init has set the focus
        Letter('m', {VK_ALT});
        Letter('m', {VK_ALT});
        // TextChanged reports the whole text after each letter: first "a", then "ab". The two
        // Alt+M then check and uncheck the box.
        EXPECT_EQ(Told(), "a ab on off ");
        for (const char* row : {"one", "two"}) dialog.Item(12).Append(row);
        dialog.Item(12).Focus();
        Key(VK_DOWN);
        Key(VK_NEWLINE, {}, '\r');
        // Rows count from 0, so "two" is row 1.
        EXPECT_EQ(Told(), "two enter1 ");
        for (uint32_t button : {1, 13}) Click(WinWindowFromID(window, button), 20, 10);
        Key(VK_ESC);
        Key(VK_F4, {VK_ALT});
        // Button 1 is DID_OK and reaches OK instead of Command. Esc and Alt+F4 both end in Cancel.
        EXPECT_EQ(Told(), "ok command13 cancel cancel ");
    }
    EXPECT_EQ(Told(), "gone ");
    EXPECT_EQ(WinQueryActiveWindow(), owner);
}

TEST_F(DialogWindows, OneRadioButtonOfAGroupIsChecked) {
    Recorder dialog;
    Open(&dialog, "dialog \"\"\n radio 10 \"a\" first checked\n text \"\"\n radio 11 \"b\"\n radio 12 \"c\" "
                  "first checked");
    // The text between the buttons does not divide the group; "first" does. So checking 11
    // unchecks 10, but leaves 12 alone.
    dialog.Item(11).Check();
    EXPECT_FALSE(dialog.Item(10).Checked());
    EXPECT_TRUE(dialog.Item(11).Checked() && dialog.Item(12).Checked());
}

TEST_F(DialogWindows, AnObjectThatItsWindowOwnsOutlastsTheCallThatClosesIt) {
    auto view = std::make_shared<ClosingView>();
    const HWND window = Open(view.get(), "dialog \"\"\n button 3 \"Close\"");
    // From here on only the object's own reference, taken in Init, keeps it alive.
    view.reset();
    EXPECT_EQ(Told(), "");
    Click(WinWindowFromID(window, 3), 20, 10);
    EXPECT_EQ(Told(), "still there, without a window: 0 gone ");
}

TEST_F(DialogWindows, APagePassesOkAndCancelToTheDialogAroundIt) {
    struct Page : DialogWindow {
        void Command(uint32_t id) override { told += "page" + std::to_string(id) + ' '; }
    };
    Recorder outer;
    Page page;
    const HWND book = WinWindowFromID(Open(&outer, "dialog \"\"\n notebook 33"), 33);
    const HWND window = WinCreateDlg(book, book, DialogWindow::Procedure, "dialog \"\"\n button 4 \"Undo\"",
                                     static_cast<DialogWindow*>(&page));
    // Page overrides only Command, so OK and Cancel run in their DialogWindow versions, which
    // reach the Recorder around the notebook.
    for (uint32_t command : {4u, uint32_t(DID_OK), uint32_t(DID_CANCEL)})
        WinSendMsg(window, WM_COMMAND, command, 0);
    EXPECT_EQ(Told(), "page4 ok cancel ");
}
