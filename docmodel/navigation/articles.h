// Articles: stories that are spread over columns and pages.
//
// A thread is a ring of beads, each a rectangle on a page. Both are their dictionaries. Pages list
// the beads on them, and beads name their thread; where a file lacks that, it can be added.
#pragma once

#include "docmodel/docmodel_api.h"

using PDThread = LumObj;
using PDBead = LumObj;

inline constexpr RTErrorCode kErrorBadThread = 0x2003002A;
inline constexpr RTErrorCode kErrorBadBead = 0x2003002B;

// --- Threads -----------------------------------------------------------------------

// If the file is damaged, these return 0 and null.
VELX_API int32_t PDDocGetNumThreads(PDDoc* doc);
VELX_API PDThread PDDocGetThread(PDDoc* doc, int32_t index);

// Those below raise kErrorBadThread for anything but a dictionary.
VELX_API RTBool PDThreadIsValid(PDThread thread);
VELX_API RTBool PDThreadEqual(PDThread a, PDThread b);
VELX_API LumObj PDThreadGetLumObj(PDThread thread); // null when it isn't valid
VELX_API PDThread PDThreadFromLumObj(LumObj obj);
VELX_API int32_t PDDocGetThreadIndex(PDDoc* doc, PDThread thread); // -1: not of this document
VELX_API PDBead PDThreadGetFirstBead(PDThread thread);
VELX_API int32_t PDThreadGetNumBeads(PDThread thread);
VELX_API int32_t PDThreadGetInfo(PDThread thread, const char* key, char* buffer, int32_t size); // "Title"...
std::string PDThreadTitle(PDThread thread);

// --- Beads -------------------------------------------------------------------------

VELX_API RTBool PDBeadIsValid(PDBead bead); // a dictionary with a rectangle
VELX_API RTBool PDBeadEqual(PDBead a, PDBead b);
VELX_API LumObj PDBeadGetLumObj(PDBead bead);
VELX_API PDBead PDBeadFromLumObj(LumObj obj); // raises kErrorBadBead
VELX_API PDBead PDBeadGetNext(PDBead bead);   // after the last comes the first
VELX_API PDBead PDBeadGetPrev(PDBead bead);
VELX_API RTBool PDBeadGetRect(PDBead bead, FixedRect* rect);
VELX_API PDThread PDBeadGetThread(PDBead bead);              // null: unknown
VELX_API int32_t PDBeadGetIndex(PDBead bead);                // in its thread, from 0; -1: not in its ring
VELX_API PDPage* PDBeadAcquirePage(PDBead bead, PDDoc* doc); // null if none. To be released

// The beads on a page; 0 and null where the file is damaged.
VELX_API int32_t PDPageGetNumBeads(PDPage* page);
VELX_API PDBead PDPageGetBead(PDPage* page, int32_t index);

// --- What files may lack --------------------------------------------------------------

// Whether the pages don't list their beads yet. Creating the lists a second time lists them twice.
VELX_API RTBool PDDocNeedUpdatePageRefsToBeads(PDDoc* doc);
VELX_API void PDDocCreateAllPageRefsToBeads(PDDoc* doc);
VELX_API void PDDocCreateAllBeadRefsToThreads(PDDoc* doc);
