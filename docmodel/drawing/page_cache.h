// The page cache: bitmaps of pages that are slow to draw, made while the user is reading.
//
//     if (!PDPageCacheDrawPage(port, doc, page, scale)) ... draw the contents, and time it ...
//     PDPageCacheSetDevice(screen);
//     PDPageCacheNoteRenderedPage(doc, page, scale, doc, page + 1, scale, ticks);
//     while (PDPageCacheWorkPending() && IsIdle()) PDPageCacheDoSomething(HasInput, 0);
//
// There is one cache for all documents, with at most one bitmap for each page, which shows the contents
// without the annotations. The least recently used bitmaps are removed when the budget is reached or memory
// runs short. The bitmaps of a document are removed when it is closed or its pages change. After a change of
// the drawing preferences, the cache must be flushed. Ticks are those of RTTicks.
#pragma once

#include "docmodel/drawing/page_contents.h"

// --- Start ---------------------------------------------------------------------------

using PDPageCacheOtherWorkProc = RTBool (*)();       // returns whether other idle work must be done first
using PDPageCacheNotifyProc = void (*)(RTBool busy); // true before a page is rendered, and false afterwards

// Starts the page cache. `budget` is the number of bytes that it may use; a negative number means no limit.
// Only pages that take at least `slowTicks` to draw are cached, up to the scale `maxScale`. `on` switches the
// cache on. Returns true.
VELX_API RTBool PDPageCacheInit(int32_t budget, Fixed maxScale, uint32_t slowTicks,
                                PDPageCacheOtherWorkProc otherWork, RTBool on);
VELX_API void PDPageCacheCleanup();

// PDPageCacheInitialize starts the cache with the client's own procedures for the bitmaps of the cache and of
// bitmap sections. A bitmap is a raster device, with an additional word `aux` for the client.

// Draws `page` onto the bitmap through `port`. Returns false if the drawing is incomplete.
using PDPageCacheDrawProc = RTBool (*)(RTWord clientData, PDPage* page, DRWPort* port,
                                       DRWRasterDevice* bitmap, RTWord aux, Fixed scale, PDPollProc cancel,
                                       RTWord cancelData);
// Creates a bitmap for an area of `device` that begins at `x`, `y`, and returns a port that draws on the
// bitmap. Raises an error if this fails.
using PDPageCacheNewBitmapProc = DRWPort* (*)(RTWord clientData, RTWord device, int32_t x, int32_t y,
                                              int32_t width, int32_t height, DRWRasterDevice** bitmap,
                                              RTWord* aux, const DRWMemObj* memory);
// Frees `port`, `bitmap`, `map` and `pixels`. Each may be null. If `map` is null, frees the map of `bitmap`
// instead. If `pixels` is null, frees the pixels of the map instead.
using PDPageCacheFreeBitmapProc = void (*)(RTWord clientData, DRWPort* port, DRWRasterDevice* bitmap,
                                           RTWord aux, DRWPixelMap* map, void* pixels,
                                           const DRWMemObj* memory);
// These procedures are called before and after each use of a cached bitmap. The lock procedure returns false
// if the bitmap can't be used now. A bitmap from PDPageCacheNewBitmapProc must be locked already, because the
// cache draws on it without calling the lock procedure first.
using PDPageCacheLockProc = RTBool (*)(RTWord clientData, DRWRasterDevice* bitmap, RTWord aux);
using PDPageCacheUnlockProc = void (*)(RTWord clientData, DRWRasterDevice* bitmap, RTWord aux);

VELX_API void PDPageCacheInitialize(int32_t budget, const DRWMemObj* memory,
                                    PDPageCacheOtherWorkProc otherWork, PDPageCacheNotifyProc notify,
                                    PDPageCacheDrawProc draw, PDPageCacheNewBitmapProc newBitmap,
                                    PDPageCacheFreeBitmapProc freeBitmap, PDPageCacheLockProc lock,
                                    PDPageCacheUnlockProc unlock, RTWord clientData);

// --- Filling the cache ------------------------------------------------------------------

// Sets the output device for which pages are rendered. `device` is a number that the client has chosen for
// this device. A new number flushes the cache.
//
// If `device` is 0, there is no device, and no page is rendered. PDPageCacheFlushAll also removes the device,
// so call this function again afterwards.
VELX_API void PDPageCacheSetDevice(RTWord device);

// Tells the cache that drawing `page` on the screen took `ticks`. `nextPage` is the page that is likely to be
// shown next, or -1 if that is unknown. PDPageCacheDoSomething then renders these pages if they are not in
// the cache yet. It renders `page` only if drawing it was slow, and keeps the bitmap of `nextPage` only if
// rendering it was slow.
VELX_API void PDPageCacheNoteRenderedPage(PDDoc* doc, int32_t page, Fixed scale, PDDoc* nextDoc,
                                          int32_t nextPage, Fixed nextScale, uint32_t ticks);

// Returns whether PDPageCacheDoSomething still has a page to process. A page that can't be rendered is not
// tried again until the next PDPageCacheNoteRenderedPage with this page.
VELX_API RTBool PDPageCacheWorkPending();
// Renders at most one page into the cache. Returns whether `cancel` has ended the rendering. Raises no error.
VELX_API RTBool PDPageCacheDoSomething(PDPollProc cancel, RTWord cancelData);
VELX_API RTBool PDPCacheDrawingPage(PDPage* page); // whether the page is being rendered now

// --- Using the cache ----------------------------------------------------------------------

// PDPageCacheIsPageCached returns whether there is a bitmap of the page at this scale. PDPageCacheDrawPage
// draws this bitmap, or returns false if that is not possible. The port must have the matrix for drawing the
// page at this scale. Both functions remove a bitmap with another scale.
VELX_API RTBool PDPageCacheIsPageCached(PDDoc* doc, int32_t page, Fixed scale);
VELX_API RTBool PDPageCacheDrawPage(DRWPort* port, PDDoc* doc, int32_t page, Fixed scale);

// Lets PDPageCacheDrawPage ignore the port's matrix from now on, and put the point (`x`, `y`) of each bitmap
// at the origin of the port's device.
VELX_API void PDPageCacheSetOrigin(int16_t x, int16_t y);

VELX_API void PDPageCacheFlushPage(PDDoc* doc, int32_t page);
VELX_API void PDPageCacheFlushDoc(PDDoc* doc);
VELX_API void PDPageCacheFlushAll();
VELX_API RTBool PDPageCacheFreeSomeMem(); // removes one page; false if there is none to remove

// --- Switches and settings ------------------------------------------------------------------

VELX_API void PDPageCacheOn();
VELX_API void PDPageCacheOff(); // also flushes the cache
VELX_API RTBool PDPageCacheIsOff();

// After PDPageCacheDisable, no more pages are rendered into the cache, but cached ones remain in use. Each
// call needs its own call of PDPageCacheEnable.
VELX_API void PDPageCacheDisable();
VELX_API void PDPageCacheEnable();
VELX_API RTBool PDPageCacheIsDisabled();

VELX_API void PDPageCacheSetMaxScale(Fixed scale);
VELX_API Fixed PDPageCacheGetMaxScale();
VELX_API void PDPageCacheSetSlowPagesOnly(uint32_t ticks); // a new value flushes the cache
VELX_API uint32_t PDPageCacheGetSlowPagesOnly();
VELX_API void PDPageCacheSetDLOnly(RTBool on); // true: pages are only loaded; no bitmaps are made
VELX_API RTBool PDPageCacheGetDLOnly();
VELX_API void PDPageCacheSetNotifyProc(PDPageCacheNotifyProc notify);

// These functions set and return three numbers that the cache stores for its clients. The cache itself does
// not use them. Each is 1 at first.
VELX_API void PDPageCacheSetMouseCancel(int16_t value);
VELX_API int16_t PDPageCacheGetMouseCancel();
VELX_API void PDPageCacheSetNoCursorChange(int16_t value);
VELX_API int16_t PDPageCacheGetNoCursorChange();
VELX_API void PDPageCacheSetDelayRetry(int16_t value);
VELX_API int16_t PDPageCacheGetDelayRetry();
