// Field objects. Each represents the dictionary of a field or a widget. FormsFieldFromLumObj creates them
// when needed. They belong to the registry of their document (registry.h).
//
// A field with one widget is usually one dictionary. A field with several widgets is a parent with the name
// and the value, and kids without a name. All these dictionaries share the full name.
//
// All functions except LinkToParent and ReadField accept null and invalid fields. plugins/forms/forms.h has
// further functions.
#pragma once

#include "plugins/forms/base/entries.h"
#include "plugins/forms/forms.h"

#include <string>

namespace forms {

struct FormsDocRecord;

// A full name in a document's form, and the field objects that have it. Objects with kids come first.
struct FormsNameEntry {
    std::string text;
    std::vector<FormField*> fields;
    bool isEntered = false; // The user has entered a value since the form was last sent.
};

enum FieldState : uint32_t {
    kStateInvalid = 0x001, // not built yet, or removed
    kStateChanging = 0x002,
    kStateShared = 0x008, // other field objects have the same full name
    kStateNeedsAppearance = 0x010,
    kStateWalkingKids = 0x020,
    kStateNonTerminal = 0x040,
    kStateBusy = 0x080,       // the widget stays in its field while it is taken off the page
    kStateWidgetMark = 0x100, // all properties of the widget are being applied, not only its value
    kStateEditMark = 0x400,   // multi-line layout is pending
    // The field was emptied, so its default value is not offered again. Only the first field object of each
    // full name has this bit.
    kStateEmptied = 0x800,
};

inline constexpr size_t kMaxNameLength = 255; // in characters

} // namespace forms

struct FormField {
    forms::FormsDocRecord* record = nullptr;
    forms::FormsNameEntry* name = nullptr;
    FormField* parent = nullptr;
    std::vector<FormField*> kids; // only those whose field objects exist
    size_t terminalKids = 0;      // the number of kids, from the first one on, that are known to be terminal
    LumObj dict;
    uint32_t annotFlags = 0;
    uint32_t fieldFlags = 0; // the field's own or inherited flags
    uint32_t state = forms::kStateInvalid;
    RTAtom type = kNoAtom; // the field's own or inherited type

    bool Is(forms::FieldState bit) const { return (state & bit) != 0; }
    void Set(forms::FieldState bit, bool on = true) { state = on ? state | bit : state & ~bit; }
};

namespace forms {

// Returns the full name of a field, or an empty text if it has none or one that is too long. Raises
// kErrorBadName if the name of a kid contains a period.
std::string FormsFieldFullName(LumObj dict);
std::string PartialName(LumObj dict); // the field's own name, from the entry T

PDDoc* FormsFieldGetDoc(FormField* field);
RTAtom FormsFieldGetType(FormField* field);
FormField* FieldLevel(FormField* field); // the topmost ancestor with the same full name, or the field itself

RTAtom FormsAttributeKey(FormsAttribute attribute);
// Returns an attribute of a field. All dictionaries with the same full name share the value and the default
// value. For a check box or radio button, a missing value or default value counts as "Off". Other attributes
// come from the field, an ancestor or the form.
LumObj FormsGetAttribute(FormField* field, FormsAttribute attribute);
LumObj FormsFieldGetInheritedKey(FormField* field, RTAtom key);
// Returns the only element if `value`, a value for a combo box or list, is an array with one element, because
// some programs write the selected option in this way. Returns any other value unchanged.
LumObj WithoutArray(FormField* field, LumObj value);

// Reads the flags of a field again, and updates the kids, which may inherit them. If the field's dictionary
// has the entry NeedAppearances, calls FormsFieldMarkForAppearance and removes the entry.
void FormsFieldRefreshFlags(FormField* field);

// Marks a widget, so that the next call of UpdateWidget builds its appearance again. Does nothing if the
// dictionary of `field` is not a widget.
void FormsFieldMarkForAppearance(FormField* field);
bool FormsFieldNeedsAppearance(FormField* field);
void FormsFieldSetWidgetMark(FormField* field, bool on);
bool FormsFieldHasWidgetMark(FormField* field);

void FormsFieldSetEditMark(FormField* field);
void FormsFieldClearEditMark(FormField* field);

// These functions are for the code that changes the tree of fields. LinkToParent makes a field object a kid
// of another one, or of none.
void LinkToParent(FormField* field, FormField* parentOrNull);
void ReadField(FormField* field); // reads the flags and the type; makes the field valid
void BuildKids(FormField* field);

} // namespace forms
