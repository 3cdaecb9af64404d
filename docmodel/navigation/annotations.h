// Annotations: the notes, links and marks that a page lists.
//
// One is its dictionary, read afresh at each call. Anything but a dictionary raises
// kErrorBadAnnot. Changes are announced before and after (PDAnnotWillChange, PDAnnotDidChange).
#pragma once

#include "docmodel/navigation/actions.h"
#include "support/util.h"

inline constexpr RTErrorCode kErrorBadAnnot = 0x20030009;
inline constexpr RTErrorCode kErrorNotRGB = 0x20030033;

using PDAnnot = LumObj;

VELX_API int32_t PDPageGetNumAnnots(PDPage* page);
VELX_API PDAnnot PDPageGetAnnot(PDPage* page, int32_t index);      // null outside the list
VELX_API int32_t PDPageGetAnnotIndex(PDPage* page, PDAnnot annot); // -1: not on this page

VELX_API RTBool PDAnnotIsValid(PDAnnot annot);   // a dictionary with a rectangle
VELX_API LumObj PDAnnotGetLumObj(PDAnnot annot); // null when it isn't valid
VELX_API PDAnnot PDAnnotFromLumObj(LumObj obj);
VELX_API RTBool PDAnnotEqual(PDAnnot a, PDAnnot b);

// --- All annotations ------------------------------------------------------------------

VELX_API RTAtom PDAnnotGetSubtype(PDAnnot annot);               // atom::Text, atom::Link...; kNoAtom
VELX_API RTBool PDAnnotGetRect(PDAnnot annot, FixedRect* rect); // upright; false if it has none
VELX_API void PDAnnotSetRect(PDAnnot annot, const FixedRect* rect);

inline constexpr int32_t kAnnotHidden = 0x02;
inline constexpr int32_t kAnnotPrint = 0x04;
VELX_API int32_t PDAnnotGetFlags(PDAnnot annot);
VELX_API void PDAnnotSetFlags(PDAnnot annot, int32_t flags);

struct PDColorSpec {
    int16_t space; // 0 gray, 1 RGB, 2 CMYK
    Fixed value[4];
};
// False: it has none of its own, and the color is that of its kind.
VELX_API RTBool PDAnnotGetColor(PDAnnot annot, PDColorSpec* color);
VELX_API void PDAnnotSetColor(PDAnnot annot, const PDColorSpec* color); // RGB, else kErrorNotRGB

VELX_API int32_t PDAnnotGetTitle(PDAnnot annot, char* buffer, int32_t size);
VELX_API RTBool PDAnnotGetDate(PDAnnot annot, PDTimeRec* date); // of the last change

// For other code that changes an annotation.
VELX_API void PDAnnotNotifyWillChange(PDAnnot annot, RTAtom key);
VELX_API void PDAnnotNotifyDidChange(PDAnnot annot, RTAtom key, RTErrorCode error);

// --- Notes -----------------------------------------------------------------------------

VELX_API RTBool PDPageHasTextAnnot(PDPage* page);
VELX_API int32_t PDTextAnnotGetContents(PDAnnot annot, char* buffer, int32_t size);
VELX_API RTBool PDTextAnnotIsOpen(PDAnnot annot);
VELX_API void PDTextAnnotSetOpen(PDAnnot annot, RTBool open); // does not mark the document as changed

// --- Links -----------------------------------------------------------------------------

struct PDLinkBorder {
    int32_t radiusX, radiusY, width;
    int32_t dashCount;
    Fixed dashes[10];
};
VELX_API void PDLinkAnnotGetBorder(PDAnnot annot, PDLinkBorder* border);
VELX_API RTAtom PDAnnotGetHighlightType(PDAnnot annot); // atom::I when it says nothing
VELX_API PDAction PDLinkAnnotGetAction(PDAnnot annot);
// What happens at an event: atom::U when the button comes up, which is the link's action; others have
// entries of their own.
VELX_API LumObj PDLinkAnnotGetMouseAction(PDAnnot annot, RTAtom event);
VELX_API RTBool PDLinkAnnotHasMouseAction(PDAnnot annot, RTAtom event);

// --- How they look ------------------------------------------------------------------------

VELX_API RTBool PDAnnotHasAppearances(PDAnnot annot);
// The form that shows the annotation in its present state. False if there is none.
VELX_API RTBool PDAnnotGetAppearance(PDAnnot annot, LumObj* form);
// Whether something is left out because the file doesn't tell how it looks: a mark on the page, or the value
// of a field. Links and notes need no form.
VELX_API RTBool PDAnnotLacksAppearance(PDAnnot annot);
// From the form's space to the page's: its box goes onto the annotation's rectangle.
VELX_API void PDAnnotGetAppearanceMatrix(PDAnnot annot, DoubleMatrix* matrix);
