// The string table behind atoms: assigns numbers to texts, from 0 up.
// Internal to support.
#pragma once

#include "support/memory.h"
#include "support/types.h"

#include <string_view>
#include <vector>

class RTAtomTable : public RTAllocated {
public:
    RTAtomTable();

    RTAtom Find(std::string_view text) const; // or kNoAtom

    // Makes the atom when it is new. Raises kErrorContainer behind kMaxAtoms.
    RTAtom FindOrAdd(std::string_view text);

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
    };

    RTAtom Find(std::string_view text, uint32_t hash) const;
    RTAtom Add(std::string_view text, uint32_t hash);
    const char* Store(std::string_view text);

    static constexpr unsigned kChains = 4096;
    RTAtom first_[kChains];
    std::vector<Entry> entries_;
    std::vector<RTBlock<char>> blocks_; // texts are packed into them and never move
    char* free_ = nullptr;
    size_t room_ = 0;
};
