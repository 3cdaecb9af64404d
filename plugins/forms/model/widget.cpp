/*
 * Reads and writes the appearances, the state and the highlight mode of widget annotations. A
 * lookup goes from the entry AP to a kind, and from there to a state if one is given. Changes to
 * appearances and states run through AnnounceChange, but a change of the highlight mode does not.
 * A setter that finds the new value already in place writes nothing and notifies nobody.
 */
#include "plugins/forms/model/widget.h"

#include "docmodel/navigation/annotations.h"

namespace forms {
namespace {

LumObj AppearancesOfKind(LumObj annot, RTAtom kind) { return Entry(Entry(annot, names::AP), kind); }

void StoreAppearance(RTAtom kind, RTAtom state, LumObj annot, LumObj value) {
    if (LumObjIsNull(value)) {
        if (state == kNoAtom) return RemoveEntry(Entry(annot, names::AP), kind);
        return RemoveEntry(AppearancesOfKind(annot, kind), state);
    }
    const LumObj appearances = FormsDictGetSubDict(annot, names::AP);
    if (state == kNoAtom) return LumDictPut(appearances, kind, value);
    LumDictPut(FormsDictGetSubDict(appearances, kind), state, value);
}

} // namespace

bool IsWidgetDict(LumObj obj) {
    return IsDict(obj) && NameOf(LumDictGet(obj, names::Subtype)) == names::Widget;
}

LumObj FormsFieldGetAnnot(FormField* field) { return FormsFieldIsWidget(field) ? field->dict : LumObj(); }

FormField* FormsFieldFromAnnot(LumObj annot) {
    return PDAnnotIsValid(annot) && IsWidgetDict(annot) ? FormsFieldFromLumObj(annot) : nullptr;
}

void AnnounceChange(LumObj annot, RTAtom key, const std::function<void()>& change) {
    PDAnnotNotifyWillChange(annot, key);
    // The error is held back until the second notification has been sent, so that each announced
    // change is also concluded.
    const RTErrorCode error = RTTry(change);
    PDAnnotNotifyDidChange(annot, key, error);
    if (error) Raise(error);
}

LumObj FormsWidgetGetAppearance(RTAtom kind, RTAtom state, LumObj annot) {
    LumObj appearance;
    RTTryRead([&] {
        const LumObj entry = AppearancesOfKind(annot, kind);
        // A stream serves all states, so `state` must not be looked up in it.
        const LumObj found = state == kNoAtom || IsStream(entry) ? entry : Entry(entry, state);
        if (!LumObjIsNull(found)) appearance = found;
    });
    return appearance;
}

bool FormsWidgetHasAppearance(LumObj annot, RTAtom kind, RTAtom state) {
    bool found = false;
    RTTryRead([&] {
        if (kind == kNoAtom) {
            found = Has(annot, names::AP);
            return;
        }
        const LumObj entry = AppearancesOfKind(annot, kind);
        // Unlike FormsWidgetGetAppearance, this does not accept a single stream for a given state.
        // UpdateWidget relies on that: it then calls the handler instead of just switching the
        // state.
        found = state == kNoAtom ? !LumObjIsNull(entry) : IsDict(entry) && Has(entry, state);
    });
    return found;
}

void FormsWidgetSetAppearance(RTAtom kind, RTAtom state, LumObj annot, LumObj value) {
    if (kind == kNoAtom) {
        if (Has(annot, names::AP)) AnnounceChange(annot, names::AP, [&] { LumDictRemove(annot, names::AP); });
    } else if (!LumObjEqual(value, FormsWidgetGetAppearance(kind, state, annot))) {
        AnnounceChange(annot, names::AP, [&] { StoreAppearance(kind, state, annot, value); });
    }
}

RTAtom FormsWidgetGetState(LumObj annot) { return NameOf(Entry(annot, names::AS)); }

void FormsWidgetSetState(LumObj annot, RTAtom state) {
    if (state == FormsWidgetGetState(annot)) return;
    // The change is announced under AP, although AS is written, because the state selects the
    // appearance that is shown.
    AnnounceChange(annot, names::AP, [&] {
        PutOrRemove(annot, names::AS, state == kNoAtom ? LumObj() : LumDirectName(state));
    });
}

RTAtom FormsWidgetGetHighlight(LumObj annot) {
    const RTAtom mode = NameOf(Entry(annot, names::H));
    return mode == kNoAtom ? names::I : mode;
}

void FormsWidgetSetHighlight(LumObj annot, RTAtom mode) {
    if (mode == FormsWidgetGetHighlight(annot)) return;
    PutOrRemove(annot, names::H, mode == names::I ? LumObj() : LumDirectName(mode));
}

} // namespace forms
