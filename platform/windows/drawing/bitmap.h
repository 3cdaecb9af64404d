// Bitmaps, and moving pixels between presentation spaces.
#pragma once

#include "platform/control/modules/modules.h"
#include "platform/windows/drawing/device.h"

// 1, 4 and 8 bits are numbers of colors, 24 bits blue, green, red. Rows start at the
// bottom and are filled up to 4 bytes.
struct BITMAPINFOHEADER2 {
    int32_t cx, cy;
    int32_t cPlanes;   // 1
    int32_t cBitCount; // 1, 4, 8 or 24
};
struct BITMAPINFO2 {
    BITMAPINFOHEADER2 header;
    uint32_t colors[256]; // 0xRRGGBB, for up to 8 bits
};

// The format that the device likes best comes first: planes and bits, in pairs.
VELX_API bool GpiQueryDeviceBitmapFormats(HPS ps, int count, int32_t* pairs);

// Black unless there are bits.
VELX_API HBITMAP GpiCreateBitmap(HPS ps, const BITMAPINFOHEADER2* header, const void* bits = nullptr,
                                 const BITMAPINFO2* info = nullptr);
// With 24 bits, and with as many pixels as windows have in that size: for what is copied to one later, or
// from one. Its bits are read and written as if each unit were one pixel.
VELX_API HBITMAP GpiCreateScreenBitmap(HPS ps, int32_t cx, int32_t cy);
VELX_API HBITMAP GpiLoadBitmap(HPS ps, platform::Module* module, int id); // a PNG file
VELX_API bool GpiDeleteBitmap(HBITMAP bitmap);                            // not while it is selected
VELX_API bool GpiQueryBitmapInfoHeader(HBITMAP bitmap, BITMAPINFOHEADER2* header);

// Selects a bitmap into a memory presentation space (0 for none) and returns the previous one.
inline constexpr HBITMAP HBM_ERROR = ~0u;
VELX_API HBITMAP GpiSetBitmap(HPS ps, HBITMAP bitmap);

// Rows of the selected bitmap, in the format that the caller sets in `info`. Return how many
// were moved. Reading also fills in the colors.
VELX_API int32_t GpiQueryBitmapBits(HPS ps, int32_t first, int32_t count, void* bits, BITMAPINFO2* info);
VELX_API int32_t GpiSetBitmapBits(HPS ps, int32_t first, int32_t count, const void* bits,
                                  const BITMAPINFO2* info);

// A raster operation says for each of the 8 cases of pattern, source and target (in bits
// 2, 1 and 0 of the case) what the target becomes; bit n answers case n.
enum : int32_t { ROP_SRCCOPY = 0xCC, ROP_SRCAND = 0x88 };
enum : uint32_t { BBO_IGNORE = 1 }; // reducing leaves out pixels

// Lower left and upper right corner of the target, then of the source: with 3 points its
// lower left one and no stretching, with 4 both. Source 0: an operation that needs none.
VELX_API bool GpiBitBlt(HPS target, HPS source, int count, const POINTL* points, int32_t rop,
                        uint32_t options);
// The same from a bitmap that need not be selected, and from bits.
VELX_API bool GpiWCBitBlt(HPS target, HBITMAP source, int count, const POINTL* points, int32_t rop,
                          uint32_t options);
VELX_API bool GpiDrawBits(HPS target, const void* bits, const BITMAPINFO2* info, int count,
                          const POINTL* points, int32_t rop, uint32_t options);

// A bitmap, or a part of it, with its lower left corner at a point.
VELX_API bool WinDrawBitmap(HPS ps, HBITMAP bitmap, const RECTL* part, const POINTL* at);

// A bitmap as an icon: what lies under the transparent parts of its PNG file, or under the pale
// gray of any other bitmap, shows through. One that is not enabled is gray and faint.
VELX_API bool GpiDrawIconBitmap(HPS ps, HBITMAP bitmap, const POINTL* at, bool enabled);
