// The dialog in which the user chooses a file.
#pragma once

#include "platform/windows/window.h"

enum : uint32_t {
    FDS_CENTER = 0x1, // otherwise, x and y are the position
    FDS_OPEN_DIALOG = 0x100,
    FDS_SAVEAS_DIALOG = 0x200, // asks before a file is replaced
};

struct FILEDLG {
    uint32_t cbSize; // sizeof(FILEDLG)
    uint32_t fl;
    uint32_t lReturn; // DID_OK or DID_CANCEL
    const char* pszTitle;
    const char* pszOKButton;
    // The dialog's window procedure. It must pass all messages to WinDefFileDlgProc, which does the work of
    // the dialog. If this is null, WinDefFileDlgProc itself is the window procedure.
    PFNWP pfnDlgProc;
    void* ulUser; // free for use by the program
    // The folder, pattern or name with which the dialog begins. Afterwards, the full path of the chosen file.
    char szFullFile[260];
    int32_t x, y; // position of the dialog, before and after the call
};

// Shows the dialog. Returns false if this fails. `record->lReturn` tells whether the user has chosen a file.
// The second parameter of WM_INITDLG is `record`.
VELX_API bool WinFileDlg(HWND parent, HWND owner, FILEDLG* record);
VELX_API MRESULT WinDefFileDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);
