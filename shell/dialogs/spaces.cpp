/*
 * Helps windows with their presentation spaces: it supplies memory functions for drawing ports,
 * realizes palettes and releases spaces.
 */
#include "shell/dialogs/spaces.h"

#include "graphics/drawlib.h"
#include "platform/windows/drawing/bitmap.h"
#include "platform/windows/drawing/drawing.h"
#include "platform/windows/drawing/text.h"
#include "platform/windows/paint.h"
#include "platform/windows/window.h"
#include "support/memory.h"

namespace shell {

const DRWMemObj portMemory = {.allocate = [](int32_t size, RTWord) { return RTmalloc(size); },
                              .free = [](void* block, RTWord) { RTfree(block); }};

void RealizePalette(HWND window) {
    // Only the window with the focus may realize its palette here.
    if (WinQueryFocus() != window) return;
    const HPS space = WinGetPS(window);
    const RECTL corner = {0, 0, 2, 2};
    if (WinRealizePalette(window, space) > 0) WinInvalidateRect(window, &corner, false);
    WinReleasePS(space);
}

void ReleaseSpace(HPS space) {
    constexpr int32_t kAllFonts = -1;
    // The default font must be selected first, because a font in use cannot be deleted.
    GpiSetCharSet(space, 0);
    GpiDeleteSetId(space, kAllFonts);
    HRGN clip = 0;
    // Hands back the former clip region, which can be destroyed once it is no longer selected.
    GpiSetClipRegion(space, 0, &clip);
    if (clip) GpiDestroyRegion(clip);
    WinReleasePS(space);
}

} // namespace shell
