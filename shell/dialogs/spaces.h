// Presentation spaces and drawing ports, for the whole shell.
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

} // namespace shell
