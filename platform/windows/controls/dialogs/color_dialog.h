// The dialog that asks for a color, and the field of colors in it.
#pragma once

#include "platform/windows/window.h"

struct COLORDLG {
    uint32_t cbSize; // sizeof(COLORDLG)
    uint32_t style;  // ignored
    uint32_t color;  // in and out: 0xRRGGBB
    PFNWP procedure; // passes on to WinDefColorDlgProc; may be null
};

VELX_API uint32_t WinColorDlg(HWND parent, HWND owner, COLORDLG* record); // 1: chosen
VELX_API MRESULT WinDefColorDlgProc(HWND dialog, uint32_t message, MPARAM mp1, MPARAM mp2);

enum : uint32_t {
    VM_SELECTCOLOR = 0x370, // mp1: 0xRRGGBB. Marks it when it is there
    VM_QUERYCOLOR = 0x371,  // the marked one; -1 if none
};
enum : uint16_t { VN_SELECT = 120, VN_ENTER = 121 };
