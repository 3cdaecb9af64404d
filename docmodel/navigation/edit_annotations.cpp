// Changes annotations, and notifies listeners of these changes.
#include "docmodel/navigation/annotations.h"

#include "docmodel/announced_change.h"
#include "docmodel/quiet_change.h"
#include "objects/containers.h"
#include "objects/storage/store.h"
#include "support/notifications.h"
#include "support/own_atoms.h"

void PDCheckAnnot(PDAnnot annot);
DoublePoint PDAnnotOrigin(PDAnnot annot);

// Unloads an appearance that is about to be replaced. Filling in a form can replace thousands of appearances.
// If they stayed in memory, there would be less room for objects that are still needed.
static void UnloadAppearance(PDAnnot annot, RTAtom key) {
    RTIgnoreErrors([=] {
        const LumObj appearances = LumDictGet(annot, key);
        const LumObj normal = LumObjIs(appearances, kLumDict) ? LumDictGet(appearances, atom::N) : LumObj();
        if (LumObjIsIndirect(normal) && LumObjIs(normal, kLumStream)) LumObjUnload(normal);
    });
}

void PDAnnotNotifyWillChange(PDAnnot annot, RTAtom key) {
    PDAnnotWillChangeBROADCAST(annot, key);
    if (key == atom::AP) UnloadAppearance(annot, key);
}
void PDAnnotNotifyDidChange(PDAnnot annot, RTAtom key, RTErrorCode error) {
    PDAnnotDidChangeBROADCAST(annot, key, error);
}

template <class Change> static void ChangeKey(PDAnnot annot, RTAtom key, Change change) {
    PDAnnouncedChange([=] { PDAnnotNotifyWillChange(annot, key); }, change,
                      [=](RTErrorCode error) { PDAnnotNotifyDidChange(annot, key, error); });
}

void PDAnnotSetRect(PDAnnot annot, const FixedRect* rect) {
    PDCheckAnnot(annot);
    ChangeKey(annot, atom::Rect,
              [=] { LumPutRect(LumObjGetDoc(annot), annot, atom::Rect, rect, PDAnnotOrigin(annot)); });
}

void PDAnnotSetFlags(PDAnnot annot, int32_t flags) {
    PDCheckAnnot(annot);
    ChangeKey(annot, atom::F, [=] {
        if (flags)
            LumDictPut(annot, atom::F, LumDirectInteger(flags));
        else if (LumDictKnown(annot, atom::F))
            LumDictRemove(annot, atom::F);
    });
}

void PDTextAnnotSetOpen(PDAnnot annot, RTBool open) {
    PDCheckAnnot(annot);
    if (LumDictGetBoolean(annot, atom::Open, !open) == bool(open)) return;
    PDQuietChange quiet(LumObjGetDoc(annot));
    ChangeKey(annot, atom::Open, [=] { LumDictPut(annot, atom::Open, LumDirectBoolean(open)); });
}

// --- Color ------------------------------------------------------------------------------
//
// The default color for the type of an annotation is never written into the file.

static PDColorSpec DefaultColor(PDAnnot annot) {
    if (PDAnnotGetSubtype(annot) == atom::Text) return {1, {kFixedOne, kFixedOne, 0x9999, 0}};
    return {1, {0, 0, 0, 0}};
}

RTBool PDAnnotGetColor(PDAnnot annot, PDColorSpec* color) {
    PDCheckAnnot(annot);
    if (!color) Raise(kErrorBadParameter);
    *color = DefaultColor(annot);
    const LumObj own = LumDictGet(annot, atom::C);
    if (LumObjIsNull(own)) return false;
    for (int32_t i = 0; i < 3; i++) color->value[i] = LumFixedValue(LumArrayGet(own, i));
    return true;
}

// Returns whether two colors are equal. Ignores differences of up to 1 / 256, because a color with 8 bits per
// component has larger steps.
static bool SameColor(const PDColorSpec& a, const PDColorSpec& b) {
    for (int i = 0; i < 3; i++)
        if (std::abs(int64_t(a.value[i]) - b.value[i]) > 0x100) return false;
    return true;
}

void PDAnnotSetColor(PDAnnot annot, const PDColorSpec* color) {
    PDCheckAnnot(annot);
    if (!color) Raise(kErrorBadParameter);
    if (color->space != 1) Raise(kErrorNotRGB);
    PDColorSpec now;
    const bool hasOwn = PDAnnotGetColor(annot, &now);
    const bool wantsOwn = !SameColor(*color, DefaultColor(annot));
    if (!wantsOwn && hasOwn) {
        ChangeKey(annot, atom::C, [=] { LumDictRemove(annot, atom::C); });
    } else if (wantsOwn && !(hasOwn && SameColor(*color, now))) {
        ChangeKey(annot, atom::C, [=] {
            if (!hasOwn) LumDictPut(annot, atom::C, LumNewArray(LumObjGetDoc(annot), false, 3));
            const LumObj numbers = LumDictGet(annot, atom::C);
            for (int32_t i = 0; i < 3; i++) LumArrayPut(numbers, i, LumDirectFixed(color->value[i]));
        });
    }
}
