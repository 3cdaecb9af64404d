// Atoms: interned strings, represented by 16-bit numbers. 617 texts have fixed numbers; each has a constant:
//
//     if (type == atom::Page) ...
#pragma once

#include "platform/control/api.h"
#include "support/types.h"

namespace atom {
enum : RTAtom {
#define RT_ATOM(name, text) name,
#include "support/atom_list.h"
#undef RT_ATOM
    PredefinedCount
};
static_assert(Root == 5 && FlateDecode == 350 && MouseUp_K == 616 && PredefinedCount == 617);
} // namespace atom

// The maximum number of atoms: all 16-bit numbers except kNoAtom. RTAtom is signed, so the atoms after 32767
// are negative.
constexpr int32_t kMaxAtoms = 65535;

// Returns the atom of a text, and creates it if there is none. Raises kErrorContainer if there are too many
// atoms.
VELX_API RTAtom RTAtomFromString(const char* text);

// Whether a text has an atom. Stores this atom, or kNoAtom, in `place`. If only documents use the atom,
// another text can get it after they are closed. To keep it, call RTAtomFromString.
VELX_API RTBool RTAtomExistsForString(const char* text, RTAtom* place);

// Returns the text of an atom, or "" for kNoAtom and for numbers that are not atoms.
VELX_API const char* RTAtomGetString(RTAtom atom);

void RTAtomInitialize();
void RTAtomShutdown();
