// The string table behind atoms. New texts get ascending numbers, beginning with 0. When all numbers have
// been given, those of atoms whose reference count is 0 are reused.
// Internal to support.
#pragma once

#include "support/atom.h"
#include "support/memory.h"
#include "support/types.h"

#include <string_view>
#include <vector>

class RTAtomTable : public RTAllocated {
public:
    RTAtomTable();

    RTAtom Find(std::string_view text) const; // returns kNoAtom if there is none

    // Returns the atom of a text, and creates it if there is none. Raises kErrorContainer if all kMaxAtoms
    // are in use.
    RTAtom FindOrAdd(std::string_view text);

    // These functions change the reference count of an atom. A new atom has the reference count 0. While the
    // count is 0, the number of the atom can be reused for another text. After Keep, the number is never
    // reused.
    void Keep(RTAtom atom);
    void Retain(RTAtom atom);
    void Release(RTAtom atom);
    // Returns how many new atoms can be created.
    int32_t Left() const { return kMaxAtoms - int32_t(entries_.size()) + unused_; }

    // Returns the text of an atom, or "" for a number that is not an atom. The address remains valid as long
    // as the table exists.
    const char* Text(RTAtom atom) const {
        return uint16_t(atom) < entries_.size() ? entries_[uint16_t(atom)].text : "";
    }

private:
    struct Entry {
        const char* text;
        uint32_t hash;
        uint32_t length;
        RTAtom next; // of the next entry in the same hash chain
        uint16_t users = 0;
    };

    RTAtom Find(std::string_view text, uint32_t hash) const;
    RTAtom Add(std::string_view text, uint32_t hash);
    const char* Store(std::string_view text);
    RTAtom FreeNumber();
    Entry& At(RTAtom atom) { return entries_[uint16_t(atom)]; }

    static constexpr unsigned kChains = 4096;
    RTAtom first_[kChains];
    std::vector<Entry> entries_;
    int32_t unused_ = 0;                // number of entries without users
    size_t nextUnused_ = 0;             // where the search for such an entry continues
    std::vector<RTBlock<char>> blocks_; // hold the texts, which never move
    char* free_ = nullptr;
    size_t room_ = 0;
};
