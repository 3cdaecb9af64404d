// Destinations: which page to show, and how it fits into the window.
//
// An explicit destination is an array: the page, the type of the fit, and its numbers. A named destination is
// a name or a string, for which the document's catalog has an explicit one (PDViewDestResolve).
#pragma once

#include "docmodel/docmodel_api.h"

using PDViewDest = LumObj;

inline constexpr RTErrorCode kErrorBadAction = 0x2003002E; // an invalid action or destination

// Stands for a coordinate or a zoom factor that a destination does not specify. The viewer then does not
// change its current coordinate or zoom factor.
inline constexpr Fixed kDestUnchanged = kFixedMin;

VELX_API RTBool PDViewDestIsValid(PDViewDest dest); // whether it is explicit and has a page
VELX_API LumObj PDViewDestGetLumObj(PDViewDest dest);
VELX_API PDViewDest PDViewDestFromLumObj(LumObj obj); // raises kErrorBadAction if it isn't valid

// Returns the explicit destination for a named one, or null if there is none. Returns any other object
// unchanged.
VELX_API LumObj PDViewDestResolve(PDViewDest dest, PDDoc* doc);

// Returns the parts of an explicit destination. Each output may be null. `rect` is in the page's user space,
// with kDestUnchanged for coordinates that the destination does not specify.
VELX_API void PDViewDestGetAttr(PDViewDest dest, int32_t* page, RTAtom* fitType, FixedRect* rect,
                                Fixed* zoom);
// Does the same as PDViewDestGetAttr for a destination that leads to a page of `doc`, but is stored in
// another file.
VELX_API void PDViewDestGetAttrIn(PDDoc* doc, PDViewDest dest, int32_t* page, RTAtom* fitType,
                                  FixedRect* rect, Fixed* zoom);
VELX_API RTAtom PDViewDestGetFitType(PDViewDest dest);                 // such as atom::XYZ or atom::Fit
VELX_API int32_t PDViewDestGetPageNumber(PDViewDest dest, PDDoc* doc); // -1 if there is no such page
