// Articles: stories that are spread over columns and pages.
//
// A thread is a ring of beads, and a bead is a rectangle on a page. Threads and beads are represented by
// their dictionaries. Each page should list its beads, and each bead should name its thread. If a file lacks
// this, it can be added.
#pragma once

#include "docmodel/docmodel_api.h"

using PDThread = LumObj;
using PDBead = LumObj;

inline constexpr RTErrorCode kErrorBadThread = 0x2003002A;
inline constexpr RTErrorCode kErrorBadBead = 0x2003002B;

// --- Threads -----------------------------------------------------------------------

// These functions return 0 and null if the document's list of article threads is missing or damaged.
VELX_API int32_t PDDocGetNumThreads(PDDoc* doc);
VELX_API PDThread PDDocGetThread(PDDoc* doc, int32_t index);

// These functions use an article thread. Except for PDThreadIsValid and PDThreadGetLumObj, they raise
// kErrorBadThread if it is not a dictionary.
VELX_API RTBool PDThreadIsValid(PDThread thread);
VELX_API RTBool PDThreadEqual(PDThread a, PDThread b);
VELX_API LumObj PDThreadGetLumObj(PDThread thread); // null if the thread isn't valid
VELX_API PDThread PDThreadFromLumObj(LumObj obj);
VELX_API int32_t PDDocGetThreadIndex(PDDoc* doc, PDThread thread); // -1 if the document does not have it
VELX_API PDBead PDThreadGetFirstBead(PDThread thread);
VELX_API int32_t PDThreadGetNumBeads(PDThread thread);
// Reads the entry `key` of the article thread's information dictionary, such as "Title", in the same way as
// PDDocGetInfo.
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

// These functions return the number of beads that a page lists, and one of them. They return 0 and null if
// the list is missing or damaged.
VELX_API int32_t PDPageGetNumBeads(PDPage* page);
VELX_API PDBead PDPageGetBead(PDPage* page, int32_t index);

// --- What files may lack --------------------------------------------------------------

// Returns whether the pages don't list their article beads yet, judging by the page of the first bead. Always
// returns false for a linearized file. Only if the result is true may PDDocCreateAllPageRefsToBeads be
// called. Otherwise, it would list each bead twice.
VELX_API RTBool PDDocNeedUpdatePageRefsToBeads(PDDoc* doc);
VELX_API void PDDocCreateAllPageRefsToBeads(PDDoc* doc);
VELX_API void PDDocCreateAllBeadRefsToThreads(PDDoc* doc);
