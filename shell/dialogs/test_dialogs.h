// The fixture for tests of dialogs.
#pragma once

#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/dialogs/dialog_item.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/queue.h"
#include "shell/test_viewer.h"
#include "viewer/base/dialog_server.h"

#include <optional>

class DialogTest : public ViewerTest {
protected:
    void TearDown() override { Quit(); } // closes an open dialog, which still writes to `result`

    static HWND Control(uint32_t id) { return WinWindowFromID(Dialog(), id); }
    static std::string Shown(uint32_t id) { return TextOf(Control(id)); }
    static bool Enabled(uint32_t id) { return WinIsWindowEnabled(Control(id)); }
    static bool Checked(uint32_t id) { return platform::DialogItem(Dialog(), id).Checked(); }
    static bool Focused(uint32_t id) {
        return WinQueryFocus() == Control(id) || WinIsChild(WinQueryFocus(), Control(id));
    }

    void Enter(uint32_t id, const std::string& text) {
        WinSetFocus(Control(id));
        Key("End");
        Key("Shift+Home");
        Key("Backspace");
        Type(text);
    }

    void Choose(uint32_t id, const std::string& text) {
        const platform::DialogItem list(Dialog(), id);
        const std::optional<int> row = list.RowWithText(text);
        ASSERT_TRUE(row) << text;
        Start([=] { list.Select(*row); });
    }

    // Presses OK, and expects an alert that contains `words`. The dialog must stay open, with the focus on
    // the control at fault.
    void ExpectRefusal(const std::string& words, uint32_t controlAtFault) {
        const HWND dialog = Dialog();
        ClickControl(DID_OK);
        EXPECT_NE(AlertText().find(words), std::string::npos) << AlertText();
        Key("Enter");
        ASSERT_EQ(Dialog(), dialog);
        EXPECT_TRUE(Focused(controlAtFault));
    }

    // Calls `runner`, which opens a modal dialog. `result` gets the value that `runner` returns.
    void Run(std::function<int()> runner) {
        result.reset();
        Start([this, runner] { result = runner(); });
        ASSERT_TRUE(Dialog());
    }

    std::optional<int> result;
};
