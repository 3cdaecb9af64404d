// The interactive-form dictionary of a document.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

LumObj CatalogFormEntry(LumDoc* doc); // whatever stands there
bool IsAcceptedForm(LumObj form);     // a dictionary with Fields, unless its version is too early

// Null unless it is accepted and the document may be changed.
LumObj FormsDocGetFormDict(PDDoc* doc);
LumObj FormOf(LumObj dictOfDocument);
// Makes one or makes it acceptable, with Helvetica as its default. Null if that fails.
LumObj FormsCreateFormDict(PDDoc* doc);

// The Fields array. A dictionary that is there already moves to the end.
void AppendRoot(LumObj form, LumObj dict);
void RemoveRoot(LumObj form, LumObj dict);

// Clears the passwords, and removes what repairs have left behind.
void FormsCleanUpBeforeSave(LumObj form);

} // namespace forms
