// The window procedure of all dialogs, and how a dialog is run and placed.
#include "shell/dialogs/dialog.h"

#include "platform/windows/controls/button.h"
#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/fields/edit.h"
#include "platform/windows/controls/fields/spin_button.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/controls/lists/combo_box.h"
#include "platform/windows/controls/lists/container.h"
#include "platform/windows/message.h"
#include "platform/windows/queue.h"
#include "platform/windows/screen.h"
#include "shell/dialogs/spaces.h"
#include "shell/frames.h"
#include "shell/language.h"
#include "shell/preferences_file.h"
#include "shell/utilities.h"
#include "support/error.h"
#include "viewer/base/alerts.h"
#include "viewer/doc/doc.h"

#include <algorithm>

namespace shell {

HWND LastDialogWindow = 0;

namespace {

// --- From messages to operations -------------------------------------------------------------

void SelectText(ShellDialog& dialog, uint32_t id, MPARAM) { dialog.Item(id).SelectText(); }
void TextChanged(ShellDialog& dialog, uint32_t id, MPARAM) { dialog.TextChanged(id); }
void ButtonClicked(ShellDialog& dialog, uint32_t id, MPARAM) { dialog.ButtonClicked(id); }
void ButtonPaint(ShellDialog& dialog, uint32_t id, MPARAM record) {
    dialog.ButtonPaint(id, *AddressOf<USERBUTTON>(record));
}
void SpinChanged(ShellDialog& dialog, uint32_t id, MPARAM) { dialog.SpinChanged(id); }
void SpinUp(ShellDialog& dialog, uint32_t id, MPARAM) { dialog.SpinUp(id); }
void SpinDown(ShellDialog& dialog, uint32_t id, MPARAM) { dialog.SpinDown(id); }
void ListSelect(ShellDialog& dialog, uint32_t id, MPARAM) {
    dialog.ListSelect(dialog.Item(id).Selection().value_or(LIT_NONE), id);
}
void ListEnter(ShellDialog& dialog, uint32_t id, MPARAM) {
    dialog.ListEnter(dialog.Item(id).Selection().value_or(LIT_NONE), id);
}

constexpr struct {
    std::string_view controlClass;
    uint16_t notification;
    void (*handle)(ShellDialog& dialog, uint32_t id, MPARAM detail);
} kRoutes[] = {
    {WC_BUTTON, BN_CLICKED, ButtonClicked},    {WC_BUTTON, BN_DBLCLICKED, ButtonClicked},
    {WC_BUTTON, BN_PAINT, ButtonPaint},        {WC_COMBOBOX, CBN_EFCHANGE, TextChanged},
    {WC_COMBOBOX, CBN_LBSELECT, ListSelect},   {WC_COMBOBOX, CBN_ENTER, ListEnter},
    {WC_CONTAINER, CN_ENTER, ListEnter},       {WC_ENTRYFIELD, EN_SETFOCUS, SelectText},
    {WC_ENTRYFIELD, EN_CHANGE, TextChanged},   {WC_LISTBOX, LN_SELECT, ListSelect},
    {WC_LISTBOX, LN_ENTER, ListEnter},         {WC_MLE, MLN_SETFOCUS, SelectText},
    {WC_MLE, MLN_CHANGE, TextChanged},         {WC_SPINBUTTON, SPBN_UPARROW, SpinUp},
    {WC_SPINBUTTON, SPBN_DOWNARROW, SpinDown}, {WC_SPINBUTTON, SPBN_CHANGE, SpinChanged},
};

void RouteNotification(ShellDialog& dialog, uint32_t id, uint16_t notification, MPARAM detail) {
    char controlClass[8] = "";
    WinQueryClassName(dialog.Item(id).Window(), controlClass, sizeof controlClass);
    for (const auto& route : kRoutes)
        if (route.controlClass == controlClass && route.notification == notification)
            return route.handle(dialog, id, detail);
}

// "Up" is toward the top of a vertical bar and toward the right of a horizontal one.
void RouteScroll(ShellDialog& dialog, bool vertical, uint32_t id, int command, int position) {
    if (command == SB_SLIDERTRACK) return;
    if (command == SB_SLIDERPOSITION) return dialog.ScrollTo(id, position);
    const bool backwards = command == SB_LINEUP || command == SB_PAGEUP;
    if (command == SB_ENDSCROLL || backwards == vertical)
        dialog.ScrollUp(command, position, id);
    else
        dialog.ScrollDown(command, position, id);
}

// The key of a dialog's place in the preferences file.
std::string TitleOf(HWND dialog) {
    char title[251] = "";
    WinQueryWindowText(dialog, title, sizeof title);
    return title;
}

void RouteCommand(ShellDialog& dialog, uint32_t id) {
    if (id == DID_CANCEL) return dialog.Cancel();
    if (id != DID_OK) return dialog.Command(id);
    UILDialogPosSave(kPlacesApplication, TitleOf(dialog.Window()).c_str(), dialog.Window());
    dialog.OK();
}

// Returns whether nothing is left for the system to do. The dialog may be gone afterwards.
bool Route(ShellDialog& dialog, uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_INITDLG:
        platform::SetFirstFocus(dialog.Window(), HWND(mp1));
        dialog.Init();
        WinSendMsg(HWND(mp1), EM_SETSEL, Words(0, INT16_MAX), 0);
        return true;
    case WM_COMMAND: RouteCommand(dialog, uint32_t(mp1)); return true;
    case WM_SYSCOMMAND:
        if (LowWord(mp1) != SC_CLOSE) return false;
        [[fallthrough]];
    case WM_CLOSE:
    case WM_QUIT: dialog.Cancel(); return true;
    case WM_CONTROL: RouteNotification(dialog, LowWord(mp1), HighWord(mp1), mp2); return false;
    case WM_VSCROLL:
    case WM_HSCROLL:
        if (mp1)
            RouteScroll(dialog, message == WM_VSCROLL, LowWord(mp1), HighWord(mp2), int16_t(LowWord(mp2)));
        return false;
    case WM_ERASEBACKGROUND: return false;
    case WM_REALIZEPALETTE: RealizePalette(dialog.Window()); return true;
    }
    return false;
}

HWND OwnerFor(HWND wanted) {
    if (wanted && WinIsWindow(wanted)) return wanted;
    const HWND frame = CurrentFrameWindow();
    return frame ? frame : WinQueryActiveWindow();
}

// The screen may have become smaller since the place was saved.
void MoveOntoScreen(HWND window, bool center) {
    RECTL screen;
    SWP place;
    if (!WinQueryDesktopWorkArea(&screen) || !WinQueryWindowPos(window, &place)) return;
    if (center) {
        place.x = (screen.xLeft + screen.xRight - place.cx) / 2;
        place.y = (screen.yBottom + screen.yTop - place.cy) / 2;
    }
    const int32_t x = std::max(std::min(place.x, screen.xRight - place.cx), screen.xLeft);
    const int32_t y = std::min(std::max(place.y, screen.yBottom), screen.yTop - place.cy);
    WinSetWindowPos(window, 0, x, y, 0, 0, SWP_MOVE);
}

} // namespace

MRESULT ShellDialogProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    auto* dialog = static_cast<ShellDialog*>(WinQueryWindowPtr(window, QWL_USER));
    if (!dialog && message == WM_INITDLG && mp2) {
        dialog = AddressOf<ShellDialog>(mp2);
        WinSetWindowPtr(window, QWL_USER, dialog);
        dialog->window_ = LastDialogWindow = window;
    }
    if (!dialog) return WinDefDlgProc(window, message, mp1, mp2);
    if (message == WM_DESTROY) {
        WinSetWindowPtr(window, QWL_USER, nullptr);
        dialog->window_ = 0;
        return WinDefDlgProc(window, message, mp1, mp2);
    }
    bool done = true;
    if (RTErrorCode error = RTTry([&] { done = Route(*dialog, message, mp1, mp2); }))
        UIAlertError(kAlertContextNone, error);
    return done ? 1 : WinDefDlgProc(window, message, mp1, mp2);
}

// --- The operations of the base class ----------------------------------------------------------

ShellDialog::~ShellDialog() {
    if (!window_) return;
    WinSetWindowPtr(window_, QWL_USER, nullptr);
    WinDismissDlg(window_, 0);
    WinDestroyWindow(window_);
}

void ShellDialog::OK() { Dismiss(DID_OK); }
void ShellDialog::Cancel() { Dismiss(DID_CANCEL); }

void ShellDialog::SpinChanged(uint32_t id) {
    const DialogItem spin = Item(id);
    int32_t value = 0, lowest = 0, highest = 0;
    if (!spin.Send(SPBM_QUERYVALUE, WordOf(&value))) return;
    spin.Send(SPBM_QUERYLIMITS, WordOf(&highest), WordOf(&lowest));
    if (value < lowest || value > highest) spin.SetSpinValue(std::clamp(value, lowest, highest));
}

void ShellDialog::Dismiss(uint32_t result) { WinDismissDlg(window_, result); }

void ShellDialog::PressOK() { WinPostMsg(window_, WM_COMMAND, DID_OK, 0); }

void ShellDialog::BringToFront() {
    WinSetWindowPos(window_, HWND_TOP, 0, 0, 0, 0, SWP_SHOW | SWP_ACTIVATE | SWP_ZORDER);
}

void ShellDialog::Refuse(uint32_t id, TextId text, uint32_t icon) {
    WvAlert(Text(text).c_str(), window_, icon | MB_OK);
    Item(id).Focus();
}

void ShellDialog::RefuseNumber(uint32_t id, TextId name, int32_t lowest, int32_t highest) {
    UILRangeAlert(name, kTextRange, lowest, highest, window_);
    Item(id).Focus();
}

// --- Running and placing -----------------------------------------------------------------------

UIDialogResult DialogRunModal(ShellDialog* dialog, HWND owner) {
    const uint32_t result = WinDlgBox(HWND_DESKTOP, OwnerFor(owner), ShellDialogProc, LanguageModule(),
                                      dialog->TemplateId(), dialog);
    return result == DID_OK ? kDialogOK : kDialogCanceled;
}

bool DialogLoadModeless(ShellDialog* dialog, HWND owner) {
    return WinLoadDlg(HWND_DESKTOP, OwnerFor(owner), ShellDialogProc, LanguageModule(), dialog->TemplateId(),
                      dialog);
}

HWND FrameOf(UIDoc* doc) { return doc ? WindowOf(UIDocGetUIWindow(doc)) : 0; }

void DialogPlace(ShellDialog* dialog) {
    const HWND window = dialog->Window();
    MoveOntoScreen(window, !UILDialogPosRestore(kPlacesApplication, TitleOf(window).c_str(), window));
}

void DialogCenter(ShellDialog* dialog) { MoveOntoScreen(dialog->Window(), true); }

} // namespace shell
