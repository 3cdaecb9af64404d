// The interactive-form dictionary of a document.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

LumObj CatalogFormEntry(LumDoc* doc); // the form's entry in the catalog, of any type
// Whether `form` is a dictionary with a Fields array, and was not written for a version of forms before 0.8.
bool IsAcceptedForm(LumObj form);

// Returns the form's dictionary. Returns null if IsAcceptedForm rejects it, or if the document forbids
// changes, or is being saved or closed.
LumObj FormsDocGetFormDict(PDDoc* doc);
LumObj FormOf(LumObj dictOfDocument);
// Creates the form's dictionary. An existing dictionary is kept, but loses its version number, so that
// IsAcceptedForm does not reject it as too old. Helvetica becomes the default font. Returns null on failure.
LumObj FormsCreateFormDict(PDDoc* doc);

// AppendRoot adds a dictionary to the end of the form's Fields array, or moves it there. RemoveRoot removes
// it.
void AppendRoot(LumObj form, LumObj dict);
void RemoveRoot(LumObj form, LumObj dict);

// Clears the values of password fields, so that they are not saved. If a repair of the form has hidden
// widgets for which there is no field, removes these widgets. In this case, also removes the fields whose
// widgets are on no page.
void FormsCleanUpBeforeSave(LumObj form);

} // namespace forms
