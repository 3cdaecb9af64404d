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

// All numbers of 16 bits but kNoAtom: those behind 32767 are negative.
constexpr int32_t kMaxAtoms = 65535;

// The atom of a text, made when it is new. One more than kMaxAtoms raises kErrorContainer.
VELX_API RTAtom RTAtomFromString(const char* text);

// Whether a text is an atom already; stores it, or kNoAtom. Never makes one.
VELX_API RTBool RTAtomExistsForString(const char* text, RTAtom* place);

// The text of an atom; "" for kNoAtom and for numbers that are no atom.
VELX_API const char* RTAtomGetString(RTAtom atom);

void RTAtomInitialize();
void RTAtomShutdown();
