// The functions of the shell's dialogs that the rest of the shell calls.
#pragma once

#include "platform/windows/types.h"

namespace shell {

void RegisterDialogServer();
void RegisterCryptServer();

// These functions return the window of the modeless Find or Articles dialog, or 0 if the dialog is not open.
HWND FindDialogWindow();
HWND ArticlesDialogWindow();
void CloseModelessDialogs(); // must be called before the viewer shuts down

// The dialog procedure that the shell uses for the system's file dialog.
MRESULT FileDialogProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);

} // namespace shell
