// The dialog that asks for a color, and the field of colors in it.
#pragma once

#include "platform/windows/window.h"

struct COLORDLG {
    uint32_t cbSize; // sizeof(COLORDLG)
    uint32_t style;  // ignored
    uint32_t color;  // 0xRRGGBB: the initial color, then the one that the user has chosen
    // The window procedure, or null. It must pass messages to WinDefColorDlgProc.
    PFNWP procedure;
};

// Returns 1 if the user has chosen a color, otherwise 0.
VELX_API uint32_t WinColorDlg(HWND parent, HWND owner, COLORDLG* record);
VELX_API MRESULT WinDefColorDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);

enum : uint32_t {
    VM_SELECTCOLOR = 0x370, // mp1: 0xRRGGBB. Marks this color if the field contains it
    VM_QUERYCOLOR = 0x371,  // returns the marked color; -1 if there is none
};
enum : uint16_t { VN_SELECT = 120, VN_ENTER = 121 };
