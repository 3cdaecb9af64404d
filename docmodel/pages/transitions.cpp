/*
 * Reads and writes the entries of catalogs and pages that control presentations. Most getters do
 * their reading inside RTTryRead, with the result preset to a default, so a missing or damaged
 * entry yields that default and not an error. The setters compare with the getters first and leave
 * the dictionary alone if nothing would change.
 */
#include "docmodel/pages/transitions.h"

#include "docmodel/records.h"
#include "objects/containers.h"
#include "support/own_atoms.h"

// The value of S isn't examined, so a valid transition may still have the subtype Unknown.
RTBool PDTransIsValid(PDTrans trans) { return LumObjIs(trans, kLumDict) && LumDictKnown(trans, atom::S); }
PDTrans PDTransNull() { return {}; }
LumObj PDTransGetLumObj(PDTrans trans) { return PDTransIsValid(trans) ? trans : LumObj(); }

PDTrans PDTransFromLumObj(LumObj obj) {
    if (!PDTransIsValid(obj)) Raise(kErrorBadTransition);
    return obj;
}

// Two nulls are equal, but an invalid object that isn't null equals nothing, not even itself.
RTBool PDTransEqual(PDTrans a, PDTrans b) {
    if (LumObjIsNull(a) && LumObjIsNull(b)) return true;
    return PDTransIsValid(a) && PDTransIsValid(b) && LumObjEqual(a, b);
}

PDTrans PDTransNewFromLumDoc(LumDoc* doc, RTAtom style, Fixed duration) {
    const PDTrans trans = LumNewDict(doc, true, 2);
    LumDictPut(trans, atom::S, LumDirectName(style));
    // A duration of 1 is left out, since PDTransGetDuration returns 1 when there is no entry.
    if (duration != kFixedOne) LumDictPut(trans, atom::D, LumDirectFixed(duration));
    return trans;
}

RTAtom PDTransGetSubtype(PDTrans trans) {
    RTAtom style = atom::Unknown;
    RTTryRead([&] { style = LumNameValue(LumDictGet(PDTransFromLumObj(trans), atom::S)); });
    return style;
}

Fixed PDTransGetDuration(PDTrans trans) {
    Fixed duration = kFixedOne;
    RTTryRead([&] { duration = LumDictGetFixed(PDTransFromLumObj(trans), atom::D, kFixedOne); });
    return duration;
}

// --- Transitions of documents and pages -------------------------------------------------

// TransitionOf returns the transition in the dictionary that `dictOf` returns, or null. HasTransition returns
// whether there is one. If `dictOf` raises an error, they return null and false.
template <class Find> static PDTrans TransitionOf(Find dictOf) {
    PDTrans trans;
    RTTryRead([&] { trans = PDTransGetLumObj(LumDictGet(dictOf(), atom::Trans)); });
    return trans;
}
template <class Find> static bool HasTransition(Find dictOf) {
    bool has = false;
    // Only the key is looked up. For an invalid transition this is true, although TransitionOf
    // returns null.
    RTTryRead([&] { has = LumDictKnown(dictOf(), atom::Trans); });
    return has;
}

// Called inside the guarded read, so that a bad document gives false and not an error.
static LumObj CatalogOf(PDDoc* doc) {
    PDDocValidate(doc);
    return doc->catalog;
}

RTBool PDDocHasTransition(PDDoc* doc) {
    return HasTransition([=] { return CatalogOf(doc); });
}
PDTrans PDDocGetTransition(PDDoc* doc) {
    PDDocValidate(doc);
    return TransitionOf([=] { return doc->catalog; });
}
RTBool PDPageHasTransition(PDPage* page) {
    return HasTransition([=] { return PDPageGetLumObj(page); });
}
PDTrans PDPageGetTransition(PDPage* page) {
    return TransitionOf([=] { return PDPageGetLumObj(page); });
}

Fixed PDPageGetDuration(PDPage* page) {
    Fixed duration = kNoDuration;
    RTTryRead([&] { duration = LumDictGetFixed(PDPageGetLumObj(page), atom::Dur, kNoDuration); });
    return duration;
}

RTBool PDPageGetHidden(PDPage* page) {
    bool hidden = false;
    RTTryRead([&] { hidden = LumDictGetBoolean(PDPageGetLumObj(page), atom::Hid, false); });
    return hidden;
}

static void SetEntry(PDPage* page, RTAtom key, LumObj value) {
    const LumObj dict = PDPageGetLumObj(page);
    // The old entry goes first, and a null value means that none replaces it.
    if (LumDictKnown(dict, key)) LumDictRemove(dict, key);
    if (!LumObjIsNull(value)) LumDictPut(dict, key, value);
}

void PDPageSetDuration(PDPage* page, Fixed duration) {
    if (duration == PDPageGetDuration(page)) return;
    SetEntry(page, atom::Dur, duration == kNoDuration ? LumObj() : LumDirectFixed(duration));
}

void PDPageSetHidden(PDPage* page, RTBool hidden) {
    // The negations make any two nonzero values count as equal. A page that isn't hidden is stored
    // without the entry.
    if (!hidden == !PDPageGetHidden(page)) return;
    SetEntry(page, atom::Hid, hidden ? LumDirectBoolean(true) : LumObj());
}
