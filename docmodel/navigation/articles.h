// Articles: stories that are spread over columns and pages.
//
// A thread is a ring of beads, and a bead is a rectangle on a page. Both are represented by their
// dictionaries. Each page should list its beads, and each bead should name its thread.
#pragma once

#include "docmodel/docmodel_api.h"

using PDThread = LumObj;
using PDBead = LumObj;

inline constexpr RTErrorCode kErrorBadThread = 0x2003002A;
inline constexpr RTErrorCode kErrorBadBead = 0x2003002B;

// --- Threads -----------------------------------------------------------------------

// These functions return 0 and null if the list of threads is missing or damaged.
VELX_API int32_t PDDocGetNumThreads(PDDoc* doc);
VELX_API PDThread PDDocGetThread(PDDoc* doc, int32_t index);

// Except for PDThreadIsValid and PDThreadGetLumObj, these functions raise kErrorBadThread if a thread is not
// a dictionary.
VELX_API RTBool PDThreadIsValid(PDThread thread);
VELX_API RTBool PDThreadEqual(PDThread a, PDThread b);
VELX_API LumObj PDThreadGetLumObj(PDThread thread); // null if the thread isn't valid
VELX_API PDThread PDThreadFromLumObj(LumObj obj);
VELX_API int32_t PDDocGetThreadIndex(PDDoc* doc, PDThread thread); // -1 if the document does not have it
VELX_API PDBead PDThreadGetFirstBead(PDThread thread);
VELX_API int32_t PDThreadGetNumBeads(PDThread thread);
// Copies the entry `key` of the thread's information dictionary, such as "Title", as PDDocGetInfo does.
VELX_API int32_t PDThreadGetInfo(PDThread thread, const char* key, char* buffer, int32_t size);
std::string PDThreadTitle(PDThread thread);

// --- Beads -------------------------------------------------------------------------

VELX_API RTBool PDBeadIsValid(PDBead bead); // whether it is a dictionary with a rectangle
VELX_API RTBool PDBeadEqual(PDBead a, PDBead b);
VELX_API LumObj PDBeadGetLumObj(PDBead bead);
VELX_API PDBead PDBeadFromLumObj(LumObj obj); // raises kErrorBadBead if it isn't valid
VELX_API PDBead PDBeadGetNext(PDBead bead);   // the last bead is followed by the first
VELX_API PDBead PDBeadGetPrev(PDBead bead);
VELX_API RTBool PDBeadGetRect(PDBead bead, FixedRect* rect);
VELX_API PDThread PDBeadGetThread(PDBead bead);              // null if it is unknown
VELX_API int32_t PDBeadGetIndex(PDBead bead);                // from 0; -1 if its thread does not have it
VELX_API PDPage* PDBeadAcquirePage(PDBead bead, PDDoc* doc); // null if none; must be released

// These functions return 0 and null if the page's list of beads is missing or damaged.
VELX_API int32_t PDPageGetNumBeads(PDPage* page);
VELX_API PDBead PDPageGetBead(PDPage* page, int32_t index);

// --- What files may lack --------------------------------------------------------------

// Returns whether PDDocCreateAllPageRefsToBeads should be called. If the pages list their beads already, that
// function would list them twice.
VELX_API RTBool PDDocNeedUpdatePageRefsToBeads(PDDoc* doc);
VELX_API void PDDocCreateAllPageRefsToBeads(PDDoc* doc);
VELX_API void PDDocCreateAllBeadRefsToThreads(PDDoc* doc);
