#include "plugins/web/support/dialog.h"

#include "platform/windows/controls/fields/entry_field.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/lists/list_box.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/windows.h"
#include "support/error.h"
#include "viewer/base/alerts.h"

PlugSupDialog::~PlugSupDialog() {
    if (!window_) return;
    WinSetWindowPtr(window_, QWL_USER, nullptr);
    WinDestroyWindow(window_);
}

bool PlugSupDialog::RunModal() {
    const PlugSupModal modal;
    return WinDlgBox(HWND_DESKTOP, WinQueryActiveWindow(), Procedure, gPlugIn.module,
                     PlugSupDialogId(templateId_), this) == DID_OK;
}

bool PlugSupDialog::LoadModeless(HWND owner) {
    return WinLoadDlg(HWND_DESKTOP, owner, Procedure, gPlugIn.module, PlugSupDialogId(templateId_), this) !=
           0;
}

void PlugSupDialog::Cancel() { WinDismissDlg(window_, DID_CANCEL); }

MRESULT PlugSupDialog::Send(uint32_t id, uint32_t message, MPARAM mp1, MPARAM mp2) const {
    return WinSendDlgItemMsg(window_, id, message, mp1, mp2);
}

std::string PlugSupDialog::Text(uint32_t id) const { return PlugSupWindowText(Item(id)); }

void PlugSupDialog::SetText(uint32_t id, const std::string& text) const {
    WinSetDlgItemText(window_, id, text.c_str());
}

void PlugSupDialog::AddRow(uint32_t id, const std::string& text) const {
    Send(id, LM_INSERTITEM, LIT_END, WordOf(text.c_str()));
}

// Returns whether nothing is left for the system to do.
bool PlugSupDialog::Handle(uint32_t message, MPARAM mp1) {
    switch (message) {
    case WM_INITDLG:
        Init();
        WinSendMsg(HWND(mp1), EM_SETSEL, Words(0, INT16_MAX), 0);
        return false;
    case WM_COMMAND:
        if (mp1 == DID_CANCEL)
            Cancel();
        else if (mp1 != DID_OK)
            Command(uint32_t(mp1));
        else if (Accept())
            WinDismissDlg(window_, DID_OK);
        return true;
    case WM_SYSCOMMAND:
        if (LowWord(mp1) != SC_CLOSE) return false;
        [[fallthrough]];
    case WM_CLOSE: Cancel(); return true;
    case WM_CONTROL: Notify(LowWord(mp1), HighWord(mp1)); return false;
    case WM_BUTTON1UP: BackgroundClicked(); return false;
    case WM_DESTROY: window_ = 0; return false;
    }
    return false;
}

MRESULT PlugSupDialog::Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_INITDLG) {
        WinSetWindowPtr(window, QWL_USER, AddressOf<PlugSupDialog>(mp2));
        AddressOf<PlugSupDialog>(mp2)->window_ = window;
    }
    auto* dialog = static_cast<PlugSupDialog*>(WinQueryWindowPtr(window, QWL_USER));
    bool done = dialog != nullptr;
    if (const RTErrorCode error = done ? RTTry([&] { done = dialog->Handle(message, mp1); }) : 0) {
        char text[256];
        UIAlertNote(RTGetErrorString(error, text, sizeof text));
    }
    return done ? 0 : WinDefDlgProc(window, message, mp1, mp2);
}
