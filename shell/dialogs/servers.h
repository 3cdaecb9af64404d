// The interface of the dialogs for the rest of the shell.
#pragma once

#include "platform/windows/types.h"

namespace shell {

void RegisterDialogServer();
void RegisterCryptServer();

// The two dialogs that stay open beside the documents; 0 while there is none.
HWND FindDialogWindow();
HWND ArticlesDialogWindow();
void CloseModelessDialogs(); // before the viewer is shut down

// The dialog procedure for the system's file dialog.
MRESULT FileDialogProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);

} // namespace shell
