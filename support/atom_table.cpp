#include "support/atom_table.h"

#include "support/atom.h"
#include "support/error.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr size_t kBlockSize = 8192;
constexpr uint16_t kForever = UINT16_MAX; // marks atoms that are never reused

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
    if (Left() == 0) Raise(kErrorContainer);
    const char* copy = Store(text); // may call purge procedures, which may create atoms
    const RTAtom atom = FreeNumber();
    RTAtom& first = first_[hash % kChains];
    At(atom) = {copy, hash, uint32_t(text.size()), first};
    return first = atom;
}

// Returns a number for a new atom. When all numbers have been given, takes the number of an atom that has no
// users. The search for this atom begins after the number that was reused last, so that each number is reused
// as late as possible. The text of the old atom is not freed, because callers may still have its address.
RTAtom RTAtomTable::FreeNumber() {
    if (Left() == 0) Raise(kErrorContainer);
    if (entries_.size() < kMaxAtoms) {
        entries_.push_back({});
        unused_++;
        return RTAtom(entries_.size() - 1);
    }
    while (entries_[nextUnused_].users) nextUnused_ = (nextUnused_ + 1) % entries_.size();
    const RTAtom atom = RTAtom(nextUnused_);
    nextUnused_ = (nextUnused_ + 1) % entries_.size();
    RTAtom* link = &first_[At(atom).hash % kChains];
    while (*link != atom) link = &At(*link).next;
    *link = At(atom).next;
    return atom;
}

void RTAtomTable::Keep(RTAtom atom) {
    if (At(atom).users == 0) unused_--;
    At(atom).users = kForever;
}

void RTAtomTable::Retain(RTAtom atom) {
    if (uint16_t(atom) >= entries_.size()) Raise(kErrorBadParameter);
    uint16_t& users = At(atom).users;
    if (users == 0) unused_--;
    if (users != kForever) users++;
}

void RTAtomTable::Release(RTAtom atom) {
    uint16_t& users = At(atom).users;
    if (users != kForever && --users == 0) unused_++;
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
