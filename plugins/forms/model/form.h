// The interactive-form dictionary of a document.
#pragma once

#include "plugins/forms/model/field.h"

namespace forms {

LumObj CatalogFormEntry(LumDoc* doc); // the form's entry in the catalog, of any type
// Whether `form` is a dictionary with a Fields array. Old forms also have a version number. If it is less
// than 0.8, returns false.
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

// Clears the password fields whose values were changed, so that the new passwords are not saved.
//
// Also cleans up after the repair of a damaged form. The repair hides widgets that cannot become part of a
// field. If it has hidden any, this function removes all hidden widgets without a field from their pages. In
// this case, it also removes widgets that are on no page from their fields, and fields that have lost their
// last widget.
void FormsCleanUpBeforeSave(LumObj form);

} // namespace forms
