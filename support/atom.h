// Atoms: interned strings, represented by 16-bit numbers, so that names can be compared as
// numbers. 617 texts have fixed numbers; each has a constant:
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

// The maximum number of atoms. Every 16-bit number except kNoAtom can be an atom. RTAtom is signed, so the
// atoms after 32767 are negative numbers.
constexpr int32_t kMaxAtoms = 65535;

// Returns the atom of a text, and creates it if there is none. Raises kErrorContainer if no more atoms can be
// created.
VELX_API RTAtom RTAtomFromString(const char* text);

// Returns whether a text has an atom, and stores the atom in `place`, or kNoAtom if there is none. Never
// creates an atom.
VELX_API RTBool RTAtomExistsForString(const char* text, RTAtom* place);

// Returns the text of an atom, or "" for kNoAtom and for numbers that are not atoms.
VELX_API const char* RTAtomGetString(RTAtom atom);

void RTAtomInitialize();
void RTAtomShutdown();
