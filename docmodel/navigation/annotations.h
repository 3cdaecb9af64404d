// Annotations: the notes, links and marks that a page lists.
//
// An annotation is represented by its dictionary. Most functions raise kErrorBadAnnot if the object is not a
// dictionary. Listeners are notified before and after each change (PDAnnotWillChange, PDAnnotDidChange).
#pragma once

#include "docmodel/navigation/actions.h"
#include "support/util.h"

inline constexpr RTErrorCode kErrorBadAnnot = 0x20030009;
inline constexpr RTErrorCode kErrorNotRGB = 0x20030033;

using PDAnnot = LumObj;

VELX_API int32_t PDPageGetNumAnnots(PDPage* page);
VELX_API PDAnnot PDPageGetAnnot(PDPage* page, int32_t index);      // null if there is no such index
VELX_API int32_t PDPageGetAnnotIndex(PDPage* page, PDAnnot annot); // -1 if the page does not have it

VELX_API RTBool PDAnnotIsValid(PDAnnot annot);   // whether it is a dictionary with a Rect
VELX_API LumObj PDAnnotGetLumObj(PDAnnot annot); // null if the annotation isn't valid
VELX_API PDAnnot PDAnnotFromLumObj(LumObj obj);
VELX_API RTBool PDAnnotEqual(PDAnnot a, PDAnnot b);

// --- All annotations ------------------------------------------------------------------

VELX_API RTAtom PDAnnotGetSubtype(PDAnnot annot);               // atom::Text, atom::Link...; kNoAtom if none
VELX_API RTBool PDAnnotGetRect(PDAnnot annot, FixedRect* rect); // corners in order; false if it has none
VELX_API void PDAnnotSetRect(PDAnnot annot, const FixedRect* rect);

inline constexpr int32_t kAnnotHidden = 0x02;
inline constexpr int32_t kAnnotPrint = 0x04;
VELX_API int32_t PDAnnotGetFlags(PDAnnot annot);
VELX_API void PDAnnotSetFlags(PDAnnot annot, int32_t flags);

struct PDColorSpec {
    int16_t space; // 0 gray, 1 RGB, 2 CMYK
    Fixed value[4];
};
// Returns false if the annotation has no color of its own. `color` is then the default for its type.
VELX_API RTBool PDAnnotGetColor(PDAnnot annot, PDColorSpec* color);
VELX_API void PDAnnotSetColor(PDAnnot annot, const PDColorSpec* color); // raises kErrorNotRGB if it isn't RGB

VELX_API int32_t PDAnnotGetTitle(PDAnnot annot, char* buffer, int32_t size);
VELX_API RTBool PDAnnotGetDate(PDAnnot annot, PDTimeRec* date); // when it was last changed

// These functions notify the listeners before and after an annotation changes. PDAnnotSetFlags and similar
// functions call them. If you change the dictionary of an annotation yourself, call PDAnnotNotifyWillChange
// before the change, and PDAnnotNotifyDidChange after it. `key` is the entry that changes. `error` is the
// error code of the change, or 0.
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
VELX_API RTAtom PDAnnotGetHighlightType(PDAnnot annot); // atom::I if the annotation names none
VELX_API PDAction PDLinkAnnotGetAction(PDAnnot annot);
// Returns the action of a link for the mouse event `event`, or null. For atom::U, which means that the button
// is released, this is the link's normal action. For other events, it is the link's entry with the name of
// the event.
VELX_API LumObj PDLinkAnnotGetMouseAction(PDAnnot annot, RTAtom event);
VELX_API RTBool PDLinkAnnotHasMouseAction(PDAnnot annot, RTAtom event);

// --- Appearances --------------------------------------------------------------------------

VELX_API RTBool PDAnnotHasAppearances(PDAnnot annot);
// Stores the form XObject for the annotation's current state in `form`. Returns false if there is none.
VELX_API RTBool PDAnnotGetAppearance(PDAnnot annot, LumObj* form);
// Returns whether the annotation has something to show, such as the text in a form field, but the file has no
// appearance for it.
VELX_API RTBool PDAnnotLacksAppearance(PDAnnot annot);
// Returns the matrix from the space of the annotation's form XObject to user space. It maps the form's box
// onto the annotation.
VELX_API void PDAnnotGetAppearanceMatrix(PDAnnot annot, DoubleMatrix* matrix);
