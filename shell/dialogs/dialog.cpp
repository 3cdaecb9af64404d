// Runs and places the shell's dialogs, and shows their errors.
#include "shell/dialogs/dialog.h"

#include "platform/windows/controls/dialogs/message_box.h"
#include "platform/windows/controls/fields/spin_button.h"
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

// Passes a command of a scroll bar to the dialog. ScrollUp is called if the user scrolls up, or right in a
// horizontal scroll bar, and also at the end of each scroll.
void RouteScroll(ShellDialog& dialog, bool vertical, uint32_t id, int command, int position) {
    if (command == SB_SLIDERTRACK) return;
    if (command == SB_SLIDERPOSITION) return dialog.ScrollTo(id, position);
    const bool backwards = command == SB_LINEUP || command == SB_PAGEUP;
    if (command == SB_ENDSCROLL || backwards == vertical)
        dialog.ScrollUp(command, position, id);
    else
        dialog.ScrollDown(command, position, id);
}

HWND OwnerFor(HWND wanted) {
    if (wanted && WinIsWindow(wanted)) return wanted;
    const HWND frame = CurrentFrameWindow();
    return frame ? frame : WinQueryActiveWindow();
}

// Moves a window to the middle of the screen if `center` is true, otherwise only as far as necessary to make
// all of it visible. The screen may have become smaller since the window's position was saved.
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

bool ShellDialog::Handle(uint32_t message, MPARAM mp1, MPARAM mp2) {
    switch (message) {
    case WM_INITDLG: LastDialogWindow = Window(); break;
    case WM_COMMAND:
        if (mp1 == DID_OK) UILDialogPosSave(kPlacesApplication, Title().c_str(), Window());
        break;
    case WM_VSCROLL:
    case WM_HSCROLL:
        if (mp1)
            RouteScroll(*this, message == WM_VSCROLL, LowWord(mp1), HighWord(mp2), int16_t(LowWord(mp2)));
        break;
    case WM_REALIZEPALETTE: RealizePalette(Window()); return true;
    }
    return DialogWindow::Handle(message, mp1, mp2);
}

MRESULT ShellDialogProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    MRESULT answer = 1;
    const RTErrorCode error =
        RTTry([&] { answer = platform::DialogWindow::Procedure(window, message, mp1, mp2); });
    if (error) UIAlertError(kAlertContextNone, error);
    return answer;
}

void ShellDialog::SpinChanged(uint32_t id) {
    const DialogItem spin = Item(id);
    int32_t value = 0, lowest = 0, highest = 0;
    if (!spin.Send(SPBM_QUERYVALUE, WordOf(&value))) return;
    spin.Send(SPBM_QUERYLIMITS, WordOf(&highest), WordOf(&lowest));
    if (value < lowest || value > highest) spin.SetSpinValue(std::clamp(value, lowest, highest));
}

void ShellDialog::Refuse(uint32_t id, TextId text, uint32_t icon) {
    WvAlert(Text(text).c_str(), Window(), icon | MB_OK);
    Item(id).Focus();
}

void ShellDialog::RefuseNumber(uint32_t id, TextId name, int32_t lowest, int32_t highest) {
    UILRangeAlert(name, kTextRange, lowest, highest, Window());
    Item(id).Focus();
}

// --- Running and placing -----------------------------------------------------------------------

UIDialogResult DialogRunModal(ShellDialog* dialog, HWND owner) {
    const uint32_t result =
        dialog->Run(OwnerFor(owner), LanguageModule(), dialog->TemplateId(), ShellDialogProc);
    return result == DID_OK ? kDialogOK : kDialogCanceled;
}

bool DialogLoadModeless(ShellDialog* dialog, HWND owner) {
    return dialog->Load(OwnerFor(owner), LanguageModule(), dialog->TemplateId(), ShellDialogProc);
}

HWND FrameOf(UIDoc* doc) { return doc ? WindowOf(UIDocGetUIWindow(doc)) : 0; }

void DialogPlace(ShellDialog* dialog) {
    const HWND window = dialog->Window();
    MoveOntoScreen(window, !UILDialogPosRestore(kPlacesApplication, dialog->Title().c_str(), window));
}

void DialogCenter(ShellDialog* dialog) { MoveOntoScreen(dialog->Window(), true); }

} // namespace shell
