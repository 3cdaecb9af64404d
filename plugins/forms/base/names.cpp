/*
 * Expands the same list of names twice: first to define each atom as kNoAtom, then to create it
 * from its text.
 */
#include "plugins/forms/base/names.h"

#include "support/atom.h"

namespace forms {

namespace names {
#define FORMS_NAME(variable, text) RTAtom variable = kNoAtom;
#include "plugins/forms/base/name_list.h"
#undef FORMS_NAME
} // namespace names

void InternNames() {
#define FORMS_NAME(variable, text) names::variable = RTAtomFromString(text);
#include "plugins/forms/base/name_list.h"
#undef FORMS_NAME
}

} // namespace forms
