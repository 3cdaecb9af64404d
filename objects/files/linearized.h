// Linearized files, which can be read while they are still arriving from a server.
//
// The hint tables of a linearized file say where the objects of each page, the outline and so on are, so the
// loader can request the necessary bytes before the object layer reads them. For any other file, it requests
// the end, which contains the cross-reference data.
//
// If the hint tables are invalid, the loader fails, and the document is read without it. All functions accept
// a loader that is null or has failed, and then return false, -1 or null.
#pragma once

#include "objects/object.h"

struct PDLinearState;
struct RTFile;

// Returns whether `file` is linearized. `xrefPosition` and `lazyPosition` get the values for LumDocOpen. They
// are 0 if the file is not linearized. `loader` gets a new loader if the file is linearized and comes from a
// server, otherwise null.
VELX_API RTBool PDLinearOpen(PDLinearState** loader, RTFile* file, int32_t bufferSize, int32_t* xrefPosition,
                             int32_t* lazyPosition);
VELX_API void PDLinearDispose(PDLinearState* loader);

// Tells the loader which document was opened from its file. Destroy the loader when an object of the document
// is changed, because the hint tables are then invalid.
VELX_API void PDLinearSetLumDoc(PDLinearState* loader, LumDoc* doc);
VELX_API RTBool PDLinearIsUsable(PDLinearState* loader);
VELX_API int32_t PDLinearGetNumPages(PDLinearState* loader);

// --- Pages -----------------------------------------------------------------
//
// Page numbers begin with 0.

VELX_API RTBool PDLinearReadAheadPages(PDLinearState* loader, int32_t first, int32_t count);
// Requests the data of the page that contains an object. Does nothing for the first page in the file.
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
