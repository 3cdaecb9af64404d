/*
 * Finds the annotations of a page and reads their entries, borders, actions and appearances
 * directly from their dictionaries. An annotation is just such a dictionary and doesn't know its
 * page, so PDPageGetAnnot records the page's origin in the document's `annotOrigins`, where
 * PDAnnotGetRect looks it up through PDAnnotOrigin. On a page with a shifted origin, an annotation
 * must therefore come from PDPageGetAnnot before its rectangle is read. Getters of plain entries
 * first call PDCheckAnnot, which raises kErrorBadAnnot, while the questions about validity and
 * appearances answer false instead.
 */
#include "docmodel/navigation/annotations.h"

#include "docmodel/dates.h"
#include "docmodel/pages/page_tree.h"
#include "docmodel/reading.h"
#include "docmodel/records.h"
#include "objects/containers.h"
#include "support/own_atoms.h"

// --- Annotations of a page ---------------------------------------------------------------

static LumObj AnnotsOf(PDPage* page) {
    PDPageValidate(page);
    // An Annots entry that is missing or no array gives null, which the callers treat as a page
    // without annotations.
    return LumObjIs(page->dict, kLumDict) ? LumDictGetOfType(page->dict, atom::Annots, kLumArray) : LumObj();
}

int32_t PDPageGetNumAnnots(PDPage* page) {
    const LumObj annots = AnnotsOf(page);
    return LumObjIsNull(annots) ? 0 : LumArrayLength(annots);
}

PDAnnot PDPageGetAnnot(PDPage* page, int32_t index) {
    const LumObj annots = AnnotsOf(page);
    const PDAnnot annot = LumObjIsNull(annots) ? LumObj() : LumArrayGet(annots, index);
    auto& origins = page->doc->annotOrigins;
    // An origin of zero needs no entry as long as the table is empty, because PDAnnotOrigin
    // returns zero for whatever it doesn't find. Once there are entries, zero is written as well,
    // so that it replaces an older origin of the same annotation.
    if (!origins.empty() || page->origin != DoublePoint()) origins[annot] = page->origin;
    return annot;
}

RTBool PDPageHasTextAnnot(PDPage* page) {
    for (int32_t i = 0; i < PDPageGetNumAnnots(page); i++) {
        const PDAnnot annot = PDPageGetAnnot(page, i);
        // The type is checked first because PDAnnotGetSubtype raises for anything but a
        // dictionary, and one bad element must not end the search.
        if (LumObjIs(annot, kLumDict) && PDAnnotGetSubtype(annot) == atom::Text) return true;
    }
    return false;
}

int32_t PDPageGetAnnotIndex(PDPage* page, PDAnnot annot) {
    const LumObj annots = AnnotsOf(page);
    return LumObjIsNull(annots) ? -1 : LumArrayFind(annots, annot);
}

// --- The handle ------------------------------------------------------------------------------

void PDCheckAnnot(PDAnnot annot) {
    // Set before the attempt to read, so an object that can't be read counts as no dictionary.
    bool isDict = false;
    RTTryRead([&] { isDict = LumObjIs(annot, kLumDict); });
    if (!isDict) Raise(kErrorBadAnnot);
}

RTBool PDAnnotIsValid(PDAnnot annot) {
    bool valid = false;
    // Stricter than PDCheckAnnot, which accepts a dictionary without a Rect.
    RTTryRead([&] { valid = LumObjIs(annot, kLumDict) && LumDictKnown(annot, atom::Rect); });
    return valid;
}

LumObj PDAnnotGetLumObj(PDAnnot annot) { return PDAnnotIsValid(annot) ? annot : LumObj(); }

PDAnnot PDAnnotFromLumObj(LumObj obj) {
    if (!PDAnnotIsValid(obj)) Raise(kErrorBadAnnot);
    return obj;
}

RTBool PDAnnotEqual(PDAnnot a, PDAnnot b) {
    // Only `a` has to be an annotation; `b` is merely compared.
    PDCheckAnnot(a);
    return LumObjEqual(a, b);
}

// --- The entries of an annotation ------------------------------------------------------------

static RTAtom NameOr(PDAnnot annot, RTAtom key, RTAtom missing) {
    PDCheckAnnot(annot);
    // A value of another type counts as missing, so the caller gets `missing` and no error.
    const LumObj name = LumDictGetOfType(annot, key, kLumName);
    return LumObjIsNull(name) ? missing : LumNameValue(name);
}

static int32_t Text(PDAnnot annot, RTAtom key, char* buffer, int32_t size) {
    PDCheckAnnot(annot);
    const LumObj text = LumDictGetOfType(annot, key, kLumString);
    return PDCopyText(LumObjIsNull(text) ? std::string() : LumStringCopy(text), buffer, size);
}

RTAtom PDAnnotGetSubtype(PDAnnot annot) { return NameOr(annot, atom::Subtype, kNoAtom); }
// Without an entry H, the highlight is I, the default of the PDF format.
RTAtom PDAnnotGetHighlightType(PDAnnot annot) { return NameOr(annot, atom::H, atom::I); }
int32_t PDAnnotGetTitle(PDAnnot annot, char* buffer, int32_t size) {
    return Text(annot, atom::T, buffer, size);
}
int32_t PDTextAnnotGetContents(PDAnnot annot, char* buffer, int32_t size) {
    return Text(annot, atom::Contents, buffer, size);
}

int32_t PDAnnotGetFlags(PDAnnot annot) {
    PDCheckAnnot(annot);
    return LumDictGetFlags(annot, atom::F);
}

DoublePoint PDAnnotOrigin(PDAnnot annot) {
    const PDDoc* doc = PDDocOf(LumObjGetDoc(annot));
    // Also covers objects that belong to no open document.
    if (!doc || doc->annotOrigins.empty()) return {};
    const auto found = doc->annotOrigins.find(annot);
    return found == doc->annotOrigins.end() ? DoublePoint() : found->second;
}

RTBool PDAnnotGetRect(PDAnnot annot, FixedRect* rect) {
    PDCheckAnnot(annot);
    const RTBool has = LumGetRect(annot, atom::Rect, rect, PDAnnotOrigin(annot));
    // A file may name any two opposite corners. [9 2 0 8] becomes left 0, bottom 2, right 9 and
    // top 8.
    FixedRectUpright(rect);
    return has;
}

RTBool PDAnnotGetDate(PDAnnot annot, PDTimeRec* date) {
    if (!date) Raise(kErrorBadParameter);
    PDCheckAnnot(annot);
    const LumObj text = LumDictGet(annot, atom::M);
    // A missing date is no error, but one that isn't a string raises. False can also mean that the
    // text could not be parsed as a date.
    if (LumObjIsNull(text)) return false;
    if (!LumObjIs(text, kLumString)) Raise(kErrorBadAnnot);
    return PDStringToTimeRec(LumStringCopy(text).c_str(), date);
}

RTBool PDTextAnnotIsOpen(PDAnnot annot) {
    PDCheckAnnot(annot);
    return LumDictGetBoolean(annot, atom::Open, false);
}

// --- Links -------------------------------------------------------------------------------------

void PDLinkAnnotGetBorder(PDAnnot annot, PDLinkBorder* border) {
    PDCheckAnnot(annot);
    if (!border) Raise(kErrorBadParameter);
    *border = {.width = 1};
    // Without this entry, the border keeps what was just set: a width of 1, square corners and no
    // dashes.
    const LumObj numbers = LumDictGet(annot, atom::Border);
    if (LumObjIsNull(numbers)) return;
    border->radiusX = LumIntegerValue(LumArrayGet(numbers, 0));
    border->radiusY = LumIntegerValue(LumArrayGet(numbers, 1));
    border->width = LumIntegerValue(LumArrayGet(numbers, 2));
    // The dashes are optional. [1 2 3 [4 5]] gives the radii 1 and 2, the width 3 and two dashes;
    // the size passed along is the room in `dashes`.
    if (LumArrayLength(numbers) > 3)
        border->dashCount =
            LumArrayToFixedVec(LumArrayGet(numbers, 3), int32_t(std::size(border->dashes)), border->dashes);
}

PDAction PDLinkAnnotGetAction(PDAnnot annot) {
    PDCheckAnnot(annot);
    return LumDictGetAction(annot);
}

LumObj PDLinkAnnotGetMouseAction(PDAnnot annot, RTAtom event) {
    LumObj action;
    PDReadOrRaise(kErrorBadAction,
                  [&] { action = event == atom::U ? LumDictGetAction(annot) : LumDictGet(annot, event); });
    return action;
}

RTBool PDLinkAnnotHasMouseAction(PDAnnot annot, RTAtom event) {
    return !LumObjIsNull(PDLinkAnnotGetMouseAction(annot, event));
}

// --- Appearances ----------------------------------------------------------------------------------

RTBool PDAnnotHasAppearances(PDAnnot annot) {
    bool has = false;
    RTTryRead([&] { has = LumDictKnown(annot, atom::AP); });
    return has;
}

RTBool PDAnnotGetAppearance(PDAnnot annot, LumObj* form) {
    *form = {};
    RTTryRead([&] {
        const LumObj appearances = LumDictGetOfType(annot, atom::AP, kLumDict);
        if (LumObjIsNull(appearances)) return;
        LumObj normal = LumDictGet(appearances, atom::N);
        // With N << /On 5 0 R /Off 6 0 R >> and the state /On in AS, the form is object 5. Without
        // a state, none is chosen.
        if (LumObjIs(normal, kLumDict)) { // there is a form for each state
            const LumObj state = LumDictGetOfType(annot, atom::AS, kLumName);
            normal = LumObjIsNull(state) ? LumObj() : LumDictGet(normal, LumNameValue(state));
        }
        // Only a stream can be drawn, so anything else leaves `form` null and the result false.
        if (LumObjIs(normal, kLumStream)) *form = normal;
    });
    return !LumObjIsNull(*form);
}

RTBool PDAnnotLacksAppearance(PDAnnot annot) {
    bool lacks = false;
    RTTryRead([&] {
        FixedRect rect;
        if (PDAnnotHasAppearances(annot) || !PDAnnotGetRect(annot, &rect)) return;
        const std::string_view subtype = RTAtomGetString(PDAnnotGetSubtype(annot));
        // A field can inherit its value from a parent, so looking in the widget alone would miss
        // it.
        const LumObj value = subtype == "Widget" ? PDGetInheritedAttr(annot, atom::V) : LumObj();
        const std::string text = LumObjIs(value, kLumString) ? LumStringCopy(value) : "";
        const bool isEmpty = text.empty() || text == "\xFE\xFF"; // an empty text in Unicode
        // A widget lacks an appearance only if it has a text to show. Links, notes and popups are
        // never reported; other subtypes are.
        lacks = subtype == "Widget" ? !isEmpty : subtype != "Link" && subtype != "Text" && subtype != "Popup";
        // Nothing could be seen in a rectangle without area, so it needs no appearance.
        lacks &= rect.left < rect.right && rect.bottom < rect.top;
    });
    return lacks;
}

void PDAnnotGetAppearanceMatrix(PDAnnot annot, DoubleMatrix* matrix) {
    LumObj form;
    // Callers must make sure that there is an appearance, or this raises.
    if (!PDAnnotGetAppearance(annot, &form)) Raise(kErrorBadParameter);
    FixedRect fixed;
    PDAnnotGetRect(annot, &fixed);
    const DoubleBox rect = DoubleBox::From(fixed);
    DoubleMatrix own;
    LumGetDoubleMatrix(form, atom::Matrix, &own);

    double sx = 1, sy = 1;
    DoubleBox box;
    if (LumGetDoubleRect(form, atom::BBox, &box)) {
        // The form's own matrix may turn or move the box, so the upright box around the result is
        // what gets fitted to Rect.
        box = own.Around(box);
        // If the box has no width or no height, its scale in this direction remains 1.
        if (box.right != box.left) sx = RoundToFixedStep((rect.right - rect.left) / (box.right - box.left));
        if (box.top != box.bottom) sy = RoundToFixedStep((rect.top - rect.bottom) / (box.top - box.bottom));
    }
    // Maps the box onto Rect after the form's own matrix. If the box spans x from 10 to 60 and
    // Rect from 100 to 200, `sx` is 2 and the shift is 100 - 10 * 2 = 80, so 10 lands on 100 and
    // 60 on 200.
    const DoubleMatrix onto = {sx, 0, 0, sy, rect.left - box.left * sx, rect.bottom - box.bottom * sy};
    *matrix = onto.After(own);
}
