// Atoms for the names in documents. There can be more names than atoms. When all numbers have been given, a
// new name gets the number of a name that no open document uses.
//
// Atoms that RTAtomFromString has returned keep their numbers forever.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// Returns the atom of a name. Another name may soon get the same number, unless the caller keeps the atom
// with RTAtomRetain. Raises kErrorContainer if all atoms are in use.
VELX_API RTAtom RTAtomFromName(const char* text);

VELX_API void RTAtomRetain(RTAtom name);  // raises kErrorBadParameter for a number that is not an atom
VELX_API void RTAtomRelease(RTAtom name); // call it once for each RTAtomRetain

VELX_API int32_t RTAtomsLeft();
