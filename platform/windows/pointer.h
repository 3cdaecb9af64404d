// The pointer: where it is, which buttons and keys are down, and what it looks like. All of
// this is always current, even for a loop that reads no messages.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/types.h"

VELX_API bool WinQueryPointerPos(POINTL* at); // on the screen
VELX_API bool WinSetPointerPos(int32_t x, int32_t y);

// Whether the pointer has moved so far that a press is no longer a click. An unsteady hand moves it by some
// units between press and release.
VELX_API bool WinIsDrag(POINTL from, POINTL to);

// Bit 15: the VK_ key or button is down; bit 0: it was pressed an odd number of times.
VELX_API uint16_t WinGetKeyState(uint32_t key);

enum SystemPointer {
    SPTR_ARROW = 1,
    SPTR_TEXT,
    SPTR_WAIT,
    SPTR_SIZENWSE,
    SPTR_SIZENESW,
    SPTR_SIZEWE,
    SPTR_SIZENS,
    SPTR_MOVE,
    SPTR_HAND,
    SPTR_ILLEGAL,
};
VELX_API HPOINTER WinQuerySysPointer(SystemPointer which);

// A PNG file among a module's resources; its offset chunk (oFFs) is the hot spot.
VELX_API HPOINTER WinLoadPointer(platform::Module* module, int id);
VELX_API HPOINTER WinCreatePointer(const uint32_t* pixels, int32_t cx, int32_t cy, int32_t xHot,
                                   int32_t yHot);
VELX_API bool WinDestroyPointer(HPOINTER pointer);

VELX_API bool WinSetPointer(HPOINTER pointer); // until the next one; 0 hides it
VELX_API HPOINTER WinQueryPointer();

// Pointers as icons, with their transparency.
VELX_API bool WinDrawPointer(HPS ps, int32_t x, int32_t y, HPOINTER pointer);
VELX_API bool WinStretchPointer(HPS ps, int32_t x, int32_t y, int32_t cx, int32_t cy, HPOINTER pointer);
