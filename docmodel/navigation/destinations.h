// Destinations: which page to show, and how it fits into the window.
//
// An explicit one is an array: the page, the name of the fit, and its numbers. Others are names or
// strings, which the document's catalog maps to explicit ones (PDViewDestResolve).
#pragma once

#include "docmodel/docmodel_api.h"

using PDViewDest = LumObj;

inline constexpr RTErrorCode kErrorBadAction = 0x2003002E; // an action or a destination

// A number that the destination does not specify: the viewer keeps its current value.
inline constexpr Fixed kDestUnchanged = kFixedMin;

VELX_API RTBool PDViewDestIsValid(PDViewDest dest); // explicit, with a page
VELX_API LumObj PDViewDestGetLumObj(PDViewDest dest);
VELX_API PDViewDest PDViewDestFromLumObj(LumObj obj); // raises kErrorBadAction

// The explicit destination for a name or a string, null when the document has none; any other object is
// returned as it is.
VELX_API LumObj PDViewDestResolve(PDViewDest dest, PDDoc* doc);

// What an explicit one says. Outputs may be null. The rectangle is in the page's coordinates.
VELX_API void PDViewDestGetAttr(PDViewDest dest, int32_t* page, RTAtom* fitType, FixedRect* rect,
                                Fixed* zoom);
// The same for one that is in another file than the document to which it leads.
VELX_API void PDViewDestGetAttrIn(PDDoc* doc, PDViewDest dest, int32_t* page, RTAtom* fitType,
                                  FixedRect* rect, Fixed* zoom);
VELX_API RTAtom PDViewDestGetFitType(PDViewDest dest);                 // atom::XYZ, atom::Fit...
VELX_API int32_t PDViewDestGetPageNumber(PDViewDest dest, PDDoc* doc); // -1: not in the document
