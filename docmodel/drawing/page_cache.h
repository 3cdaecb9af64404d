// The page cache: bitmaps of pages that are slow to draw, made while the user is reading.
//
//     if (!PDPageCacheDrawPage(port, doc, page, scale)) ... draw the contents, and time it ...
//     PDPageCacheSetDevice(screen);
//     PDPageCacheNoteRenderedPage(doc, page, scale, doc, page + 1, scale, ticks);
//     while (PDPageCacheWorkPending() && IsIdle()) PDPageCacheDoSomething(HasInput, 0);
//
// There is one cache for all documents, with at most one bitmap for each page. A bitmap shows the
// contents without the annotations. The least recently used ones are evicted when the cache's budget is
// reached or memory is short. A document's bitmaps go when it is closed or its pages change; code that
// changes the drawing preferences must flush the cache. Ticks are those of RTTicks.
#pragma once

#include "docmodel/drawing/page_contents.h"

// --- Start ---------------------------------------------------------------------------

using PDPageCacheOtherWorkProc = RTBool (*)();       // whether other idle work is to go first
using PDPageCacheNotifyProc = void (*)(RTBool busy); // before and after a page is rendered

// The budget is in bytes; 0: nothing is cached, negative: no limit. Pages are cached up to this scale,
// when they take at least the given number of ticks to draw. Returns true.
VELX_API RTBool PDPageCacheInit(int32_t budget, Fixed maxScale, uint32_t slowTicks,
                                PDPageCacheOtherWorkProc otherWork, RTBool on);
VELX_API void PDPageCacheCleanup();

// The same with bitmaps of the caller's own making, for bitmap sections too. A bitmap is a raster
// device with one more word, `aux`.

// Returns whether all of the page was drawn.
using PDPageCacheDrawProc = RTBool (*)(RTWord clientData, PDPage* page, DRWPort* port,
                                       DRWRasterDevice* bitmap, RTWord aux, Fixed scale, PDPollProc cancel,
                                       RTWord cancelData);
// Makes a bitmap for the area of the device at x, y, and returns a port on it. Raises when it can't.
using PDPageCacheNewBitmapProc = DRWPort* (*)(RTWord clientData, RTWord device, int32_t x, int32_t y,
                                              int32_t width, int32_t height, DRWRasterDevice** bitmap,
                                              RTWord* aux, const DRWMemObj* memory);
// Frees what is not null. Without `map` and `pixels`, those of the bitmap are meant.
using PDPageCacheFreeBitmapProc = void (*)(RTWord clientData, DRWPort* port, DRWRasterDevice* bitmap,
                                           RTWord aux, DRWPixelMap* map, void* pixels,
                                           const DRWMemObj* memory);
// Around each use of a cached bitmap; false if it can't be used now. A new bitmap is locked.
using PDPageCacheLockProc = RTBool (*)(RTWord clientData, DRWRasterDevice* bitmap, RTWord aux);
using PDPageCacheUnlockProc = void (*)(RTWord clientData, DRWRasterDevice* bitmap, RTWord aux);

VELX_API void PDPageCacheInitialize(int32_t budget, const DRWMemObj* memory,
                                    PDPageCacheOtherWorkProc otherWork, PDPageCacheNotifyProc notify,
                                    PDPageCacheDrawProc draw, PDPageCacheNewBitmapProc newBitmap,
                                    PDPageCacheFreeBitmapProc freeBitmap, PDPageCacheLockProc lock,
                                    PDPageCacheUnlockProc unlock, RTWord clientData);

// --- Filling it -------------------------------------------------------------------------

// Any word but 0 that identifies the output device; a new value flushes the cache. Nothing
// is rendered without one, and it is forgotten whenever all is flushed.
VELX_API void PDPageCacheSetDevice(RTWord device);

// The page was drawn on the screen in the given number of ticks, and the other one is likely to be next (-1
// if none).
VELX_API void PDPageCacheNoteRenderedPage(PDDoc* doc, int32_t page, Fixed scale, PDDoc* nextDoc,
                                          int32_t nextPage, Fixed nextScale, uint32_t ticks);

// Whether one of these two is still to be rendered. One that fails is not tried again before it is
// noted again.
VELX_API RTBool PDPageCacheWorkPending();
// Renders one page, and returns whether that was canceled. Raises nothing.
VELX_API RTBool PDPageCacheDoSomething(PDPollProc cancel, RTWord cancelData);
VELX_API RTBool PDPCacheDrawingPage(PDPage* page); // whether it is being rendered now

// --- Using it -----------------------------------------------------------------------------

// Both drop a bitmap of the page that has another scale. The port's matrix is the one for drawing the
// page's contents at this scale. False: nothing was drawn.
VELX_API RTBool PDPageCacheIsPageCached(PDDoc* doc, int32_t page, Fixed scale);
VELX_API RTBool PDPageCacheDrawPage(DRWPort* port, PDDoc* doc, int32_t page, Fixed scale);

// From now on pages are drawn with this point of theirs at the device's origin, wherever the port's
// matrix would have them.
VELX_API void PDPageCacheSetOrigin(int16_t x, int16_t y);

VELX_API void PDPageCacheFlushPage(PDDoc* doc, int32_t page);
VELX_API void PDPageCacheFlushDoc(PDDoc* doc);
VELX_API void PDPageCacheFlushAll();
VELX_API RTBool PDPageCacheFreeSomeMem(); // drops one page; false if there is none to drop

// --- Switches and settings ------------------------------------------------------------------

VELX_API void PDPageCacheOn();
VELX_API void PDPageCacheOff(); // flushes it
VELX_API RTBool PDPageCacheIsOff();

// Calls nest. What is cached stays in use, but nothing is rendered.
VELX_API void PDPageCacheDisable();
VELX_API void PDPageCacheEnable();
VELX_API RTBool PDPageCacheIsDisabled();

VELX_API void PDPageCacheSetMaxScale(Fixed scale);
VELX_API Fixed PDPageCacheGetMaxScale();
VELX_API void PDPageCacheSetSlowPagesOnly(uint32_t ticks); // another number flushes the cache
VELX_API uint32_t PDPageCacheGetSlowPagesOnly();
VELX_API void PDPageCacheSetDLOnly(RTBool on); // pages are only fetched; no bitmaps are made
VELX_API RTBool PDPageCacheGetDLOnly();
VELX_API void PDPageCacheSetNotifyProc(PDPageCacheNotifyProc notify);

// These values are only stored here, for the viewer. All are 1 initially.
VELX_API void PDPageCacheSetMouseCancel(int16_t value);
VELX_API int16_t PDPageCacheGetMouseCancel();
VELX_API void PDPageCacheSetNoCursorChange(int16_t value);
VELX_API int16_t PDPageCacheGetNoCursorChange();
VELX_API void PDPageCacheSetDelayRetry(int16_t value);
VELX_API int16_t PDPageCacheGetDelayRetry();
