// The window list: the windows that the user can switch to, of all processes on the screen.
//
// A frame with FCF_TASKLIST is added automatically. An entry is removed together with its window. Only the
// window's own process can add, change or remove the entry.
#pragma once

#include "platform/control/processes/processes.h"
#include "platform/windows/types.h"

#include <string>
#include <vector>

using HSWITCH = uint32_t; // an entry, or 0 if there is none

enum : uint32_t { SWL_INVISIBLE = 1, SWL_VISIBLE = 4 };

struct SWCNTRL {
    HWND hwnd = 0;
    PID idProcess = 0;      // filled in by the system
    uint32_t idSession = 0; // filled in by the system; never 0
    uint32_t uchVisibility = SWL_VISIBLE;
    std::string szSwtitle; // if empty, the list shows the window's text
};
struct SWENTRY {
    HSWITCH hswitch;
    SWCNTRL swctl;
};

// Adds a window to the window list, or replaces its entry.
VELX_API HSWITCH WinAddSwitchEntry(const SWCNTRL* entry);
VELX_API bool WinRemoveSwitchEntry(HSWITCH entry);
VELX_API HSWITCH WinQuerySwitchHandle(HWND window);
VELX_API bool WinQuerySwitchEntry(HSWITCH entry, SWCNTRL* control);
VELX_API bool WinQuerySwitchList(std::vector<SWENTRY>* entries); // the topmost window comes first

// Shows, restores and activates a window of the window list, without waiting for its program.
VELX_API bool WinSwitchToProgram(HSWITCH entry);
enum SwitchAction { SWITCH_MINIMIZE = 2 };
// Does what `action` says to a window of the window list, and waits until its program has done that. The only
// action is to minimize the window.
VELX_API bool WinSwitchToProgram2(HSWITCH entry, SwitchAction action);
