// Drawing lines, boxes, polygons and regions, exact to the pixel.
//
// A line includes both ends. A box includes its outline, and so does a polygon with POLYGON_BOUNDARY. The
// functions that begin with Gpi draw with the current color and mix, and areas also with the current pattern.
// With the mix FM_NOTXORSRC, drawing the same shape twice restores the original pixels.
#pragma once

#include "platform/windows/drawing/device.h"
#include "platform/windows/drawing/region.h"

// Colors are numbers from this list, or SYSCLR_ numbers (screen.h). After GpiCreateLogColorTable with
// LCOLF_RGB, they are RGB values 0xRRGGBB instead. Negative numbers mean the same in both cases.
enum : int32_t {
    CLR_BLACK = -1,
    CLR_WHITE = -2,
    CLR_BACKGROUND = 0, // the background of windows
    CLR_BLUE = 1,
    CLR_RED = 2,
    CLR_PINK = 3,
    CLR_GREEN = 4,
    CLR_CYAN = 5,
    CLR_YELLOW = 6,
    CLR_NEUTRAL = 7, // readable on CLR_BACKGROUND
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
VELX_API int32_t GpiQueryNearestColor(HPS ps, int32_t color); // the color that the device shows

// Returns 0, or -1 if a handle is invalid. The screen shows all colors at once, so no palette has to change,
// and WM_REALIZEPALETTE is never sent.
VELX_API int32_t WinRealizePalette(HWND window, HPS ps);

enum Primitive { PRIM_ALL = 0, PRIM_AREA = 4, PRIM_IMAGE = 5 };
VELX_API bool GpiSetColor(HPS ps, int32_t color);
VELX_API int32_t GpiQueryColor(HPS ps);
// Sets the colors of areas (PRIM_AREA), of bitmaps with two colors (PRIM_IMAGE), or of everything (PRIM_ALL).
VELX_API bool GpiSetAttrs(HPS ps, Primitive primitive, int32_t color, int32_t backColor);

enum Mix { FM_OVERPAINT = 1, FM_NOTXORSRC = 11 };
enum BackMix { BM_LEAVEALONE, BM_OVERPAINT };   // whether the background of texts and patterns is drawn
enum Pattern { PATSYM_SOLID, PATSYM_HALFTONE }; // PATSYM_HALFTONE draws every other pixel
VELX_API bool GpiSetMix(HPS ps, Mix mix);
VELX_API bool GpiSetBackMix(HPS ps, BackMix mix);
VELX_API bool GpiSetPattern(HPS ps, Pattern pattern);
// Shifts the halftone pattern so that it draws the pixel at `point`. This pattern draws every other pixel.
VELX_API bool GpiSetPatternRefPoint(HPS ps, const POINTL* point);

VELX_API bool GpiMove(HPS ps, const POINTL* to);
VELX_API bool GpiQueryCurrentPosition(HPS ps, POINTL* at);
// Draws a line from the current position to `to`, which becomes the current position.
VELX_API bool GpiLine(HPS ps, const POINTL* to);
VELX_API bool GpiPolyLine(HPS ps, int count, const POINTL* points);

enum BoxParts { DRO_FILL = 1, DRO_OUTLINE = 2, DRO_OUTLINEFILL = 3 };
// Draws a box between the current position and the opposite corner.
VELX_API bool GpiBox(HPS ps, BoxParts parts, const POINTL* corner);

struct POLYGON { // the corners, clockwise or counterclockwise
    int32_t ulPoints;
    const POINTL* aPointl;
};
enum : uint32_t {
    POLYGON_BOUNDARY = 1,  // also draws the outline
    POLYGON_ALTERNATE = 0, // every other enclosed part is not filled
    POLYGON_WINDING = 2,
};
VELX_API bool GpiPolygons(HPS ps, int count, const POLYGON* polygons, uint32_t options);

// Between GpiBeginPath and GpiEndPath, GpiMove, GpiLine and GpiPolyLine do not draw, but add to an outline.
// GpiPathToRegion returns the region inside this outline.
VELX_API bool GpiBeginPath(HPS ps);
VELX_API bool GpiEndPath(HPS ps);
VELX_API HRGN GpiPathToRegion(HPS ps, uint32_t options);

VELX_API bool GpiPaintRegion(HPS ps, HRGN region);

// Limits drawing to a region, or removes the limit if `region` is 0. The region still belongs to the caller.
// `old` gets the previous region.
VELX_API RegionKind GpiSetClipRegion(HPS ps, HRGN region, HRGN* old);
VELX_API HRGN GpiQueryClipRegion(HPS ps);
// Stores in `box` the smallest rectangle around the area in which `ps` can draw.
VELX_API RegionKind GpiQueryClipBox(HPS ps, RECTL* box);
// Whether any part of a rectangle can be drawn on.
VELX_API bool GpiRectVisible(HPS ps, const RECTL* rect);

// --- Helpers for parts of windows; they use the colors that are described above --------

VELX_API bool WinFillRect(HPS ps, const RECTL* rect, int32_t color);

// These functions draw shapes with smooth edges. The border of a round box is inside `rect`. The corners of a
// triangle are not pixels, but points between them: (x, y) is the lower left corner of the logical pixel with
// these coordinates.
VELX_API bool WinDrawRoundBox(HPS ps, const RECTL* rect, int32_t radius, int32_t fill, int32_t border,
                              int32_t thick);
VELX_API bool WinFillTriangle(HPS ps, const POINTL corners[3], int32_t color);

// The flags of WinDrawBorder.
enum : uint32_t {
    DB_STANDARD = 0,
    DB_AREAATTRS = 1,   // uses the color and pattern of areas
    DB_AREAMIXMODE = 2, // uses the mix of the presentation space
    // Each side of the border covers whole units (logical pixels). At some scales, one side is then a device
    // pixel thicker than the opposite one.
    DB_WHOLEUNITS = 4,
};
// Draws a border inside a rectangle. Its left and right sides are `cx` units (logical pixels) thick, the
// others `cy`. Opposite sides are equally thick on the screen. With DB_WHOLEUNITS, they can differ by one
// device pixel.
VELX_API bool WinDrawBorder(HPS ps, const RECTL* rect, int32_t cx, int32_t cy, int32_t color, uint32_t flags);
