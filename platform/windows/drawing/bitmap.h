// Bitmaps, and copying pixels between presentation spaces.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/drawing/device.h"

// The format of a bitmap's bits. With 1, 4 or 8 bits, a pixel is an index into a table of colors. With 24
// bits, it is three bytes: blue, green and red. The lowest row comes first. Rows are padded to a multiple of
// 4 bytes.
struct BITMAPINFOHEADER2 {
    int32_t cx, cy;
    int32_t cPlanes;   // always 1
    int32_t cBitCount; // bits per pixel: 1, 4, 8 or 24
};
struct BITMAPINFO2 {
    BITMAPINFOHEADER2 header;
    uint32_t colors[256]; // 0xRRGGBB, for up to 8 bits per pixel
};

// Stores the bitmap formats that the device supports, the best one first. Each is a pair: the planes and the
// bits per pixel. `count` is the number of values that fit into `pairs`.
VELX_API bool GpiQueryDeviceBitmapFormats(HPS ps, int count, int32_t* pairs);

// Creates a bitmap. It is black, unless `bits` and `info` are given.
VELX_API HBITMAP GpiCreateBitmap(HPS ps, const BITMAPINFOHEADER2* header, const void* bits = nullptr,
                                 const BITMAPINFO2* info = nullptr);
// Creates a bitmap for pictures that are copied to or from a window. `cx` and `cy` are in units (logical
// pixels). The bitmap has as many device pixels for each unit as the screen, with 24 bits each. But functions
// that read or write its bits use only one pixel for each unit.
VELX_API HBITMAP GpiCreateScreenBitmap(HPS ps, int32_t cx, int32_t cy);
// Loads a bitmap from a PNG file in the resources of a module.
VELX_API HBITMAP GpiLoadBitmap(HPS ps, platform::Module* module, int id);
VELX_API bool GpiDeleteBitmap(HBITMAP bitmap); // fails while the bitmap is selected
VELX_API bool GpiQueryBitmapInfoHeader(HBITMAP bitmap, BITMAPINFOHEADER2* header);

// Selects a bitmap into a memory presentation space, which then draws on it. 0 selects none. Returns the
// previous bitmap, or HBM_ERROR.
inline constexpr HBITMAP HBM_ERROR = ~0u;
VELX_API HBITMAP GpiSetBitmap(HPS ps, HBITMAP bitmap);

// These functions read and write rows of the selected bitmap, counted from the bottom. The caller sets the
// format of `bits` in `info`. GpiQueryBitmapBits also stores the size of the bitmap and the table of colors
// in `info`. Both functions return the number of rows, or -1.
VELX_API int32_t GpiQueryBitmapBits(HPS ps, int32_t first, int32_t count, void* bits, BITMAPINFO2* info);
VELX_API int32_t GpiSetBitmapBits(HPS ps, int32_t first, int32_t count, const void* bits,
                                  const BITMAPINFO2* info);

// Raster operations, which combine the bits of a pattern, a source and a target. For each bit, these form a
// number n: the pattern is bit 2, the source is bit 1, and the target is bit 0. The target becomes bit n of
// the raster operation.
enum : int32_t { ROP_SRCCOPY = 0xCC, ROP_SRCAND = 0x88 };
enum : uint32_t { BBO_IGNORE = 1 }; // a reduced picture leaves out pixels

// Copies pixels. `points` has the lower left and the upper right corner of the target, and then those of the
// source. With 3 points, the source is not stretched. `source` is 0 if the raster operation needs none.
VELX_API bool GpiBitBlt(HPS target, HPS source, int count, const POINTL* points, int32_t rop,
                        uint32_t options);
// These functions copy pixels like GpiBitBlt, from a bitmap that need not be selected, or from `bits` in
// memory.
VELX_API bool GpiWCBitBlt(HPS target, HBITMAP source, int count, const POINTL* points, int32_t rop,
                          uint32_t options);
VELX_API bool GpiDrawBits(HPS target, const void* bits, const BITMAPINFO2* info, int count,
                          const POINTL* points, int32_t rop, uint32_t options);

// Draws a bitmap, or its rectangle `part`, with the lower left corner at `at`.
VELX_API bool WinDrawBitmap(HPS ps, HBITMAP bitmap, const RECTL* part, const POINTL* at);

// Draws a bitmap as an icon, without the transparent parts of its PNG file. In a bitmap that was not loaded
// from a file, pale gray is transparent. If `enabled` is false, the icon is gray and faint.
VELX_API bool GpiDrawIconBitmap(HPS ps, HBITMAP bitmap, const POINTL* at, bool enabled);
