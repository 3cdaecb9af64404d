// The window list: the programs on the screen that the user can switch to, of all processes.
//
// A frame with FCF_TASKLIST is added automatically. An entry is removed together with its window.
// Only the window's own process adds, changes and removes it.
#pragma once

#include "platform/control/processes/processes.h"
#include "platform/windows/types.h"

#include <string>
#include <vector>

using HSWITCH = uint32_t; // 0 if none

enum : uint32_t { SWL_INVISIBLE = 1, SWL_VISIBLE = 4 };

struct SWCNTRL {
    HWND hwnd = 0;
    PID idProcess = 0;      // these two are filled in by the system
    uint32_t idSession = 0; // never 0
    uint32_t uchVisibility = SWL_VISIBLE;
    std::string szSwtitle; // added empty, it follows the window's text
};
struct SWENTRY {
    HSWITCH hswitch;
    SWCNTRL swctl;
};

VELX_API HSWITCH WinAddSwitchEntry(const SWCNTRL* entry); // replaces that of the same window
VELX_API bool WinRemoveSwitchEntry(HSWITCH entry);
VELX_API HSWITCH WinQuerySwitchHandle(HWND window);
VELX_API bool WinQuerySwitchEntry(HSWITCH entry, SWCNTRL* control);
VELX_API bool WinQuerySwitchList(std::vector<SWENTRY>* entries); // the topmost window first

// These do not wait for the other program.
VELX_API bool WinSwitchToProgram(HSWITCH entry); // shows, restores and activates its window
enum SwitchAction { SWITCH_MINIMIZE = 2 };
VELX_API bool WinSwitchToProgram2(HSWITCH entry, SwitchAction action);
