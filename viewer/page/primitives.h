// Drawing over a page: outlines, highlights, icons and texts, for tools, annotation handlers and plug-ins.
//
// Coordinates are in the device space of the current page. Nothing is drawn on a view without a canvas.
#pragma once

#include "viewer/base/types.h"

struct FSTextServer;

// --- In the page view's color ---------------------------------------------------------

VELX_API void UIPageViewSetColor(UIPageView* pageView, const PDColorSpec* color); // only RGB is taken
VELX_API void UIPageViewGetColor(UIPageView* pageView, PDColorSpec* color);

VELX_API void UIPageViewDrawRect(UIPageView* pageView, const UIRect* rect);
// Inside the rectangle. Dashes are lengths in pixels, on and off in turn; null means a solid line.
VELX_API void UIPageViewDrawRectOutline(UIPageView* pageView, const UIRect* rect, int16_t width,
                                        const Fixed* dashes, int32_t dashCount);
VELX_API void UIPageViewDrawThickRectOutline(UIPageView* pageView,
                                             const UIRect* rect); // marks it as selected
VELX_API void UIPageViewDrawRectHandles(UIPageView* pageView, const UIRect* rect);

inline constexpr int16_t kPageIconNote = 400;
inline constexpr int16_t kPageIconMissing = 402; // any other number draws a frame
VELX_API void UIPageViewDrawIcon(UIPageView* pageView, int16_t type, const UIRect* rect, RTBool selected);

inline constexpr int16_t kPageFontSystem = 0;
inline constexpr int16_t kPageFontNote = 1;
inline constexpr int16_t kPageFontNoteTitle = 3;
inline constexpr int16_t kPageFontRoman = 0x80; // added for a text in encoding 0 instead of the host's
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

// In black, or inverting.
VELX_API void UIPageViewFillPolygon(UIPageView* pageView, const int16_t* xs, const int16_t* ys, int16_t count,
                                    RTBool invert);
VELX_API void UIPageViewFramePolygon(UIPageView* pageView, const int16_t* xs, const int16_t* ys,
                                     int16_t count, RTBool invert);

// --- Parts of documents ---------------------------------------------------------------------

VELX_API void UIPageViewDrawLumObj(UIPageView* pageView, LumObj form, const UIRect* rect);
// Draws that part of the page again, with `down` as if it were pressed in.
VELX_API void UIPageViewInsetRect(UIPageView* pageView, const UIRect* rect, RTBool down);

// With its annotations, its top left corner at the port's origin.
VELX_API void UIPageDrawToPort(PDPage* page, DRWPort* port, FSTextServer* textServer, Fixed zoom,
                               const UIRect* update, RTBool (*cancel)(RTWord), RTWord cancelData);

// --- Regions and limits ------------------------------------------------------------------------

VELX_API void UIPageViewInvalidateRectOutline(UIPageView* pageView, const UIRect* rect, int16_t width);

VELX_API void UIPageViewGetCanvasClip(UIPageView* pageView, UIRegion* region);
VELX_API void UIPageViewSetCanvasClip(UIPageView* pageView, UIRegion* region);
VELX_API void UIPageViewUIRegionSetRect(UIPageView* pageView, UIRegion* region, const UIRect* rect);
VELX_API void UIPageViewUIRegionSetQuad(UIPageView* pageView, UIRegion* region, const Quad* quad);
// The page without those annotations whose handler has one of the flags.
VELX_API void UIPageViewGetRegionOutsideAnnots(UIPageView* pageView, UIRegion* region, int32_t flags);

// What is being drawn while the drawing procedures run; at other times, and for null, everything.
inline constexpr UIRect kUnlimitedRect = {INT16_MIN, INT16_MIN, INT16_MAX, INT16_MAX};
VELX_API void UIPageViewGetDrawLimitRect(UIPageView* pageView, UIRect* rect);
VELX_API void UIPageViewSetDrawLimitRect(UIPageView* pageView, const UIRect* rect);
