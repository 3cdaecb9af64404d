// Atoms of names in documents. A long session meets more names than there are atoms, so a name's number goes
// to a new one when all numbers have been used and every document that has the name is closed.
//
// An atom that RTAtomFromString has returned is never given away.
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

// The atom of a name. Others may soon get the same one unless it is retained. Raises kErrorContainer if all
// are in use.
VELX_API RTAtom RTAtomFromName(const char* text);

VELX_API void RTAtomRetain(RTAtom name);
VELX_API void RTAtomRelease(RTAtom name); // once for each time it was retained

VELX_API int32_t RTAtomsLeft(); // how many new ones can be made
