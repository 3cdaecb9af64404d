/*
 * Finds the action that a widget holds for a trigger and has the viewer perform it. RunTrigger
 * gets the action from FormsGetTriggerAction and passes it to FormsPerformAction. That lookup and
 * the test for an action's presence both rely on TriggerEntry, so they agree on where an action is
 * stored.
 */
#include "plugins/forms/actions/triggers.h"

#include "docmodel/navigation/actions.h"
#include "plugins/forms/base/entries.h"
#include "viewer/app/app.h"

namespace forms {

static LumObj TriggerEntry(LumObj annot, RTAtom trigger) {
    const LumObj additional = Entry(Entry(annot, names::AA), trigger);
    if (trigger != names::U) return additional;
    // For U, a Dest goes before A, and both go before the U entry in AA.
    for (RTAtom key : {names::Dest, names::A}) {
        if (Has(annot, key)) return Entry(annot, key);
    }
    return additional;
}

LumObj FormsGetTriggerAction(LumObj annot, RTAtom trigger) {
    LumObj action;
    // An entry that cannot be turned into an action leaves `action` null, as if there were none.
    RTIgnoreErrors([&] {
        if (const LumObj entry = TriggerEntry(annot, trigger); !LumObjIsNull(entry))
            action = PDActionFromLumObj(entry);
    });
    return action;
}

bool FormsHasTriggerAction(LumObj annot, RTAtom trigger) {
    // The second call covers Dest and A, which lie outside AA.
    if (trigger == kNoAtom) return Has(annot, names::AA) || FormsHasTriggerAction(annot, names::U);
    return !LumObjIsNull(TriggerEntry(annot, trigger));
}

void FormsPerformAction(UIDoc* doc, LumObj action) {
    if (doc) RTIgnoreErrors([&] { UIDocPerformAction(doc, action); });
}

void RunTrigger(UIDoc* doc, LumObj annot, RTAtom trigger) {
    if (!doc) return;
    if (const LumObj action = FormsGetTriggerAction(annot, trigger); !LumObjIsNull(action))
        FormsPerformAction(doc, action);
}

} // namespace forms
