// Helpers for presentation spaces and drawing ports, for the whole shell.
#pragma once

#include "platform/windows/types.h"

struct DRWMemObj;

namespace shell {

// The memory functions of drawing ports: RTmalloc and RTfree.
extern const DRWMemObj portMemory;

// If `window` has the focus, activates its color palette.
void RealizePalette(HWND window);

// Releases a presentation space from WinGetPS, and deletes its fonts and its clip region.
void ReleaseSpace(HPS space);

} // namespace shell
