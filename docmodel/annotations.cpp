/*
 * Reads annotation dictionaries from a page's Annots array and works out where their appearances
 * go. A caller fetches an entry by index and passes it to the other functions; nothing is kept
 * between calls. Flags and rectangle go through Check, which raises for a bad entry, while the
 * search for an appearance swallows errors and answers null. The matrix needs both an appearance
 * and the rectangle.
 */
#include "docmodel/annotations.h"

#include "docmodel/records.h"
#include "objects/containers.h"

// --- Of a page ---------------------------------------------------------------------------

static LumObj AnnotsOf(PDPage* page) {
    return LumObjIs(page->dict, kLumDict) ? LumDictGetOfType(page->dict, atom::Annots, kLumArray) : LumObj();
}

int32_t PDPageGetNumAnnots(PDPage* page) {
    const LumObj annots = AnnotsOf(page);
    return LumObjIsNull(annots) ? 0 : LumArrayLength(annots);
}

PDAnnot PDPageGetAnnot(PDPage* page, int32_t index) {
    const LumObj annots = AnnotsOf(page);
    return LumObjIsNull(annots) ? LumObj() : LumArrayGet(annots, index);
}

// --- What one says ---------------------------------------------------------------------------

static void Check(PDAnnot annot) {
    bool isDict = false;
    // The type test runs inside RTTry because it may raise itself; such an error leaves isDict
    // false and ends in the same kErrorBadAnnot.
    RTTry([&] { isDict = LumObjIs(annot, kLumDict); });
    if (!isDict) Raise(kErrorBadAnnot);
}

int32_t PDAnnotGetFlags(PDAnnot annot) {
    Check(annot);
    return LumDictGetInteger(annot, atom::F, 0);
}

RTBool PDAnnotGetRect(PDAnnot annot, FixedRect* rect) {
    Check(annot);
    return LumGetRect(annot, atom::Rect, rect);
}

// --- Its appearance -----------------------------------------------------------------------------

RTBool PDAnnotGetAppearance(PDAnnot annot, LumObj* form) {
    *form = {};
    RTTry([&] {
        const LumObj appearances = LumDictGetOfType(annot, RTAtomFromString("AP"), kLumDict);
        if (LumObjIsNull(appearances)) return;
        LumObj normal = LumDictGet(appearances, atom::N);
        if (LumObjIs(normal, kLumDict)) { // one for each state
            // With /N << /On 6 0 R >> and /AS /On this finds object 6; with /AS /Off, or no AS,
            // the result is null.
            const LumObj state = LumDictGetOfType(annot, RTAtomFromString("AS"), kLumName);
            normal = LumObjIsNull(state) ? LumObj() : LumDictGet(normal, LumNameValue(state));
        }
        if (LumObjIs(normal, kLumStream)) *form = normal;
    });
    return !LumObjIsNull(*form);
}

void PDAnnotGetAppearanceMatrix(PDAnnot annot, FixedMatrix* matrix) {
    LumObj form;
    if (!PDAnnotGetAppearance(annot, &form)) Raise(kErrorBadParameter);
    FixedRect rect, box;
    PDAnnotGetRect(annot, &rect);
    FixedRectUpright(&rect);
    FixedMatrix own = kIdentity;
    LumGetMatrix(form, atom::Matrix, &own);

    Fixed sx = kFixedOne, sy = kFixedOne;
    if (LumGetRect(form, atom::BBox, &box)) {
        FixedMatrixTransformRect(&box, &own, &box);
        // A box without a width or height is only moved.
        if (box.right != box.left) sx = FixedDiv(rect.right - rect.left, box.right - box.left);
        if (box.top != box.bottom) sy = FixedDiv(rect.top - rect.bottom, box.top - box.bottom);
    }
    // Scales the transformed box to the rectangle, then moves its corner there. A box [0 0 2 2]
    // under the matrix [2 0 0 2 0 0] becomes 4 by 4; for the rectangle [40 40 60 60] the scale is
    // 20 / 4 = 5 and the shift 40 - 0 * 5 = 40.
    const FixedMatrix onto = {
        sx, 0, 0, sy, rect.left - FixedMul(box.left, sx), rect.bottom - FixedMul(box.bottom, sy)};
    FixedMatrixConcat(matrix, &onto, &own);
}
