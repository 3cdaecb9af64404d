// The system's table of atoms.
#include "platform/windows/controls/clipboard.h"
#include "platform/windows/desk.h"

#include <map>

namespace {

constexpr ATOM kFirst = 0xC000;

struct Atoms {
    std::mutex mutex;
    std::map<std::string, ATOM, std::less<>> byName;
    struct Entry {
        std::string name;
        int uses;
    };
    std::map<ATOM, Entry> entries;
    ATOM next = kFirst;
};
Atoms& TheAtoms() {
    static auto* atoms = new Atoms;
    return *atoms;
}

} // namespace

ATOM WinAddAtom(const char* name) {
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    if (!*name) return 0;
    auto [place, fresh] = atoms.byName.try_emplace(name, atoms.next);
    if (fresh) atoms.entries[atoms.next++] = {name, 0};
    atoms.entries[place->second].uses++;
    return place->second;
}

ATOM WinFindAtom(const char* name) {
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    auto found = atoms.byName.find(name);
    return found == atoms.byName.end() ? 0 : found->second;
}

bool WinDeleteAtom(ATOM atom) {
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    auto found = atoms.entries.find(atom);
    if (found == atoms.entries.end()) return false;
    if (--found->second.uses == 0) {
        atoms.byName.erase(found->second.name);
        atoms.entries.erase(found);
    }
    return true;
}

int WinQueryAtomName(ATOM atom, char* buffer, int size) {
    Atoms& atoms = TheAtoms();
    std::lock_guard lock(atoms.mutex);
    auto found = atoms.entries.find(atom);
    return found == atoms.entries.end() ? 0 : platform::CopyText(found->second.name, buffer, size);
}
