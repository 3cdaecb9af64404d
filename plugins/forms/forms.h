// The function table "Forms", through which other plug-ins read and change the fields of interactive forms.
// support/extensions/plugin.h shows how to get the functions, with forms_list.h and kFormsTableVersion.
//
//     FormsDocLoadFields(doc);
//     if (FormField* city = FormsFieldFromName(doc, "address.city")) FormsFieldSetValue(city, text);
//
// Each dictionary of a field or a widget has one FormField. The widgets of a field share its full name. Names
// and texts are in PDFDocEncoding. A FormField may be used until its document is closed. It becomes invalid
// when its field is removed, or when the document is saved with kSaveBecomesFile. These functions ignore an
// invalid FormField. In a document that forbids changes, these functions find no fields.
#pragma once

#include "support/types.h"

struct FormField;
struct LumDoc;
struct PDDoc;
struct RTFile;
struct RTPath;

inline constexpr int32_t kFormsTableVersion = 0x10000;

// The attributes that a field can inherit from dictionaries with the same full name, from its ancestors or
// from the form. The comment behind each attribute is its key in these dictionaries.
enum FormsAttribute : uint32_t {
    kAttributeDefaultValue = 0x01, // DV
    kAttributeValue = 0x02,        // V
    kAttributeAppearance = 0x04,   // DA
    kAttributeHeight = 0x08,       // OH
    kAttributeResources = 0x10,    // DR
    kAttributeQuadding = 0x20,     // Q
};

enum FormsFlagWord : int32_t { kAnnotFlagWord, kFieldFlagWord, kStateFlagWord };

// The bits of the entry Ff, the field flags.
inline constexpr uint32_t kFieldReadOnly = 0x1;
inline constexpr uint32_t kFieldRequired = 0x2;
inline constexpr uint32_t kFieldNoExport = 0x4;
inline constexpr uint32_t kFieldMultiLine = 0x1000;
inline constexpr uint32_t kFieldPassword = 0x2000;
inline constexpr uint32_t kFieldNoToggleToOff = 0x4000;
inline constexpr uint32_t kFieldRadio = 0x8000;
inline constexpr uint32_t kFieldPushButton = 0x10000;
inline constexpr uint32_t kFieldCombo = 0x20000;
inline constexpr uint32_t kFieldEdit = 0x40000;
inline constexpr uint32_t kFieldSort = 0x80000;
inline constexpr uint32_t kFieldComb = 0x1000000; // one box for each of the MaxLen characters

// The events at which hooks run, each with the members of FormsEvent that are set in addition to `doc`.
enum FormsHookIndex : int32_t {
    kHookValueWillChange, // field, value (which a hook may change), cancel
    kHookValueDidChange,  // field, value
    kHookFormCreated,
    kHookDefaultsChanged, // attributes
    kHookUnused,
    kHookFieldSplit,     // field: the new parent, which is about to get a second widget; cancel
    kHookLastWidgetLeft, // field
    kHookKeystroke,      // field, key, modifiers, cancel
    kHookFocusWillMove,  // field, nextField, key, modifiers, cancel
    kHookFocusDidMove,   // field, nextField, key, modifiers; cancel is 1 if the move was refused
    kHookCount
};

struct FormsEvent {
    PDDoc* doc = nullptr;
    FormField* field = nullptr;
    FormField* nextField = nullptr;
    LumObj value = {};
    uint32_t attributes = 0;
    uint16_t key = 0;
    uint32_t modifiers = 0;
    uint8_t cancel = 0; // A hook sets this to 1 to refuse the event.
};

using FormsHookProc = void (*)(FormsEvent* event, RTWord clientData);
// The failure callback of a hook. Called if this hook, or a later one in its list, has raised `error`.
using FormsHookFailureProc = void (*)(RTErrorCode error, FormsEvent* event, RTWord clientData);
// The callback of FormsEnumFields. Returns false to end the enumeration.
using FormsFieldEnumProc = RTBool (*)(FormField* field, RTWord clientData);

extern "C" {

RTBool FormsDocHasForm(PDDoc* doc);
// Creates the FormField objects of all fields. Without this call, the other functions find only fields whose
// objects exist already.
void FormsDocLoadFields(PDDoc* doc);
void FormsEnumFields(PDDoc* doc, RTBool leavesOnly, RTBool firstOfNameOnly, FormsFieldEnumProc procedure,
                     RTWord clientData);
FormField* FormsFieldFromName(PDDoc* doc, const char* fullName);
// Returns the field that `dict` represents, or null if there is none. May repair a damaged form.
FormField* FormsFieldFromLumObj(LumObj dict);

LumObj FormsFieldGetLumObj(FormField* field);
RTBool FormsFieldIsValid(FormField* field);
RTBool FormsFieldIsTerminal(FormField* field); // whether it has no child fields; widgets do not count
RTBool FormsFieldIsWidget(FormField* field);
LumObj FormsFieldGetValue(FormField* field);
uint32_t FormsFieldGetFlags(FormField* field, int32_t word);
const char* FormsFieldGetName(FormField* field);

// Stores a copy of the value, and shows it in all widgets of the field.
void FormsFieldSetValue(FormField* field, LumObj value);
void FormsFieldSetFlags(FormField* field, int32_t word, uint32_t flags);
int32_t FormsFieldSetOptions(FormField* field, LumObj options); // returns 0, or 1 if the field is invalid
void FormsFieldReset(FormField* field);

// Exports the values of fields to a new FDF document, which the caller must close. `fields` is an array of
// dictionaries or full names of fields. If `includeListed` is true, exports these fields, otherwise all
// others. If `fields` is null, exports all fields. Tells the user and raises an error if a required field has
// no value. With `plainExport`, no field is required, and passwords are left out.
LumDoc* FormsExportFDF(PDDoc* doc, LumObj fields, RTBool includeListed, RTBool includeEmpty,
                       RTBool plainExport, RTBool loadFields, RTPath* relativeTo);
void FormsExportURLEncoded(PDDoc* doc, RTBool includeListed, RTBool includeEmpty, LumObj fields,
                           RTFile* file);
void FormsResetFields(PDDoc* doc, RTBool includeListed, LumObj fields);
// Sets the fields to the values in `fdf`. Fields that the form lacks are ignored. Returns false if the import
// has changed other things than values, such as flags or appearances.
RTBool FormsImportFDF(PDDoc* doc, LumDoc* fdf);

// Adds a hook for an event. `index` is the FormsHookIndex of this event. `hook` and `failure` may be null.
// Returns the `id` for FormsRemoveHook.
int32_t FormsAddHook(int32_t index, FormsHookProc hook, FormsHookFailureProc failure, RTWord clientData);
void FormsRemoveHook(int32_t index, int32_t id);
}
