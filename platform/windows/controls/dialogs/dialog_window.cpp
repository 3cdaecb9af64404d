/*
 * Connects dialog windows with the C++ objects that handle them. Run and Load pass the object
 * along as the creation parameter, and Procedure stores it in the window at WM_INITDLG and finds
 * it there for later messages. Handle sorts the messages, and notifications of controls go on
 * through the table kRoutes to the matching method. What Handle does not report as done goes to
 * WinDefDlgProc.
 */
#include "platform/windows/controls/dialogs/dialog_window.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/lists/combo_box.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"

#include <string_view>

namespace platform {

namespace {

void FieldFocused(DialogWindow& dialog, uint32_t id, MPARAM) { dialog.FieldFocused(id); }
void TextChanged(DialogWindow& dialog, uint32_t id, MPARAM) { dialog.TextChanged(id); }
void ButtonClicked(DialogWindow& dialog, uint32_t id, MPARAM) { dialog.ButtonClicked(id); }
void ButtonPaint(DialogWindow& dialog, uint32_t id, MPARAM record) {
    dialog.ButtonPaint(id, *AddressOf<USERBUTTON>(record));
}
void SpinChanged(DialogWindow& dialog, uint32_t id, MPARAM) { dialog.SpinChanged(id); }
void SpinUp(DialogWindow& dialog, uint32_t id, MPARAM) { dialog.SpinUp(id); }
void SpinDown(DialogWindow& dialog, uint32_t id, MPARAM) { dialog.SpinDown(id); }
// The index is asked from the control, and LIT_NONE stands for an empty selection.
void ListSelect(DialogWindow& dialog, uint32_t id, MPARAM) {
    dialog.ListSelect(dialog.Item(id).Selection().value_or(LIT_NONE), id);
}
void ListEnter(DialogWindow& dialog, uint32_t id, MPARAM) {
    dialog.ListEnter(dialog.Item(id).Selection().value_or(LIT_NONE), id);
}

// Both columns must match, because controls of different classes use the same numbers for
// different notifications. A pair without a row calls no method.
constexpr struct {
    std::string_view controlClass;
    uint16_t notification;
    void (*handle)(DialogWindow& dialog, uint32_t id, MPARAM detail);
} kRoutes[] = {
    {WC_BUTTON, BN_CLICKED, ButtonClicked},     {WC_BUTTON, BN_DBLCLICKED, ButtonClicked},
    {WC_BUTTON, BN_PAINT, ButtonPaint},         {WC_COMBOBOX, CBN_EFCHANGE, TextChanged},
    {WC_COMBOBOX, CBN_LBSELECT, ListSelect},    {WC_COMBOBOX, CBN_ENTER, ListEnter},
    {WC_CONTAINER, CN_SELECT, ListSelect},      {WC_CONTAINER, CN_ENTER, ListEnter},
    {WC_ENTRYFIELD, EN_SETFOCUS, FieldFocused}, {WC_ENTRYFIELD, EN_CHANGE, TextChanged},
    {WC_LISTBOX, LN_SELECT, ListSelect},        {WC_LISTBOX, LN_ENTER, ListEnter},
    {WC_MLE, MLN_SETFOCUS, FieldFocused},       {WC_MLE, MLN_CHANGE, TextChanged},
    {WC_SPINBUTTON, SPBN_UPARROW, SpinUp},      {WC_SPINBUTTON, SPBN_DOWNARROW, SpinDown},
    {WC_SPINBUTTON, SPBN_CHANGE, SpinChanged},
};

} // namespace

// The pointer is cleared first, so that messages sent while the window is dismissed and destroyed
// go to WinDefDlgProc and not to the dying object. After WM_DESTROY `window_` is 0 and nothing is
// left to do.
DialogWindow::~DialogWindow() {
    if (!window_) return;
    WinSetWindowPtr(window_, QWL_USER, nullptr);
    WinDismissDlg(window_, 0);
    WinDestroyWindow(window_);
}

uint32_t DialogWindow::Run(HWND owner, Module* module, int layout, PFNWP procedure) {
    return WinDlgBox(HWND_DESKTOP, owner, procedure, module, layout, this);
}

bool DialogWindow::Load(HWND owner, Module* module, int layout, PFNWP procedure) {
    return WinLoadDlg(HWND_DESKTOP, owner, procedure, module, layout, this) != 0;
}

// Goes straight to the default procedure. Sending WM_COMMAND to the window instead would lead
// through Handle back to this method without end.
void DialogWindow::OK() { WinDefDlgProc(window_, WM_COMMAND, DID_OK, 0); }
void DialogWindow::Cancel() { WinDefDlgProc(window_, WM_COMMAND, DID_CANCEL, 0); }

void DialogWindow::Dismiss(uint32_t result) { WinDismissDlg(window_, result); }

// Posted, so it passes through Handle after the current message, unlike a direct call of OK.
void DialogWindow::PressOK() { WinPostMsg(window_, WM_COMMAND, DID_OK, 0); }

void DialogWindow::BringToFront() {
    WinSetWindowPos(window_, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ACTIVATE | SWP_ZORDER);
}

MRESULT DialogWindow::Procedure(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    if (message == WM_INITDLG) {
        WinSetWindowPtr(window, QWL_USER, AddressOf<DialogWindow>(mp2));
        AddressOf<DialogWindow>(mp2)->window_ = window;
    }
    auto* dialog = static_cast<DialogWindow*>(WinQueryWindowPtr(window, QWL_USER));
    if (!dialog) return WinDefDlgProc(window, message, mp1, mp2);
    // Handling a message may drop the last other reference to the object, for example `self_`
    // below. This one keeps it alive until the return; it is empty if no shared_ptr owns the
    // object.
    const std::shared_ptr<DialogWindow> held = dialog->weak_from_this().lock();
    const bool done = dialog->Handle(message, mp1, mp2);
    if (message == WM_DESTROY) {
        WinSetWindowPtr(window, QWL_USER, nullptr);
        dialog->window_ = 0;
        dialog->self_.reset();
    }
    return done ? 1 : WinDefDlgProc(window, message, mp1, mp2);
}

bool DialogWindow::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_INITDLG: Init(); return false;
    case WM_COMMAND:
        if (mp1 == DID_OK)
            OK();
        else if (mp1 == DID_CANCEL)
            Cancel();
        else
            Command(uint32_t(mp1));
        // Done for every id, so WinDefDlgProc does not close the dialog for other buttons; Command
        // decides that.
        return true;
    case WM_CLOSE:
    case WM_QUIT: Cancel(); return true;
    case WM_CONTROL: HandleNotification(LowWord(mp1), HighWord(mp1), mp2); return false;
    }
    return false;
}

void DialogWindow::HandleNotification(uint32_t id, uint16_t notification, MPARAM detail) {
    char controlClass[8] = "";
    WinQueryClassName(Item(id).Window(), controlClass, sizeof controlClass);
    for (const auto& route : kRoutes)
        if (route.controlClass == controlClass && route.notification == notification)
            return route.handle(*this, id, detail);
}

} // namespace platform
