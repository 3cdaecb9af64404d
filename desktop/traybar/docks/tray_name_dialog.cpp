// The dialog that asks for the name of a tray. It lies in the middle of its owner, as all dialogs do.
#include "desktop/traybar/docks/dock_file.h"
#include "desktop/traybar/widgets/tray.h"
#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/message.h"
#include "platform/windows/window.h"

namespace traybar {

namespace {

constexpr uint32_t kNameField = 503;

MRESULT TrayNameDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_CONTROL && mp1 == Words(kNameField, EN_CHANGE))
        return WinEnableControl(dialog, DID_OK,
                                WinQueryWindowTextLength(WinWindowFromID(dialog, kNameField)) > 0);
    return WinDefDlgProc(dialog, message, mp1, mp2);
}

} // namespace

// A second request only brings the open dialog to the front.
std::string TrayNameDialog(HWND owner, const std::string& initial, bool rename) {
    static HWND dialog = 0;
    if (dialog) {
        WinSetWindowPos(dialog, HWND_TOP, 0, 0, 0, 0, SWP_ZORDER | SWP_SHOW | SWP_ACTIVATE);
        return "";
    }
    dialog = WinLoadDlg(HWND_DESKTOP, owner, TrayNameDlgProc, BarModule(), kDialogTrayName, nullptr);
    WinSetWindowText(dialog, LoadText(rename ? kTextRenameTray : kTextAddTray).c_str());
    WinSetDlgItemText(dialog, kNameField, initial.c_str());
    WinSendDlgItemMsg(dialog, kNameField, EM_SETSEL, Words(0, int32_t(initial.size())), 0);
    WinEnableControl(dialog, DID_OK, !initial.empty());
    char name[2 * kMaxTrayName + 1] = "";
    if (WinProcessDlg(dialog) == DID_OK) WinQueryDlgItemText(dialog, kNameField, sizeof name, name);
    WinDestroyWindow(dialog);
    dialog = 0;
    return Shortened(name, kMaxTrayName);
}

} // namespace traybar
