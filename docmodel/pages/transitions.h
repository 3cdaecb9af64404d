// Presentations: how one page changes to the next, and after how long.
//
// A transition is represented by its dictionary, an entry of the document's catalog or of a page. If it is
// invalid, PDDocGetTransition and PDPageGetTransition return null.
#pragma once

#include "docmodel/docmodel_api.h"

using PDTrans = LumObj;

inline constexpr RTErrorCode kErrorBadTransition = 0x20030004;
inline constexpr Fixed kNoDuration = -kFixedOne; // the page stays until the user turns it

VELX_API RTBool PDTransIsValid(PDTrans trans);
VELX_API PDTrans PDTransNull();
VELX_API LumObj PDTransGetLumObj(PDTrans trans); // null if the transition isn't valid
VELX_API PDTrans PDTransFromLumObj(LumObj obj);  // raises kErrorBadTransition if it isn't valid
VELX_API RTBool PDTransEqual(PDTrans a, PDTrans b);
VELX_API PDTrans PDTransNewFromLumDoc(LumDoc* doc, RTAtom style, Fixed duration);
VELX_API RTAtom PDTransGetSubtype(PDTrans trans); // the style, or atom::Unknown
VELX_API Fixed PDTransGetDuration(PDTrans trans); // in seconds; 1 if the dictionary has none

VELX_API RTBool PDDocHasTransition(PDDoc* doc);
VELX_API PDTrans PDDocGetTransition(PDDoc* doc);
VELX_API RTBool PDPageHasTransition(PDPage* page);
VELX_API PDTrans PDPageGetTransition(PDPage* page);

VELX_API Fixed PDPageGetDuration(PDPage* page); // how long the page is shown, in seconds, or kNoDuration
VELX_API void PDPageSetDuration(PDPage* page, Fixed duration);
VELX_API RTBool PDPageGetHidden(PDPage* page); // whether presentations skip the page
VELX_API void PDPageSetHidden(PDPage* page, RTBool hidden);
