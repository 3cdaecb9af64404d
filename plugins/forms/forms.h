// The table "Forms": the fields of a document's interactive form, for other plug-ins. A plug-in gets at
// the functions as support/extensions/plugin.h shows, with forms_list.h and kFormsTableVersion.
//
//     FormsDocLoadFields(doc);
//     if (FormField* city = FormsFieldFromName(doc, "address.city")) FormsFieldSetValue(city, text);
//
// There is one FormField for each dictionary of a field or a widget; the widgets of one field share its
// full name. Names and texts are in PDFDocEncoding. A FormField may be used until its document is closed;
// one that was removed from the form is no longer valid, and every function ignores it. A document that
// forbids changes has no fields.
#pragma once

#include "support/types.h"

struct FormField;
struct LumDoc;
struct PDDoc;
struct RTFile;
struct RTPath;

inline constexpr int32_t kFormsTableVersion = 0x10000;

// The attributes that a field can take from elsewhere.
enum FormsAttribute : uint32_t {
    kAttributeDefaultValue = 0x01, // DV
    kAttributeValue = 0x02,        // V
    kAttributeAppearance = 0x04,   // DA
    kAttributeHeight = 0x08,       // OH
    kAttributeResources = 0x10,    // DR
    kAttributeQuadding = 0x20,     // Q
};

enum FormsFlagWord : int32_t { kAnnotFlagWord, kFieldFlagWord, kStateFlagWord };

// The field flags, Ff.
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

// The moments at which hooks run, and what the event holds besides the document.
enum FormsHookIndex : int32_t {
    kHookValueWillChange, // field, value (which a hook may change), cancel
    kHookValueDidChange,  // field, value
    kHookFormCreated,
    kHookDefaultsChanged, // attributes
    kHookUnused,
    kHookFieldSplit,     // field: the new parent of two widgets; cancel
    kHookLastWidgetLeft, // field
    kHookKeystroke,      // field, key, modifiers, cancel
    kHookFocusWillMove,  // field, nextField, key, modifiers, cancel
    kHookFocusDidMove,   // the same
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
    uint8_t cancel = 0; // set by a hook that refuses
};

using FormsHookProc = void (*)(FormsEvent* event, RTWord clientData);
// Called when the hook itself, or a later one of its list, has raised an error.
using FormsHookFailureProc = void (*)(RTErrorCode error, FormsEvent* event, RTWord clientData);
using FormsFieldEnumProc = RTBool (*)(FormField* field, RTWord clientData); // false ends the enumeration

extern "C" {

RTBool FormsDocHasForm(PDDoc* doc);
// Until this is called, only fields that were requested by their dictionaries are known.
void FormsDocLoadFields(PDDoc* doc);
void FormsEnumFields(PDDoc* doc, RTBool leavesOnly, RTBool firstOfNameOnly, FormsFieldEnumProc procedure,
                     RTWord clientData);
FormField* FormsFieldFromName(PDDoc* doc, const char* fullName);
FormField* FormsFieldFromLumObj(LumObj dict); // may repair the form; null if that is not a field

LumObj FormsFieldGetLumObj(FormField* field);
RTBool FormsFieldIsValid(FormField* field);
RTBool FormsFieldIsTerminal(FormField* field); // it has no kids but widgets
RTBool FormsFieldIsWidget(FormField* field);
LumObj FormsFieldGetValue(FormField* field);
uint32_t FormsFieldGetFlags(FormField* field, int32_t word);
const char* FormsFieldGetName(FormField* field);

// Stores a copy of the value, and shows it in all widgets of the field.
void FormsFieldSetValue(FormField* field, LumObj value);
void FormsFieldSetFlags(FormField* field, int32_t word, uint32_t flags);
int32_t FormsFieldSetOptions(FormField* field, LumObj options); // 0, or 1 for an invalid field
void FormsFieldReset(FormField* field);

// `fields` is an array of the fields to take (includeListed) or to leave out, as dictionaries or full names;
// null means all. A required field without a value stops an export, with a message, unless that is a plain
// one, which also leaves the passwords out. The caller saves and closes the new document.
LumDoc* FormsExportFDF(PDDoc* doc, LumObj fields, RTBool includeListed, RTBool includeEmpty,
                       RTBool plainExport, RTBool loadFields, RTPath* relativeTo);
void FormsExportURLEncoded(PDDoc* doc, RTBool includeListed, RTBool includeEmpty, LumObj fields,
                           RTFile* file);
void FormsResetFields(PDDoc* doc, RTBool includeListed, LumObj fields);
// Returns whether the data held nothing but values. Names that the form lacks are ignored.
RTBool FormsImportFDF(PDDoc* doc, LumDoc* fdf);

// Either procedure may be null. Returns the hook's number within its list.
int32_t FormsAddHook(int32_t list, FormsHookProc hook, FormsHookFailureProc failure, RTWord clientData);
void FormsRemoveHook(int32_t list, int32_t id);
}
