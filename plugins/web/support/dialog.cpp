/*
 * Runs the dialogs of plug-ins from templates in the plug-in's own module. Both ways of creating
 * one pass DialogProc, which stops errors before they reach the window system.
 */
#include "plugins/web/support/dialog.h"

#include "plugins/web/support/plug_in.h"
#include "plugins/web/support/resources.h"
#include "plugins/web/support/windows.h"
#include "support/error.h"
#include "viewer/base/alerts.h"

static MRESULT DialogProc(HWND window, uint32_t message, MPARAM mp1, MPARAM mp2) {
    // This stays the answer if the handler raises an error before it returns one.
    MRESULT answer = 1;
    const RTErrorCode error =
        RTTry([&] { answer = platform::DialogWindow::Procedure(window, message, mp1, mp2); });
    char text[256];
    if (error) UIAlertNote(RTGetErrorString(error, text, sizeof text));
    return answer;
}

bool PlugSupDialog::RunModal() {
    const PlugSupModal modal;
    return Run(WinQueryActiveWindow(), gPlugIn.module, PlugSupDialogId(templateId_), DialogProc) == DID_OK;
}

bool PlugSupDialog::LoadModeless(HWND owner) {
    return Load(owner, gPlugIn.module, PlugSupDialogId(templateId_), DialogProc);
}
