// Changes the tree of fields in a form.
#pragma once

#include "plugins/forms/model/field.h"

#include <string_view>

namespace forms {

// Splits a full name at its periods, except those at the end. Returns no parts if the name is empty, or has
// too many characters or parts.
std::vector<std::string> FormsSplitFullName(std::string_view fullName);
FormField* FormsFindKidByName(LumObj kidsOrFields, const std::string& part);

// Makes the indirect dictionary `dict` a field with this full name, and creates missing ancestors. If the
// field exists, `dict` becomes another widget of it. Returns null on failure. Raises kErrorBadParameter if
// the field has child fields.
FormField* FormsFieldCreate(LumObj dict, std::string_view fullName);
// Prepares `dict` to become another widget of the terminal field `existing`. If that field shares one
// dictionary with its only widget, splits this dictionary first. Returns false in these cases:
//
// - `dict` has another type than the field.
// - The field's dictionary would have to be split, and `dict` has other flags than the field.
// - The field's dictionary cannot be split, for example because a hook refuses.
bool FormsFieldJoin(FormField* existing, LumObj dict);
// Sets the partial name of `dict`, or removes it if `partialName` is null. Then adds `dict` to the kids of
// its Parent, or to the root fields.
FormField* FormsFieldPlace(LumObj dict, const std::string* partialName);
// Makes the widget `annot` a field, as FormsFieldCreate does, and shows the field's value in it. If `annot`
// already has a field object, only returns that.
FormField* FormsWidgetMakeField(LumObj annot, std::string_view fullName);

// Gives a field another full name, and returns its new field object. Returns null if the name is not
// possible, for example because a field of another type has this name. Raises kErrorBadParameter if the field
// has kids, or if `fullName` is empty, too long, or the name of a field that is not terminal.
FormField* FormsFieldRename(FormField* field, const std::string& fullName);
bool FormsFieldSetType(FormField* field, RTAtom type); // returns false if the field has several widgets
// Makes the new indirect dictionary `dict` a copy of the field `source`, which must have no kids. If
// `fullName` is null, the copy becomes another widget of the same field.
FormField* FormsFieldDuplicate(LumObj dict, FormField* source, const char* fullName);

// Removes a widget from its field. A field that loses its last widget is removed from the form. But if `keep`
// is true, a field that has a value, and shares one dictionary with its only widget, stays in the form
// without a widget.
void FormsWidgetDetach(LumObj annot, bool keep);
void FormsWidgetSetBusy(LumObj annot, bool on); // while `on`, FormsWidgetDetach ignores the widget

} // namespace forms
