// Field objects: each represents one dictionary of a field or a widget. They are built on demand
// (FormsFieldFromLumObj) and belong to the registry of their document (registry.h).
//
// A field with one widget is usually one dictionary. One with several is a parent that has the name and
// the value, and kids without a name of their own; all of these share the full name.
//
// Every function accepts null and invalid fields. More of them are declared in plugins/forms/forms.h.
#pragma once

#include "plugins/forms/base/entries.h"
#include "plugins/forms/forms.h"

#include <string>

namespace forms {

struct FormsDocRecord;

// One full name of a document, with its field objects. Those with kids stand first.
struct FormsNameEntry {
    std::string text;
    std::vector<FormField*> fields;
    bool isEntered = false; // by the user, since the form was last sent
};

enum FieldState : uint32_t {
    kStateInvalid = 0x001, // not built yet, or removed
    kStateChanging = 0x002,
    kStateShared = 0x008, // other objects have the same name
    kStateNeedsAppearance = 0x010,
    kStateWalkingKids = 0x020,
    kStateNonTerminal = 0x040,
    kStateBusy = 0x080,       // the widget stays in its field although it is taken off the page
    kStateWidgetMark = 0x100, // its properties are being applied, not only its value
    kStateEditMark = 0x400,   // multi-line layout is pending
    kStateEmptied = 0x800,    // set on the first of its name: its default is not offered again
};

inline constexpr size_t kMaxNameLength = 255; // in characters

} // namespace forms

struct FormField {
    forms::FormsDocRecord* record = nullptr;
    forms::FormsNameEntry* name = nullptr;
    FormField* parent = nullptr;
    std::vector<FormField*> kids; // those that have been built
    size_t terminalKids = 0;      // so many at their beginning are known to be terminal
    LumObj dict;
    uint32_t annotFlags = 0;
    uint32_t fieldFlags = 0; // inherited
    uint32_t state = forms::kStateInvalid;
    RTAtom type = kNoAtom; // inherited

    bool Is(forms::FieldState bit) const { return (state & bit) != 0; }
    void Set(forms::FieldState bit, bool on = true) { state = on ? state | bit : state & ~bit; }
};

namespace forms {

// Empty if it has none, or one that is too long. Raises kErrorBadName for a period in a kid's name.
std::string FormsFieldFullName(LumObj dict);
std::string PartialName(LumObj dict); // its own T

PDDoc* FormsFieldGetDoc(FormField* field);
RTAtom FormsFieldGetType(FormField* field);
FormField* FieldLevel(FormField* field); // the topmost ancestor with the same full name, or the field itself

RTAtom FormsAttributeKey(FormsAttribute attribute);
// Values are shared by all objects of a name, and a check box or radio button without one reads "Off". The
// other attributes come from the nearest ancestor, and in the end from the form.
LumObj FormsGetAttribute(FormField* field, FormsAttribute attribute);
LumObj FormsFieldGetInheritedKey(FormField* field, RTAtom key);

// Reads the flags again, and those of its kids. Acts on NeedAppearances in the field's dictionary.
void FormsFieldRefreshFlags(FormField* field);

// Only widgets take these two marks.
void FormsFieldMarkForAppearance(FormField* field);
bool FormsFieldNeedsAppearance(FormField* field);
void FormsFieldSetWidgetMark(FormField* field, bool on);
bool FormsFieldHasWidgetMark(FormField* field);

void FormsFieldSetEditMark(FormField* field);
void FormsFieldClearEditMark(FormField* field);

// For the building and the editing of the tree.
void LinkToParent(FormField* field, FormField* parentOrNull);
void ReadField(FormField* field); // flags and type; makes it valid
void BuildKids(FormField* field);

} // namespace forms
