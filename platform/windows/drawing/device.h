// Devices and presentation spaces for drawing outside of windows: in memory, in a metafile or on a printer.
#pragma once

#include "platform/windows/types.h"

enum DeviceKind {
    OD_MEMORY,   // draws on the bitmap that GpiSetBitmap selects
    OD_METAFILE, // records pictures; DevCloseDC returns the metafile
    OD_INFO,     // for queries only
    OD_QUEUED,   // a printer with a queue, see platform/spooler/printer.h
    OD_DIRECT,   // a printer whose output goes to a file
};
VELX_API HDC DevOpenDC(DeviceKind kind);
// Opens a device that draws on a window. Queries about this device return the values of the screen.
VELX_API HDC WinOpenWindowDC(HWND window);
// Closes a device. Returns the metafile of an OD_METAFILE device, otherwise 0. Fails while a presentation
// space uses the device.
VELX_API HMF DevCloseDC(HDC device);

enum DeviceCapability {
    CAPS_TECHNOLOGY = 2,
    CAPS_WIDTH, // in pixels; for the screen, in units
    CAPS_HEIGHT,
    CAPS_HORIZONTAL_RESOLUTION, // pixels per meter; for the screen, units per meter
    CAPS_VERTICAL_RESOLUTION,
    CAPS_COLOR_PLANES,
    CAPS_COLOR_BITCOUNT,
    CAPS_COLORS,
};
enum { CAPS_TECH_RASTER_DISPLAY = 2, CAPS_TECH_RASTER_PRINTER = 3, CAPS_TECH_POSTSCRIPT = 5 };
VELX_API int32_t DevQueryCaps(HDC device, DeviceCapability capability);

// Creates a presentation space. It draws on its device with its own colors, fonts and clip region. If `cx`
// and `cy` are 0, it has the size of the device.
VELX_API HPS GpiCreatePS(HDC device, int32_t cx = 0, int32_t cy = 0);
VELX_API bool GpiAssociate(HPS ps, HDC device); // 0 removes the device
VELX_API bool GpiDestroyPS(HPS ps);
// Returns the device of a presentation space. If `ps` is from WinGetPS or WinBeginPaint, use the result only
// for DevQueryCaps, which then returns the values of the screen. Do not close this device, because all
// windows share it.
VELX_API HDC GpiQueryDevice(HPS ps);
VELX_API bool GpiQueryPS(HPS ps, int32_t* cx, int32_t* cy);
// Returns the height of a presentation space, or 0 if the handle is invalid.
VELX_API int32_t HeightOf(HPS ps);
// Returns the window that a presentation space draws on, or 0 if there is none.
VELX_API HWND HPS2HWND(HPS ps);

// These functions return and set the viewport. Its lower left corner is where the point (0, 0) is drawn.
VELX_API bool GpiQueryPageViewport(HPS ps, RECTL* viewport);
VELX_API bool GpiSetPageViewport(HPS ps, const RECTL* viewport);
