// The process's atoms: a table that begins with the predefined texts.
#include "support/atom.h"

#include "support/atom_table.h"
#include "support/names.h"
#include "support/own_atoms.h"

#include <memory>

namespace {

// The position of a text is its number, so the order must match the enumeration in atom.h, which
// includes the same list. The own atoms follow, with their names as texts.
const char* const predefined[] = {
#define RT_ATOM(name, text) text,
#include "support/atom_list.h"
#undef RT_ATOM
#define RT_ATOM(name) #name,
    RT_OWN_ATOMS
#undef RT_ATOM
};

std::unique_ptr<RTAtomTable> table;

RTAtomTable& Table() {
    if (!table) RTAtomInitialize();
    return *table;
}

} // namespace

void RTAtomInitialize() {
    if (table) return;
    // Must precede the loop: RTAtomFromString calls Table(), which would otherwise call this
    // function again without end.
    table.reset(new RTAtomTable);
    for (const char* text : predefined) RTAtomFromString(text);
}

void RTAtomShutdown() { table.reset(); }

RTAtom RTAtomFromString(const char* text) {
    // Table() creates the table if necessary, so the next line can use `table` directly.
    const RTAtom atom = Table().FindOrAdd(text);
    table->Keep(atom);
    return atom;
}

// Does not call Keep, so the number of a new atom can be reused until RTAtomRetain is called.
RTAtom RTAtomFromName(const char* text) { return Table().FindOrAdd(text); }
void RTAtomRetain(RTAtom name) { Table().Retain(name); }
void RTAtomRelease(RTAtom name) { Table().Release(name); }
int32_t RTAtomsLeft() { return Table().Left(); }

RTBool RTAtomExistsForString(const char* text, RTAtom* place) {
    RTAtom atom = Table().Find(text);
    if (place) *place = atom;
    return atom != kNoAtom;
}

const char* RTAtomGetString(RTAtom atom) { return Table().Text(atom); }
