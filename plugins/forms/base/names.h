// The atoms of the keys and names that the plug-in uses, such as names::Kids, and its errors.
#pragma once

#include "support/types.h"

namespace forms {

inline constexpr char kFormKey[] = "AcroForm"; // the key of the form in the catalog

namespace names {
#define FORMS_NAME(variable, text) extern RTAtom variable;
#include "plugins/forms/base/name_list.h"
#undef FORMS_NAME
} // namespace names

void InternNames(); // creates the atoms; must be called first

inline constexpr RTErrorCode kErrorBadStructure = 0x20020003; // A field or a default appearance is damaged.
inline constexpr RTErrorCode kErrorSharedField = 0x20020012;
inline constexpr RTErrorCode kErrorBadName = 0x20020017; // The name of a field or a font is not valid.

} // namespace forms
