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
    if (WinQueryFocus() != window) return;
    const HPS space = WinGetPS(window);
    const RECTL corner = {0, 0, 2, 2};
    if (WinRealizePalette(window, space) > 0) WinInvalidateRect(window, &corner, false);
    WinReleasePS(space);
}

void ReleaseSpace(HPS space) {
    constexpr int32_t kAllFonts = -1;
    GpiSetCharSet(space, 0);
    GpiDeleteSetId(space, kAllFonts);
    HRGN clip = 0;
    GpiSetClipRegion(space, 0, &clip);
    if (clip) GpiDestroyRegion(clip);
    WinReleasePS(space);
}

HPS NewMemorySpace() {
    const HDC device = DevOpenDC(OD_MEMORY);
    const HPS space = device ? GpiCreatePS(device) : 0;
    if (device && !space) DevCloseDC(device);
    return space;
}

void DestroyMemorySpace(HPS space) {
    const HDC device = GpiQueryDevice(space);
    GpiSetBitmap(space, 0);
    GpiAssociate(space, 0);
    GpiDestroyPS(space);
    DevCloseDC(device);
}

HBITMAP NewDeviceBitmap(HPS space, int32_t width, int32_t height) {
    int32_t format[2];
    if (!GpiQueryDeviceBitmapFormats(space, 2, format)) return 0;
    const BITMAPINFOHEADER2 header = {width, height, format[0], format[1] == 16 ? 24 : format[1]};
    return GpiCreateBitmap(space, &header);
}

} // namespace shell
