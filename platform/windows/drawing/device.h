// Devices and presentation spaces that are not windows: memory to draw in, and recording.
#pragma once

#include "platform/windows/types.h"

enum DeviceKind {
    OD_MEMORY,   // pixels of the bitmap that GpiSetBitmap selects
    OD_METAFILE, // records pictures; DevCloseDC returns the recording
    OD_INFO,     // only answers questions
    OD_QUEUED,   // a printer, by way of its queue: platform/spooler/printer.h
    OD_DIRECT,   // a printer that writes into a file
};
VELX_API HDC DevOpenDC(DeviceKind kind);
VELX_API HDC WinOpenWindowDC(HWND window); // for questions, and for drawing on the window
VELX_API HMF DevCloseDC(HDC device);       // 0 unless it recorded; fails while a space uses it

enum DeviceCapability {
    CAPS_TECHNOLOGY = 2,
    CAPS_WIDTH, // pixels
    CAPS_HEIGHT,
    CAPS_HORIZONTAL_RESOLUTION, // pixels per meter
    CAPS_VERTICAL_RESOLUTION,
    CAPS_COLOR_PLANES,
    CAPS_COLOR_BITCOUNT,
    CAPS_COLORS,
};
enum { CAPS_TECH_RASTER_DISPLAY = 2, CAPS_TECH_RASTER_PRINTER = 3, CAPS_TECH_POSTSCRIPT = 5 };
VELX_API int32_t DevQueryCaps(HDC device, DeviceCapability capability);

// A presentation space draws with its own colors, fonts and clip region on the device
// that it is associated with. Size 0 x 0 takes that of the device.
VELX_API HPS GpiCreatePS(HDC device, int32_t cx = 0, int32_t cy = 0);
VELX_API bool GpiAssociate(HPS ps, HDC device); // 0 for none
VELX_API bool GpiDestroyPS(HPS ps);
VELX_API HDC GpiQueryDevice(HPS ps); // of a window's own space: the screen, for questions
VELX_API bool GpiQueryPS(HPS ps, int32_t* cx, int32_t* cy);
VELX_API int32_t HeightOf(HPS ps); // from the same; 0 for a wrong handle
VELX_API HWND HPS2HWND(HPS ps);    // that it draws on; 0 if that is no window

// Where drawing starts on the device: its lower left corner is the point (0, 0).
VELX_API bool GpiQueryPageViewport(HPS ps, RECTL* viewport);
VELX_API bool GpiSetPageViewport(HPS ps, const RECTL* viewport);
