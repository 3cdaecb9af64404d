// Creates and destroys presentation spaces and bitmaps for the whole shell.
#pragma once

#include "platform/windows/types.h"

struct DRWMemObj;

namespace shell {

// The memory of drawing ports: RTmalloc and RTfree.
extern const DRWMemObj portMemory;

// Shows the colors of the window that has the focus.
void RealizePalette(HWND window);

// Releases a space from WinGetPS, with the fonts and the clip region that were created for it.
void ReleaseSpace(HPS space);

// A space to select a bitmap into; 0 when none can be made.
HPS NewMemorySpace();
void DestroyMemorySpace(HPS space); // and its device; a bitmap in it is deselected, not deleted

// A bitmap in the format that the device of a space likes best; 0 when none can be made.
HBITMAP NewDeviceBitmap(HPS space, int32_t width, int32_t height);

} // namespace shell
