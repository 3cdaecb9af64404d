// The interactive-form dictionary of a document.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

LumObj CatalogFormEntry(LumDoc* doc); // the form's entry in the catalog, of any type
// Whether `form` is a dictionary with a Fields array, and not of a version that is too old.
bool IsAcceptedForm(LumObj form);

// Returns the form's dictionary. Returns null if IsAcceptedForm rejects it, or if the document forbids
// changes, is being saved or is being closed.
LumObj FormsDocGetFormDict(PDDoc* doc);
LumObj FormOf(LumObj dictOfDocument);
// Creates the form's dictionary if there is none. Removes the version number of an existing one, so that an
// old form is accepted. In both cases, Helvetica becomes the default font. Returns null if that fails.
LumObj FormsCreateFormDict(PDDoc* doc);

// AppendRoot adds a dictionary to the form's Fields array, and RemoveRoot removes it. If the dictionary is
// already there, AppendRoot moves it to the end.
void AppendRoot(LumObj form, LumObj dict);
void RemoveRoot(LumObj form, LumObj dict);

// Clears the values of password fields, so that they are not saved. If a repair has hidden widgets, also
// removes these, and fields whose widgets are on no page.
void FormsCleanUpBeforeSave(LumObj form);

} // namespace forms
