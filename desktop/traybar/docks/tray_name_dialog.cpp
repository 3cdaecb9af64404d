// The dialog that asks for the name of a tray.
#include "desktop/traybar/docks/dock_file.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/windows/controls/dialogs/dialog_window.h"
#include "platform/windows/window.h"

namespace traybar {

namespace {

class NameDialog : public platform::DialogWindow {
public:
    NameDialog(std::string initial, TextId title) : name(std::move(initial)), title_(title) {}

    std::string name;

private:
    enum : uint32_t { kField = 503 };

    void Init() override {
        WinSetWindowText(Window(), LoadText(title_).c_str());
        Item(kField).SetText(name);
        // Sets the state of the OK button for the initial text, which may be empty.
        TextChanged(kField);
    }
    void TextChanged(uint32_t field) override { Item(DID_OK).Enable(!Item(field).Text().empty()); }
    void OK() override {
        // Copied before the dialog is dismissed, because TrayNameDialog reads `name` after Run has
        // returned.
        name = Item(kField).Text();
        Dismiss(DID_OK);
    }

    const TextId title_;
};

} // namespace

std::string TrayNameDialog(HWND owner, const std::string& initial, bool rename) {
    // Points to the dialog on the stack of the call that is still in Run, so it must be reset
    // before that call returns. A second call meanwhile only raises that dialog and returns an
    // empty string, the same result as for a cancelled one.
    static NameDialog* open = nullptr;
    if (open) return open->BringToFront(), "";
    NameDialog dialog(initial, rename ? kTextRenameTray : kTextAddTray);
    open = &dialog;
    const bool isConfirmed = dialog.Run(owner, BarModule(), kDialogTrayName) == DID_OK;
    open = nullptr;
    return isConfirmed ? Shortened(dialog.name, kMaxTrayName) : "";
}

} // namespace traybar
