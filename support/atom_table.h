// The string table behind atoms: assigns numbers to texts, from 0 up. When all have been used, it continues
// with those that nobody uses any more.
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

    RTAtom Find(std::string_view text) const; // or kNoAtom

    // Makes the atom when it is new. Raises kErrorContainer if all kMaxAtoms are in use.
    RTAtom FindOrAdd(std::string_view text);

    // A new atom has no user. One that is kept is in use forever.
    void Keep(RTAtom atom);
    void Retain(RTAtom atom);
    void Release(RTAtom atom);
    int32_t Left() const { return kMaxAtoms - int32_t(entries_.size()) + unused_; }

    // "" for numbers that are no atom. The address stays valid as long as the table.
    const char* Text(RTAtom atom) const {
        return uint16_t(atom) < entries_.size() ? entries_[uint16_t(atom)].text : "";
    }

private:
    struct Entry {
        const char* text;
        uint32_t hash;
        uint32_t length;
        RTAtom next; // in the same chain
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
    int32_t unused_ = 0;                // entries without users
    size_t nextUnused_ = 0;             // where the search for one continues
    std::vector<RTBlock<char>> blocks_; // texts are packed into them and never move
    char* free_ = nullptr;
    size_t room_ = 0;
};
