#include "support/atom_table.h"

#include "support/atom.h"
#include "support/error.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr size_t kBlockSize = 8192;

uint32_t HashOf(std::string_view text) {
    uint32_t hash = 0;
    for (uint8_t c : text) hash = hash * 33 + c;
    return hash ^ hash >> 15;
}

} // namespace

RTAtomTable::RTAtomTable() { std::fill(std::begin(first_), std::end(first_), kNoAtom); }

RTAtom RTAtomTable::Find(std::string_view text) const { return Find(text, HashOf(text)); }

RTAtom RTAtomTable::FindOrAdd(std::string_view text) {
    uint32_t hash = HashOf(text);
    RTAtom atom = Find(text, hash);
    return atom == kNoAtom ? Add(text, hash) : atom;
}

RTAtom RTAtomTable::Find(std::string_view text, uint32_t hash) const {
    RTAtom atom = first_[hash % kChains];
    while (atom != kNoAtom) {
        const Entry& entry = entries_[uint16_t(atom)];
        if (entry.hash == hash && text == std::string_view(entry.text, entry.length)) break;
        atom = entry.next;
    }
    return atom;
}

RTAtom RTAtomTable::Add(std::string_view text, uint32_t hash) {
    if (entries_.size() >= kMaxAtoms) Raise(kErrorContainer);
    const char* copy = Store(text); // may purge, and a purge may make atoms
    RTAtom& first = first_[hash % kChains];
    entries_.push_back({copy, hash, uint32_t(text.size()), first});
    return first = RTAtom(entries_.size() - 1);
}

const char* RTAtomTable::Store(std::string_view text) {
    size_t size = text.size() + 1;
    if (size > room_) {
        size_t blockSize = std::max(size, kBlockSize);
        RTBlock<char> block(static_cast<char*>(RTAllocateLarge(blockSize)));
        free_ = block.get();
        room_ = blockSize;
        blocks_.push_back(std::move(block));
    }
    char* copy = free_;
    std::memcpy(copy, text.data(), text.size());
    copy[text.size()] = 0;
    free_ += size;
    room_ -= size;
    return copy;
}
