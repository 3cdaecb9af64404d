// The actions of a widget. A trigger is D (the button goes down), U (up), E (the pointer enters) or X
// (leaves).
#pragma once

#include "viewer/base/types.h"

namespace forms {

LumObj FormsGetTriggerAction(LumObj annot, RTAtom trigger); // null if none
bool FormsHasTriggerAction(LumObj annot, RTAtom trigger);   // kNoAtom: any trigger

// These functions ignore all errors, and do nothing if `doc` is null. The action may close the document.
void FormsPerformAction(UIDoc* doc, LumObj action);
void RunTrigger(UIDoc* doc, LumObj annot, RTAtom trigger);

} // namespace forms
