// The dialog that asks for the name of a file, over the drives of the system.
#pragma once

#include "platform/windows/window.h"

enum : uint32_t {
    FDS_CENTER = 0x1, // else at x, y
    FDS_OPEN_DIALOG = 0x100,
    FDS_SAVEAS_DIALOG = 0x200, // asks before a file is replaced
};

struct FILEDLG {
    uint32_t cbSize; // sizeof(FILEDLG)
    uint32_t fl;
    uint32_t lReturn; // DID_OK or DID_CANCEL
    const char* pszTitle;
    const char* pszOKButton;
    PFNWP pfnDlgProc;     // passes on to WinDefFileDlgProc; may be null
    void* ulUser;         // the program's
    char szFullFile[260]; // in: folder, pattern or name; out: the whole path
    int32_t x, y;         // in and out: the dialog's place
};

// Returns whether the dialog could be shown. WM_INITDLG receives the record.
VELX_API bool WinFileDlg(HWND parent, HWND owner, FILEDLG* record);
VELX_API MRESULT WinDefFileDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);
