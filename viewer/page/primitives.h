// Drawing over a page: outlines, highlights, icons and texts, for tools, annotation handlers and plug-ins.
//
// Coordinates are in the device space of the current page. Nothing is drawn on a view without a canvas.
#pragma once

#include "viewer/base/types.h"

struct FSTextServer;

// --- In the page view's color ---------------------------------------------------------

VELX_API void UIPageViewSetColor(UIPageView* pageView, const PDColorSpec* color); // ignored if it is not RGB
VELX_API void UIPageViewGetColor(UIPageView* pageView, PDColorSpec* color);

VELX_API void UIPageViewDrawRect(UIPageView* pageView, const UIRect* rect);
// Draws the outline of `rect`, inside its edges. `dashes` has the lengths of the dashes and the gaps in turn,
// in pixels. If it is null, the line is solid.
VELX_API void UIPageViewDrawRectOutline(UIPageView* pageView, const UIRect* rect, int16_t width,
                                        const Fixed* dashes, int32_t dashCount);
// Draws the outline that marks a rectangle as selected.
VELX_API void UIPageViewDrawThickRectOutline(UIPageView* pageView, const UIRect* rect);
VELX_API void UIPageViewDrawRectHandles(UIPageView* pageView, const UIRect* rect);

inline constexpr int16_t kPageIconNote = 400;
inline constexpr int16_t kPageIconMissing = 402; // for any other number, only a frame is drawn
VELX_API void UIPageViewDrawIcon(UIPageView* pageView, int16_t type, const UIRect* rect, RTBool selected);

inline constexpr int16_t kPageFontSystem = 0;
inline constexpr int16_t kPageFontNote = 1;
inline constexpr int16_t kPageFontNoteTitle = 3;
// A flag for the parameter `font` of UIPageViewDrawTextInRect and UIPageViewGetTextExtent. The text is then
// in a single-byte encoding, even if the system uses a multibyte one.
inline constexpr int16_t kPageFontRoman = 0x80;
VELX_API void UIPageViewDrawTextInRect(UIPageView* pageView, int16_t font, const char* text, int32_t length,
                                       const UIRect* rect);
VELX_API void UIPageViewGetTextExtent(UIPageView* pageView, int16_t font, const char* text, int32_t length,
                                      int16_t* width, int16_t* height);

// --- Inverting: drawing twice erases ------------------------------------------------------

VELX_API void UIPageViewInvertRect(UIPageView* pageView, const UIRect* rect, RTBool highlight);
VELX_API void UIPageViewInvertRectOutline(UIPageView* pageView, const UIRect* rect);
VELX_API void UIPageViewXORMarquee(UIPageView* pageView, const UIRect* rect);
VELX_API void UIPageViewInvertQuad(UIPageView* pageView, const Quad* quad, RTBool highlight);
VELX_API void UIPageViewInvertRegion(UIPageView* pageView, UIRegion* region, RTBool highlight);

// These functions draw a polygon in black, or invert its pixels if `invert` is true.
VELX_API void UIPageViewFillPolygon(UIPageView* pageView, const int16_t* xs, const int16_t* ys, int16_t count,
                                    RTBool invert);
VELX_API void UIPageViewFramePolygon(UIPageView* pageView, const int16_t* xs, const int16_t* ys,
                                     int16_t count, RTBool invert);

// --- Parts of documents ---------------------------------------------------------------------

VELX_API void UIPageViewDrawLumObj(UIPageView* pageView, LumObj form, const UIRect* rect);
// Draws the part of the page inside `rect` again. If `down` is true, the part looks like a pressed button.
VELX_API void UIPageViewInsetRect(UIPageView* pageView, const UIRect* rect, RTBool down);

// Draws a page with its annotations through `port`. The top left corner of the page is at the port's origin.
VELX_API void UIPageDrawToPort(PDPage* page, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                               const UIRect* update, RTBool (*cancel)(RTWord), RTWord cancelData);

// --- Regions and limits ------------------------------------------------------------------------

VELX_API void UIPageViewInvalidateRectOutline(UIPageView* pageView, const UIRect* rect, int16_t width);

VELX_API void UIPageViewGetCanvasClip(UIPageView* pageView, UIRegion* region);
VELX_API void UIPageViewSetCanvasClip(UIPageView* pageView, UIRegion* region);
VELX_API void UIPageViewUIRegionSetRect(UIPageView* pageView, UIRegion* region, const UIRect* rect);
VELX_API void UIPageViewUIRegionSetQuad(UIPageView* pageView, UIRegion* region, const Quad* quad);
// Sets `region` to the area of the current page, except for the annotations whose handler has at least one of
// the flags in `flags`.
VELX_API void UIPageViewGetRegionOutsideAnnots(UIPageView* pageView, UIRegion* region, int32_t flags);

// The draw limit is the area that is being drawn while the procedures of UIPageViewRegisterForDrawing run,
// and otherwise kUnlimitedRect. Setting it to null means kUnlimitedRect, too.
inline constexpr UIRect kUnlimitedRect = {INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX};
VELX_API void UIPageViewGetDrawLimitRect(UIPageView* pageView, UIRect* rect);
VELX_API void UIPageViewSetDrawLimitRect(UIPageView* pageView, const UIRect* rect);
