// The mouse pointer: its position, its shape, and the state of buttons and keys. All are up to date even if
// the program reads no messages.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/types.h"

VELX_API bool WinQueryPointerPos(POINTL* at); // in coordinates of the screen
VELX_API bool WinSetPointerPos(int32_t x, int32_t y);

// Whether the pointer has moved far enough from `from` to `to` for a drag. A movement of a few units (logical
// pixels) still belongs to a click.
VELX_API bool WinIsDrag(POINTL from, POINTL to);

// Returns the state of a key or a button (VK_). Bit 15 is set while it is down. Bit 0 is set if it has been
// pressed an odd number of times.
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

// Loads a pointer from a PNG file in the resources of a module. Its oFFs chunk contains the hot spot.
VELX_API HPOINTER WinLoadPointer(platform::Module* module, int id);
VELX_API HPOINTER WinCreatePointer(const uint32_t* pixels, int32_t cx, int32_t cy, int32_t xHot,
                                   int32_t yHot);
VELX_API bool WinDestroyPointer(HPOINTER pointer);

// Sets the shape of the pointer. 0 hides it.
VELX_API bool WinSetPointer(HPOINTER pointer);
VELX_API HPOINTER WinQueryPointer();

// These functions draw a pointer as an icon.
VELX_API bool WinDrawPointer(HPS ps, int32_t x, int32_t y, HPOINTER pointer);
VELX_API bool WinStretchPointer(HPS ps, int32_t x, int32_t y, int32_t cx, int32_t cy, HPOINTER pointer);
