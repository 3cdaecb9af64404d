// Drawing: lines, boxes, polygons and regions, exact to the pixel.
//
// Lines include both ends, and boxes and polygons their outline. Everything is drawn with the
// current color, mix and, for areas, pattern. With FM_NOTXORSRC in black, repeating the call
// restores the original pixels.
#pragma once

#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/region.h"

// Colors are numbers from this list until GpiCreateLogColorTable switches to RGB values
// 0xRRGGBB. The negative ones are understood in both.
enum : int32_t {
    CLR_BLACK = -1,
    CLR_WHITE = -2,
    CLR_BACKGROUND = 0, // of the window
    CLR_BLUE = 1,
    CLR_RED = 2,
    CLR_PINK = 3,
    CLR_GREEN = 4,
    CLR_CYAN = 5,
    CLR_YELLOW = 6,
    CLR_NEUTRAL = 7, // readable on the background
    CLR_DARKGRAY = 8,
    CLR_DARKBLUE = 9,
    CLR_DARKRED = 10,
    CLR_DARKPINK = 11,
    CLR_DARKGREEN = 12,
    CLR_DARKCYAN = 13,
    CLR_BROWN = 14,
    CLR_PALEGRAY = 15,
};

enum { LCOL_RESET = 1 };
enum ColorFormat { LCOLF_DEFAULT, LCOLF_RGB };
VELX_API bool GpiCreateLogColorTable(HPS ps, int options, ColorFormat format);
VELX_API int32_t GpiQueryRGBColor(HPS ps, int32_t color);     // 0xRRGGBB
VELX_API int32_t GpiQueryNearestColor(HPS ps, int32_t color); // as the device shows it

// How many of the colors on the screen had to change for those of a window. Our screen
// shows all colors at once, so there never are any, and WM_REALIZEPALETTE never comes.
VELX_API int32_t WinRealizePalette(HWND window, HPS ps);

enum Primitive { PRIM_ALL = 0, PRIM_AREA = 4, PRIM_IMAGE = 5 };
VELX_API bool GpiSetColor(HPS ps, int32_t color);
VELX_API int32_t GpiQueryColor(HPS ps);
// The two colors of areas, or of what two-colored bitmaps become, only.
VELX_API bool GpiSetAttrs(HPS ps, Primitive primitive, int32_t color, int32_t backColor);

enum Mix { FM_OVERPAINT = 1, FM_NOTXORSRC = 11 };
enum BackMix { BM_LEAVEALONE, BM_OVERPAINT };   // what is behind texts and patterns
enum Pattern { PATSYM_SOLID, PATSYM_HALFTONE }; // halftone: every other pixel
VELX_API bool GpiSetMix(HPS ps, Mix mix);
VELX_API bool GpiSetBackMix(HPS ps, BackMix mix);
VELX_API bool GpiSetPattern(HPS ps, Pattern pattern);
VELX_API bool GpiSetPatternRefPoint(HPS ps, const POINTL* point); // a pixel that the pattern has set

VELX_API bool GpiMove(HPS ps, const POINTL* to);
VELX_API bool GpiQueryCurrentPosition(HPS ps, POINTL* at);
VELX_API bool GpiLine(HPS ps, const POINTL* to); // from the current position, which moves there
VELX_API bool GpiPolyLine(HPS ps, int count, const POINTL* points);

enum BoxParts { DRO_FILL = 1, DRO_OUTLINE = 2, DRO_OUTLINEFILL = 3 };
VELX_API bool GpiBox(HPS ps, BoxParts parts, const POINTL* corner); // from the current position

struct POLYGON { // all corners, in either direction
    int32_t ulPoints;
    const POINTL* aPointl;
};
enum : uint32_t {
    POLYGON_BOUNDARY = 1,  // draws the outline as well
    POLYGON_ALTERNATE = 0, // every other enclosed part is outside
    POLYGON_WINDING = 2,
};
VELX_API bool GpiPolygons(HPS ps, int count, const POLYGON* polygons, uint32_t options);

// Between these two, GpiMove, GpiLine and GpiPolyLine make an outline in place of drawing.
VELX_API bool GpiBeginPath(HPS ps);
VELX_API bool GpiEndPath(HPS ps);
VELX_API HRGN GpiPathToRegion(HPS ps, uint32_t options);

VELX_API bool GpiPaintRegion(HPS ps, HRGN region);

// The clip region stays the caller's; 0 takes it out. `old` gets the one before.
VELX_API RegionKind GpiSetClipRegion(HPS ps, HRGN region, HRGN* old);
VELX_API HRGN GpiQueryClipRegion(HPS ps);
VELX_API RegionKind GpiQueryClipBox(HPS ps, RECTL* box); // of all that can be drawn on
VELX_API bool GpiRectVisible(HPS ps, const RECTL* rect); // whether any of it can be

// --- Helpers for parts of windows; colors as above ------------------------------------

VELX_API bool WinFillRect(HPS ps, const RECTL* rect, int32_t color);

// Shapes with smooth edges. A box with round corners has its border inside the rectangle; a triangle's
// corners are where units meet.
VELX_API bool WinDrawRoundBox(HPS ps, const RECTL* rect, int32_t radius, int32_t fill, int32_t border,
                              int32_t thick);
VELX_API bool WinFillTriangle(HPS ps, const POINTL corners[3], int32_t color);

// A border inside the rectangle, cx and cy units thick, and equally thick everywhere.
enum : uint32_t {
    DB_STANDARD = 0,
    DB_AREAATTRS = 1,   // in the color and pattern of areas
    DB_AREAMIXMODE = 2, // with the mix of the presentation space
    DB_WHOLEUNITS = 4,  // covers its units, also where one of them has a device pixel more
};
VELX_API bool WinDrawBorder(HPS ps, const RECTL* rect, int32_t cx, int32_t cy, int32_t color, uint32_t flags);
