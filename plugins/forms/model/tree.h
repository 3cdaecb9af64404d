// Changes the field hierarchy of a form, keeping the dictionaries and the field objects consistent.
#pragma once

#include "plugins/forms/model/field.h"

#include <string_view>

namespace forms {

// The parts between the periods, without trailing periods. None for a name that is empty or too long.
std::vector<std::string> FormsSplitFullName(std::string_view fullName);
FormField* FormsFindKidByName(LumObj kidsOrFields, const std::string& part);

// Enters an indirect dictionary under a full name, with the ancestors that are missing. If the name is
// taken, the dictionary becomes a further widget of that field. Null if that is not possible.
FormField* FormsFieldCreate(LumObj dict, std::string_view fullName);
// Prepares a dictionary as a further widget of a terminal field, which is split if it is its own widget.
// False if their types or flags differ, or a hook refuses.
bool FormsFieldJoin(FormField* existing, LumObj dict);
// Gives a dictionary its partial name (null if none) and its place under its Parent, or among the roots.
FormField* FormsFieldPlace(LumObj dict, const std::string* partialName);
// The same as FormsFieldCreate for a widget, which then shows the field's value.
FormField* FormsWidgetMakeField(LumObj annot, std::string_view fullName);

// Returns the new field object. Raises kErrorBadParameter for a field with kids, an empty name, or the
// name of a field that is not terminal.
FormField* FormsFieldRename(FormField* field, const std::string& fullName);
bool FormsFieldSetType(FormField* field, RTAtom type); // false for one of several widgets
// Makes a new indirect dictionary a copy of a field without kids. The name null means the source's.
FormField* FormsFieldDuplicate(LumObj dict, FormField* source, const char* fullName);

// Takes a widget out of its field. With `keep`, a field that has a value and no other widget stays.
void FormsWidgetDetach(LumObj annot, bool keep);
void FormsWidgetSetBusy(LumObj annot, bool on); // meanwhile it is not detached

} // namespace forms
