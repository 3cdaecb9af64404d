// The actions of a widget. A trigger is D (the button goes down), U (up), E (the pointer enters) or X
// (leaves).
#pragma once

#include "viewer/base/types.h"

namespace forms {

LumObj FormsGetTriggerAction(LumObj annot, RTAtom trigger); // null if none
bool FormsHasTriggerAction(LumObj annot, RTAtom trigger);   // kNoAtom: for any

// Both drop every error, and may close the document. Nothing happens without one.
void FormsPerformAction(UIDoc* doc, LumObj action);
void RunTrigger(UIDoc* doc, LumObj annot, RTAtom trigger);

} // namespace forms
