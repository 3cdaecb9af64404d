// Annotations: the notes, links and marks that a page lists.
//
// One is its dictionary, read afresh at each question. Anything but a dictionary raises
// kErrorBadAnnot.
#pragma once

#include "docmodel/docmodel_api.h"

inline constexpr RTErrorCode kErrorBadAnnot = 0x20030009;

using PDAnnot = LumObj;

VELX_API int32_t PDPageGetNumAnnots(PDPage* page);
VELX_API PDAnnot PDPageGetAnnot(PDPage* page, int32_t index); // null outside the list

inline constexpr int32_t kAnnotHidden = 0x02;
inline constexpr int32_t kAnnotPrint = 0x04;
VELX_API int32_t PDAnnotGetFlags(PDAnnot annot);
VELX_API RTBool PDAnnotGetRect(PDAnnot annot, FixedRect* rect); // false: it has none

// The form that shows the annotation in its present state. Never raises; false: there is none.
VELX_API RTBool PDAnnotGetAppearance(PDAnnot annot, LumObj* form);
// From the form's space to the page's: its box goes onto the annotation's rectangle.
VELX_API void PDAnnotGetAppearanceMatrix(PDAnnot annot, FixedMatrix* matrix);
