// Helpers for presentation spaces and drawing ports, for the whole shell.
#pragma once

#include "platform/windows/types.h"

struct DRWMemObj;

namespace shell {

// The functions with which drawing ports allocate and free memory: RTmalloc and RTfree.
extern const DRWMemObj portMemory;

// Activates the color palette of `window` if this window has the focus.
void RealizePalette(HWND window);

// Releases a presentation space from WinGetPS, and deletes the fonts and the clip region that were created
// for it.
void ReleaseSpace(HPS space);

} // namespace shell
