/*
 * Finds out, while a long operation runs, whether the user wants it to stop, by looking at waiting
 * messages instead of dispatching them. Both entry points take key messages through
 * TakeReleasedKey, so a key counts when it is released, not when it is pressed. The one that gets
 * a dialog also asks it for earlier signs of canceling, and cancels it whenever the operation must
 * stop.
 */
#include "shell/dialogs/cancel.h"

#include "platform/windows/controls/dialogs/dialog.h"
#include "platform/windows/controls/frames/frame.h"
#include "platform/windows/message.h"
#include "platform/windows/pointer.h"
#include "platform/windows/queue.h"
#include "platform/windows/waiting_input.h"
#include "shell/dialogs/dialog.h"

namespace {

constexpr uint16_t kKeyIsDown = 0x8000;

// Removes the next key message from the queue. Returns the virtual key code if a special key was released,
// otherwise 0.
uint16_t TakeReleasedKey() {
    QMSG message;
    if (!WinPeekMsg(&message, 0, WM_CHAR, WM_CHAR, PM_REMOVE)) return 0;
    const uint16_t flags = LowWord(message.mp1);
    return flags & KC_KEYUP && flags & KC_VIRTUALKEY ? HighWord(message.mp2) : 0;
}

bool LeavesThePage(uint16_t key) {
    if (key >= VK_LEFT && key <= VK_DOWN) return !(WinGetKeyState(VK_SHIFT) & kKeyIsDown);
    return key == VK_ESC || key == VK_ENTER || (key >= VK_PAGEUP && key <= VK_HOME);
}

bool IsWaiting(HWND window, uint32_t number) {
    QMSG message;
    return WinPeekMsg(&message, window, number, number, PM_NOREMOVE);
}

bool WasCanceled(const shell::ShellDialog& dialog) {
    const HWND button = dialog.Item(DID_CANCEL).Window();
    // Without the test of `button`, a window of 0 would let the peek match a click in other
    // windows.
    return dialog.Canceled() || WinQueryWindowULong(dialog.Window(), QWL_FLAGS) & FF_DLGDISMISSED ||
           (button && IsWaiting(button, WM_BUTTON1DOWN));
}

} // namespace

RTBool WIN_EscapeOnlyCancelProc(RTWord) {
    for (QMSG next; WinPeekMsg(&next, 0, WM_CHAR, WM_CHAR, PM_NOREMOVE);) {
        const bool escape = LowWord(next.mp1) & KC_VIRTUALKEY && HighWord(next.mp2) == VK_ESC;
        // The press of another key ends the search, so an Esc behind it is not seen until that
        // press is taken. Releases of other keys are dropped.
        if (!escape && !(LowWord(next.mp1) & KC_KEYUP)) break;
        if (TakeReleasedKey() == VK_ESC) return true;
    }
    return platform::EndIsWaiting();
}

RTBool WIN_EscapeAndClickCancelProc(RTWord clientData) {
    auto* dialog = AddressOf<shell::ShellDialog>(clientData);
    // Takes at most one key message per call, and none if the dialog is already canceled.
    const bool stop =
        (dialog && WasCanceled(*dialog)) || LeavesThePage(TakeReleasedKey()) || IsWaiting(0, WM_QUIT);
    if (stop && dialog) dialog->Cancel();
    return stop;
}
