// Linearized files, which can be read while they are still arriving.
//
// A linearized file begins with its first page, and has tables that say where the objects of
// every page, of the outline, of the thumbnails and so on lie. The loader asks the file system
// for just those bytes, before the object layer reads them. Of other files it asks for the end,
// where the cross-reference data is.
//
// The tables are untrusted hints: when they are invalid the loader fails, and the
// document is read without it. Every function here can be called with a loader that is null or
// has failed; it then returns false, -1 or null.
#pragma once

#include "objects/object.h"

struct PDLinearState;
struct RTFile;

// Returns whether the file is linearized; then the positions are those that LumDocOpen wants,
// else 0. A loader is only made for a file that is served in ranges.
VELX_API RTBool PDLinearOpen(PDLinearState** loader, RTFile* file, int32_t bufferSize, int32_t* xrefPosition,
                             int32_t* lazyPosition);
VELX_API void PDLinearDispose(PDLinearState* loader);

// To be called once the document is open. Once objects of the document have changed, the hints
// are invalid, and the loader must be destroyed.
VELX_API void PDLinearSetLumDoc(PDLinearState* loader, LumDoc* doc);
VELX_API RTBool PDLinearIsUsable(PDLinearState* loader);
VELX_API int32_t PDLinearGetNumPages(PDLinearState* loader);

// --- Pages -----------------------------------------------------------------
//
// Counted from 0.

VELX_API RTBool PDLinearReadAheadPages(PDLinearState* loader, int32_t first, int32_t count);
// The page around an object, unless it is page 0.
VELX_API void PDLinearReadAheadObjPage(PDLinearState* loader, LumObj obj);
VELX_API int32_t PDLinearPageNumFromObj(PDLinearState* loader, LumObj obj);
VELX_API LumObj PDLinearGetPageObj(PDLinearState* loader, int32_t page, LumDoc* doc);

// --- Other objects ---------------------------------------------------------

VELX_API void PDLinearReadAheadOutlines(PDLinearState* loader);
VELX_API void PDLinearReadAheadThreads(PDLinearState* loader);
VELX_API void PDLinearReadAheadNamedDests(PDLinearState* loader);
inline constexpr int32_t kPDReadAheadForm = 1;                              // the interactive form
VELX_API RTBool PDLinearReadAheadDoc(PDLinearState* loader, int32_t flags); // kPDReadAheadForm or 0

// --- Thumbnails ------------------------------------------------------------

VELX_API RTBool PDLinearHasThumbs(PDLinearState* loader);
VELX_API RTBool PDLinearPageHasThumb(PDLinearState* loader, int32_t page);
VELX_API void PDLinearReadAheadThumbs(PDLinearState* loader, int32_t first, int32_t count);
VELX_API LumObj PDLinearGetThumbObj(PDLinearState* loader, int32_t page);
